#pragma once

#include <cstdint>
#include <functional>
#include <string>
#include <vector>

// Reminders that the game schedules for times when the player isn't looking at it. The schedule is kept in a file of
// the data folder. Main thread only.
namespace engine {

struct LocalNotification {
    int id = 0;  // 0 lets the schedule choose one
    std::string title, subtitle, body;
    std::string data;   // comes back when the player opens the game through it
    std::string group;  // the channel it belongs to
    int64_t deliveryUtcMilliseconds = 0;
};

namespace LocalNotifications {

// Uses the file "notifications" of the data folder unless told otherwise.
void Open(const std::string& path);

int Schedule(LocalNotification notification);  // its id; one of the same id is replaced
void Cancel(int id);
void CancelAll();
const std::vector<LocalNotification>& Scheduled();

// The notifications that are due and haven't been dismissed.
const std::vector<LocalNotification>& Displayed();
void Dismiss(int id);
void DismissAll();

// The player opens the game through a displayed notification. Its data can be taken once.
void Respond(int id);
std::string TakeRespondedData();

// Whether the desktop shows notifications. Without a window there is none, and they count as allowed.
bool AreAllowed();

void SetReceived(std::function<void(const LocalNotification&)> received);
void Update();  // once a frame: displays the notifications that are due

}  // namespace LocalNotifications
}  // namespace engine
