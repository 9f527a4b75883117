#pragma once

#include <cstdint>

namespace game::Util {

// How many fixed steps cover the time. Single precision decides: at 0.13 s, 3.9 s are 31 steps.
int32_t FixedStepsFor(float seconds);

}  // namespace game::Util
