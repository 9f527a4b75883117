#pragma once

#include "battle/ai/HomeUnitTargetSelector.h"
#include "battle/paths/WaypointHelper.h"
#include "core/flow/StateMachine.h"
#include "world/entity/EntityHelper.h"

namespace game {

class FaunaHelperConfig {};  // a marker

// A wild animal: it grazes, wanders along the rim of the forest, stands while it is hunted, runs off after a miss, and
// disappears in a city that others attack or visit. HuntableHelper knows whether it is dead or flees.
class FaunaHelper final : public EntityHelper {
  public:
    static constexpr const char *STATE_THINKING = "state_thinking", *STATE_GRAZING = "state_grazing",
                                *STATE_MOVING = "state_moving", *STATE_DEAD = "state_dead",
                                *STATE_HUNTED_START = "state_hunted_start", *STATE_HUNTED_CHASE = "state_hunted_chase",
                                *STATE_RUN_FOR_HILLS = "run_for_hills", *STATE_HIDE_IN_HILLS = "hide_in_hills";

    explicit FaunaHelper(EntityController& entity)
        : EntityHelper(entity), m_waypointer(entity), m_targetSelector(entity) {}

    void InitOnceOnCreateNew() override;
    void Reset() override;
    void OnAddedToSimulation() override;
    void SimTick() override;

    void StartHunt() { m_stateMachine.nextState = STATE_HUNTED_START; }
    void Flee() { m_stateMachine.nextState = STATE_HUNTED_CHASE; }
    void OnDeath() override { m_stateMachine.nextState = STATE_DEAD; }
    void DoBuyThrough() { OnDeath(); }
    bool IsDead() const override { return m_stateMachine.currentState == STATE_DEAD; }
    bool IsFleeing() const { return m_stateMachine.currentState == STATE_HUNTED_CHASE; }
    void OnTerrainTap(engine::Vector3) {}

    void Select() override;
    void Unselect() override { m_isSelected = false; }

  private:
    bool Is(const char* state) const { return m_stateMachine.currentState == state; }
    void Next(const char* state) { m_stateMachine.nextState = state; }
    void FindPath(engine::Vector3 place);
    void Graze();
    void BeginFlight();
    void GoOnFleeing();
    void Move();

    WaypointHelper m_waypointer;
    HomeUnitTargetSelector m_targetSelector;
    StateMachine m_stateMachine;
    bool m_isSelected = false, m_speedBoost = false;
    float m_speed = 0, m_timeWorking = 0, m_grazeTime = 0;  // seconds
};

}  // namespace game
