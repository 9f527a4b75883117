#pragma once

#include <cstdint>

namespace game::Util {

// How many fixed steps cover the time. Single precision decides: at 0.13 s, 3.9 s are 31 steps.
int32_t FixedStepsFor(float seconds);

// Whether the application has run so many fixed steps, both ends included.
bool IsFixedStepCountWithin(int32_t min, int32_t max);

}  // namespace game::Util
