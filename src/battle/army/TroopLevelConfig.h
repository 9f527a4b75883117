#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "config/bxml/LocID.h"
#include "config/tags/TagEnum.h"
#include "core/collections/SmallerDictionary.h"

namespace game {

struct BXmlNode;
struct BXmlNodeIterator;

// Some of a general's retinue, and who replaces them once that has been researched.
struct GeneralDefenderData {
    TagEnum type{};
    int32_t level = 0, amount = 0;
    TagEnum upgradedType{};
    int32_t upgradedLevel = 0, upgradedAmount = 0;
};

// A unit's damage multiplier against targets with a tag.
struct DamageMultiplierConfig {
    TagEnum Target{};
    float Multiplier = 1;

    static DamageMultiplierConfig GetByXml(const BXmlNode& node);
    static std::vector<DamageMultiplierConfig> GetManyByXml(const BXmlNode& parent);  // those that have a target
};

// The bonus that each unit of a network adds to one of its groups.
struct TroopNetworkAffectInfo {
    TagEnum targetTagGroup{}, effectType{};
    float amount = 0;  // percent
};

// How long a general rests after a battle.
struct ActivationCooldownConfig {
    double DefenseSeconds = 0, OffenseSeconds = 0;

    static std::optional<ActivationCooldownConfig> GetByXml(const BXmlNode& node);  // nothing without the node
};

// A level of a troop for one nation or, with DEFAULT, for all nations without a definition of their own. Times are
// seconds.
struct TroopLevelConfig {
    int32_t level = 0;
    int32_t displayLevel = 0;    // shown, and in the names of pictures
    int32_t appropriateAge = 0;  // the age in which players usually reach this level; 0: none
    TagEnum nation = TagEnum::DEFAULT;
    LocID displayNameID{}, attackNameID{}, dualAttackNameID{};
    LocID preferredTargetDescID{}, damageBonusDescID{}, weaknessDescID{};

    // --- researching this level, and training one unit of it
    TagEnum researchCostType{}, buildCostType{};
    int32_t researchCostAmount = 0, buildCostAmount = 0;
    int32_t originalResearchCostAmount = 0;  // before a price cut
    double researchTime = 0, buildTime = 0;  // whole numbers
    double researchTimeScale = 1;
    int32_t xp = 0;
    int32_t popValue = 0, mercValue = 0;  // the room that it takes in camps, and among the mercenaries

    // --- strength
    float maxHealth = 0, damage = 0, meleeFlatDamageModifier = 0, rangedFlatDamageModifier = 0;  // whole numbers
    float attackSpeed = 0;  // from one attack to the next
    float damageDelay = 0, attackRadius = 0, minRange = 0, splashRadius = 0;
    int32_t persistentAttackRadius = 0, threatValue = 0;
    bool isMeleeUnit = false, isConeAttack = false, doesKnockback = false;
    std::vector<DamageMultiplierConfig> DamageMultipliers;

    // --- movement
    float moveSpeed = 0, defenseMoveSpeedMultiplier = 0, turningSpeed = 0;
    float flightSpeed = 0, minHeight = 0, maxHeight = 0;
    std::string pathingEvaluator;
    bool stealth = false;
    int32_t deployCountUndetectable = 0;

    // --- targets
    TagEnum preferredTarget{}, superPreferredTarget{}, preferredTargetOnDefense{};
    float preferredTargetAttackRange = -1, superPreferredTargetAttackRange = -1;
    bool canTargetAirHoverUnits = false;

    // --- a second way to attack
    std::shared_ptr<const TroopLevelConfig> dualAttack;  // gDefault for a level without one
    TagEnum dualAttackType{}, dualTargetOnly{}, rangedAttackTarget{};
    bool isHybrid = false, isMeleeAndRanged = false, doesMeleeBuildings = false;
    float meleeAttackSpeed = 0, meleeAttackRadius = 0, rangedAttackSpeed = 0, rangedAttackRadius = 5;

    // --- several hits in a row
    int32_t multiAttackCount = 0;
    float multiAttackDelay = 0, multiAttackRadius = 0;
    int32_t burstOnAttackCount = 0, numberOfBurstAttacks = 0;
    float burstAttackCooldown = 0;
    bool animateEachBurstAttack = false;
    int32_t strafingRuns = 0, strafingDistance = 0, bombingRuns = 0, bombingDistance = 0;

