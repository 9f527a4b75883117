/*
 * Holds a share from 0 to 1 and shows it through the anchors of a foreground and a thumb, or the
 * fill of a picture. A touch goes through MoveTo to SetValue, which clamps the share, shows it and
 * then tells the listeners, so they find the widgets up to date. ScrollBar overrides Show and
 * MoveTo for a bar of changing length.
 */
#include "engine/ui/ProgressBar.h"

#include <algorithm>
#include <cmath>

#include "engine/ui/Image.h"
#include "engine/ui/Touches.h"

namespace engine {

// Listeners aren't copied. The widgets are still those of the original until OnCloned maps them.
ProgressBar::ProgressBar(const ProgressBar& other)
    : Component(other),
      foreground(other.foreground),
      thumb(other.thumb),
      margin(other.margin),
      vertical(other.vertical),
      m_value(other.m_value) {}

void ProgressBar::OnCloned(const CloneMap& map) {
    foreground = map(foreground);
    thumb = map(thumb);
}

void ProgressBar::SetValue(float value) {
    // Clamping doesn't settle a NaN, such as 0 divided by 0, so what isn't finite becomes 0.
    value = std::isfinite(value) ? Clamp01(value) : 0;
    if (value == m_value) return;
    m_value = value;
    Show();
    m_change(value);
}

Rect ProgressBar::Track() const {
    const auto* widget = GetComponent<Widget>();
    return widget ? widget->LocalRect() : Rect{};
}

// The margin's sign turns along the way: with margin 4, share 0 is moved by 4, share 0.5 by 0 and
// share 1 by -4.
void ProgressBar::Reach(float from, float to) {
    // Both ends keep the margin: what lies between is shared out.
    const auto end = [this](float share) { return Anchors::Side{true, share, margin * (1 - 2 * share)}; };
    Anchors anchors = Anchors::Fill(margin);
    (vertical ? anchors.bottom : anchors.left) = end(from);
    (vertical ? anchors.top : anchors.right) = end(to);
    foreground->SetAnchors(anchors);
    foreground->UpdateAnchors();
}

void ProgressBar::Show() {
    if (auto* image = dynamic_cast<Image*>(foreground.Get()); image && image->GetType() == Image::Type::Filled) {
        image->SetFillAmount(m_value);
    } else if (foreground) {
        Reach(0, m_value);
    }
    if (!thumb) return;
    Anchors anchors;
    anchors.centerX = {true, vertical ? 0.5f : m_value, 0};
    anchors.centerY = {true, vertical ? m_value : 0.5f, 0};
    thumb->SetAnchors(anchors);
    thumb->UpdateAnchors();
}

// --- slider

void Slider::OnPress(bool pressed) {
    if (pressed) MoveTo(Touches::Point());
}

float Slider::ShareAt(Vector2 point) const {
    const Rect track = Track();
    const Vector3 local = Object().InverseTransformPoint(point);
    return vertical ? (local.y - track.y) / std::max(track.height, 1.0f)
                    : (local.x - track.x) / std::max(track.width, 1.0f);
}

void Slider::MoveTo(Vector2 point) {
    float share = Clamp01(ShareAt(point));
    // With 4 steps, 0.6 becomes 2.4, rounds to 2 and gives 0.5.
    if (steps > 0) share = std::round(share * static_cast<float>(steps)) / static_cast<float>(steps);
    SetValue(share);
}

// --- scroll bar

void ScrollBar::SetBarSize(float share) {
    share = Clamp01(share);
    if (share == m_barSize) return;
    m_barSize = share;
    Show();
}

void ScrollBar::Show() {
    constexpr float SHORTEST = 0.08f;
    if (!foreground) return;
    // The bar travels over the length it leaves free: size 0.2 at value 0.5 reaches from 0.4 to
    // 0.6. A vertical one starts at the top.
    const float size = std::max(m_barSize, SHORTEST), start = (1 - size) * Value();
    vertical ? Reach(1 - start - size, 1 - start) : Reach(start, start + size);
    foreground->Object().SetActive(m_barSize < 1);
}

void ScrollBar::MoveTo(Vector2 point) {
    if (m_barSize >= 1) return;
    const float share = vertical ? 1 - ShareAt(point) : ShareAt(point);
    // Puts the middle of the bar at the point. A full bar has returned above, so the divisor isn't
    // 0.
    SetValue((share - m_barSize * 0.5f) / (1 - m_barSize));
}

}  // namespace engine
