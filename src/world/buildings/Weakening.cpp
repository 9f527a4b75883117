#include "world/buildings/Weakening.h"

#include <utility>

#include "engine/Clock.h"
#include "presentation/display/Display.h"
#include "world/entity/EntityController.h"
#include "world/entity/SleepingEntities.h"

namespace game {

// A wall that was weakened when its battle ended comes back from the pool, and must not blink at home.
void Weakening::Reset() {
    Stop();
    m_attackTime = 0;
}

void Weakening::Start(double duration, float percent) {
    m_durationWeakened = duration;
    m_startTimeWeakened = m_attackTime;
    m_amountWeakened = percent;
    m_weakened = true;
    SleepingEntities::WakeUp(ec);
    if (!ec.display) return;
    ec.display->SetCombatBlinking(true);
    ec.display->SetOverlayColor(Display::COLOR_WEAKEN_OVERLAY);
}

void Weakening::Stop() {
    m_amountWeakened = 0;
    if (!std::exchange(m_weakened, false) || !ec.display) return;
    ec.display->SetCombatBlinking(false);
    ec.display->ClearOverlayColor();
}

// m_attackTime doesn't advance while the entity sleeps. That is fine, as only the time since Start counts.
void Weakening::Tick() {
    m_attackTime += engine::Clock::FixedStep();
    if (m_weakened && m_attackTime - m_startTimeWeakened >= m_durationWeakened) Stop();
}

}  // namespace game
