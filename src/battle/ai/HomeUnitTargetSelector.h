#pragma once

#include <vector>

#include "engine/Math.h"
#include "engine/Pending.h"

namespace game {

class EntityController;

// Finds the way of somebody who walks through the home city: around buildings and walls, which can only be crossed
// where there is no other way.
class HomeUnitTargetSelector {
  public:
    explicit HomeUnitTargetSelector(const EntityController& unit) : ec(unit) {}

    PENDING("gates on the way, which then open; the search during an attack, which takes its turn among others");
    // A place for each cell, up to that of the destination. Empty, logged, when it lies outside the grid.
    std::vector<engine::Vector3> Search(engine::Vector3 from, engine::Vector3 to) const;
    int GetFloodSearchGridCost(int x, int y, bool isDiagonal) const;  // of a step into this cell

  private:
    int CheapestStep() const;

    const EntityController& ec;
};

}  // namespace game
