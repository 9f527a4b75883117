/*
 * Applies the effects of tactics, auras and blessings to troops and buildings. An area effect
 * looks up entities around a point, units through a tag query and buildings through the world
 * grid, then narrows them with a test and makes one state change on each that is left. ActOnEach
 * carries out most of these passes, and its result becomes the caller's answer. Conversion, rally
 * orders and falloff damage build their list first, because they must sort, cut or compare it.
 * Nothing is remembered between calls; lasting effects live in the entities themselves.
 */
#include "battle/tactics/UtilAreaEffects.h"

#include <algorithm>

#include "battle/army/TroopBonusRules.h"
#include "battle/army/TroopConfig.h"
#include "battle/combat/UtilCombatVisuals.h"
#include "battle/combat/UtilTargets.h"
#include "battle/combat/WeakenedDamage.h"
#include "battle/rules/UtilTroopKinds.h"
#include "battle/session/BattleMgr.h"
#include "battle/tactics/SpellLevelConfig.h"
#include "liveops/quests/QuestMgr.h"
#include "presentation/display/Display.h"
#include "presentation/display/IsoBody.h"
#include "world/entity/EntityController.h"
#include "world/entity/TagQuery.h"
#include "world/grid/UtilGrid.h"

namespace game::Util {
namespace {

using Affected = std::vector<EntityController::Ref>;

World::EntityList UnitsAround(engine::Vector3 location, float radius, TagEnum tag) {
    return GetUnitsByTagByLocation(tag, location, radius);
}

// The grid query takes a whole radius, so fractions are dropped: 4.9 searches as 4. UnitsAround
// passes the same radius on uncut.
World::EntityList BuildingsAround(engine::Vector3 location, float radius, TagEnum tag) {
    return World::GetBuildsInAreaofType(World::GamePosToWorldPosX(location), World::GamePosToWorldPosY(location),
                                        engine::RoundTowardZero(radius), tag);
}

// Calls `act` for each entity that passes the test, and tells whether there was one.
template <class Test, class Act>
bool ActOnEach(const Affected& entities, Test test, Act act) {
    // Test and act alternate, entity by entity, so an act on one entity can change how a later one
    // is tested. The act must not add to or remove from the list it is called from.
    bool any = false;
    for (const EntityController::Ref& entity : entities) {
        if (!test(*entity)) continue;
        act(*entity);
        any = true;
    }
    return any;
}

bool IsStanding(const EntityController& entity) {
    return !entity.IsDead();
}

// Sides are told apart by comparing model pointers. Any caster other than the defender's own model
// counts as the attacker.
TagEnum SideOf(const PlayerModel* casterModel) {
    return casterModel == BattleMgr::GetDefenderModel() ? TagEnum::defender : TagEnum::player_troop;
}

// Aircraft and decoys are turned away even when their tag matches troopType.
bool TakesBuffs(const EntityController& unit, TagEnum troopType) {
    return !unit.IsAirUnit() && !unit.IsDecoy() && (troopType == TagEnum::NULL_TAG || unit.HasTag(troopType));
}

// Shared path of the caster's area buffs: the side's tag picks the units around the point,
// TakesBuffs narrows them, and the result is true once one unit was acted on.
template <class Act>
bool ActOnOwnUnits(float radius, engine::Vector3 location, TagEnum troopType, const PlayerModel* casterModel, Act act) {
    const auto units = UnitsAround(location, radius, SideOf(casterModel));
    return ActOnEach(
        units->List, [troopType](auto& unit) { return TakesBuffs(unit, troopType); }, act);
}

// Works on its own list of living troops and strikes out the rest. The player_troop test is needed
// because troopTag may also be carried by units that are not the attacker's.
template <class InRange>
Affected AttackersInRange(TagEnum troopTag, InRange inRange) {
    Affected troops = TagQuery::AllAlive(troopTag);
    std::erase_if(troops, [&](const auto& troop) { return !troop->HasTag(TagEnum::player_troop) || !inRange(*troop); });
    return troops;
}

void Blip(const EntityController& victim) {
    if (victim.display) victim.display->Blip();
}

// Heavy tanks are won over first, then riders.
int ConversionRank(const EntityController::Ref& unit) {
    // The lowest rank is taken first. With one footman, one rider and one heavy tank in reach and
    // an amount of 2, the tank (0) and the rider (1) change sides and the footman (2) stays.
    return unit->entityId == TagEnum::defender_heavytank ? 0 : unit->entityId == TagEnum::defender_cavalry ? 1 : 2;
}

// To the city, a converted defender is as good as dead. Its cell lists it anew, so that towers notice it.
void LeaveDefence(EntityController& unit) {
    // The unit drops its own target first, then those attacking it look for another one.
    unit.ClearTarget();
    unit.RetargetAttackers();
    // Units that no factory made have nobody to tell here.
    if (unit.m_creatingFactory) unit.m_creatingFactory->OnDefenderDeath(unit);
    BattleMgr::RecordDefenderDeath(unit);
    unit.isobody->LeaveWorldGrid();
    unit.isobody->UpdateWorldGrid(unit.isobody->position());
}

// The damage queries ask for NULL_TAG and so find both sides. This test is what keeps the
// attacker's own troops out of the blast.
bool IsSparedByTactics(const EntityController& entity) {
    return entity.HasTag(TagEnum::no_target) || entity.HasTag(TagEnum::player_troop);
}

float MissileBonus(TagEnum spellName, const PlayerModel* player, bool isWorldWar) {
    // Only the offensive missile earns these bonuses. Every other spell, or a missile without a
    // player, gets 0, which leaves the damage factor at 1.
    if (spellName != TagEnum::offensive_missile || !player) return 0;
    // The bonuses are percentages that add up before they are applied: 10, 5 and, in a world war,
    // 20 give 35.
    return TotalAsReal(*player, TagEnum::TECH_OFFENSIVE_MISSILE_SILO_DAMAGE_BONUS) +
           TotalAsReal(*player, TagEnum::artifactMod_AllMissiles_DamageBonus) +
           (isWorldWar ? TotalAsReal(*player, TagEnum::TECH_WAR_OFFENSIVE_MISSILE_DAMAGE_BONUS) : 0);
}

}  // namespace

// --- one unit

void DoHeal(EntityController& target, float damage, bool isBlessing) {
    // Leaving early also spares full or dead units the heal animation.
    if (target.IsDead() || target.GetHealth() >= target.GetMaxHealth()) return;
    // The boost applies to blessings alone. A multiplier of 1.2 turns 50 into 60 points of health.
    const float factor = isBlessing ? GetJanissaryBoostsMultiplier(target.entityId, TagEnum::boost_attack_healing) : 1;
    target.UpdateHealth(factor * damage);
    ShowHealAnimation(target);
}

// Goes through the same damage call as an attack, with the model named as its source, but takes no
// multiplier and no weakened factor.
void DoReverseHeal(EntityController& target, float damage, PlayerModel* attackingModel) {
    target.ApplyAttackDamage(damage, attackingModel);
}

// Hands the amount straight on, without the tests, the boost or the animation of DoHeal.
void DoAuraHeal(float amount, EntityController& target) {
    target.UpdateHealth(amount);
}

void DoAuraInvulnerable(EntityController& target, double duration) {
    target.SetInvulnerable(true, duration);
}

// Two separate timers start here, one for invulnerability and one for the attack counting block.
// The target is not tested, so the answer is true in every case.
bool DoTargetedInvulnerable(EntityController& target, double duration, double durationBlocksCastOnAttackCounting) {
    DoAuraInvulnerable(target, duration);
    target.SetBlockingOnAttackCounting(true, durationBlocksCastOnAttackCounting);
    return true;
}

void DoAuraQuickMarch(EntityController& target, double duration, float speedBonus) {
    target.StartQuickMarch(duration, speedBonus, true);
}

// --- the caster's units

void DoAoeHeal(float amount, float radius, engine::Vector3 targetLocation, const PlayerModel* casterModel) {
    // The result is dropped on purpose of meaning: it would be true even if DoHeal had turned away
    // each unit found for being at full health.
    ActOnOwnUnits(radius, targetLocation, TagEnum::NULL_TAG, casterModel,
                  [amount](auto& unit) { DoHeal(unit, amount, false); });
}

// True means that at least one unit passed TakesBuffs, whether or not it was already invulnerable.
bool DoAoeInvulnerable(float radius, engine::Vector3 targetLocation, TagEnum troopType, double duration,
                       double durationBlocksCastOnAttackCounting, const PlayerModel* casterModel) {
    return ActOnOwnUnits(radius, targetLocation, troopType, casterModel, [=](auto& unit) {
        DoTargetedInvulnerable(unit, duration, durationBlocksCastOnAttackCounting);
    });
}

bool DoAoeProtection(float radius, engine::Vector3 targetLocation, TagEnum troopType, double duration, float protection,
                     const PlayerModel* casterModel) {
    return ActOnOwnUnits(radius, targetLocation, troopType, casterModel,
                         [=](auto& unit) { unit.StartProtection(duration, protection); });
}

bool DoAoeEmpower(float radius, engine::Vector3 targetLocation, TagEnum troopType, double duration,
                  float attackSpeedBonus, float damageBonus, const PlayerModel* casterModel, TagEnum overrideParticle) {
    return ActOnOwnUnits(radius, targetLocation, troopType, casterModel, [=](auto& unit) {
        // SetBerserk takes the damage bonus before the attack speed bonus, the reverse of this
        // function's parameters. Both are floats, so the compiler would not notice a swap.
        unit.SetBerserk(true, duration, damageBonus, attackSpeedBonus, overrideParticle);
    });
}

bool DoAoeQuickMarch(float radius, engine::Vector3 targetLocation, TagEnum troopType, double duration, float speedBonus,
                     const PlayerModel* casterModel) {
    // Unlike the other buffs, this one walks all living units of the side and measures each
    // against the point itself. The distance is checked last, after the cheaper tag tests.
    return ActOnEach(
        TagQuery::AllAlive(SideOf(casterModel)),
        [=](auto& unit) { return TakesBuffs(unit, troopType) && RangeCheck(radius, targetLocation, unit); },
        [=](auto& unit) { DoAuraQuickMarch(unit, duration, speedBonus); });
}

// --- the city

void DoAoeWeaken(float amount, float amountWalls, double duration, float radius, engine::Vector3 targetLocation) {
    // The inner lambda copies percent and duration, since percent is gone by the time ActOnEach
    // calls it.
    const auto weakenBy = [duration](float percent) {
        return [=](EntityController& entity) { entity.SetWeakened(duration, percent); };
    };
    const auto isRealDefender = [](auto& unit) { return IsStanding(unit) && !unit.IsDecoy(); };
    ActOnEach(UnitsAround(targetLocation, radius, TagEnum::defender)->List, isRealDefender, weakenBy(amount));
    ActOnEach(BuildingsAround(targetLocation, radius, TagEnum::attackable)->List, IsStanding, weakenBy(amount));
    // Walls take a share of the amount: 40 with an amountWalls of 0.5 weakens them by 20. They
    // come last, so a wall that is also tagged attackable gets this value after the full one.
    ActOnEach(BuildingsAround(targetLocation, radius, TagEnum::wall)->List, IsStanding, weakenBy(amount * amountWalls));
}

bool DoAoeConvert(float radius, engine::Vector3 targetLocation, TagEnum troopType, int amount,
                  float convertReduction_attackSpeed, float convertReduction_Health) {
    const auto found = UnitsAround(targetLocation, radius, troopType);
    // A reference into the list that found holds. Filtering, sorting and cutting below all happen
    // in place, so found has to outlive it.
    Affected& units = found->List;
    std::erase_if(units, [](const auto& unit) {
        return !unit->HasTag(TagEnum::defender) || !unit->IsTroop() ||
               TroopConfig::GetType(unit->entityId) == TagEnum::general;
    });
    // The sort is stable, so units of equal rank keep the order in which the query gave them.
    std::ranges::stable_sort(units, {}, ConversionRank);
    // At least one unit is asked for, and never more than were found, so resize cannot add empty
    // references. With five found, 3 gives three and 0 gives one; with two found, 3 gives two.
    units.resize(std::min(units.size(), static_cast<size_t>(std::max(amount, 1))));
    for (const EntityController::Ref& unit : units) {
        unit->DoConvert(convertReduction_attackSpeed, convertReduction_Health);
        ShowBuffEffect(*unit, TagEnum::betrayal_debuff);
        if (unit->entityId == TagEnum::defender_heavytank)
            QuestMgr::AddLifetimeStat(TagEnum::betrayal_used_on_heavy_tanks, 1);
    }
    // A second pass, so that the whole group has been converted before the first attackers are
    // told to retarget.
    for (const EntityController::Ref& unit : units) LeaveDefence(*unit);
    return !units.empty();
}

// Buildings opt out of this by tag, while DoAoeHaltDefenderProduction reaches just those that opt
// in. The second argument of SetLockdown also differs: false here, true there.
bool DoAoeLockdown(float radius, engine::Vector3 targetLocation, TagEnum buildType, double duration) {
    return ActOnEach(
        BuildingsAround(targetLocation, radius, buildType)->List,
        [](auto& building) { return !building.HasTag(TagEnum::ignore_lockdown); },
        [duration](auto& building) { building.SetLockdown(true, false, duration); });
}

bool DoAoeHaltDefenderProduction(float radius, engine::Vector3 targetLocation, TagEnum buildType, double duration) {
    return ActOnEach(
        BuildingsAround(targetLocation, radius, buildType)->List,
        [](auto& building) { return building.HasTag(TagEnum::disabled_by_blitzkrieg); },
        [duration](auto& building) { building.SetLockdown(true, true, duration); });
}

void DoAoeReveal(float radius, engine::Vector3 targetLocation, TagEnum targetType, const std::string& glowType) {
    // The highlight string is captured by reference, which is enough because the lambda is
    // finished before this call returns.
    ActOnEach(
        BuildingsAround(targetLocation, radius, targetType)->List,
        [](auto& trap) { return IsStanding(trap) && !trap.DoesTrapIgnoreReveal(); },
        [&glowType](auto& trap) {
            trap.GiveHighlight(glowType);
            trap.DisarmTrap();
        });
}

// --- orders

bool DoSetTroopsTarget(engine::Vector3 targetLocation, float range, TagEnum troopTag) {
    // The troops are measured from the point itself, whereas the overload with a victim measures
    // them against that entity.
    const auto hits = AttackersInRange(troopTag, [=](auto& troop) { return RangeCheck(range, targetLocation, troop); });
    DoRallyToLocation(hits, targetLocation);
    return !hits.empty();
}

bool DoSetTroopsTarget(EntityController& victim, float range, TagEnum troopTag) {
    // Without a single such troop the victim does not blip. If there are some but none is in
    // range, it blips and the result is still false.
    if (TagQuery::All(troopTag).IsEmpty()) return false;
    const auto hits = AttackersInRange(troopTag, [&](auto& troop) { return AttackerRangeCheck(victim, troop, range); });
    Blip(victim);
    DoRallyToTarget(hits, victim);
    return !hits.empty();
}

void DoRallyToLocation(std::span<const EntityController::Ref> hits, engine::Vector3 targetLocation) {
    for (const EntityController::Ref& troop : hits) troop->RallyToLocation(targetLocation);
}

void DoRallyToTarget(std::span<const EntityController::Ref> hits, EntityController& target) {
    // RallyToTarget wants a callback as well; nothing has to happen here, so an empty one is
    // passed.
    for (const EntityController::Ref& troop : hits) troop->RallyToTarget(&target, [] {});
}

// Orders a shot rather than a rally. The tag alone selects the shooters, with no player_troop test
// as in AttackersInRange, so callers must pass a tag that belongs to the troops they mean.
bool DoVolleyTarget(EntityController& victim, float range, TagEnum troopTag) {
    if (TagQuery::All(troopTag).IsEmpty()) return false;
    Blip(victim);
    return ActOnEach(
        TagQuery::AllAlive(troopTag), [&](auto& troop) { return AttackerRangeCheck(victim, troop, range); },
        [&victim](auto& troop) { troop.ShootAtTarget(&victim); });
}

bool DoSetTroopsPeference(engine::Vector3 targetLocation, TagEnum pref, float range) {
    // The tag is fixed: troops without can_rally keep their preference, however close they stand.
    const auto hits =
        AttackersInRange(TagEnum::can_rally, [=](auto& troop) { return RangeCheck(range, targetLocation, troop); });
    for (const EntityController::Ref& troop : hits) troop->AttackType(pref);
    return !hits.empty();
}

// --- damage

// Here the multiplier is a percentage on top. The defender's form and missiles take it as a factor.
void DoAoeDamage(const SpellEffectConfig& se, float amount, float radius, engine::Vector3 isoLocation,
                 PlayerModel* playerDoingDamage) {
    const auto isVictim = [](auto& entity) { return entity.CanBeAttacked() && !IsSparedByTactics(entity); };
    const auto hit = [&](EntityController& entity) {
        // The bonus is 0 for entities without the tag, which leaves the plain amount. With a bonus
        // of 50, an amount of 200 becomes (50 + 100) / 100 * 200 = 300, before the weakened
        // factor.
        const float bonus = entity.HasTag(se.damageMultiplierTarget) ? se.damageMultiplierAmount : 0;
        entity.ApplyAttackDamage((bonus + 100) / 100 * amount * WeakenedDamageFactor(entity), playerDoingDamage);
    };
    ActOnEach(UnitsAround(isoLocation, radius, TagEnum::NULL_TAG)->List, isVictim, hit);
    ActOnEach(BuildingsAround(isoLocation, radius, TagEnum::NULL_TAG)->List, isVictim, hit);
}

// The defender's counterpart: it strikes the attacker's troops and looks up no buildings. A
// multiplier of 1.5 makes 300 out of 200.
void DoAoeDamageDefender(const SpellEffectConfig& se, float amount, float radius, engine::Vector3 isoLocation,
                         PlayerModel* playerDoingDamage) {
    const auto units = UnitsAround(isoLocation, radius, TagEnum::player_troop);
    // The list's holder has a name of its own so that it lives through the whole loop.
    for (const EntityController::Ref& unit : units->List)
        unit->ApplyAttackDamage(unit->HasTag(se.damageMultiplierTarget) ? amount * se.damageMultiplierAmount : amount,
                                playerDoingDamage);
}

// Filters with CanBeNuked where DoAoeDamage asks CanBeAttacked, and leaves the weakened factor
// out. The caller chooses the entities.
void DoNukeDamage(std::span<const EntityController::Ref> hits, TagEnum damageMultiplierTarget, float amount,
                  float damageMultiplierAmount, PlayerModel* playerDoingDamage) {
    for (const EntityController::Ref& entity : hits)
        if (entity->CanBeNuked() && !IsSparedByTactics(*entity))
            entity->ApplyAttackDamage(entity->HasTag(damageMultiplierTarget) ? amount * damageMultiplierAmount : amount,
                                      playerDoingDamage);
}

void DoAoeDamageWithFalloff(const SpellEffectConfig& se, TagEnum spellName, engine::Vector3 isoLocation,
                            const EntityController* target, PlayerModel* playerDoingDamage, bool isWorldWar) {
    // A total bonus of 25 percent gives 1.25, so a core amount of 400 deals 500. The same factor
    // applies to the falloff amount.
    const float factor = (MissileBonus(spellName, playerDoingDamage, isWorldWar) + 100) / 100;
    const auto hit = [&](const Affected& victims, int32_t amount) {
        DoNukeDamage(victims, se.damageMultiplierTarget, factor * static_cast<float>(amount), se.damageMultiplierAmount,
                     playerDoingDamage);
    };
    const auto core = static_cast<float>(se.radius);
    hit(UnitsAround(isoLocation, core, TagEnum::NULL_TAG)->List, se.amount);
    hit(BuildingsAround(isoLocation, core, TagEnum::NULL_TAG)->List, se.amount);
    // The ring exists only where the falloff radius reaches beyond the core.
    if (se.radius >= se.falloffRadius) return;
    // Both queries share one signature, so they can be looped over as function pointers and
    // compared below.
    for (const auto query : {UnitsAround, BuildingsAround}) {
        const auto inCore = query(isoLocation, core, TagEnum::NULL_TAG);
        const auto ring = query(isoLocation, static_cast<float>(se.falloffRadius), TagEnum::NULL_TAG);
        // Takes everything in the core out of the wider circle, so nobody found there is hit a
        // second time. In the building pass the target itself is left out as well.
        std::erase_if(ring->List, [&](const EntityController::Ref& entity) {
            return (query == BuildingsAround && entity == target) || std::ranges::count(inCore->List, entity) > 0;
        });
        hit(ring->List, se.falloffAmount);
    }
}

}  // namespace game::Util
