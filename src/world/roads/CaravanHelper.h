#pragma once

#include "battle/ai/HomeUnitTargetSelector.h"
#include "battle/paths/WaypointHelper.h"
#include "core/flow/StateMachine.h"
#include "engine/Ref.h"
#include "world/entity/EntityHelper.h"

namespace game {

class CaravanHelperConfig {};  // a marker

// A caravan, which carries the gold that its generator makes. It walks from road to road and rests on each. When its
// city is attacked, it leaves the gold behind as a pile and flees to the town hall. Where it walks isn't saved.
class CaravanHelper final : public EntityHelper {
  public:
    static constexpr const char *STATE_IDLE = "state_idle", *STATE_MOVING = "state_moving",
                                *STATE_WORKING = "state_working", *STATE_COMBAT_IDLE = "state_combat_idle",
                                *STATE_COMBAT_FLEE = "state_combat_flee", *STATE_UPGRADING = "state_upgrading";
    static constexpr int WORK_TIME_MS = 5000;
    static constexpr float FLEE_SPEED = 2.75f;

    explicit CaravanHelper(EntityController& entity)
        : EntityHelper(entity), m_waypointer(entity), m_targetSelector(entity) {}

    void InitOnceOnCreateNew() override;
    void Reset() override;
    void OnNewWorldWakeup() override;  // it appears somewhere on the roads
    void SimTick() override;

    int32_t GetFloodSearchGridCost(GridCostParameters step) const {
        return m_targetSelector.GetFloodSearchGridCost(step);
    }
    TagEnum GetIdleAnim() const;
    void UpdateDisplay(bool forceSimulation) override;
    void Select() override;
    void Unselect() override { m_isSelected = false; }
    void OnMoveComplete(const MoveEnd& end) override;

    EntityController* DropLoot();  // null when there is nothing to drop, or it was dropped before
    int GetAvailableBattleResources(TagEnum type) const override;

  private:
    bool Is(const char* state) const { return m_stateMachine.currentState == state; }
    void Next(const char* state) { m_stateMachine.nextState = state; }
    bool Stands() const { return m_isSelected || m_isInBadLocation; }
    void ChooseTarget();
    void FindPath(engine::Vector3 from, engine::Vector3 to);
    void WalkOn();
    void Rest();
    void Flee();
    void FleeOn();

    WaypointHelper m_waypointer;
    HomeUnitTargetSelector m_targetSelector;
    StateMachine m_stateMachine;
    engine::Ref<EntityController> m_target, m_pile;
    int m_timeWorking = 0;  // milliseconds
    bool m_isSelected = false, m_isInBadLocation = false, m_lootDropped = false;
};

}  // namespace game
