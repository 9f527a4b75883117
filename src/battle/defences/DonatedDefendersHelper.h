#pragma once

#include <vector>

#include "battle/army/TroopModel.h"
#include "battle/defences/DefenceRules.h"
#include "core/flow/StateMachine2.h"
#include "world/entity/EntityHelper.h"

namespace game {

class DonatedDefendersHelperConfig : public DefenderTriggerConfig {
  public:
    using DefenderTriggerConfig::DefenderTriggerConfig;
};

// Releases what the owner's alliance has donated, once per battle: troops from the town hall, and in a world war the
// units of troop tactics from the stronghold.
class DonatedDefendersHelper final : public EntityHelper {
  public:
    enum State { STATE_SEARCH_FOR_ENEMY, STATE_SPAWN_DEFENDER, STATE_INACTIVE, NUM_STATES };

    using EntityHelper::EntityHelper;
    const DonatedDefendersHelperConfig& Config() const;

    void InitOnceOnCreateNew() override;
    void Reset() override;
    void OnAddedToSimulation() override;
    void SimTick() override;

    float GetRange() const override;
    bool IsLockdown() const override { return m_lockdown.IsRunning(); }
    void SetLockdown(bool onOff, double duration) override;
    bool IsInactive() const { return m_stateMachine.nextState == STATE_INACTIVE; }
    float GetTotalDamageDealt() const override { return Defence::SumOfDamageDealt(m_spawnedDefenders); }

    bool CanCreateDefenders() const { return !IsLockdown(); }
    void SpawnDefenders();  // starts the release; nothing stops it afterwards
    // These return copies, whose numTroops is a number of units.
    std::vector<TroopModel> GetDonatedTroops() const;
    std::vector<TroopModel> GetUnspawnedDefenders();

  private:
    bool IsStrongholdAtPeace() const;
    bool HasDonations() const;
    std::vector<TroopModel> GetUnitsOfDonatedTactics() const;
    void LookForEnemy();
    void SpawnTick();
    void CreateDefenders();

    StateMachine2 m_stateMachine{NUM_STATES};
    int m_spawnCooldownTimeElapsed = 0;  // milliseconds since the trigger
    StepTimer m_lockdown;
    bool m_hasSpawnedDefenders = false;
    std::vector<TroopModel> m_defenders;  // still to come out
    std::vector<engine::Ref<EntityController>> m_spawnedDefenders;
};

}  // namespace game
