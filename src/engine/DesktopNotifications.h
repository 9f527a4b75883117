#pragma once

#include <string>

// The notifications that the desktop shows beside its other programs' ones. Main thread only.
namespace engine::DesktopNotifications {

bool AreServed();  // the desktop has a service for them, and it answers
void Show(int id, const std::string& title, const std::string& body);
void Withdraw(int id);
int TakeClicked();  // the id of one that the player has clicked since the last call; 0: none

}  // namespace engine::DesktopNotifications
