/*
 * Converts a time to whole fixed steps, rounded up.
 */
#include "core/flow/UtilSteps.h"

#include <cmath>
#include <limits>

#include "engine/Clock.h"

namespace game::Util {

int32_t FixedStepsFor(float seconds) {
    const float steps = std::ceil(seconds / engine::Clock::FixedStep());
    constexpr float MAX_STEPS = 2147483520.0f;  // the largest that fits
    // fmax ignores a NaN and would return the lower limit, so it is caught first.
    if (std::isnan(steps)) return 0;
    return static_cast<int32_t>(std::fmin(std::fmax(steps, -MAX_STEPS), MAX_STEPS));
}

}  // namespace game::Util
