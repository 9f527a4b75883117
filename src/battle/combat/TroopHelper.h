/*
 * Holds a unit's combat state and offers it to the AI, the attack code and the display through
 * small getters. Stats come from two level configurations: PlainConfig is the normal one, and
 * ActiveConfig switches to the second while the dual attack is in use. Temporary effects sit in
 * one Status record whose start times are readings of m_attackTime, so the record and the clock
 * have to be cleared together, as Reset does. SimTick hands each step to whichever behaviour
 * m_currentStateMachineHelper points to, then ends the effects that have run out.
 */
#pragma once

#include <algorithm>
#include <functional>
#include <memory>
#include <optional>
#include <vector>

#include "battle/army/TroopLevelConfig.h"
#include "engine/Ref.h"
#include "presentation/audio/AudioClipAction.h"
#include "world/buildings/Weakening.h"
#include "world/entity/EntityHelper.h"

namespace game {

class GuitarPickController;
class ITroopHelperHelper;
class ParatrooperTroopUnitHelper;
class TroopAI;
class TroopAttackHelper;
class TroopAuraHelper;
class TroopHelper_AwayHelper;
class TroopHelper_HomeHelper;
struct UnitNodeCostData;

// Reset puts a unit back to None.
enum class EHelicopterMode { None, Attack, SupportTransport, SupportTransportHeal, SupportHeal };

// Read once from a configuration node. The initialisers repeat the fallbacks that the constructor
// passes for the first three values.
class TroopHelperConfig {
  public:
    explicit TroopHelperConfig(const BXmlNode& node);

    bool nationSpecific = false;
    int nationLevel = 0, attackAnimations = 0;
    TagEnum ai{};
};

// The combat state of a unit: health, stats with their bonuses, and status effects. It owns the objects that act for
// the unit: the attack helper, an aura, and the behaviours for home and battle. Nothing of it is saved.
// Times are seconds on the unit's own clock, which stands still outside the simulation.
class TroopHelper : public EntityHelper {
  public:
    using Action = std::function<void()>;
    using EntityHelper::ec;

    // The helpers built here are handed this object or its entity, so it has to stay at one
    // address for as long as they live.
    explicit TroopHelper(EntityController& entity);
    ~TroopHelper() override;

    // --- lifecycle (TroopHelper.cpp)
    void InitOnceOnCreateNew() override;
    void Reset() override;
    void OnAddedToSimulation() override;
    void SimTick() override;
    void OnRemovedFromSimulation() override;
    void OnDeath() override;
    void Select() override;
    void Unselect() override;
    // A mercenary reports 1 whatever was set: after SetLevel(5), GetLevel() gives 1 and level()
    // gives 5.
    int GetLevel() const override { return m_isMercenaryTroop ? 1 : m_level; }
    // Stores the number only. The stats of the new level arrive with the next look-up, in Reset or
    // on entry into the simulation.
    void SetLevel(int level) override { m_level = level; }
    int level() const { return m_level; }
    // The entity's level when it last entered the simulation, which is the one that the flat
    // health bonus was worked out for.
    int upgradeLevel() const { return m_upgradeLevel; }

    // --- health, in whole numbers
    float GetHealth() const override { return static_cast<float>(m_health); }
    float GetMaxHealth() const override;  // with bonuses
    float health() const { return GetHealth(); }
    // Cuts towards zero, so 99.9 becomes 99. It neither caps the value nor looks at
    // invulnerability, which UpdateHealth does before it calls this.
    void health(float value) { m_health = engine::RoundTowardZero(value); }
    float maxHealth() const { return static_cast<float>(m_maxHealth); }  // before bonuses
    // Takes the base, before bonuses, and leaves the current health alone. A caller that lowers
    // the maximum has to lower the health itself, as DoConvert does.
    void SetMaxHealth(int amount) override;
    int GetFlatHealthBonus() const { return m_flatBonusHP; }
    void UpdateHealth(float delta, bool fireEffects) override;
    // Health is whole but can be negative after a heavy hit, so a test for exactly 0 would miss
    // some of the dead.
    bool IsDead() const override { return m_health < 1; }
    // Writes the health directly, so neither protection nor invulnerability prevents it.
    void KillTroop() { m_health = 0; }  // runs no death hook
    // Has to be called between Reset, which clears it, and entry into the simulation, where
    // FillHealthOnEntry applies it.
    void SetStartingDamagePercent(float percent) { m_startingDamagePercent = engine::RoundTowardZero(percent); }
    void SetCanSurvive(bool canSurvive) { m_canSurvive = canSurvive; }
    bool CanSurvive() const { return m_canSurvive; }

