/*
 * Switches the player's reminders by category or all at once, and tells whether all are off. The
 * state lies in the player model, so nothing is kept here.
 */
#include "services/settings/ReminderSettings.h"

#include <algorithm>

#include "app/Main.h"
#include "app/saving/MainSaving.h"
#include "content/gameconfig/GameConfig.h"
#include "player/PlayerModel.h"
#include "services/settings/NotificationConfig.h"

namespace game {

void ReminderSettings::SwitchCategory(const NotificationCategoryConfig& category, bool isOn) {
    PlayerModel& player = *Main::pm();
    std::vector<TagEnum> all = category.notifications;
    // The category's own id is switched along with its kinds, as AreAllOff asks only for the ids
    // of categories.
    all.push_back(category.id);
    for (const TagEnum kind : all) isOn ? player.RemoveNotificationSetting(kind) : player.AddNotificationSetting(kind);
    if (Main::ShouldSaveInBattle()) Main::SavePlayerModel();  // otherwise it is saved at home
}

void ReminderSettings::SwitchAll(bool isOn) {
    const auto& config = Main::gameConfig().notifConfig;
    if (!config || !Main::pm()) return;
    for (const NotificationCategoryConfig& category : config->categories) SwitchCategory(category, isOn);
}

bool ReminderSettings::AreAllOff() {
    const auto& config = Main::gameConfig().notifConfig;
    // With no categories none_of would be true and everything would count as off, so this case is
    // answered before it.
    if (!config || config->categories.empty() || !Main::pm()) return false;
    return std::ranges::none_of(config->categories,
                                [](const auto& category) { return Main::pm()->HasNotificationSetting(category.id); });
}

}  // namespace game
