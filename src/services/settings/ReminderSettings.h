#pragma once

namespace game {

struct NotificationCategoryConfig;

// What the player wants to be reminded of. The choice belongs to the player, whatever the device.
namespace ReminderSettings {

void SwitchCategory(const NotificationCategoryConfig& category, bool isOn);
void SwitchAll(bool isOn);
bool AreAllOff();

}  // namespace ReminderSettings
}  // namespace game
