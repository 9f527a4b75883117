/*
 * Keeps scheduled and displayed notifications in two lists and mirrors both in one text file,
 * which is rewritten whole after a change. Most calls reach the lists through OpenNotifications,
 * which loads the file on first use. Update moves what is due from the first list to the second,
 * saves, shows it on the desktop and then tells the callback. A click comes back through Update to
 * Respond, which keeps the data for TakeRespondedData and dismisses the notification.
 */
#include "engine/LocalNotifications.h"

#include <fmt/format.h>

#include <algorithm>
#include <charconv>
#include <filesystem>
#include <utility>

#include "engine/Clock.h"
#include "engine/DesktopNotifications.h"
#include "engine/Device.h"
#include "engine/Files.h"
#include "engine/graphics/Renderer.h"

namespace engine {
namespace {

// An empty path means that no file has been opened yet. lastId is the highest id met so far, and
// lastData lives only in memory.
struct NotificationState {
    std::string path;
    std::vector<LocalNotification> scheduled, displayed;
    std::string lastData;
    std::function<void(const LocalNotification&)> received;
    int lastId = 0;
};
NotificationState s_notifications;

NotificationState& OpenNotifications() {
    if (s_notifications.path.empty()) LocalNotifications::Open(Device::DataFolder() + "/notifications");
    return s_notifications;
}

// The order of these eight fields is the file format, and ReadNotification must match it.
// JoinFields escapes line breaks, so one notification stays on one line.
std::string WriteNotification(const LocalNotification& n, bool displayed) {
    return JoinFields({displayed ? "displayed" : "scheduled", fmt::to_string(n.id),
                       fmt::to_string(n.deliveryUtcMilliseconds), n.group, n.data, n.title, n.subtitle, n.body});
}

bool ReadNotification(std::string_view line) {
    const auto fields = SplitFields(line);
    LocalNotification n;
    const auto number = [](const std::string& text, auto& value) {
        return std::from_chars(text.data(), text.data() + text.size(), value).ec == std::errc();
    };
    // The count is checked first, which makes the indexing after it valid.
    if (fields.size() != 8 || !number(fields[1], n.id) || !number(fields[2], n.deliveryUtcMilliseconds)) return false;
    n.group = fields[3];
    n.data = fields[4];
    n.title = fields[5];
    n.subtitle = fields[6];
    n.body = fields[7];
    // Keeps new ids clear of loaded ones: after reading 3 and 7, the next chosen id is 8.
    s_notifications.lastId = std::max(s_notifications.lastId, n.id);
    (fields[0] == "displayed" ? s_notifications.displayed : s_notifications.scheduled).push_back(std::move(n));
    return true;
}

void SaveNotifications() {
    std::string text;
    for (const auto& n : s_notifications.scheduled) text += WriteNotification(n, false) + "\n";
    for (const auto& n : s_notifications.displayed) text += WriteNotification(n, true) + "\n";
    WriteFileAtomically(s_notifications.path, text);
}

void RemoveNotification(std::vector<LocalNotification>& from, int id) {
    // erase_if returns how many it removed, so an unknown id causes no write.
    if (std::erase_if(from, [id](const LocalNotification& n) { return n.id == id; })) SaveNotifications();
}

void RemoveNotifications(std::vector<LocalNotification>& from) {
    if (from.empty()) return;
    from.clear();
    SaveNotifications();
}

}  // namespace

namespace LocalNotifications {

void Open(const std::string& path) {
    // Drops the lists, the untaken data and the last id of the previous file, but carries the
    // callback over, so SetReceived may come before the first opening.
    s_notifications = {path, {}, {}, {}, std::move(s_notifications.received), 0};
    std::string text;
    if (!std::filesystem::exists(path) || !ReadFile(path, text)) return;
    bool broken = false;
    for (size_t start = 0; start < text.size();) {
        // Without a final line break find returns npos, which min cuts to the end of the text. For
        // "ab\ncd" the lines end at 2 and 5.
        const size_t end = std::min(text.find('\n', start), text.size());
        // ReadNotification stands before the ||, so the lines after a broken one are still read.
        broken = !ReadNotification(std::string_view(text).substr(start, end - start)) || broken;
        start = end + 1;
    }
    // What could be read stays in memory, and the next save starts a new file at the old path.
    if (broken) KeepFileAside(path);
}

// A given id also raises lastId, so later choices start above it. Only the scheduled list is
// searched for the same id; a displayed notification with that id stays. The replacement goes to
// the end of the list.
int Schedule(LocalNotification notification) {
    NotificationState& state = OpenNotifications();
    if (notification.id == 0) notification.id = state.lastId + 1;
    state.lastId = std::max(state.lastId, notification.id);
    const int id = notification.id;
    std::erase_if(state.scheduled, [id](const LocalNotification& n) { return n.id == id; });
    state.scheduled.push_back(std::move(notification));
    SaveNotifications();
    return id;
}

void Cancel(int id) {
    RemoveNotification(OpenNotifications().scheduled, id);
}
void CancelAll() {
    RemoveNotifications(OpenNotifications().scheduled);
}
const std::vector<LocalNotification>& Scheduled() {
    return OpenNotifications().scheduled;
}
const std::vector<LocalNotification>& Displayed() {
    return OpenNotifications().displayed;
}
void Dismiss(int id) {
    DesktopNotifications::Withdraw(id);
    RemoveNotification(OpenNotifications().displayed, id);
}
void DismissAll() {
    // Withdraws first, because the ids are known only from the list that is cleared next.
    for (const LocalNotification& n : OpenNotifications().displayed) DesktopNotifications::Withdraw(n.id);
    RemoveNotifications(OpenNotifications().displayed);
}

// Copies the data before Dismiss removes its notification. An id that isn't displayed leaves the
// earlier data as it was.
void Respond(int id) {
    for (const LocalNotification& n : OpenNotifications().displayed)
        if (n.id == id) s_notifications.lastData = n.data;
    Dismiss(id);
}
std::string TakeRespondedData() {
    return std::exchange(s_notifications.lastData, {});
}

bool AreAllowed() {
    return Renderer::Mode() != RenderMode::Window || DesktopNotifications::AreServed();
}

void SetReceived(std::function<void(const LocalNotification&)> received) {
    s_notifications.received = std::move(received);
}

// Works on the state directly and doesn't load the file for the schedule, so saved notifications
// count once another call has opened it.
void Update() {
    NotificationState& state = s_notifications;
    // 0 means that nothing was clicked. This comes before the early return below, since a click
    // can arrive when nothing is scheduled any more.
    if (const int clicked = DesktopNotifications::TakeClicked()) {
        Respond(clicked);
        Renderer::RaiseWindow();  // the desktop doesn't do that by itself
    }
    if (state.scheduled.empty()) return;  // so a program without notifications never opens the file
    const int64_t now = Clock::UtcMilliseconds();
    std::vector<LocalNotification> due;
    std::erase_if(state.scheduled, [&](LocalNotification& n) {
        if (n.deliveryUtcMilliseconds > now) return false;
        due.push_back(std::move(n));
        return true;
    });
    if (due.empty()) return;
    // Copies rather than moves, because `due` is still needed for the desktop and the callback.
    state.displayed.insert(state.displayed.end(), due.begin(), due.end());
    // Saved before anything is shown, so a crash after this point doesn't make the same
    // notifications due again at the next start.
    SaveNotifications();
    if (Renderer::Mode() == RenderMode::Window)
        for (const LocalNotification& n : due) DesktopNotifications::Show(n.id, n.title, n.body);
    // The callback may call SetReceived, Schedule or Dismiss: this copy keeps the running function
    // alive, and the loop goes over `due`, which those calls don't touch.
    const auto received = state.received;
    for (const LocalNotification& n : due)
        if (received) received(n);
}

}  // namespace LocalNotifications
}  // namespace engine