    // --- the objects that act for it
    TroopAttackHelper& AttackHelper() const { return *m_attackHelper; }
    TroopAI& AI() const;  // the away helper's, whichever behaviour is current
    // Null for a unit that is not a paratrooper.
    ParatrooperTroopUnitHelper* GetParatrooperHelper() const { return m_paratrooperHelper.get(); }

    // --- orders and targets (TroopHelperOrders.cpp)
    void SetAttackMode(bool onOff);
    void SetHomeMode(bool onOff);
    void SetTroopHome(EntityController* home);
    void PathTo(engine::Vector3 location, const Action& onComplete);
    UnitNodeCostData GetUnitNodeCostData() const;
    void ClearTroopPathHome();
    bool CanSalute() const;
    void Salute(bool freeze);
    void SetIdle();
    void ClearTarget();
    void SetTarget(EntityController* target);
    void SetTargetLocation(engine::Vector3 position);
    void SetAttackTarget(EntityController* target);
    void ForceAttackTarget(EntityController* target);
    void ShootAtTarget(EntityController* target);
    void RallyToTarget(EntityController* target, const Action& onTargetFoundDead);
    void RallyToLocation(engine::Vector3 position);
    bool HasRallyTarget() const;
    bool IsRallying() const;
    bool IsAttacking(TagEnum tag) const;
    void AttackType(TagEnum preference);
    EntityController* GetCurrentTarget() const;
    void RetargetAttackers();  // the player's troops drop this unit as their target, one in each step
    bool CanBeTaunted() const override { return true; }
    void Taunt(EntityController& taunter) override;
    float GetDamageDoneToTarget(const EntityController& target) const;
    float GetApproximateDamageDoneToTarget_FAST(const EntityController& target) const;
    float GetTotalDamageDealt() const override;

    // --- masters, minions and summoners
    void SetMaster(EntityController* master);
    EntityController* GetTroopMaster() const;
    bool HasMaster() const { return GetTroopMaster() != nullptr; }
    // Meant for questions about where a unit came from, once GetTroopMaster() may already return
    // null.
    TagEnum GetMasterKind() const { return m_masterKind; }  // outlives the master
    void OnMinionSpawn(EntityController& minion);
    void OnMinionDeath(EntityController& minion);
    void DirectMinionsToAttack(EntityController* target);
    void SetIsMinionInReplayFlag(bool isMinion) { m_isMinionInReplay = isMinion; }
    bool IsMinionInReplay() const { return m_isMinionInReplay; }
    void SetSummoningEntity(TagEnum entity) { m_summoningEntity = entity; }
    TagEnum GetSummoningEntity() const { return m_summoningEntity; }
    bool HasSummoningEntity() const { return m_summoningEntity != TagEnum::NULL_TAG; }
    // The floor applies at each call, so order matters: from 3, a change of -5 gives 0 and a
    // following +2 gives 2, whereas +2 and then -5 gives 0.
    void ModifyRemainingPopCap(int delta) { m_remainingPopCap = std::max(0, m_remainingPopCap + delta); }
    int GetRemainingPopCap() const { return m_remainingPopCap; }
    bool CanSupportHelicopterModeDeployTroops() const;

    // --- its kind
    bool IsGeneral() const { return m_isGeneral; }
    bool IsAirBarracksTroop() const { return m_isAirBarracksTroop; }
    bool IsBarracksTroop() const { return m_isBarracksTroop; }
    bool IsOilBarracksTroop() const { return m_isOilBarracksTroop; }
    bool IsMercenary() const { return m_isMercenaryTroop; }
    bool IsCommando() const { return m_isCommando; }
    bool IsSpy() const { return m_isSpy; }
    bool IsDecoy() const { return m_isDecoy; }
    bool IsAirHoverUnit() const { return m_isAirHoverUnit; }
    bool IsSupportHelicopter() const { return m_isSupportHelicopter; }
    bool ShouldSnapToCamp() const { return m_shouldSnapToCamp; }
    bool IgnoresLibraryTechs() const { return m_ignoresLibraryTechs; }
    // Unlike its neighbours this flag is read again by ReadRoles, since a change of sides may
    // alter it.
    bool DoesSneakThroughGates() const { return m_sneaksThroughGates; }
    bool HasUsedBatteringRamSkill() const { return m_usedBatteringRamSkill; }
    // There is no way to take it back within a life. Reset clears it.
    void SetUsedBatteringRamSkill() { m_usedBatteringRamSkill = true; }

