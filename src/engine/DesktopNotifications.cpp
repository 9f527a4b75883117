/*
 * Shows desktop notifications, withdraws them and reports clicks on them, over a private
 * connection to the D-Bus session bus. Show waits for the desktop's answer and stores the number
 * it assigned under the caller's id. Withdraw uses that map to get from the id to the number, and
 * TakeClicked to get from a clicked number back to the id. Without a connection the functions give
 * up quietly.
 */
#include "engine/DesktopNotifications.h"

#include <dbus/dbus.h>

#include <map>
#include <memory>

#include "engine/Report.h"

namespace engine {
namespace {

constexpr const char *SERVICE = "org.freedesktop.Notifications", *PLACE = "/org/freedesktop/Notifications";
constexpr int ANSWER_MILLISECONDS = 300;  // a notification is rare, and nobody looks at the game then

struct FreeMessage {
    void operator()(DBusMessage* message) const { dbus_message_unref(message); }
};
using Message = std::unique_ptr<DBusMessage, FreeMessage>;

std::map<int, dbus_uint32_t> s_shownNotifications;  // the desktop's ids by ours

// Returns null without a session bus.
DBusConnection* DesktopBus() {
    // Tried once only: after a failure or a lost connection this stays null for the rest of the
    // run.
    static DBusConnection* const bus = [] {
        DBusConnection* connection = dbus_bus_get_private(DBUS_BUS_SESSION, nullptr);
        if (!connection) return connection;
        // By default libdbus ends the whole process when the bus goes away.
        dbus_connection_set_exit_on_disconnect(connection, false);
        // The bus delivers broadcast signals only to connections that asked for them with such a
        // rule.
        dbus_bus_add_match(connection, "type='signal',interface='org.freedesktop.Notifications'", nullptr);
        return connection;
    }();
    return bus && dbus_connection_get_is_connected(bus) ? bus : nullptr;
}

// The service's name is also the name of its interface, so it is passed twice.
Message Call(const char* operation) {
    return Message(dbus_message_new_method_call(SERVICE, PLACE, SERVICE, operation));
}

// Blocks the calling thread until the answer or the time limit; a timeout or an error reply gives
// null. Callers check DesktopBus() first.
Message Ask(const Message& question) {
    return Message(
        dbus_connection_send_with_reply_and_block(DesktopBus(), question.get(), ANSWER_MILLISECONDS, nullptr));
}

}  // namespace

bool DesktopNotifications::AreServed() {
    return DesktopBus() && Ask(Call("GetServerInformation"));
}

void DesktopNotifications::Show(int id, const std::string& title, const std::string& body) {
    if (!DesktopBus()) return;
    // libdbus takes the address of each argument, so even constants need a variable.
    const char *game = "", *icon = "", *summary = title.c_str(), *text = body.c_str(), *action = "default", *label = "";
    // Zero asks for a new notification instead of replacing one.
    const dbus_uint32_t replaced = 0;
    // -1 leaves the duration to the desktop.
    const dbus_int32_t lasting = -1;
    const Message question = Call("Notify");
    dbus_message_append_args(question.get(), DBUS_TYPE_STRING, &game, DBUS_TYPE_UINT32, &replaced, DBUS_TYPE_STRING,
                             &icon, DBUS_TYPE_STRING, &summary, DBUS_TYPE_STRING, &text, DBUS_TYPE_INVALID);
    DBusMessageIter arguments, list;
    dbus_message_iter_init_append(question.get(), &arguments);
    // Actions come as pairs of key and label. The key "default" stands for a click on the
    // notification itself, which TakeClicked() waits for.
    dbus_message_iter_open_container(&arguments, DBUS_TYPE_ARRAY, "s", &list);
    dbus_message_iter_append_basic(&list, DBUS_TYPE_STRING, &action);
    dbus_message_iter_append_basic(&list, DBUS_TYPE_STRING, &label);
    dbus_message_iter_close_container(&arguments, &list);
    // The hints are empty, but the call's signature demands the dictionary.
    dbus_message_iter_open_container(&arguments, DBUS_TYPE_ARRAY, "{sv}", &list);
    dbus_message_iter_close_container(&arguments, &list);
    dbus_message_iter_append_basic(&arguments, DBUS_TYPE_INT32, &lasting);
    const Message answer = Ask(question);
    dbus_uint32_t number = 0;
    if (answer && dbus_message_get_args(answer.get(), nullptr, DBUS_TYPE_UINT32, &number, DBUS_TYPE_INVALID))
        s_shownNotifications[id] = number;
    else
        Report(Severity::Info, "The desktop doesn't show a notification: " + title);
}

void DesktopNotifications::Withdraw(int id) {
    const auto shown = s_shownNotifications.find(id);
    if (shown == s_shownNotifications.end() || !DesktopBus()) return;
    const Message order = Call("CloseNotification");
    dbus_message_append_args(order.get(), DBUS_TYPE_UINT32, &shown->second, DBUS_TYPE_INVALID);
    dbus_connection_send(DesktopBus(), order.get(), nullptr);
    // From here on a late click on it is no longer reported.
    s_shownNotifications.erase(shown);
}

int DesktopNotifications::TakeClicked() {
    if (s_shownNotifications.empty() || !DesktopBus()) return 0;
    // A timeout of 0 takes what has arrived without waiting.
    dbus_connection_read_write(DesktopBus(), 0);
    while (const Message signal{dbus_connection_pop_message(DesktopBus())}) {
        dbus_uint32_t number = 0;
        if (!dbus_message_is_signal(signal.get(), SERVICE, "ActionInvoked")) continue;
        if (!dbus_message_get_args(signal.get(), nullptr, DBUS_TYPE_UINT32, &number, DBUS_TYPE_INVALID)) continue;
        // If id 7 was shown as number 42, a signal with 42 returns 7. Numbers that aren't in the
        // map are passed over, and further signals stay queued for the next call. An id of 0 would
        // look like no click.
        for (const auto& [id, shown] : s_shownNotifications)
            if (shown == number) return id;
    }
    return 0;
}

}  // namespace engine
