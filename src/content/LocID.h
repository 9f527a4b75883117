#pragma once

#include <cstdint>

namespace game {

// The number of a localized text.
enum class LocID : int32_t { NONE = 0 };

}  // namespace game
