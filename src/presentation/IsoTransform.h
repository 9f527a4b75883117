#pragma once

#include "engine/Math.h"

namespace game {

// From places in the game to places on the screen and back: the ground seen from above at an angle, turned by 45
// degrees.
struct IsoTransform {
    static constexpr engine::Vector3 iso2Screen(engine::Vector3 p) {
        return {ACROSS * (p.x - p.y), UP * (p.x + p.y) - HEIGHT * p.z, DEPTH * (p.x + p.y + p.z)};
    }
    // On the ground, whatever the depth.
    static constexpr engine::Vector3 screen2Iso(engine::Vector3 s) {
        const float difference = s.x / ACROSS, sum = s.y / UP;
        return {(sum + difference) / 2, (sum - difference) / 2, 0};
    }

  private:
    // 88 pixels a cell, turned by 45 degrees about the height and 43 about the screen's width.
    static constexpr float ACROSS = 62.2254f, UP = 45.5088f, HEIGHT = 60.0159f;
    static constexpr float DEPTH = 4;
};

}  // namespace game
