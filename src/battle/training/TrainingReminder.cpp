/*
 * Times a repeating text over a building and shows it. IsDue measures the time since the last
 * start against an interval that grows by GlobalVars::ReminderTime with each Postpone, until
 * Restart sets it back. Remind doesn't postpone, so the caller has to do that.
 */
#include "battle/training/TrainingReminder.h"

#include "app/Main.h"
#include "config/settings/CitySettings.h"
#include "content/texts/MiscMessageMgr.h"
#include "core/random/UtilRandom.h"
#include "ui/overlays/BubbleText.h"

namespace game {

void TrainingReminder::Restart() {
    m_reminderInterval = 0;
    Postpone();
}

bool TrainingReminder::IsDue() const {
    return Main::getTime() - m_reminderStartTime > m_reminderInterval;
}

void TrainingReminder::Remind(const EntityController& building, std::string_view textId, engine::Color color) {
    constexpr int32_t CHANCE_PERCENT = 60;
    const bool isShown = Util::RandomRange(0, 100) < CHANCE_PERCENT || m_force;
    if (isShown) BubbleText::Fire(MiscMessageMgr::GetWithLoc(textId), building, color);
    m_force = !isShown;
}

// The random offset keeps the buildings from showing their texts all at once.
void TrainingReminder::Postpone() {
    constexpr float MAX_OFFSET_SECONDS = 15;
    m_reminderInterval += GlobalVars::ReminderTime;
    // The start lies up to 15 seconds ahead, so the difference in IsDue begins at or below zero
    // and the offset adds to the interval.
    m_reminderStartTime = Main::getTime() + Util::RandomFloatBetween(0, MAX_OFFSET_SECONDS);
}

}  // namespace game
