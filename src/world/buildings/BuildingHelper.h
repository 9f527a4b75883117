#pragma once

#include <cstdint>
#include <limits>
#include <vector>

#include "core/flow/StateMachine2.h"
#include "world/buildings/Weakening.h"
#include "world/entity/EntityHelper.h"

namespace game {

struct BXmlNode;

class BuildingHelperConfig {
  public:
    explicit BuildingHelperConfig(const BXmlNode& node);
    std::vector<int> configMaxHealthList;  // by age, from the first
};

// The health of everything that is built: buildings, walls, roads, traps.
class BuildingHelper final : public EntityHelper {
  public:
    static constexpr int STATE_IDLE = 1;
    static constexpr int STATE_DESTROYED = 2;
    static constexpr float FIRE_HEALTH = 0.8f;         // a structure below this share of its maximum burns
    static constexpr double FIRE_DISSIPATE_TIME = 10;  // seconds without a change of health

    explicit BuildingHelper(EntityController& entity) : EntityHelper(entity), m_stateMachine(3) {}

    void InitOnceOnCreateNew() override;
    void Reset() override;
    void OnAddedToSimulation() override;
    void OnPostAddedToSimulation() override;
    void OnRemovedFromSimulation() override;
    void SimTick() override;
    bool IsIdle() const;

    float GetHealth() const override { return static_cast<float>(m_health); }
    float GetMaxHealth() const override { return static_cast<float>(GetMaxHitPoints()); }
    int GetMaxHitPoints() const;
    int GetUnboostedMaxHealth() const;
    int GetConfigMaxHealth() const;  // without level and bonuses
    bool IsAtFullHealth() const { return m_health >= GetMaxHitPoints(); }
    void SetHealth(int value);
    void FillHealth();
    void UpdateHealth(float delta, bool fireEffects) override;
    bool IsDead() const override { return m_dead; }
    bool CanBeAttacked() const override { return !m_dead; }
    void OnDeath() override;

    // Sums up what technologies, boosts and alliances add. Costly, so done only when the entity enters the simulation,
    // is bought or shown.
    void FindHealthBonus();
    int GetUniversityHealthBonus() const;
    void ResetCachedMaxHealth() { m_cachedMaxHealth = DEFAULT_MAX_HEALTH_CACHE; }

    void StartFire();
    void StopFire();
    void PlayRegenerativeFire() { StartFire(); }
    void StopRegenerativeFire() { StopFire(); }
    TagEnum GetFireParticle() const { return TagEnum::fire; }
    void StartRoadBuffMode(float time) override;
    void EndRoadBuffMode() override;

    void SetWeakened(double duration, float weakAmount) { m_weakening.Start(duration, weakAmount); }
    void StopWeakened() { m_weakening.Stop(); }
    void CheckAndStopAllBuffs() { StopWeakened(); }
    bool IsWeakened() const { return m_weakening.IsOn(); }
    float WeakenedDamageTakenBonus() const { return m_weakening.DamageTakenBonus(); }
    bool HasHealthBarColorOverride() const { return IsWeakened(); }
    engine::Color GetHealthBarColorOverride() const { return Weakening::HEALTH_BAR_COLOR; }

    void OnMoveStart(bool showRoadCircuit) override;
    void OnMoveComplete(const MoveEnd& end) override;
    void FillInfoBarDataList(std::vector<InfoBarData>& list, bool includeBonuses, bool simple) override;
    void FillNextLevelDataList(std::vector<InfoBarData>& list) override;

    bool isBoosted = false;  // a boost in range adds hit points

  private:
    static constexpr int DEFAULT_MAX_HEALTH_CACHE = std::numeric_limits<int>::min();

    int GetStatHealthBonus() const;
    int GetWonderHealthBonus() const;
    int GetTownHallRoadBonus() const;
    int GetWorldWarHealthBonus() const;
    int GetBoostHealthBonus() const;
    int GetCoalitionHealthBonus() const;
    TagEnum GetRoadBuffParticle() const;
    void CheckDeath();
    void DissipateFire();

    StateMachine2 m_stateMachine;
    double m_timeSinceHealthChange = 0;
    bool m_healthUpdated = false;
    mutable int m_cachedMaxHealth = DEFAULT_MAX_HEALTH_CACHE;  // while a battle rages
    bool m_dead = false;
    bool m_onFire = false;
    bool isPlayingFireAudio = false;
    int m_healthBonus = 100;  // percent of the unboosted maximum
    int m_townHallHealthRoadBonus = 0;
    int m_health = 0;
    Weakening m_weakening{ec};
    bool m_roadBuffMode = false;
};

}  // namespace game
