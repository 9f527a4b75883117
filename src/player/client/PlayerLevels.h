#pragma once

#include <cstdint>

namespace game::PlayerLevels {

inline constexpr int32_t END = 500;  // the last level is the one before

// The experience at which a level begins: 100 for the second, and each step 105 more than the one before.
constexpr int32_t GetTotalXPForLevel(int32_t level) {
    const int32_t passed = level - 1;
    return 100 * passed + 105 * passed * (passed - 1) / 2;
}

}  // namespace game::PlayerLevels
