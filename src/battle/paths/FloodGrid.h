#pragma once

#include <array>
#include <cstdint>

#include "battle/paths/FloodNode.h"

// How searchers and landmarks number their cells. A border of one cell surrounds the grid, so that a neighbour is
// always at a fixed offset and needs no bounds check.
namespace game::FloodGrid {

inline constexpr int32_t STRIDE = FloodCell::GRID_SIZE + 2;
inline constexpr int32_t COUNT = STRIDE * STRIDE;

constexpr int32_t IndexOf(FloodCell cell) {
    return (cell.x + 1) * STRIDE + cell.y + 1;
}
constexpr FloodCell CellOf(int32_t index) {
    return {index / STRIDE - 1, index % STRIDE - 1};
}

struct Step {
    int32_t offset;
    bool isDiagonal;
};
// The order decides between equally good paths, and with that the course of battles.
inline constexpr std::array<Step, 8> STEPS = {{{-STRIDE - 1, true},
                                               {-STRIDE, false},
                                               {-STRIDE + 1, true},
                                               {-1, false},
                                               {1, false},
                                               {STRIDE - 1, true},
                                               {STRIDE, false},
                                               {STRIDE + 1, true}}};

}  // namespace game::FloodGrid
