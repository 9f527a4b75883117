#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "core/collections/SmallerDictionary.h"
#include "core/flow/StateMachine.h"
#include "engine/Ref.h"
#include "world/entity/EntityHelper.h"

namespace engine {
class SceneObject;
}

namespace game {

struct BXmlNode;
class GuitarPickController;

class TrapHelperConfig {
  public:
    explicit TrapHelperConfig(const BXmlNode& node);
    TagEnum GetParticle(int level) const;  // NULL_TAG for a level without one

    bool ignoreReveal;
    TagEnum defenderType;  // of an ambush, or the decoy
    TagEnum targetType;
    TagEnum particleFx;                                // plays when it fires
    int arcAngle;                                      // degrees, of a claymore's cone
    SmallerDictionary<TagEnum, int> defenderSpawners;  // how many extra defenders a trip-wire calls out of each kind
    SmallerDictionary<int, TagEnum> particlesByLevel;
};

// A trap lies hidden until an attacker comes within its range, fires once, and stays spent until its owner rearms it.
// Its stats decide its effects: each effect whose stat is above 0 happens.
class TrapHelper final : public EntityHelper {
  public:
    static constexpr std::string_view STATE_IDLE = "idle", STATE_FIRE = "fire", STATE_SPENT = "spent";

    using EntityHelper::EntityHelper;
    const TrapHelperConfig& Config() const;

    // --- life, looks and saving (TrapHelper.cpp)
    void InitOnceOnCreateNew() override;
    void Reset() override;
    void OnAddedToSimulation() override;
    void OnRemovedFromSimulation() override;
    void SimTick() override;
    void UpdateDisplay(bool forceSimulation) override;
    JsonValue GetSaveObject() override;
    void LoadObject(const JsonValue& save) override;

    bool IsTrapSpent() const { return m_stateMachine.nextState == STATE_SPENT; }
    bool IsTrapFired() const { return m_stateMachine.nextState == STATE_FIRE; }
    bool IsTrapDisarmed() const { return m_bDisarmed; }
    int GetNumberBattlesSinceTriggered() const { return m_battlesSinceTriggered; }
    bool DoesIgnoreReveal() const;
    void Disarm();
    void GiveHighlight(const std::string& glowType);
    void HideHighlight();
    bool HasHighlight() const { return static_cast<bool>(m_hightlight); }
    void GiveDisarmHighlight(const std::string& glowType);
    bool HasDisarmHighlight() const { return static_cast<bool>(m_disarmHighlight); }

    float GetRange() const override;
    float GetDamageRange() const override { return static_cast<float>(Stat(TagEnum::DAMAGE_RANGE)); }
    int GetSplashRange() const { return Stat(TagEnum::SPLASH_RADIUS); }
    int GetDamage() const;
    int GetAmbush() const;  // defenders
    int GetAmbusherLevel() const;
    int GetSlow() const override;  // percent, as is the next
    int GetDamageReduction() const { return Stat(TagEnum::DAMAGE_REDUCTION); }
    float GetAttackSpeedBonus() const;  // a factor for alerted defenders, as is the next
    float GetMovementSpeedBonus() const;

    // --- firing (TrapHelperFiring.cpp)
    void DoSlow() { m_shouldSlow = true; }
    void DoDamageReduction() { m_shouldDamageReduction = true; }
    bool ShouldSlow() const override { return m_shouldSlow; }
    bool ShouldDamageReduction() const { return m_shouldDamageReduction; }
    void CleanupDecoy();  // the decoy has died or run out
    float GetTotalDamageDealt() const override;

    // --- at home (TrapHelperRearming.cpp)
    static TagEnum GetRearmKey();
    int GetRearmCost() const { return Stat(TagEnum::REARM_AMOUNT); }
    void RecalculateRearmCost();
    static void RecalculateAllRearmCost();
    void ResetRearmCost() { m_rearmCostTotal = 0; }
    void RearmTrap();  // pays; the caller has checked that the owner can
    static void RearmAllTraps();
    void FreeRearmTrap();
    void OnNewWorldWakeup() override { RecalculateRearmCost(); }
    void OnLevelUp(bool) override { RecalculateAllRearmCost(); }
    void Select() override;
    void Unselect() override;
    void FillActionIconDataList(std::vector<ActionIconData>& list) override;

    // --- TrapHelperInfo.cpp
    void FillInfoBarDataList(std::vector<InfoBarData>& list, bool includeBonuses, bool simple) override;
    void FillNextLevelDataList(std::vector<InfoBarData>& list) override;

  private:
    using Entities = std::vector<engine::Ref<EntityController>>;

    int Stat(TagEnum stat) const;
    void Reveal();
    void ShowGlow(engine::Ref<engine::SceneObject>& glow, const std::string& glowType);
    void ShowLight(TagEnum light);

    void SearchForEnemy();
    void OnFire();
    void FireTrap();
    void DoDamage();
    void Hit(EntityController& unit);
    void LaunchAtAircraft();
    void ExplodeAt(EntityController& aircraft);
    void BlastCone();
    void DoAmbush();
    void SpawnDefender();
    void SpawnAirDefender();
    Entities FindAlertableSpawners() const;
    void DoAlert();
    void DoDecoy();
    EntityController* CreateDecoy(TagEnum kind) const;  // of the trap's level, outside the simulation
    TagEnum GetParticle() const;

    void OfferToRearmAll();
    void UpdateRearmBubble();
    void HideRearmBubble();

    void AddAmbushRows(std::vector<InfoBarData>& list) const;
    void AddNextAmbushRows(std::vector<InfoBarData>& list) const;
    void AddNextDecoyRows(std::vector<InfoBarData>& list) const;
    std::string GetAmbusherName(int level) const;

    StateMachine m_stateMachine;
    engine::Ref<EntityController> m_currentTarget, m_decoyEntity;
    Entities m_spawnedDefenders;
    Entities m_buffedTargets;  // the spawners that are marked while a trip-wire is selected
    bool m_shouldSlow = false, m_shouldDamageReduction = false;
    bool m_bDisarmed = false;
    float m_totalDamageDealt = 0;
    int m_battlesSinceTriggered = 0;
    int m_rearmCostTotal = 0;  // of all spent traps of the city
    engine::Ref<GuitarPickController> m_guitarPick;
    engine::Ref<engine::SceneObject> m_hightlight, m_disarmHighlight;
};

}  // namespace game
