#pragma once

#include <string>

namespace game {

// Services of the device: mails to the support, dialogs that lead to a page, permission for reminders.
struct NativeServices {
    static void InitiateCSEmail();  // a request for help, in the player's mail program
    static void InitiateFeedbackEmail();

    static bool AllowedLocalNotifications();
    // Nothing has to be registered here, and nobody sends messages from outside.
    static void StartTrackingNotifications() {}
    static void RegisterRemoteNotifications() {}
    static void RegisterLocalNotifications() {}
    // A dialog whose button opens the address in the browser. With `restarts`, the game starts again afterwards, for
    // cases in which it can't continue.
    static void ShowNativeLinkDialog(const std::string& title, const std::string& text, const std::string& button,
                                     const std::string& link, bool restarts = false);
};

}  // namespace game
