#include "core/UtilPlatform.h"

#include "core/ApplicationHooks.h"

namespace game::Util {

bool IsMobileDevice() {
    const auto state = Application().DescribeState();
    return IsReallyMobileDevice() || (state && state->mobileDebug);
}

}  // namespace game::Util
