#pragma once

#include <string>

#include "engine/Pending.h"

namespace game {

// Services of the device.
struct NativeServices {
    PENDING("notifications");
    static void StartTrackingNotifications() {}
    static void RegisterRemoteNotifications() {}
    static void RegisterLocalNotifications() {}
    // A dialog whose button opens the address in the browser.
    static void ShowNativeLinkDialog(const std::string& title, const std::string& text, const std::string& button,
                                     const std::string& link);
};

}  // namespace game
