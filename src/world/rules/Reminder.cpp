/*
 * Spaces out hints by a wait that grows by ReminderTime with each Advance, and begins again at one
 * ReminderTime after Restart.
 */
#include "world/rules/Reminder.h"

#include "app/Main.h"
#include "config/settings/CitySettings.h"
#include "core/random/UtilRandom.h"

namespace game {

void Reminder::Restart() {
    Wait(GlobalVars::ReminderTime);
}

bool Reminder::IsDue() const {
    return Main::getTime() - m_reminderStartTime > m_reminderInterval;
}

bool Reminder::Advance(bool hasReason) {
    const bool isShown = hasReason && (Util::RandomRange(0, 100) < m_chancePercent || m_force);
    // Without a reason the flag stays as it is, so a hint skipped by chance is still owed at the
    // next reason.
    if (hasReason) m_force = !isShown;
    Wait(m_reminderInterval + GlobalVars::ReminderTime);
    return isShown;
}

// The random start keeps buildings from speaking all at once.
void Reminder::Wait(double seconds) {
    m_reminderInterval = seconds;
    m_reminderStartTime = Main::getTime() + Util::RandomFloatBetween(0, 15);
}

}  // namespace game