    // --- the level configuration in use; an empty one replaces a missing one
    bool HasLevelConfig() const { return m_levelConfig != TroopLevelConfig::gDefault(); }
    // The reference is good only until the next look-up, which may release the configuration
    // behind it. Ask again rather than keep it across Reset or entry.
    const TroopLevelConfig& PlainConfig() const { return *m_levelConfig; }
    // The answer can change from one call to the next, when the unit switches attacks. Values that
    // belong together should be read from one result.
    const TroopLevelConfig& ActiveConfig() const { return UsesDualAttack() ? *m_levelConfigDualAttack : PlainConfig(); }
    bool HasDualAttack() const { return m_hasDualAttack; }
    bool ShouldUseDualAttack() const;
    void CheckSetShouldUseDualAttack(const EntityController* target);
    // Reads the second configuration even while it is not in use, because the choice of attack
    // depends on it. A unit without one gets the default's value.
    TagEnum dualAttackType() const { return m_levelConfigDualAttack->dualAttackType; }
    TagEnum dualTargetOnly() const { return m_levelConfigDualAttack->dualTargetOnly; }

    // --- stats (TroopHelperStats.cpp)
#define ACTIVE_STAT(name) \
    auto name() const { return ActiveConfig().name; }
// An entry such as PLAIN_STAT(maxHeight) in the list included below would become a getter
// maxHeight() that returns a copy of the field of that name. The macro picks the configuration: a
// stat that differs between the two attacks must be listed with ACTIVE_STAT, or the second attack
// would keep the first one's value.
#define PLAIN_STAT(name) \
    auto name() const { return PlainConfig().name; }
#include "battle/combat/TroopStats.inc"
#undef ACTIVE_STAT
#undef PLAIN_STAT
    // These three are written out because the getter and the field have different names, which the
    // macros can't express.
    float enragedDuration() const { return ActiveConfig().enrageDuration; }
    float enragedBoostAttackSpeed() const { return ActiveConfig().enrageBoostAttackSpeed; }
    float enragedBoostDamage() const { return ActiveConfig().enrageBoostDamage; }
    int burstOnAttackCount() const;
    bool IsInBurstAttackMode() const { return burstAttacksRemaining > 0; }
    float damage() const;
    // The bonus is added in full to either attack: a bonus of 1 and a configured radius of 2.5
    // give 3.5.
    float splashRadius() const { return splashRadiusBonus + ActiveConfig().splashRadius; }
    int numUnitsDeployedPerUse() const;
    // The configured value alone. GetAttackSpeedWithBonuses is the counterpart that includes the
    // owner's bonuses.
    float GetAttackSpeed() const { return attackSpeed(); }
    float GetMinHeight() const { return minHeight(); }
    float GetMaxHeight() const { return maxHeight(); }
    TagEnum GetDeployedUnitName() const { return deployedUnitName(); }
    int GetDeployedUnitLevel() const { return deployedUnitLevel(); }
    bool IsRangedUnit() const { return !isMeleeUnit(); }
    float GetSpreadRadius() const { return spreadRadius; }
    // With bonuses, unlike the two height getters above, which return configured values.
    float GetRange() const override { return GetAttackRadius(); }
    float GetTroopNetworkEffectCap(TagEnum effectType) const;  // -1: none
    TagEnum GetTroopNetworkTargetTagGroupOther() const;
    const std::vector<TroopNetworkAffectInfo>& GetTroopNetworkEffectAmmounts() const;

    // --- how an attack looks and sounds
    TagEnum attackDisplayState1() const;
    AudioClipAction attackAudio() const;
    TagEnum forwardAttackParticle() const;
    float forwardAttackParticleOffset() const;
    float forwardAttackParticleSlideOffset() const;
    TagEnum projectileAnimation() const;
    void RemovePersistentBattleFx();
    bool ShouldUpdateRotationOfPersistentBattleFx() const { return PlainConfig().updateRotationOfPersistentBattleFx; }

