/*
 * Eases a displayed amount towards its target: the setters record what changed, and Follow, given
 * the elapsed seconds, moves the amount and writes the label and the bar.
 */
#include "ui/hud/HudCounter.h"

#include <cmath>

#include "content/texts/MiscMessageMgr.h"
#include "core/text/NumericFormatter.h"
#include "engine/ui/Templates.h"

namespace game {

namespace {

const engine::TemplateComponent<HudCounter> s_hudCounter("HudCounter");

}  // namespace

void HudCounter::SetTarget(int32_t value) {
    if (value == m_target) return;
    m_target = value;
    m_dirty = true;
}

void HudCounter::SetMax(int32_t value) {
    if (value == m_maximum) return;
    m_maximum = value;
    m_dirty = true;
    maxAmount->SetText(MiscMessageMgr::GetWithLoc("hud_max") + " " + NumericFormatter::ToDelimitedString(value));
}

void HudCounter::Follow(float seconds) {
    constexpr double SPEED = 10;  // in a tenth of a second it is there
    if (!m_dirty && m_shown == m_target) return;
    m_dirty = false;
    // At 0.02 seconds a fifth of the gap closes, so 100 on its way to 200 becomes 120; from 0.1
    // seconds on, the clamp lands on the target instead of overshooting.
    m_shown += (m_target - m_shown) * std::clamp(SPEED * seconds, 0.0, 1.0);
    if (std::abs(m_target - m_shown) < 0.5) m_shown = m_target;
    curAmount->SetText(NumericFormatter::ToDelimitedString(static_cast<int64_t>(std::nearbyint(m_shown))));
    if (m_maximum >= 1) progressBar->SetValue(static_cast<float>(m_shown / m_maximum));
}

}  // namespace game
