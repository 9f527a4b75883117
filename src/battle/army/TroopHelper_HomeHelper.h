#pragma once

#include "battle/ai/HomeUnitTargetSelector.h"
#include "battle/ai/ITroopHelperHelper.h"
#include "battle/paths/WaypointHelper.h"
#include "engine/Ref.h"

namespace game {

class TroopHelper;

// Steers a unit in the home city: it walks where it is sent, and then stands and fidgets now and then.
class TroopHelper_HomeHelper final : public ITroopHelperHelper {
  public:
    explicit TroopHelper_HomeHelper(TroopHelper& troop);

    void Reset();
    void SimTick() override;
    void PathTo(engine::Vector3 location, const std::function<void()>& onComplete) override;
    UnitNodeCostData GetUnitNodeCostData() const override;
    void CancelPathing();
    void CancelPathingHome();  // the walk ends in the next step, as if the unit had arrived
    bool CanSalute() const;

    engine::Ref<EntityController> home;  // paths keep clear of it

  private:
    void StandIdle();
    void TickIdle();

    EntityController& ec;
    HomeUnitTargetSelector m_targetSelector;
    WaypointHelper m_waypointer;
    float m_idleCooldown = 0;  // seconds
    bool m_playingAnimations = false, m_isMoving = false;
    std::function<void()> m_onPathToComplete;
};

}  // namespace game
