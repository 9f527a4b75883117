#pragma once

#include <cstdint>

namespace game {

// The shape of a wall piece: which way it runs, and where others join it.
enum class WallType : int32_t { NE, NW, N, S, E, W, X, NE_T, NW_T, SE_T, SW_T, NONE };

constexpr const char* ToText(WallType type) {
    constexpr const char* NAMES[] = {"NE", "NW", "N", "S", "E", "W", "X", "NE_T", "NW_T", "SE_T", "SW_T", "NONE"};
    return NAMES[static_cast<int32_t>(type)];
}

}  // namespace game
