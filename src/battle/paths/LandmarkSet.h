#pragma once

#include <array>
#include <cstdint>

#include "battle/paths/FloodGrid.h"

namespace game {

// The cheapest routes from the middles of the grid's four borders to every cell. They sharpen the search's estimate:
// the way from A to B costs at least cost(landmark, B) - cost(landmark, A).
class LandmarkSet {
  public:
    static constexpr int32_t NUM_LANDMARKS = 4;
    using Costs = std::array<int32_t, NUM_LANDMARKS>;

    explicit LandmarkSet(UnitNodeCostData::CostFunction costFunction) : mCostFunction(std::move(costFunction)) {}

    int32_t NumValidLandmarks() const { return mNumValidLandmarks; }
    bool IsUpToDate() const { return mNumValidLandmarks == NUM_LANDMARKS; }
    void MarkDirty();       // no landmark gives a bound until it is recomputed
    void UpdateLandmark();  // recomputes the first one that is out of date

    // From each landmark to a cell; 0 for landmarks that are out of date, which makes their bound 0.
    const Costs& GetCosts(int32_t cellIndex) const { return m_costs[cellIndex]; }

  private:
    UnitNodeCostData::CostFunction mCostFunction;
    void PriceCells();

    int32_t mNumValidLandmarks = 0;
    std::array<std::array<int32_t, 2>, FloodGrid::COUNT> m_stepCosts{};  // straight, diagonal
    std::array<Costs, FloodGrid::COUNT> m_costs{};
};

}  // namespace game