    // --- stats with the owner's bonuses
    float GetHealthBonus() const;  // percent
    float GetAttackSpeedWithBonuses() const;
    float GetAttackRadius() const;
    bool IsCommandoRangedUnit(const EntityController* target) const;
    float GetCommandoAttackRadius(const EntityController* target) const;
    float GetCommandoAttackSpeed(const EntityController* target) const;
    float HelpGetDamageBonusModifierWithBonuses(float baseModifier) const;
    float GetDamageMultiplierForEntityTarget(const EntityController& target) const;
    float GetDamageWithBonuses() const;
    float GetFlightSpeedBonus() const;
    float GetFlightSpeedWithBonuses() const;
    int GetMultiAttackCountWithBonuses() const;
    void FillInfoBarDataList(std::vector<InfoBarData>& list, bool includeBonuses, bool simple) override;

    // --- status effects (TroopHelperEffects.cpp). Starting one again renews it; they never stack.
    void SetBlockingOnAttackCounting(bool onoff, double duration);  // the exception: it is not renewed
    void StopBlockingOnAttackCounting() { m_status.blocksCastOnAttackCounting = {}; }
    bool GetIsBlockingCastOnAttackCounting() const { return m_status.blocksCastOnAttackCounting.isOn; }

    void SetInvulnerable(bool onoff, double duration);
    void StopInvulnerable();
    bool IsInvulnerable() const { return m_status.invulnerable.isOn; }

    void StartProtection(double duration, float protection);  // the fraction of damage that is blocked
    void StopProtection();

    void SetBerserk(bool onoff, double duration, float damageBonus, float attackSpeedBonus, TagEnum buffParticle);
    void StopBerserk();
    bool IsBerserk() const { return m_status.berserk.isOn; }
    float BerserkDamageBonus() const { return m_status.berserkDamageBonus; }            // a factor
    float BerserkAttackSpeedBonus() const { return m_status.berserkAttackSpeedBonus; }  // a factor on the interval

    void SetWeakened(double duration, float weakAmount) { m_weakening.Start(duration, weakAmount); }
    void StopWeakened() { m_weakening.Stop(); }
    bool IsWeakened() const { return m_weakening.IsOn(); }
    float WeakenedDamageTakenBonus() const { return m_weakening.DamageTakenBonus(); }
    // Weakening is the only effect that recolours the bar. The colour below is returned
    // regardless, so this has to be asked first.
    bool HasHealthBarColorOverride() const { return IsWeakened(); }
    engine::Color GetHealthBarColorOverride() const { return Weakening::HEALTH_BAR_COLOR; }

    void SetUndetectable(bool onoff);
    void StopUndetectable() { SetUndetectable(false); }
    bool IsUndetectable() const { return m_status.undetectable; }
    // Covers a unit that is stealthy by its configuration, which StopUndetectable can't end.
    // IsUndetectable knows only the temporary effect.
    bool IsStealth() const { return m_status.undetectable || PlainConfig().stealth; }
    int DeployCountUndectable() const;

    void SetAuraDamageBuffed(double duration, float damageBonus);  // percent
    void StopAuraDamageBuff();
    bool HasAuraDamageBuff() const { return m_status.auraDamageBuff.isOn; }
    float GetAuraDamageBuffAmount() const { return m_status.auraDamageBuffAmount; }

    // A troop network's stacks are percentages. The getters apply the level's cap.
    void AddRemoveStackTNEAttackBuff(float stackCount);
    void AddRemoveStackTNEDamageReduction(float stackCount);
    // Tests the raw stack, before any cap, so it can be true while the capped getter returns 0.
    bool HasTNEAttackBuff() const { return m_status.stackCountTNEAttackBuff > 0; }
    bool HasTNEDamageReduction() const { return m_status.stackCountTNEDamageReduction > 0; }
    float GetStackCountTNEAttackBuff() const;
    float GetStackCountTNEDamageReduction() const;

