#pragma once

#include <memory>

#include "battle/ai/TargetSelectorSearchResult.h"
#include "battle/paths/FloodNode.h"

namespace game {

// Finds paths through the home city for troops, citizens and caravans. Walls and buildings are expensive, so a path
// crosses them only where there is no other way. It starts at `from` and has one place for each further cell.
class HomeUnitTargetSelector {
  public:
    using Completion = TargetSelectorSearchResult::Completion;

    explicit HomeUnitTargetSelector(EntityController& unit) : ec(unit) {}

    // The result is empty, and an error is logged, when an end lies outside the grid.
    TargetSelectorSearchResult Search(engine::Vector3 from, engine::Vector3 to) const;
    TargetSelectorSearchResult Search(engine::Vector3 from, engine::Vector3 to, UnitNodeCostData costs) const;
    // Runs in the search manager's next step. Without a path, the completion isn't called.
    void SearchForBattle(engine::Vector3 from, engine::Vector3 to, Completion onComplete);
    void Reset() { m_onComplete.reset(); }

    UnitNodeCostData GetUnitNodeCostData() const;  // of citizens and caravans
    int32_t GetFloodSearchGridCost(GridCostParameters step) const { return GetUnitNodeCostData().mCostFunction(step); }

  private:
    EntityController& ec;
    std::shared_ptr<Completion> m_onComplete;  // a queued search holds it weakly
};

}  // namespace game
