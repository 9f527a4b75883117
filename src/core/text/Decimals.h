#pragma once

#include <cmath>

#include "engine/Math.h"

// Times and their scales keep only so many decimals; further ones are dropped, not rounded. The result is finite,
// whatever a file has said.
namespace game {

inline float CutToHundredths(float value) {
    const auto whole = static_cast<float>(engine::RoundTowardZero(value));
    return whole + static_cast<float>(engine::RoundTowardZero((value - whole) * 100.0f)) / 100.0f;
}

inline double CutToThousandths(double value) {
    return engine::RoundTowardZero(value) + engine::RoundTowardZero(std::fmod(value * 1000, 1000)) / 1000.0;
}

}  // namespace game
