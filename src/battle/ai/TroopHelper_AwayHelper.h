#pragma once

#include <memory>
#include <vector>

#include "battle/ai/ITroopHelperHelper.h"
#include "battle/ai/TroopAI.h"

namespace game {

class TroopAttackHelper;
class TroopHelper;

// Owns a unit's battle AI, and picks its kind from the unit's tags. Orders go straight to it: away.AI().Rally(place).
class TroopHelper_AwayHelper final : public ITroopHelperHelper {
  public:
    TroopHelper_AwayHelper(TroopHelper& troop, TroopAttackHelper& attackHelper);  // Reset creates the AI
    ~TroopHelper_AwayHelper() override;

    TroopAI& AI() const { return *m_AI; }  // does nothing until the first Reset

    // A unit that comes from its pool or has changed sides gets a new AI; any other only drops its target.
    void Reset();
    void InitDefensiveAI();
    void SwitchToDefense();  // changes the unit's tags, too
    void DoConvert();        // call it after the tags have changed

    void SimTick() override;
    void PathTo(engine::Vector3 location, const std::function<void()>&) override { m_AI->PathTo(location); }
    UnitNodeCostData GetUnitNodeCostData() const override { return m_AI->GetUnitNodeCostData(); }

  private:
    void Replace(std::unique_ptr<TroopAI> ai, bool defends);

    TroopHelper& m_troop;
    TroopAttackHelper& m_attackHelper;
    std::unique_ptr<TroopAI> m_AI;
    std::vector<std::unique_ptr<TroopAI>> m_replaced;  // may still be on the call stack; freed at the next tick
    engine::Ref<EntityController> m_life;              // missing once the unit has been back in its pool
    bool m_defends = false;
};

}  // namespace game