    void SetAlerted(double duration, float attackSpeedBonus, float movementSpeedBonus);
    void StopAlerted();
    bool IsAlerted() const { return m_status.alerted.isOn; }
    float AlertedAttackSpeedBonus() const { return m_status.alertedAttackSpeedBonus; }
    float AlertedMovementSpeedBonus() const { return m_status.alertedMovementSpeedBonus; }

    void DoConvert(float convertReductionAttackSpeed, float convertReductionHealth);  // joins the attacker for good
    void SwitchToDefense();
    // Minions that enter the simulation later read this from their master, together with both
    // reductions, and convert as well.
    bool GetIsConverted() const { return m_status.isConverted; }
    float GetConvertReductionAttackSpeed() const { return m_status.convertReductionAttackSpeed; }
    float GetConvertReductionHealth() const { return m_status.convertReductionHealth; }

    void StartQuickMarch(double duration, float speedBonus, bool showEffect);
    void StopQuickMarch();
    bool IsQuickMarch() const { return m_status.quickMarch.isOn; }
    float GetQuickMarchBonus() const { return m_status.quickMarchSpeedBonus; }

    void StartSuppression(double duration, float damage, float speed);  // factors
    void StopSuppression();
    bool IsSuppressed() const { return m_status.suppression.isOn; }
    float GetSuppressionDamage() const { return m_status.suppressionDamage; }
    float GetSuppressionSpeed() const { return m_status.suppressionSpeed; }

    void StartEnraged();  // at most once in a life
    void StopEnraged();
    bool IsEnraged() const { return m_status.enraged; }
    float GetEnragedBoostAttackSpeed() const { return enragedBoostAttackSpeed(); }
    float GetEnragedBoostDamage() const { return enragedBoostDamage(); }

    void Knockback(engine::Vector3 source);
    bool IsBeingKnockedBack() const { return m_status.isBeingKnockedBack; }

    void CheckAndStopAllBuffs();  // all but the aura's buff, the network stacks and the conversion

    // --- state that the AI and the attack helper read and write
    float cachedSpeed = 0;
    // cachedSpeed means something only while this is true. Code that changes a unit's speed clears
    // the flag and leaves the old number in place.
    bool cachedSpeedValid = false;
    int burstAttacksRemaining = 0;
    bool useMeleeMode = false, useCastOnAttackVariants = false, isDualAttackCurrentlyOn = false;
    bool isOnDefense = false, isOnOffense = false, isBatteringRam = false, isHealer = false, usesPlaneAI = false;
    // Both are set on entry into the simulation. The spread radius is a copy, so a later change of
    // range does not reach it.
    float splashRadiusBonus = 0, spreadRadius = 1;
    // Writing it directly goes past the floor at 0 that ModifyRemainingPopCap keeps.
    int m_remainingPopCap = 0;
    EHelicopterMode m_currentHelicopterMode = EHelicopterMode::None;
    engine::Ref<EntityController> m_defaultDeployTarget;  // given with the deployment; the AI clears it

  private:
    // A default one means off, so assigning {} both stops the effect and forgets its times. The
    // member order matters to StartingNow, which fills them by position.
    struct TimedEffect {
        bool isOn = false;
        double duration = 0, startTime = 0;
    };
    // Cleared as a whole when the unit comes out of its pool.
    struct Status {
        // A new timed effect also needs a line in EndExpiredEffects, or it would last until Reset,
        // and one in CheckAndStopAllBuffs if it must end when the unit leaves.
        TimedEffect blocksCastOnAttackCounting, invulnerable, protection, berserk;
        TimedEffect quickMarch, alerted, auraDamageBuff, suppression;
        // The strengths here and below outlive their effects, because stopping one clears only its
        // TimedEffect. Readers have to ask whether the effect is on before they use its number.
        float protectionValue = 0, berserkDamageBonus = 0, berserkAttackSpeedBonus = 0;
        TagEnum berserkParticle{};
        float quickMarchSpeedBonus = 0, alertedAttackSpeedBonus = 0, alertedMovementSpeedBonus = 0;
        float auraDamageBuffAmount = 0, suppressionDamage = 0, suppressionSpeed = 0;
        // Raw sums, kept at 0 or above by AddRemoveStack.
        float stackCountTNEAttackBuff = 0, stackCountTNEDamageReduction = 0;
        float convertReductionAttackSpeed = 0, convertReductionHealth = 0;
        // Enrage has no TimedEffect. Its length is read from the active configuration at each
        // check, not fixed when it starts.
        double startEnragedTime = 0;
        bool isAnyTNEEffectOn = false, isConverted = false, undetectable = false;
        // hasEnraged stays set after the rage ends, and that is what limits it to once in a life.
        bool enraged = false, hasEnraged = false, isBeingKnockedBack = false;
    };

