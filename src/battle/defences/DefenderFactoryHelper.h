#pragma once

#include <string>
#include <vector>

#include "battle/army/TroopModel.h"
#include "battle/defences/DefenceRules.h"
#include "core/flow/StateMachine2.h"
#include "world/entity/EntityHelper.h"

namespace game {

struct TroopLevelConfig;

class DefenderFactoryHelperConfig : public DefenderTriggerConfig {
  public:
    explicit DefenderFactoryHelperConfig(const BXmlNode& node);
    bool IsAllowedToSpawnDefenders(const PlayerModel& pm) const;

    bool continous;          // wave after wave; else one wave per battle
    float spawnInterval;     // whole seconds from the trigger of a later wave to its first defender
    TagEnum defenderSource;  // a stat that the owner needs above 0
    TagEnum defenderType;    // defender_unique_unit stands for the one of the owner's nation
};

// A building that sends defenders when an enemy comes near: after a delay, one per step until the wave is complete.
class DefenderFactoryHelper final : public EntityHelper {
  public:
    using Entities = std::vector<engine::Ref<EntityController>>;
    enum State { STATE_IDLE, STATE_SEARCH_FOR_ENEMY, STATE_SPAWN_DEFENDER, STATE_INACTIVE, NUM_STATES };
    static constexpr int STABLE_LEVEL_FOR_TANK_DEFENDERS = 7;

    using EntityHelper::EntityHelper;
    const DefenderFactoryHelperConfig& Config() const;
    static bool IsGroundUnitDeployed();

    void InitOnceOnCreateNew() override;
    void Reset() override;
    void OnPostAddedToSimulation() override;
    void SimTick() override;

    bool IsLockdown() const override { return m_lockdown.IsRunning(); }
    void SetLockdown(bool onOff, double duration) override;
    bool IsSuppressed() const { return m_suppression.IsRunning(); }
    void SetSuppressed(double duration, int amount) override;  // the wave's timer runs `amount` times slower
    bool IsInactive() const { return m_stateMachine.nextState == STATE_INACTIVE; }
    float GetTotalDamageDealt() const override { return Defence::SumOfDamageDealt(m_myDefenders); }

    bool CanCreateDefenders() const;
    EntityController* SpawnDefender(bool track);  // an untracked one counts toward neither the wave nor the maximum
    Entities SpawnExtraDefenders(int count);
    void OnDefenderDeath(EntityController& defender);
    int NumLivingDefenders() const;
    int numUnspawnedDefenders() const;
    std::vector<TroopModel> GetUnspawnedDefenders() const;
    EntityController* GetSpawnedDefender() const;  // a sample, outside the simulation; the caller dismisses it

    // --- DefenderFactoryHelperStats.cpp; times are seconds
    float GetRange() const override;
    int DefenderWaveSize() const;
    int MaxDefenders() const;
    float GetInitialDelay() const;
    float GetSpawnInterval() const;
    float GetSpawnIntervalBonus() const;  // percent
    void CalculateBoostAmount();
    TagEnum GetDefenderType() const;
    int GetDefenderLevel() const;
    TagEnum GetDefenderLevelName() const;
    TagEnum GetNumDefendersTag() const;
    TagEnum GetMaxDefendersTag() const;
    TagEnum GetSpawnIntervalTag() const;

    // --- DefenderFactoryHelperInfo.cpp
    void FillInfoBarDataList(std::vector<InfoBarData>& list, bool includeBonuses, bool simple) override;
    void FillNextLevelDataList(std::vector<InfoBarData>& list) override;
    void AddDefenderInfoBarData(std::vector<InfoBarData>& list, TagEnum type, const TroopLevelConfig& levelConfig,
                                int troopLevel) const;

  private:
    bool CanWork() const;
    void AdvanceTimers();
    void EndSuppression();
    void LookForEnemy();
    void StartWave();
    void SpawnTick();
    int GetWaveDelayMs() const;
    const std::string& GetSpriteName();

    bool IsUnique() const { return Config().defenderType == TagEnum::defender_unique_unit; }
    TagEnum GetUniqueUnit() const;  // of the owner's nation; NULL_TAG when it has none
    TagEnum GetUniqueStat(std::string_view prefix, std::string_view suffix) const;
    float Shortened(float seconds, int techBonus) const;

    bool HasRows() const;
    bool IsClosedParliament() const;
    std::string GetDefenderName(int level) const;
    const char* WaveTextId(int level) const;
    const char* MaximumTextId(int level) const;
    InfoBarData DelayRow() const;
    InfoBarData NextAmountRow(const char* textId, const char* sprite, int amount, TagEnum stat) const;

    StateMachine2 m_stateMachine{NUM_STATES};
    int m_spawnCooldownTimeElapsed = 0;  // milliseconds since the wave was triggered
    int m_defendersCreated = 0;          // in this wave
    int m_wavesCreated = 0;
    Entities m_myDefenders;
    StepTimer m_lockdown, m_suppression;
    int m_suppressedAmount = 1;
    bool m_initBoost = true;  // the boosts are summed up once per battle
    int m_boostAmount = 0;    // percent off the delays
    bool m_overlayInitialized = false;
    std::string m_spriteName;
    mutable bool m_errorSent = false;
};

}  // namespace game
