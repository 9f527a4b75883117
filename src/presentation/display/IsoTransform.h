#pragma once

#include "engine/Math.h"

namespace game {

// From places in the game to places in the scene and back. The ground is seen from above at an angle: the game's x runs
// to the upper right, y to the upper left. What stands further up is further away.
struct IsoTransform {
    static constexpr float UNIT_SCALE = 88;  // scene units a cell before the turn

    // z is the drawing depth: the smaller, the nearer.
    static constexpr engine::Vector3 iso2Screen(engine::Vector3 p) {
        return {ACROSS * (p.x - p.y), UP * (p.x + p.y) - HEIGHT * p.z, DEPTH * (p.x + p.y + p.z)};
    }
    // The place on the ground, whatever the depth.
    static constexpr engine::Vector3 screen2Iso(engine::Vector3 s) {
        const float difference = s.x / ACROSS, sum = s.y / UP;
        return {(sum + difference) / 2, (sum - difference) / 2, 0};
    }

    static constexpr IsoTransform getInstance() { return {}; }
    constexpr engine::Vector3 isoToScreen(engine::Vector3 p) const { return iso2Screen(p); }
    constexpr engine::Vector3 screenToIso(engine::Vector3 s) const { return screen2Iso(s); }

  private:
    // Turned by 45 degrees about the height, then by 43 about the screen's width.
    static constexpr float ACROSS = UNIT_SCALE * 0.70710678f, UP = ACROSS * 0.73135370f;
    static constexpr float HEIGHT = UNIT_SCALE * 0.68199836f;
    static constexpr float DEPTH = 4;
};

}  // namespace game
