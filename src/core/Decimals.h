#pragma once

#include <cmath>

// Times and their scales keep only so many decimals; further ones are dropped, not rounded.
namespace game {

inline float CutToHundredths(float value) {
    const float whole = std::trunc(value);
    return whole + std::trunc((value - whole) * 100.0f) / 100.0f;
}

inline double CutToThousandths(double value) {
    return std::trunc(value) + std::trunc(std::fmod(value * 1000, 1000)) / 1000;
}

}  // namespace game
