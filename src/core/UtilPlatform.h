#pragma once

#include <string_view>

// Queries about the build type and the device.
namespace game::Util {

bool IsMobileDevice();  // also true for a desktop that emulates one
constexpr bool IsReallyMobileDevice() {
    return false;
}
constexpr bool IsMac() {
    return false;
}
constexpr std::string_view GetLineBreak() {
    return IsMac() ? "\n" : "\r\n";
}
// Every build speaks to servers, stores its ids and logs as a shipped one does.
constexpr bool IsShipBuild() {
    return true;
}
// God mode, the time warp, logins as somebody else and the like. Off unless the program is started with
// --developer-tools, which a release refuses.
bool HasDeveloperTools();
void SetDeveloperTools(bool on);
constexpr bool IsStandAloneBuild() {
    return false;
}
constexpr bool IsFacebookGameroom() {
    return false;
}
constexpr bool IsIOS8() {
    return false;
}
constexpr bool BlockingStatChanges() {
    return false;
}

}  // namespace game::Util
