/*
 * Works out a unit's combat numbers from its level configs, its current attack mode and its
 * owner's techs. Plain getters pick a value from the active, plain or dual-attack config; the
 * getters with bonuses then add flat amounts and percentages from UnitBonuses, the attack helper
 * or the owner's totals. The dual-attack flag is set from a target by CheckSetShouldUseDualAttack
 * and read later, so it must be refreshed when the target changes. FillInfoBarDataList gathers the
 * results into rows of text.
 */
#include <limits>

#include "app/Main.h"
#include "battle/combat/TroopAttackHelper.h"
#include "battle/combat/TroopHelper.h"
#include "battle/combat/UnitBonuses.h"
#include "battle/session/BattleMgr.h"
#include "core/text/TextFormat.h"
#include "ui/info/InfoBarData.h"
#include "world/entity/EntityController.h"

// A unit's combat numbers.
namespace game {

// The flag alone isn't enough: it counts only while a battle is raging.
bool TroopHelper::ShouldUseDualAttack() const {
    return isDualAttackCurrentlyOn && BattleMgr::IsBattleRaging();
}

// A null target switches the flag off.
void TroopHelper::CheckSetShouldUseDualAttack(const EntityController* target) {
    isDualAttackCurrentlyOn = target && target->HasTag(dualTargetOnly());
}

// Without a level config the answer is the largest int, a threshold that no int counter can pass.
int TroopHelper::burstOnAttackCount() const {
    return HasLevelConfig() ? PlainConfig().burstOnAttackCount : std::numeric_limits<int>::max();
}

float TroopHelper::damage() const {
    const TroopLevelConfig& config = ActiveConfig();
    if (!config.isMeleeAndRanged) return config.damage;
    // Units with both modes get a flat change for the mode in use, and the result stops at zero.
    // With a damage of 50, a modifier of 20 gives 70 and a modifier of -60 gives 0, not -10.
    return std::max(0.0f,
                    config.damage + (useMeleeMode ? config.meleeFlatDamageModifier : config.rangedFlatDamageModifier));
}

int TroopHelper::numUnitsDeployedPerUse() const {
    const int units = ActiveConfig().numUnitsDeployedPerUse;
    if (ec.entityId == TagEnum::apc) return units + OwnerTotal(TagEnum::TECH_APC_UNIT_COUNT_BONUS);
    // Home is ruled out first, so the battle manager is asked about a world war only away from it.
    if (ec.entityId == TagEnum::transport && !Main::IsAtPeacefulHome() && BattleMgr::IsWorldWar())
        return units + OwnerTotal(TagEnum::TECH_WAR_TRANSPORT_DEPLOY_BONUS);
    return units;
}

// --- troop networks

const TroopLevelConfig& TroopHelper::NetworkConfig() const {
    // This asks whether the unit has a dual attack at all, not whether it is using it now, so the
    // network values don't change with the target.
    return m_hasDualAttack ? *m_levelConfigDualAttack : PlainConfig();
}

float TroopHelper::GetTroopNetworkEffectCap(TagEnum effectType) const {
    return NetworkConfig().GetTroopNetworkEffectCap(effectType);
}

TagEnum TroopHelper::GetTroopNetworkTargetTagGroupOther() const {
    return NetworkConfig().troopNetworkTargetTagGroupOther;
}

const std::vector<TroopNetworkAffectInfo>& TroopHelper::GetTroopNetworkEffectAmmounts() const {
    return NetworkConfig().troopNetworkEffectAmounts;
}

// --- how an attack looks

bool TroopHelper::ShowsSecondAttack() const {
    // The second look has two sources: the dual attack, or the cast-on-attack variant, which needs
    // both the unit's switch and a config that has variants. The animation and the sound both ask
    // here, so they stay in step.
    return UsesDualAttack() || (useCastOnAttackVariants && PlainConfig().hasCastOnAttackVariants);
}

TagEnum TroopHelper::attackDisplayState1() const {
    return ShowsSecondAttack() ? TagEnum::attack2 : TagEnum::attack;
}

AudioClipAction TroopHelper::attackAudio() const {
    return ShowsSecondAttack() ? AudioClipAction::Attack2 : AudioClipAction::Attack;
}

// The cast-on-attack values come from the plain config, the ordinary ones from the active config.
// The two offsets and the projectile below choose in the same way, so particle, position and
// projectile match.
TagEnum TroopHelper::forwardAttackParticle() const {
    return ShowsCastOnAttack() ? PlainConfig().castOnAttackForwardAttackParticle : ActiveConfig().forwardAttackParticle;
}

float TroopHelper::forwardAttackParticleOffset() const {
    return ShowsCastOnAttack() ? static_cast<float>(PlainConfig().castOnAttackForwardAttackParticleHeightOffset)
                               : ActiveConfig().forwardAttackParticleOffset;
}

float TroopHelper::forwardAttackParticleSlideOffset() const {
    return ShowsCastOnAttack() ? static_cast<float>(PlainConfig().castOnAttackForwardAttackParticleSlideOffset)
                               : ActiveConfig().forwardAttackParticleSlideOffset;
}

TagEnum TroopHelper::projectileAnimation() const {
    return ShowsCastOnAttack() ? PlainConfig().castOnAttackProjectileAnimation : ActiveConfig().projectileAnimation;
}

// --- with the owner's bonuses

float TroopHelper::GetHealthBonus() const {
    return UnitBonuses::Health(*this);
}

float TroopHelper::GetAttackSpeedWithBonuses() const {
    // A bonus makes the value smaller: 2 with a bonus of 25 becomes 1.5. The cap at 100 stops it
    // at zero, and a negative bonus makes it larger.
    return attackSpeed() * (100 - std::min(UnitBonuses::AttackSpeed(*this), 100.0f)) / 100;
}

float TroopHelper::GetAttackRadius() const {
    if (m_ignoresLibraryTechs || !ec.HasTag(TagEnum::lightsiege)) return attackRadius();
    // The tech adds distance, not a percentage.
    return attackRadius() + static_cast<float>(OwnerTotal(TagEnum::TECH_HIGH_EXPLOSIVES_MORTAR_RANGE_BONUS));
}

// A null target counts as not ranged, so the radius and speed below fall back to the melee values.
bool TroopHelper::IsCommandoRangedUnit(const EntityController* target) const {
    return target && target->HasTag(rangedAttackTarget());
}

float TroopHelper::GetCommandoAttackRadius(const EntityController* target) const {
    return IsCommandoRangedUnit(target) ? rangedAttackRadius() : meleeAttackRadius();
}

float TroopHelper::GetCommandoAttackSpeed(const EntityController* target) const {
    return IsCommandoRangedUnit(target) ? rangedAttackSpeed() : meleeAttackSpeed();
}

float TroopHelper::HelpGetDamageBonusModifierWithBonuses(float baseModifier) const {
    if (m_ignoresLibraryTechs) return baseModifier;
    const float modifier = baseModifier + UnitBonuses::DamageMultiplier(*this);
    if (ec.entityId != TagEnum::soldier) return modifier;
    const auto percent = static_cast<float>(OwnerTotal(TagEnum::TECH_SOLDIER_BONUS_DAMAGE_AGAINST_DEFENDER_INFANTRY));
    // For soldiers the tech scales the whole modifier: a modifier of 2 with 20 percent gives 2.4.
    return modifier * ((percent + 100) / 100);
}

float TroopHelper::GetDamageMultiplierForEntityTarget(const EntityController& target) const {
    // The shared default config stands for having no second config, so comparing the pointers is
    // enough.
    const bool hasSecondList = m_levelConfigDualAttack != TroopLevelConfig::gDefault();
    const TroopLevelConfig& config = hasSecondList && ShowsSecondAttack() ? *m_levelConfigDualAttack : PlainConfig();
    float result = 1;
    // Matching entries multiply each other, and the bonus is added to each of them before that.
    // Entries of 2 and 3 with a bonus of 1 give 3 * 4 = 12. If none matches, the result stays 1.
    for (const DamageMultiplierConfig& entry : config.DamageMultipliers)
        if (target.HasTag(entry.Target)) result *= entry.Multiplier + HelpGetDamageBonusModifierWithBonuses(0);
    return result;
}

float TroopHelper::GetDamageWithBonuses() const {
    // The flat bonus is added before the percentage, so it is scaled too: damage 50, flat 10 and a
    // bonus of 100 percent give 2 * 60 = 120.
    return (m_attackHelper->GetDamageBonus() + 100) / 100 *
           (damage() + static_cast<float>(m_attackHelper->GetFlatDamageBonus()));
}

float TroopHelper::GetFlightSpeedBonus() const {
    // Interceptors use their own tech in place of the general flight tech; the two don't add up.
    const bool isInterceptor = ec.entityId == TagEnum::defender_interceptor;
    return static_cast<float>(
        OwnerTotal(isInterceptor ? TagEnum::TECH_GCI_RADAR_AIRCRAFT_SPEED_BONUS : TagEnum::TECH_FLIGHT_SPEED_BONUS));
}

float TroopHelper::GetFlightSpeedWithBonuses() const {
    return flightSpeed() * (GetFlightSpeedBonus() + 100) / 100;
}

int TroopHelper::GetMultiAttackCountWithBonuses() const {
    return multiAttackCount() + (ec.HasTag(TagEnum::mrl) ? OwnerTotal(TagEnum::TECH_MRL_ROCKET_AMOUNT_BONUS) : 0);
}

// --- info rows, for developers who inspect a unit; they aren't translated

void TroopHelper::FillInfoBarDataList(std::vector<InfoBarData>& list, bool, bool) {
    const auto add = [&list](const char* label, std::string_view format, auto... values) -> InfoBarData& {
        return list.emplace_back(InfoBarData{.title = TextFormat::Format(format, values...), .subtitle = label});
    };
    add("Level", "{0}", ec.GetLevel());
    // The reference points into the list, and the next add may move the rows, so current and max
    // must be filled in before it.
    InfoBarData& hitpoints = add("Hitpoints", "{0}", GetMaxHealth());
    hitpoints.current = health();
    hitpoints.max = GetMaxHealth();
    const float healthBonus = GetHealthBonus();
    // The bonus is a percentage and is shown here as points: 15 percent of 2000 is 300.
    add("Breakdown", "(Health) {0} + (Bonus) {1} + (Expertise) {2}", m_maxHealth, healthBonus * maxHealth() / 100,
        m_flatBonusHP);
    add("Health Bonus", "{0}%", healthBonus);
    add(isHealer ? "Healing Bonus" : "Damage Bonus", "{0}%",
        m_attackHelper->GetDamageBonus() + (HasAuraDamageBuff() ? GetAuraDamageBuffAmount() : 0));
    add("Attack Radius", "{0}", GetAttackRadius());
    // States that are off multiply by 1. A negative convert reduction counts as 0, so that factor
    // can't shorten the time: 2 with a berserk factor of 0.5 and a reduction of 0.2 shows 2 * 0.5
    // * 1.2 = 1.2.
    add("Attack Speed", "{0}",
        GetAttackSpeedWithBonuses() * (IsBerserk() ? BerserkAttackSpeedBonus() : 1) *
            (IsEnraged() ? enragedBoostAttackSpeed() : 1) * (1 + std::max(GetConvertReductionAttackSpeed(), 0.0f)));
    add(isHealer ? "Healing Rate" : "Damage", "{0}", GetDamageWithBonuses());
    if (ec.IsAirUnit()) {
        add("Flying Speed", "{0}", GetFlightSpeedWithBonuses());
        add("Flying Speed Bonus", "{0}%", GetFlightSpeedBonus());
    } else {
        add("Movement Speed", "{0}", cachedSpeed);
    }
    add("Suppression Amount", "{0}", GetSuppressionSpeed());
    // A factor of 1 changes nothing, so the row appears only for other values.
    if (enragedBoostDamage() != 1) add("Enraged Damage", "{0}", enragedBoostDamage());
    if (enragedBoostAttackSpeed() != 1) add("Enraged Attack Speed Reduction", "{0}", enragedBoostAttackSpeed());
    if (HasTNEAttackBuff()) add("TNE Attack Buff", "{0}", GetStackCountTNEAttackBuff());
    if (HasTNEDamageReduction()) add("TNE Damage Reduction", "{0}", GetStackCountTNEDamageReduction());
    if (WeakenedDamageTakenBonus() > 0) add("Weakened Amount", "{0}", WeakenedDamageTakenBonus());
}

}  // namespace game
