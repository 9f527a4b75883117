#pragma once

#include <vector>

#include "battle/army/TroopModel.h"
#include "battle/defences/DefenceRules.h"
#include "core/flow/StateMachine2.h"
#include "world/entity/EntityHelper.h"

namespace game {

using GeneralDefenceConfig = DefenderTriggerConfig;

// The generals posted at a building: the base of GeneralHelper, GeneralDefenderHelper and EventGeneralBuildingHelper.
// When an enemy comes near they come out one by one, each followed by its retinue, once per battle.
class GeneralDefence : public EntityHelper {
  public:
    using Generals = std::vector<TagEnum>;
    enum State { STATE_SEARCH_FOR_ENEMY, STATE_SPAWN_DEFENDER, STATE_INACTIVE, NUM_STATES };

    using EntityHelper::EntityHelper;
    // True in a world war: the generals assigned for it defend instead of the active ones.
    static bool WarGeneralsDefend();

    void InitOnceOnCreateNew() override;
    void Reset() override;
    void OnAddedToSimulation() override;
    void SimTick() override;

    float GetRange() const override;
    bool IsLockdown() const override { return m_lockdown.IsRunning(); }
    void SetLockdown(bool onOff, double duration) override;
    bool IsInactive() const { return m_stateMachine.nextState == STATE_INACTIVE; }
    float GetTotalDamageDealt() const override { return Defence::SumOfDamageDealt(m_spawnedDefenders); }

    const Generals& GetActiveGenerals() const { return m_activeGeneral; }
    const Generals& GetWorldWarGenerals() const { return m_worldWarGenerals; }
    void SetActiveGeneral(TagEnum general);  // saves the building; refuses one that is active already
    void DeactivateGeneral(TagEnum general);
    void DeactivateGenerals();
    void SetActiveWorldWarGeneral(TagEnum general);
    void RemoveActiveWorldWarGeneral(TagEnum general) { std::erase(m_worldWarGenerals, general); }
    void ClearActiveWarGenerals() { m_worldWarGenerals.clear(); }

    int DefenderWaveSize() const { return static_cast<int>(GetDefendingGenerals().size()); }
    bool CanCreateDefenders() const;
    int GetDefenderLevel() const;  // of the next general to come out
    int GetGeneralsInCastle() const;
    std::vector<TroopModel> GetUnspawnedDefenders();
    void FillInfoBarDataList(std::vector<InfoBarData>& list, bool includeBonuses, bool simple) override;

    // The troops that follow a general of the building's owner: none without the technology.
    static std::vector<TroopModel> GetRetinue(const EntityController& building, TagEnum general);

  protected:
    virtual const GeneralDefenceConfig& DefenceConfig() const = 0;
    virtual bool DefendsNow() const = 0;
    virtual void TickAtHome() {}
    virtual void OnGeneralsOrStateChanged() {}
    virtual bool IsEnemy(const EntityController& unit) const;  // called for units in range
    virtual void OnGeneralSent(TagEnum general);
    bool IsWaitingForEnemy() const { return m_stateMachine.nextState == STATE_SEARCH_FOR_ENEMY; }

    Generals m_activeGeneral, m_worldWarGenerals;

  private:
    const Generals& GetDefendingGenerals() const { return WarGeneralsDefend() ? m_worldWarGenerals : m_activeGeneral; }
    void LookForEnemy();
    void StartSpawning();
    void PopulateGenerals();
    void SpawnTick();
    void SpawnDefender();
    void PopulateDefenders(TagEnum general);
    void CreateDefenders();

    StateMachine2 m_stateMachine{NUM_STATES};
    int m_spawnCooldownTimeElapsed = 0;  // milliseconds
    int m_defendersCreated = 0;
    StepTimer m_lockdown;
    bool m_hasPopulatedGenerals = false;
    Generals m_generalsToSpawn;
    std::vector<TroopModel> m_defenders;                            // the retinue still to come, one entry each
    std::vector<engine::Ref<EntityController>> m_spawnedDefenders;  // the generals alone
};

}  // namespace game
