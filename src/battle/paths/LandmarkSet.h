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
    void UpdateLandmark();  // recomputes the first landmark that is out of date

    // From each landmark to a cell; 0 for landmarks that are out of date, which makes their bound 0.
    const Costs& GetCosts(int32_t cellIndex) const {
        if (m_numFlooded < mNumValidLandmarks) FloodFromValidLandmarks();
        return m_costs[cellIndex];
    }

  private:
    using StepCosts = std::array<std::array<int32_t, 2>, FloodGrid::COUNT>;  // straight, diagonal

    // The cheapest ways from one landmark, and the prices that they were found with.
    struct Flood {
        std::array<int32_t, FloodGrid::COUNT> cost{};
        StepCosts stepCosts{};
        void Update(FloodCell from, const StepCosts& prices);
    };

    UnitNodeCostData::CostFunction mCostFunction;
    void PriceCells();
    void FloodFromValidLandmarks() const;

    int32_t mNumValidLandmarks = 0;
    StepCosts m_stepCosts{};
    mutable std::array<Flood, NUM_LANDMARKS> m_floods;
    // Computed when they are first asked for: while walls fall, many landmarks go out of date unused.
    mutable int32_t m_numFlooded = 0;
    mutable std::array<Costs, FloodGrid::COUNT> m_costs{};
};

}  // namespace game
