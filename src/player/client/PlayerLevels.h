#pragma once

#include <algorithm>
#include <cstdint>

namespace game::PlayerLevels {

inline constexpr int32_t END = 500;  // the last level is the one before

// The experience at which a level begins: 100 for the second, and each step 105 more than the one before.
constexpr int32_t GetTotalXPForLevel(int32_t level) {
    const int32_t passed = level - 1;
    return 100 * passed + 105 * passed * (passed - 1) / 2;
}

constexpr int32_t GetLevelForTotalXP(double xp) {
    int32_t level = 1;
    while (level + 1 < END && GetTotalXPForLevel(level + 1) <= xp) ++level;
    return level;
}

// The lowest experience that leads to a level. Stored players have their level, but not the experience before it.
constexpr int32_t GetTotalXPForStoredLevel(int64_t level) {
    return GetTotalXPForLevel(static_cast<int32_t>(std::clamp<int64_t>(level, 1, END - 1)));
}

}  // namespace game::PlayerLevels
