/*
 * Tells by how many whole pixels the picture moves from one frame to the next. It measures from
 * the view of the last start and returns the difference to the shift before, so rounding errors
 * don't add up: 3 pixels before and 5 now give 2.
 */
#include "engine/graphics/PictureScroll.h"

#include <cmath>
#include <utility>

namespace engine {
namespace {

bool IsWholePixels(float distance) {
    constexpr float MOST_BESIDE = 1.0f / 32;  // positions are rounded on the way
    constexpr float FARTHEST = 1e6f;
    // A distance of 10.97 passes as 11, one of 10.9 doesn't.
    return std::abs(distance) < FARTHEST && std::abs(distance - std::round(distance)) < MOST_BESIDE;
}

}  // namespace

PixelShift PictureScroll::Follow(const Rect& view, Vector2 pixelsPerUnit) {
    const float right = (m_startView.x - view.x) * pixelsPerUnit.x, up = (m_startView.y - view.y) * pixelsPerUnit.y;
    m_restingFrames = std::exchange(m_lastView, view) == view ? m_restingFrames + 1 : 0;
    m_isCopied = m_isCopied || view != m_startView;
    // Without copied parts there is nothing to renew, so a resting view starts over once and not
    // every few frames.
    const bool hasRested = m_isCopied && m_restingFrames >= FRAMES_TO_REST;
    if (hasRested || view.Size() != m_startView.Size() || !IsWholePixels(right) || !IsWholePixels(up)) {
        ++m_starts;
        m_startView = view;
        m_shift = {};
        m_isCopied = false;
        return {};
    }
    const PixelShift before = std::exchange(m_shift, {RoundHalfAway(right), RoundHalfAway(up)});
    return {m_shift.right - before.right, m_shift.up - before.up};
}

}  // namespace engine
