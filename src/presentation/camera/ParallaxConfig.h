#pragma once

namespace game {

// A background of three layers, which move and grow less the further away they are.
struct ParallaxConfig {
    struct Layer {
        float offset, anchor, move_speed, zoom_factor;
    };
    static constexpr float bgContainer_offset = 0;
    static constexpr Layer midground_close{0, 0, 8, 0.02f};
    static constexpr Layer midground_far{0, 0, 4, 0.02f};
    static constexpr Layer background{200, -800, 1, -0.05f};
};

}  // namespace game
