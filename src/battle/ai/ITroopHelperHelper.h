#pragma once

#include <functional>

#include "battle/paths/FloodNode.h"
#include "engine/Math.h"

namespace game {

// Steers a unit: its home helper in the city, its away helper in battle.
class ITroopHelperHelper {
  public:
    virtual ~ITroopHelperHelper() = default;

    virtual void SimTick() = 0;
    virtual void PathTo(engine::Vector3 location, const std::function<void()>& onComplete) = 0;
    virtual UnitNodeCostData GetUnitNodeCostData() const = 0;
    int32_t GetFloodSearchGridCost(GridCostParameters step) const { return GetUnitNodeCostData().mCostFunction(step); }
};

}  // namespace game
