/*
 * Works out a unit's walking speed and attack interval from base values, research, status effects
 * and traps, and picks the blessing effects shown on it. A table indexed by the unit's family
 * decides which groups of effects count. Speed is computed on demand and kept in the troop helper
 * beside a validity flag. A countdown in the AI clears that flag, and the next request computes
 * the speed anew, while attack intervals are worked out on every call.
 */
#include <algorithm>
#include <vector>

#include "app/Main.h"
#include "battle/ai/UnitAI.h"
#include "battle/combat/TroopHelper.h"
#include "battle/combat/UtilCombatVisuals.h"
#include "battle/combat/UtilTargets.h"
#include "battle/rules/UtilTroopKinds.h"
#include "battle/session/BattleMgr.h"
#include "core/flow/UtilWaits.h"
#include "player/PlayerModel.h"
#include "presentation/display/IsoBody.h"
#include "world/entity/TagQuery.h"

// How bonuses, status effects and blessings apply to each family of AI.
namespace game {

namespace {

constexpr float MIN_UNIT_SPEED = 0.1f, SPEED_CACHE_SECONDS = 2;

// The flag defends covers the alert bonuses and the defence multiplier of generals.
struct FamilyEffects {
    bool speedResearch, suppression, slowingTraps, enrage, defends;
};

FamilyEffects EffectsOf(UnitAI::Family family) {
    // The enum's numeric value is the index, so the rows must keep the order of UnitAI::Family. A
    // family added there without its row here would shift the lookup or read past the end.
    constexpr FamilyEffects BY_FAMILY[] = {
        {true, true, true, true, false},      // Soldier
        {true, true, false, true, true},      // Defender
        {true, true, true, true, false},      // Commando
        {true, false, true, false, false},    // SupplyWagon
        {false, true, false, false, false},   // Helicopter
        {false, true, false, false, false},   // DefendingHelicopter
        {false, false, false, false, false},  // Plane
    };
    return BY_FAMILY[static_cast<size_t>(family)];
}

int ResearchedSpeedBonus(const EntityController& unit, UnitAI::Family family) {
    const int bonus = unit.HasTag(TagEnum::soldier) ? unit.OwnerTotal(TagEnum::TECH_SOLDIER_SPEED_BONUS) : 0;
    if (family != UnitAI::Family::Commando) return bonus;
    // A commando adds both bonuses, and the sum is floored at 0: 10 and -25 give 0, not -15. Other
    // families return above, without this floor.
    return std::max(0,
                    bonus + (unit.HasTag(TagEnum::commando) ? unit.OwnerTotal(TagEnum::TECH_COMMANDO_SPEED_BONUS) : 0));
}

// In percent. Slows don't stack: only the first trap counts.
int SlowOfTraps(const EntityController& unit) {
    // List order decides, not strength: with traps of 20 and 50 percent both in reach, and the 20
    // listed first, the slow is 20.
    for (const EntityController::Ref trap : TagQuery::All(TagEnum::trap_slow))
        if (trap && trap->ShouldSlow() && Util::AttackerRangeCheck2D(unit, *trap, trap->GetRange()))
            return trap->GetSlow();
    return 0;
}

// The percentage is a change, not a factor: speed 2 becomes 2.5 with 25 and 1.5 with -25.
float WithSpeedPercent(float speed, int percent) {
    return percent == 0 ? speed : speed * static_cast<float>(100 + percent) / 100;
}

// Where coalitions apply, a unit shows just the buffs of its class.
std::vector<TagEnum> CoalitionBuffsOf(const EntityController& unit, UnitAI::Family family) {
    using enum TagEnum;
    using enum UnitAI::Family;
    constexpr TagEnum VICTORY = STAT_GERMAN_VICTORY_BONUS_EARNED;
    if (family == Plane) return {VICTORY, boost_coalition_airplane_health};
    if (family == SupplyWagon) return {VICTORY, boost_coalition_supply_wagon_healing};
    // The first match wins, so the order of these checks counts. A helicopter is judged by its
    // entity id, the families still left by their tag.
    if (family == Commando ||
        (family == Helicopter ? Util::IsFactoryUnit(unit.entityId) : unit.HasTag(oil_barracks_troop)))
        return {VICTORY, boost_coalition_factory_troop_health, boost_coalition_factory_troop_attack};
    if (unit.HasTag(mercenary)) return {VICTORY, boost_coalition_mercenary_attack};
    if (Util::IsBarracksUnit(unit.entityId))
        return {VICTORY, boost_coalition_barracks_troop_health, boost_coalition_barracks_troop_attack};
    if (family == Soldier && Util::IsGeneral(unit.entityId)) return {boost_coalition_general_attack};
    return {};
}

bool ShowsBlessingBuff(const EntityController& unit, UnitAI::Family family, TagEnum buff) {
    using enum UnitAI::Family;
    const bool defends = family == Defender || family == DefendingHelicopter;
    // With coalitions, the list is the whole answer. Defending families skip it and follow the
    // rules below.
    if (!defends && Main::ShouldApplyCoalitions()) return std::ranges::count(CoalitionBuffsOf(unit, family), buff) > 0;
    if (buff == TagEnum::boost_air_unit_hitpoints) return family == Plane;
    // Past this line just the two attack buffs remain. Commandos and planes end up without them.
    if (buff != TagEnum::boost_attack_damage && buff != TagEnum::boost_attack_hitpoints) return true;
    if (family == Soldier || family == Helicopter) return Util::IsBarracksUnit(unit.entityId);
    return defends || family == SupplyWagon;
}

}  // namespace

float UnitAI::ComputeSpeed() const {
    // The effects multiply one after the other: base 2 with 10 percent research is 2.2,
    // suppression of 0.5 makes it 1.1, and a 20 percent trap leaves 0.88.
    const FamilyEffects effects = EffectsOf(m_family);
    const float onDefence = troop.PlainConfig().defenseMoveSpeedMultiplier;
    float speed = ec.isobody->speed;
    if (effects.speedResearch) speed = WithSpeedPercent(speed, ResearchedSpeedBonus(ec, m_family));
    // A multiplier of 0 or less counts as not set; applied as it is, it would drop the general to
    // the minimum speed.
    if (effects.defends && troop.IsGeneral() && onDefence > 0) speed *= onDefence;
    if (troop.IsQuickMarch()) speed *= troop.GetQuickMarchBonus();
    if (effects.suppression && troop.IsSuppressed()) speed *= troop.GetSuppressionSpeed();
    if (effects.defends && troop.IsAlerted()) speed *= troop.AlertedMovementSpeedBonus();
    if (effects.slowingTraps && ec.HasTag(TagEnum::player_troop)) speed = WithSpeedPercent(speed, -SlowOfTraps(ec));
    // The floor keeps strong slows from stopping a unit or turning its speed negative.
    return std::max(speed, MIN_UNIT_SPEED);
}

float UnitAI::GetSpeed() {
    if (!troop.cachedSpeedValid) {
        troop.cachedSpeed = ComputeSpeed();
        troop.cachedSpeedValid = true;
        m_cachedSpeedInvalidationCooldown = SPEED_CACHE_SECONDS;
    }
    return troop.cachedSpeed;
}

void UnitAI::UpdateSpeed() {
    // The countdown runs only while the cached value is valid. A changed status can therefore take
    // up to two seconds to show in the speed, unless the flag is cleared sooner.
    if (troop.cachedSpeedValid && (m_cachedSpeedInvalidationCooldown -= Main::FIXED_UPDATE_TIME) <= 0)
        troop.cachedSpeedValid = false;
}

float UnitAI::WithAttackSpeedEffects(float interval, bool countsAlert) const {
    const FamilyEffects effects = EffectsOf(m_family);
    if (troop.IsBerserk()) interval *= troop.BerserkAttackSpeedBonus();
    if (effects.enrage && troop.IsEnraged()) interval *= troop.GetEnragedBoostAttackSpeed();
    if (effects.defends && countsAlert && troop.IsAlerted()) interval *= troop.AlertedAttackSpeedBonus();
    // The reduction lengthens the interval: 0.25 turns 2 seconds into 2.5.
    if (troop.GetConvertReductionAttackSpeed() > 0) interval *= 1 + troop.GetConvertReductionAttackSpeed();
    return interval;
}

// The effects are cosmetic, so they wait on the frame clock and not on the battle's scheduler.
void UnitAI::ShowBlessingBuffEffects() {
    constexpr float SECONDS_BETWEEN_BUFFS = 0.75f;
    const PlayerModel* attacker = BattleMgr::GetAttackerModel();
    if (!attacker || troop.IsDecoy()) return;
    float delay = 0;
    for (const TagEnum buff : attacker->GetActiveTroopAttackBlessingBuffs()) {
        if (!ShowsBlessingBuff(ec, m_family, buff)) continue;
        // The unit may die or return to its pool during the wait, so the callback holds a
        // reference and checks it again.
        Util::WaitSeconds(delay, [unit = EntityController::Ref(&ec), buff] {
            if (unit && unit->InSimulation) Util::ShowBuffEffect(*unit, buff);
        });
        // Skipped buffs add no delay, so three visible ones start at 0, 0.75 and 1.5 seconds.
        delay += SECONDS_BETWEEN_BUFFS;
    }
}

}  // namespace game
