#pragma once

#include <cstdint>

namespace game {

// The sizes that hash tables grow to: the first prime of the size table that is at least x.
int32_t ToPrime(int32_t x);

}  // namespace game
