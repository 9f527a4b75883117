#pragma once

#include <functional>
#include <string>

namespace game {

// Asks, in the game's own popup, whether the device may be tracked for advertisements. On this platform no system
// dialog follows.
struct IDFAHelper {
    using Action = std::function<void()>;

    static bool CanShowAdTrackingPrompt();  // false once it was declined on this device
    static void ShowIngamePrompt(Action onComplete, const std::string& location);
};

}  // namespace game
