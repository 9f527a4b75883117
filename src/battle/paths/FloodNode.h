#pragma once

#include <cstdint>
#include <functional>
#include <limits>

#include "engine/Math.h"

// The path search's record of a cell, and the interface through which a unit supplies cell costs.
namespace game {

struct FloodCell {
    static constexpr int32_t GRID_SIZE = 60;

    int32_t x = 0, y = 0;

    static FloodCell At(engine::Vector3 gamePosition);
    bool IsValid() const { return x >= 0 && y >= 0 && x < GRID_SIZE && y < GRID_SIZE; }
    engine::Vector3 GamePosition() const;
    friend bool operator==(FloodCell, FloodCell) = default;
};

struct FloodNode {
    static constexpr int32_t UNREACHED = std::numeric_limits<int32_t>::max();

    uint8_t worldX = 0, worldY = 0;
    // The cost function sets these while it prices the cell; they last until the searcher is reset.
    bool blocked : 1 = false, building : 1 = false, gate : 1 = false, road : 1 = false;
    bool expansion : 1 = false, wall : 1 = false, partial : 1 = false;
    bool visited = false;  // closed
    int32_t costFromStart = UNREACHED;

    FloodCell Cell() const { return {worldX, worldY}; }
    engine::Vector3 StandingPlace() const;  // on the rim of a building: off the centre, towards the outside
};

// One step into a cell.
struct GridCostParameters {
    FloodNode& node;
    bool isDiagonal = false;
    bool isComputingLandmark = false;  // leave out what depends on one unit or one target
};

// Units of a category share landmarks. Searches of `Invalid` use none.
enum class FloodSearchCategory : int32_t { BaseDefender = 0, BaseAttacker = 1, NumCategories = 2, Invalid = 3 };

struct UnitNodeCostData {
    // Obstacles are expensive, never forbidden. The searcher caches the result for each cell and direction. The
    // function of a category's first search prices its landmarks for the whole battle, so it must capture by value.
    using CostFunction = std::function<int32_t(GridCostParameters)>;

    FloodSearchCategory mCategory = FloodSearchCategory::Invalid;
    CostFunction mCostFunction;
    bool estimatesDistance = true;  // false for battering rams, which take whatever is cheapest to reach
};

}  // namespace game
