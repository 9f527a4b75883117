#pragma once

#include <cstdint>

namespace game {

// The number of a localized text. As a key it is compared and hashed by its value.
enum class LocID : int32_t { NONE = 0 };

}  // namespace game
