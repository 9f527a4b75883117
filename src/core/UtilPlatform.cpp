/*
 * Keeps the switch for developer tools, off until SetDeveloperTools turns it on, and lets the
 * application's debug state make a device count as mobile.
 */
#include "core/UtilPlatform.h"

#include "core/ApplicationHooks.h"

namespace game::Util {
namespace {

bool s_hasDeveloperTools = false;

}  // namespace

bool HasDeveloperTools() {
    return s_hasDeveloperTools;
}

void SetDeveloperTools(bool on) {
    s_hasDeveloperTools = on;
}

bool IsMobileDevice() {
    const auto state = Application().DescribeState();
    return IsReallyMobileDevice() || (state && state->mobileDebug);
}

}  // namespace game::Util
