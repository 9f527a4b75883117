/*
 * Works out the damage, bonus and range rows for one attack, or for both attacks of a dual
 * attacker in turn. FindDamage collects the raw figures once, and AddDamage and AddFavouredTargets
 * turn them into shown values through Damage::Rate. Multipliers are applied before Rate, because
 * it drops fractions.
 */
#include <algorithm>

#include "battle/army/TroopConfig.h"
#include "content/texts/MiscMessageMgr.h"
#include "core/text/TextFormat.h"
#include "engine/Math.h"
#include "ui/info/TroopInfoBars.h"
#include "world/rules/UtilNames.h"

// A troop's attack stats: overall and against each preferred target, beside the values of its highest level.
namespace game {

// Damage per hit and seconds between hits, at the level shown and at the highest level.
struct TroopInfoBars::Damage {
    int flat = 0;  // what expertise adds
    float now = 0, best = 0;
    float period = 0, bestPeriod = 0;

    // `damage` includes the flat bonus. Damage per hit adds it a second time.
    float Rate(float damage, float seconds, bool perHit) const {
        if (perHit) return static_cast<float>(flat) + static_cast<float>(engine::RoundTowardZero(damage));
        // 100 damage every 1.5 seconds gives 66. Without a period the rate is 0, which avoids
        // dividing by zero.
        return seconds > 0 ? static_cast<float>(engine::RoundTowardZero(damage / seconds)) : 0;
    }
};

namespace {

// Halves go to the even neighbour: a multiplier of 0.5 turns 25 into 12 and 27 into 14.
float ScaleShownDamage(const TroopLevelConfig& attack, float rate) {
    return static_cast<float>(engine::RoundHalfEven(attack.infoWinDpsMultiply * rate));
}

// The first target with the largest multiplier; null if no multiplier is above 1.
const DamageMultiplierConfig* FindBestTarget(const TroopLevelConfig& attack) {
    // An empty list yields its end, which must be ruled out before the multiplier is read. The
    // result points into the attack's own list and lives only as long as that does.
    const auto best = std::ranges::max_element(attack.DamageMultipliers, {}, &DamageMultiplierConfig::Multiplier);
    return best != attack.DamageMultipliers.end() && best->Multiplier > 1 ? &*best : nullptr;
}

}  // namespace

void TroopInfoBars::AddAttacks() {
    if (!Is(TagEnum::dual_attack)) return HelpBuildTroopNodeInfoBarsAttack(m_config, nullptr);
    // The tag dual_attack requires dualAttack to be set. The second config also carries the names
    // of both attacks.
    const TroopLevelConfig& second = *m_config.dualAttack;
    const std::string firstName = second.GetAttackName(), secondName = second.GetDualAttackName();
    HelpBuildTroopNodeInfoBarsAttack(m_config, &firstName);
    HelpBuildTroopNodeInfoBarsAttack(second, &secondName);
    // A heading without text ends the second attack, so that the rows after it don't seem to
    // belong to it.
    AddAttackName(m_rows, {});
}

void TroopInfoBars::HelpBuildTroopNodeInfoBarsAttack(const TroopLevelConfig& attack, const std::string* attackName) {
    AddExtraLines(Group::dps, Sorting::before);
    // The tag suppresses only the heading and the damage. Extra lines, range and the on-death row
    // don't depend on it.
    if (!Is(TagEnum::cannot_attack)) {
        if (attackName) AddAttackName(m_rows, *attackName);
        const Damage damage = FindDamage(attack);
        AddDamage(attack, damage);
        // Healers are left out because their one bonus, for targets that receive extra healing, is
        // added by AddDamage.
        if (m_type != TagEnum::rangedsiege && !Is(TagEnum::healer)) AddFavouredTargets(attack, damage);
    }
    AddExtraLines(Group::dps, Sorting::after);
    AddExtraLines(Group::range, Sorting::before);
    if (!TroopConfig::IsAir(m_type)) AddRange(attack);
    AddExtraLines(Group::range, Sorting::after);
    if (attack.onDeathInfoWin)
        Add("on_death", MiscMessageMgr::GetWithLoc(*attack.onDeathInfoWin), "icon_action_summons");
}

// The current damage already includes the flat bonus, but the best damage doesn't, so both
// functions that use the result add it to the best value themselves.
TroopInfoBars::Damage TroopInfoBars::FindDamage(const TroopLevelConfig& attack) const {
    const int flat = TroopConfig::GetFlatDamageBonus(m_type, m_nation, m_level);
    return {.flat = flat,
            .now = TroopConfig::GetDamageWithBonuses(attack, m_type, TagEnum::NULL_TAG) + static_cast<float>(flat),
            .best = TroopConfig::GetMaxLevelDamageWithBonuses(m_type, m_nation),
            .period = TroopConfig::GetAttackSpeedWithBonuses(attack, m_type),
            .bestPeriod = TroopConfig::GetMaxLevelAttackSpeed(m_type, m_nation)};
}

void TroopInfoBars::AddDamage(const TroopLevelConfig& attack, const Damage& damage) {
    float best = damage.best;
    // The bar's maximum is reckoned against the best target. With a best damage of 100, a factor
    // of 1.5, a flat bonus of 10 and 2 seconds between hits, it is 160 / 2 = 80.
    if (const DamageMultiplierConfig* target = FindBestTarget(attack))
        best *= TroopConfig::GetDamageMultiplierWithBonusesForTarget(m_type, m_level, target->Target, &attack);
    const bool isMulti = Is(TagEnum::multi_attack),
               perHit = isMulti || TroopConfig::IsHybrid(m_type, m_nation, m_level);
    const float shown = ScaleShownDamage(attack, damage.Rate(damage.now, damage.period, perHit));
    const float max = damage.Rate(best + static_cast<float>(damage.flat), damage.bestPeriod, perHit);
    if (!Is(TagEnum::healer))
        return AddBar(isMulti ? "action_sub_damage_rocket" : "action_sub_dps", shown, max, "icon_action_dps");
    AddBar("action_sub_dps_heal", shown, max, "icon_action_heals");
    const float mounted =
        TroopConfig::GetDamageMultiplierWithBonusesForTarget(m_type, m_level, TagEnum::receives_extra_healing, nullptr);
    // A multiplier below 1 is raised to 1, so this row never falls below the normal healing. 40
    // with a multiplier of 1.5 shows 60.
    AddBar("action_sub_dps_heal_mounted_bonus", shown * std::max(mounted, 1.0f), 0, "icon_action_heals");
}

void TroopInfoBars::AddFavouredTargets(const TroopLevelConfig& attack, const Damage& damage) {
    const bool perHit = TroopConfig::IsHybrid(m_type, m_nation, m_level);
    for (const DamageMultiplierConfig& favoured : attack.DamageMultipliers) {
        if (favoured.Target == TagEnum::receives_extra_healing) continue;
        const float factor =
            TroopConfig::GetDamageMultiplierWithBonusesForTarget(m_type, m_level, favoured.Target, &attack);
        // The factor goes in before the division: 50 damage times 1.5 every 2 seconds is 37.5,
        // shown as 37 if the attack's display multiplier is 1.
        AddBar(Util::GetDamageBonusTargetTextId(favoured.Target),
               ScaleShownDamage(attack, damage.Rate(damage.now * factor, damage.period, perHit)),
               damage.Rate(factor * (damage.best + static_cast<float>(damage.flat)), damage.bestPeriod, perHit),
               "icon_action_dps");
    }
}

// A melee attack shows a word in place of its radius, if the config asks for it.
void TroopInfoBars::AddRange(const TroopLevelConfig& attack) {
    Add("action_sub_range",
        attack.isMeleeRangeDescription
            ? MiscMessageMgr::GetWithLoc("train_melee")
            : TextFormat::Format("{0}", TroopConfig::GetAttackRadiusWithBonuses(attack, m_type)),
        "icon_action_range");
}

}  // namespace game
