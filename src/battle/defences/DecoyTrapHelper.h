#pragma once

#include "battle/ai/AoeManager.h"
#include "core/flow/StateMachine2.h"
#include "engine/Ref.h"
#include "world/entity/EntityHelper.h"

namespace game {

struct BXmlNode;

class DecoyTrapHelperConfig {
  public:
    explicit DecoyTrapHelperConfig(const BXmlNode& node);
    AoeManager::PossibleTargets possibleTargets;
};

// The decoy that a trap releases: in pulses it makes the attackers around it rally to it, until it dies or runs out.
class DecoyTrapHelper final : public EntityHelper {
  public:
    enum State { STATE_IDLE, STATE_ACTIVE, STATE_CLEANING_UP, NUM_STATES };

    using EntityHelper::EntityHelper;

    void InitOnceOnCreateNew() override;
    void Reset() override;
    void OnAddedToSimulation() override;
    void SimTick() override;
    void OnDeath() override;

    void ActivateDecoy(EntityController& trap);
    void SetDecoyTrapEc(EntityController& trap) { m_decoyTrapEc = &trap; }
    float GetRange() const override;
    float GetDuration() const;  // seconds

  private:
    void Pulse();
    void ActiveTick();

    StateMachine2 m_stateMachine{NUM_STATES};
    engine::Ref<EntityController> m_decoyTrapEc;
    float m_battleTimer = 0, m_pulseStart = 0;  // seconds
    bool m_hasPulsed = false;
};

}  // namespace game