    // The tag is tested first, so the choice of attack is worked out only for units that have two.
    bool UsesDualAttack() const { return m_hasDualAttack && ShouldUseDualAttack(); }
    bool ShowsCastOnAttack() const { return useCastOnAttackVariants && !UsesDualAttack(); }
    bool ShowsSecondAttack() const;
    const TroopLevelConfig& NetworkConfig() const;
    bool FetchLevelConfigs();
    void ReadRoles();
    void FillHealthOnEntry();
    void ShowOnEntry();
    void RecordGeneralHealth();
    void CastSpellOnDeath();
    void RetargetNextAttacker();
    // Assigning the result to a running effect restarts it with the full new duration. Time that
    // was left over is not added.
    TimedEffect StartingNow(double duration) const { return {true, duration, m_attackTime}; }
    void EndExpiredEffects();
    void UpdateEnrage();
    void AddRemoveStack(float& stacks, float change);
    float CappedStack(float stacks, TagEnum effectType) const;
    void TakeAttackerTags();
    TagEnum InvulnerableEffect() const;

    // The stat getters dereference both without a test, so a look-up that finds nothing must store
    // the default.
    std::shared_ptr<const TroopLevelConfig> m_levelConfig, m_levelConfigDualAttack;  // never null
    int m_level = 1, m_upgradeLevel = 0;
    // m_maxHealth is the base from the configuration. The flat bonus is held apart because it is
    // added after the percentages.
    int m_health = 0, m_maxHealth = 0, m_flatBonusHP = 0, m_startingDamagePercent = 0;
    // The bonuses can't change during a battle, and every hit asks for the maximum several times.
    mutable std::optional<float> m_maxHealthInBattle;
    int m_generalHealthUpdateThreshold = 100;  // percent
    // Moves only in SimTick and returns to 0 in Reset. It is a double because it is the sum of a
    // great many small steps.
    double m_attackTime = 0;
    Status m_status;
    // Kept outside Status with its own clock, so Reset, EndExpiredEffects and CheckAndStopAllBuffs
    // each have to mention it.
    Weakening m_weakening{ec};

    // m_inSimulation is this object's own flag and can differ from the entity's: Reset turns it on
    // before the unit has entered.
    bool m_hasDualAttack = false, m_inSimulation = false, m_canSurvive = false, m_usedBatteringRamSkill = false;
    bool m_isAirBarracksTroop = false, m_isBarracksTroop = false, m_isMercenaryTroop = false;
    bool m_isOilBarracksTroop = false, m_isGeneral = false, m_isDecoy = false, m_isAirHoverUnit = false;
    bool m_shouldSnapToCamp = false, m_isCommando = false, m_isSpy = false, m_ignoresLibraryTechs = false;
    bool m_sneaksThroughGates = false, m_isSupportHelicopter = false, m_isMinionInReplay = false;

    TagEnum m_summoningEntity{}, m_masterKind{};
    // Empty for a unit without a master, so it is tested before each call made through it.
    engine::Ref<EntityController> m_master;
    std::vector<engine::Ref<EntityController>> m_attackers;  // still to be told to drop this unit as their target
    engine::Ref<GuitarPickController> m_readyToFirePick;

    std::unique_ptr<ParatrooperTroopUnitHelper> m_paratrooperHelper;
    std::unique_ptr<TroopAuraHelper> m_troopAuraHelper;
    std::unique_ptr<TroopAttackHelper> m_attackHelper;
    std::unique_ptr<TroopHelper_HomeHelper> m_homeStateMachineHelper;
    // Declared after the attack helper that it was handed, so it is destroyed before it.
    std::unique_ptr<TroopHelper_AwayHelper> m_attackStateMachineHelper;
    // Does not own what it points to. It has to name one of the two behaviours above by the time
    // of the first step.
    ITroopHelperHelper* m_currentStateMachineHelper = nullptr;
};

}  // namespace game