    // --- status effects that it causes or suffers
    float suppressionDamage = -1, suppressionSpeed = -1, suppressionDuration = -1;
    int32_t buildingSuppression = 0;
    double buildingSuppressionDuration = 0;
    float lockdownDuration = -1, lockdownDelay = -1, disarmDelay = -1;
    float enrageBoostDamage = 1, enrageBoostAttackSpeed = 1, enrageDuration = 0, enrageTargetHealthPercent = 0;
    int32_t durationProtectOnRally = 0;
    float percentProtectOnRally = 0;

    // --- tactics that it casts
    TagEnum castSpell{}, castOnDeathSpell{}, castOnDeathSpellRequirement{};
    int32_t spellLevel = 0, castOnAttackCount = 0, castOnDeathSpellLevel = 1;

    // --- units that it carries
    TagEnum deployedUnitName{};
    int32_t deployedUnitLevel = 0, numUnitsDeployedPerUse = 0, maxNumUnitsDeployed = 0, deployScanRadius = 0;
    int32_t firstDeployInSeconds = 0;
    float deployCooldownInSeconds = 0;
    bool onlyDeploySingleWave = false;

    // --- its aura and its network
    TagEnum auraEffectType{}, troopAuraTargetsOnOffense{}, troopAuraTargetsOnDefense{};
    float auraRadius = 0, auraDelay = 0, auraDuration = 0, auraHealAmountFlat = 0, auraBuffAmountPercentage = 0;
    std::optional<std::string> auraParticleType;
    TagEnum troopNetworkTargetTagGroupOther{};
    std::vector<TroopNetworkAffectInfo> troopNetworkEffectAmounts;

    // --- of a general
    std::vector<GeneralDefenderData> defenders;
    std::optional<ActivationCooldownConfig> ActivationCooldowns;  // none: those of the global settings
    int32_t abilityLevel = 0;
    bool isTankGeneral = false;

    // --- its chance of bringing home a national trade good
    float bonusNtgPercent = 0;
    int32_t bonusNtgCapPerBattle = 0;

    // --- looks
    TagEnum projectileAnimation{}, projectileHitAnimation{}, forwardAttackParticle{}, airParticleFire{};
    int32_t projectileHitAnimationSize = 0;
    float projectileAnimationHeightOffset = 0, forwardAttackParticleOffset = 0, forwardAttackParticleSlideOffset = 0;
    TagEnum persistentBattleFx{};
    bool updateRotationOfPersistentBattleFx = false, hasCastOnAttackVariants = false;
    TagEnum castOnAttackForwardAttackParticle{}, castOnAttackProjectileAnimation{};
    int32_t castOnAttackForwardAttackParticleHeightOffset = 0, castOnAttackForwardAttackParticleSlideOffset = 0;

    // --- its info page
    bool isMeleeRangeDescription = true, hideInfowinStrafingRuns = false;
    float infoWinDpsMultiply = 1;
    TagEnum additionalInfoWin{};
    std::optional<std::string> onDeathInfoWin;  // the name of a text

    static const std::shared_ptr<const TroopLevelConfig>& gDefault();  // an empty level

    // With shouldHandoff the English texts go to the localization.
    static TroopLevelConfig GetByXml(const BXmlNode& node, bool shouldHandoff);
    static std::vector<TroopLevelConfig> GetManyByXml(const BXmlNodeIterator& nodes, bool shouldHandoff);
    static void GetLocByXml(const BXmlNode& node, bool shouldHandoff, TroopLevelConfig* configToFill);

    std::string GetDisplayName() const;
    std::string GetPreferredTargetDesc() const;
    std::string GetDamageBonusDesc() const;
    std::string GetWeaknessDesc() const;
    std::string GetAttackName() const;
    std::string GetDualAttackName() const;

    float GetDamageMultiplierForTarget(TagEnum target) const;
    float GetTroopNetworkEffectCap(TagEnum effectType) const;         // percent; -1: none
    void SetTroopNetworkEffectCap(TagEnum effectType, float amount);  // fails for a second one
    void AddTroopNetworkEffectAmount(TagEnum targetGroupTag, TagEnum effectType, float amount);

  private:
    SmallerDictionary<TagEnum, float> mTroopNetworkEffectCaps;
};

// Returns the id of a text in a troop's definition. An id that the localization assigns is written into the node,
// because the definition itself is read later, and again for every world.
LocID ReadTroopText(const BXmlNode& node, const char* textAttr, const char* idAttr, bool shouldHandoff);

}  // namespace game
