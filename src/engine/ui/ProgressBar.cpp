#include "engine/ui/ProgressBar.h"

#include <algorithm>
#include <cmath>

#include "engine/ui/Image.h"
#include "engine/ui/Touches.h"

namespace engine {

ProgressBar::ProgressBar(const ProgressBar& other)
    : Component(other),
      foreground(other.foreground),
      thumb(other.thumb),
      vertical(other.vertical),
      m_value(other.m_value) {}

void ProgressBar::OnCloned(const CloneMap& map) {
    foreground = map(foreground);
    thumb = map(thumb);
}

void ProgressBar::SetValue(float value) {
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

void ProgressBar::Show() {
    const Rect track = Track();
    if (auto* image = dynamic_cast<Image*>(foreground.Get()); image && image->GetType() == Image::Type::Filled) {
        image->SetFillAmount(m_value);
    } else if (foreground) {
        // The foreground's distance from the start is its margin on all sides.
        const Rect now = foreground->RectInParent();
        const float margin = vertical ? now.y - track.y : now.x - track.x;
        const float length = std::max((vertical ? track.height : track.width) - 2 * margin, 0.0f) * m_value;
        vertical ? foreground->SetRect({now.x, now.y, now.width, length})
                 : foreground->SetRect({now.x, now.y, length, now.height});
    }
    if (thumb) {
        const Vector3 place = thumb->Object().LocalPosition();
        thumb->Object().SetLocalPosition(vertical ? Vector3{place.x, track.y + track.height * m_value, place.z}
                                                  : Vector3{track.x + track.width * m_value, place.y, place.z});
    }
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
    const Rect track = Track();
    const float size = std::max(m_barSize, SHORTEST), free = 1 - size;
    const Rect now = foreground->RectInParent();
    foreground->SetRect(
        vertical ? Rect{now.x, track.YMax() - track.height * (free * Value() + size), now.width, track.height * size}
                 : Rect{track.x + track.width * free * Value(), now.y, track.width * size, now.height});
    foreground->Object().SetActive(m_barSize < 1);
}

void ScrollBar::MoveTo(Vector2 point) {
    if (m_barSize >= 1) return;
    const float share = vertical ? 1 - ShareAt(point) : ShareAt(point);
    SetValue((share - m_barSize * 0.5f) / (1 - m_barSize));
}

}  // namespace engine
