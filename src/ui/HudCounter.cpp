/*
 * Lets a shown amount run after its true one: the setters store values and mark the counter dirty,
 * and Update moves the number and the bar.
 */
#include "ui/HudCounter.h"

#include <cmath>

#include "content/MiscMessageMgr.h"
#include "core/NumericFormatter.h"
#include "engine/ui/Widgets.h"

namespace game {

HudCounter::HudCounter(engine::Controller* hud, const char* container, const char* current, const char* max,
                       const char* bar)
    : m_container(hud, container), m_current(hud, current), m_max(hud, max), m_progressBar(hud, bar) {}

void HudCounter::SetTarget(int32_t value) {
    if (value == m_target) return;
    m_target = value;
    m_dirty = true;
}

void HudCounter::SetMax(int32_t value) {
    if (value == m_maximum) return;
    m_maximum = value;
    m_dirty = true;
    m_max->SetText(MiscMessageMgr::GetWithLoc("hud_max") + " " + NumericFormatter::ToDelimitedString(value));
}

void HudCounter::Update(float seconds) {
    constexpr double SPEED = 10;  // in a tenth of a second it is there
    // The flag forces a redraw when only the maximum has changed.
    if (!m_dirty && m_shown == m_target) return;
    m_dirty = false;
    // Closes a share of the remaining gap: from 0 to 1000 in frames of 0.05 s it shows 500, 750,
    // 875. The clamp keeps a long frame from overshooting.
    m_shown += (m_target - m_shown) * std::clamp(SPEED * seconds, 0.0, 1.0);
    if (std::abs(m_target - m_shown) < 0.5) m_shown = m_target;
    m_current->SetText(NumericFormatter::ToDelimitedString(static_cast<int64_t>(std::nearbyint(m_shown))));
    if (m_maximum >= 1) m_progressBar->SetValue(static_cast<float>(m_shown / m_maximum));
}

}  // namespace game
