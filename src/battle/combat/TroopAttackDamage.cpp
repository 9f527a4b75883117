/*
 * Turns a unit's finished attack into damage, side effects and reactions. ApplyDamage serves
 * ordinary attacks and picks a single hit, a splash or a cone; ApplyMortarDamage and
 * PlaneAttackHelper serve shells and planes. These paths end in Hurt, mostly through Deliver,
 * which adds suppression, so the running total of damage is kept in one place. After an ordinary
 * attack a surviving target may turn on the attacker and call its neighbours.
 */
#include <algorithm>
#include <cmath>

#include "battle/combat/CombatProgress.h"
#include "battle/combat/TroopAttackHelper.h"
#include "battle/combat/TroopHelper.h"
#include "battle/combat/UtilCombatVisuals.h"
#include "battle/combat/UtilTargets.h"
#include "battle/session/BattleMgr.h"
#include "config/settings/EventsSettings.h"
#include "config/settings/GlobalVars.h"
#include "config/settings/GlobalVarsBuiltIns.h"
#include "core/text/TextFormat.h"
#include "presentation/display/IsoBody.h"
#include "world/entity/EntityController.h"
#include "world/grid/UtilGrid.h"
#include "world/grid/UtilPaths.h"

// How a hit reaches its victims. Area queries return copies, so a victim may die in the middle of a pass.
namespace game {
namespace {

engine::Vector3 IsoPlaceOf(const EntityController& entity) {
    return entity.isobody->position();
}

// Splashes and cones hit a targeted structure directly, because their usual search finds only
// units.
bool IsStructure(const EntityController& target) {
    return target.HasTag(TagEnum::building) || target.HasTag(TagEnum::shipment) || target.HasTag(TagEnum::wall);
}

bool BothCarry(const EntityController& a, const EntityController& b, TagEnum tag) {
    return a.HasTag(tag) && b.HasTag(tag);
}

bool TurnsOnAttackers(const EntityController& unit) {
    // Defenders turn on attackers by default, while player troops need a tag for it.
    return unit.HasTag(TagEnum::defender) ||
           (unit.HasTag(TagEnum::retarget_to_attacking_defender) && unit.HasTag(TagEnum::player_troop));
}

// Raiders keep to their loot, and a ram to its wall.
bool JoinsMelee(const EntityController& ally) {
    if (ally.HasTag(TagEnum::defender)) return true;
    // A ram is free to help only after it has used its skill.
    return TurnsOnAttackers(ally) && !ally.HasTag(TagEnum::rangedcav) &&
           (!ally.HasTag(TagEnum::batteringram) || ally.HasUsedBatteringRamSkill());
}

World::EntityList InSquareAround(engine::Vector3 position, float radius, TagEnum tag) {
    const engine::Vector3 cell = Util::GetWorldCoordinatesOfPosition(position);
    // The centre and the radius lose their fractions: a radius of 2.7 searches 2 cells.
    return World::GetAllInSquareAreaOfType(engine::RoundTowardZero(cell.x), engine::RoundTowardZero(cell.y),
                                           engine::RoundTowardZero(radius), tag);
}

}  // namespace

// --- one victim

float TroopAttackHelper::Hurt(EntityController& target, float amount) {
    const float taken = target.ApplyAttackDamage(amount, ec.pm);
    // The total grows by what the target reports as taken, not by the amount that was sent.
    totalDamageDealt += taken;
    return taken;
}

float TroopAttackHelper::Deliver(EntityController& target, float amount) {
    const float taken = Hurt(target, amount);
    Suppress(target);
    return taken;
}

void TroopAttackHelper::Suppress(EntityController& target) const {
    // Suppressing a building takes precedence. A building still gets the ordinary suppression if
    // the unit's building suppression is below 1.
    if (troop.buildingSuppression() >= 1 && target.HasTag(TagEnum::building))
        target.SetSuppressed(troop.buildingSuppressionDuration(), troop.buildingSuppression());
    else if (troop.suppressionDamage() > 0)
        target.StartSuppression(troop.suppressionDuration(), troop.suppressionDamage(), troop.suppressionSpeed());
}

void TroopAttackHelper::Knockback(EntityController& target, engine::Vector3 source) const {
    // The source depends on the attack: the attacker's place for single hits and cones, the
    // target's place for splashes and shells.
    if (troop.doesKnockback() && !target.HasTag(TagEnum::knockback_immune)) target.Knockback(source);
}

bool TroopAttackHelper::RamsWall(const EntityController& target) const {
    // True only until the ram has used its skill, so the answer changes in the course of
    // ApplyDamage.
    return troop.isBatteringRam && !troop.HasUsedBatteringRamSkill() && target.HasTag(TagEnum::wall);
}

void TroopAttackHelper::ApplyDamage() {
    EntityController* target = attackTarget.Get();
    if (!target || target->IsDead()) return;
    const float amount = GetDamageDoneToTarget(*target);
    // A ram splashes only with its skill and only at a wall. Otherwise it deals a plain hit, even
    // if it has a splash radius.
    const bool splashes = troop.splashRadius() > 0 && (!troop.isBatteringRam || RamsWall(*target));
    if (splashes)
        DoSplashDamage(*target, amount);
    else if (troop.isBatteringRam)
        Deliver(*target, amount);
    else if (troop.isConeAttack())
        DoConeDamage(*target, amount);
    else
        HitSingleTarget(*target, amount);
    // The target is still read after the hit, so its object has to outlive its death until this
    // method ends.
    if (!target->IsDead()) Retaliate(*target);
    // For a commando, whether the attack is ranged depends on the target.
    const bool isRanged = ec.entityId == TagEnum::commando ? troop.IsCommandoRangedUnit(target) : troop.IsRangedUnit();
    if (!isRanged) Util::ShowDamageAnimation(ec, *target);
    // This has to come after the damage: the splash asks RamsWall again to choose walls as its
    // victims, and would search for units if the skill were already marked as used.
    if (RamsWall(*target)) troop.SetUsedBatteringRamSkill();
    ShowAmountForDebugging(amount);
}

void TroopAttackHelper::HitSingleTarget(EntityController& target, float amount) {
    using enum TagEnum;
    // The damage comes first, because the kill below is counted only if this hit leaves the target
    // dead.
    const float taken = Hurt(target, amount);
    if (ec.HasTag(archer) && target.HasTag(defender) && target.IsDead())
        CombatProgress::Count(event_kill_defender_archers_machine_guns, 1);
    // Fractions are dropped for each hit, so 12.7 damage counts as 12.
    if (ec.HasTag(soldier) &&
        (target.HasTag(defender) || target.HasTag(building) || target.HasTag(wall) || target.HasTag(defender_decoy)))
        CombatProgress::Count(event_deal_damage_soldiers_ranged_siege, engine::RoundTowardZero(taken));
    Suppress(target);
    Knockback(target, IsoPlaceOf(ec));
}

void TroopAttackHelper::ShowAmountForDebugging(float amount) const {
    if (GlobalVars::combatDebug) ec.AddBubbleText(TextFormat::Format("{0}", amount));
}

// --- how the victim reacts

void TroopAttackHelper::Retaliate(EntityController& target) const {
    if (troop.isHealer || !TurnsOnAttackers(target)) return;
    // Two units of the same side don't fight each other, which matters when one hits its own.
    if (BothCarry(ec, target, TagEnum::player_troop) || BothCarry(ec, target, TagEnum::defender)) return;
    // Ground units answer only ground units, and air units only air units.
    if (!BothCarry(ec, target, TagEnum::ground_unit) && !BothCarry(ec, target, TagEnum::air_unit)) return;
    if (target.IsBeingAttackedByTheirTarget() || target.IsRallying()) return;
    if (!Util::HasLineOfSight(IsoPlaceOf(target), IsoPlaceOf(ec))) return;
    // A unit that ignores its attackers keeps its target but still calls for help.
    if (!target.HasTag(TagEnum::ignores_attackers)) target.SetAttackTarget(&ec);
    TargetAsksForHelp(target);
}

// Archers are called before the others. Nobody is called any more once enough damage is aimed at the attacker.
void TroopAttackHelper::TargetAsksForHelp(EntityController& victim) const {
    constexpr float EARSHOT = 2;
    const bool defends = victim.HasTag(TagEnum::defender);
    const TagEnum enemies = defends ? TagEnum::player_troop : TagEnum::defender;
    const auto allies = Util::GetEntitiesInIsoAreaOfType(IsoPlaceOf(victim), EARSHOT,
                                                         defends ? TagEnum::defender : TagEnum::player_troop);
    // Two passes over the same list give the archers their precedence. The limit is asked anew for
    // each ally, as those called before may already have filled it.
    for (const bool archers : {true, false})
        for (const EntityRef& ally : allies->List) {
            if (ally == &victim || ally->IsDead() || ally->HasTag(TagEnum::archer) != archers) continue;
            if (!archers && !JoinsMelee(*ally)) continue;
            // An ally that is already attacking an enemy isn't called away.
            if (!ally->IsAttacking(enemies) && ally->AttackLimiterShouldAttack(ec)) ally->SetAttackTarget(&ec);
        }
}

// --- splashes and cones

bool TroopAttackHelper::HitsOnlyUnits() const {
    // Healers and defenders have no business with structures, so the direct hit on one and the
    // search for buildings are skipped for them.
    return troop.isHealer || ec.HasTag(TagEnum::defender);
}

TagEnum TroopAttackHelper::UnitsThatItHits() const {
    // The comparison covers four cases: a defender that heals and a player's unit that fights both
    // reach defenders; a defender that fights and a player's unit that heals both reach player
    // troops.
    return ec.HasTag(TagEnum::defender) == troop.isHealer ? TagEnum::defender : TagEnum::player_troop;
}

void TroopAttackHelper::CountSiegeDamage(float taken) const {
    if (!ec.HasTag(TagEnum::rangedsiege)) return;
    // The multiplier is applied before the fraction is dropped: with a multiplier of 2, 3.4 damage
    // gives 6 points, not 6.8.
    const auto points = static_cast<float>(GlobalVars::EVENT_DEAL_DAMAGE_RANGED_SIEGE_MULTIPLIER) * taken;
    CombatProgress::Count(TagEnum::event_deal_damage_soldiers_ranged_siege, engine::RoundTowardZero(points));
}

void TroopAttackHelper::DoSplashDamage(EntityController& target, float amount) {
    // The centre is read before the first hit, so that the searches share it even if the target is
    // pushed away in between.
    const engine::Vector3 center = IsoPlaceOf(target);
    const auto splashOver = [&](TagEnum victims) {
        const auto colliders = ec.HasTag(TagEnum::square_radius_splash)
                                   ? InSquareAround(center, troop.splashRadius(), victims)
                                   : Util::GetEntitiesInIsoAreaOfType(center, troop.splashRadius(), victims);
        DoSplashDamage(target, colliders->List);
    };
    if (!HitsOnlyUnits()) {
        // The target itself takes the full amount here, without falloff.
        if (IsStructure(target) || target.HasTag(TagEnum::defender_decoy)) CountSiegeDamage(Deliver(target, amount));
        if (ec.HasTag(TagEnum::building_splash)) splashOver(TagEnum::building);
    }
    // A ram using its skill searches for walls instead of units.
    splashOver(!HitsOnlyUnits() && RamsWall(target) ? TagEnum::wall : UnitsThatItHits());
}

void TroopAttackHelper::DoSplashDamage(const EntityController& target, Entities colliders) {
    // Suppliers show healing instead of damage, and pass over air units and decoys.
    const bool supplies = ec.HasTag(TagEnum::supplywagon) || ec.HasTag(TagEnum::uses_extended_supply_ai) ||
                          ec.entityId == TagEnum::support_heli;
    const float radius = troop.splashRadius();
    for (const EntityRef& collider : colliders) {
        if (supplies && (collider->IsAirUnit() || collider->IsDecoy())) continue;
        if (supplies)
            Util::ShowHealAnimation(*collider);
        else
            Util::ShowDamageAnimation(ec, *collider);
        const float distance = engine::Vector3::Distance(IsoPlaceOf(*collider), IsoPlaceOf(target));
        Knockback(*collider, IsoPlaceOf(target));
        // The damage falls evenly with distance: with a radius of 3, an entity at 1.5 takes half.
        // A ram deals its full damage all over the area. A square search can also find entities
        // beyond the radius; their share is 0, but they are still pushed and suppressed. Testing
        // the distance first also avoids dividing by a radius of 0.
        const float share = troop.isBatteringRam ? 1 : distance < radius ? 1 - distance / radius : 0;
        // The damage is worked out for each victim, unlike in a cone, where the amount for the
        // target applies to all.
        CountSiegeDamage(Deliver(*collider, GetDamageDoneToTarget(*collider) * share));
    }
}

void TroopAttackHelper::DoConeDamage(EntityController& target, float amount) {
    constexpr float HALF_ANGLE = 45;
    // The search below finds only units, so a structure has to be hit here.
    if (!HitsOnlyUnits() && IsStructure(target)) Deliver(target, amount);
    const engine::Vector3 tip = IsoPlaceOf(ec);
    // The reach is rounded up to a whole number: a padded radius of 3.3 searches as far as 4.
    const float reach = std::ceil(troop.attackRadius() * GlobalVars::ATTACK_RANGE_PADDING);
    const auto candidates = Util::GetEntitiesInIsoAreaOfType(tip, reach, UnitsThatItHits());
    for (const EntityRef& candidate : candidates->List) {
        // The angle is measured at the attacker, to either side of the line to its target, so the
        // cone is 90 degrees wide. A targeted unit lies at 0 degrees and is hit by this loop.
        if (Util::DegreesBetweenPoints(IsoPlaceOf(target), tip, IsoPlaceOf(*candidate)) >= HALF_ANGLE) continue;
        Deliver(*candidate, amount);
        Knockback(*candidate, tip);
        // Kills are checked after the delivery, and count towards the same event as those of
        // archers, with a multiplier.
        if (ec.HasTag(TagEnum::machinegun) && candidate->HasTag(TagEnum::defender) && candidate->IsDead())
            CombatProgress::Count(TagEnum::event_kill_defender_archers_machine_guns,
                                  GlobalVars::EVENT_KILL_DEFENDER_MACHINE_GUN_MULTIPLIER);
    }
}

// --- shells and bombs

// Entities other than the unit's target take half the damage.
void TroopAttackHelper::DeliverWithFalloff(EntityController& collider, float amount, float distance) {
    const float radius = troop.splashRadius();
    // Leaving here also keeps a radius of 0 from reaching the division.
    if (distance >= radius) return;
    // With a radius of 4 and an amount of 100, the unit's target takes 75 at a distance of 1, and
    // another entity there 37.5.
    const float damage = (1 - distance / radius) * amount * (&collider == troop.GetCurrentTarget() ? 1 : 0.5f);
    if (damage > 0) Deliver(collider, damage);
}

void TroopAttackHelper::ApplyMortarDamage(engine::Vector3 shot) {
    const EntityController* target = attackTarget.Get();
    // The amount is worked out from the target and used for all victims, so without a target the
    // shell does nothing. A dead target will do, unlike in ApplyDamage.
    if (!target) return;
    const float amount = GetDamageDoneToTarget(*target);
    DoMortarSplashDamage(*target, amount, shot);
    ShowAmountForDebugging(amount);
}

void TroopAttackHelper::DoMortarSplashDamage(const EntityController& target, float amount, engine::Vector3 location) {
    const engine::Vector3 center = IsoPlaceOf(target);
    const auto burstOver = [&](TagEnum victims) {
        // The search goes around the target's present place, but the falloff is measured from
        // where the shell came down. A target that has moved a full radius away from there takes
        // nothing.
        const auto colliders = Util::GetEntitiesInIsoAreaOfType(center, troop.splashRadius(), victims);
        for (const EntityRef& collider : colliders->List) {
            // Measured before the push, which moves an entity without a speed of its own at once.
            const float distance = engine::Vector3::Distance(IsoPlaceOf(*collider), location);
            Knockback(*collider, center);
            DeliverWithFalloff(*collider, amount, distance);
        }
    };
    // A defender's shell hits only player troops, without walls or buildings.
    if (ec.HasTag(TagEnum::defender)) return burstOver(TagEnum::player_troop);
    burstOver(TagEnum::wall);
    if (ec.HasTag(TagEnum::building_splash)) burstOver(TagEnum::building);
    burstOver(TagEnum::attackable);
}

void TroopAttackHelper::DoAirSplashDamage(engine::Vector3 location) {
    // Bombs need no target: the damage is worked out for each victim and falls off from the place
    // of the impact.
    for (const TagEnum victims : {TagEnum::attackable, TagEnum::wall}) {
        const auto colliders = Util::GetEntitiesInIsoAreaOfType(location, troop.splashRadius(), victims);
        for (const EntityRef& collider : colliders->List)
            DeliverWithFalloff(*collider, GetDamageDoneToTarget(*collider),
                               engine::Vector3::Distance(IsoPlaceOf(*collider), location));
    }
}

void TroopAttackHelper::PlaneAttackHelper(engine::Vector3 location) {
    // A bomb may come down after the battle has ended or while it is being finished, and must not
    // change anything then.
    if (!GlobalVars::isInBattle() || BattleMgr::IsFinishingBattle()) return;
    // A strafing plane does nothing else, even if it also has a splash radius.
    if (troop.strafingDistance() > 0) return Strafe();
    EntityController* target = attackTarget.Get();
    if (troop.splashRadius() > 0)
        DoAirSplashDamage(location);
    else if (target)
        Deliver(*target, GetDamageDoneToTarget(*target));
    // The target is suppressed even if the splash missed it.
    if (target && troop.buildingSuppression() >= 1)
        target->SetSuppressed(troop.buildingSuppressionDuration(), troop.buildingSuppression());
}

// Along a line ahead of the plane: whatever stands on it, and defenders near it, each once.
void TroopAttackHelper::Strafe() {
    constexpr float LEAD = 2, SEGMENT = 0.5f, DEFENDER_RADIUS = 2;
    // The height is left out before normalizing, so the steps along the ground have their full
    // length.
    const engine::Vector3 direction = engine::Vector3(ec.isobody->direction().XY()).Normalized();
    const engine::Vector3 start = IsoPlaceOf(ec) + LEAD * direction;
    const auto victims = World::AllocateEntiyList();
    const auto collect = [&victims](engine::Vector3 point, float radius, TagEnum tag) {
        const auto found = Util::GetEntitiesInIsoAreaOfType(point, radius, tag);
        // The circles are 2 wide to each side and only 0.5 apart, so the same defender is found
        // several times and must be listed once.
        for (const EntityRef& entity : found->List)
            if (std::ranges::find(victims->List, entity) == victims->List.end()) victims->List.push_back(entity);
    };
    // A strafing distance of 3 gives six points, from 2.5 to 5 ahead of the plane. Steps of 0.5
    // add up without rounding errors, so the last point isn't lost.
    for (float along = SEGMENT; along <= static_cast<float>(troop.strafingDistance()); along += SEGMENT) {
        collect(start + along * direction, 0, TagEnum::attackable);
        collect(start + along * direction, DEFENDER_RADIUS, TagEnum::defender);
    }
    // Victims are hit only after the whole line has been searched, so a death can't change who is
    // found. Interceptors are spared.
    for (const EntityRef& victim : victims->List)
        if (victim->entityId != TagEnum::defender_interceptor) Deliver(*victim, GetDamageDoneToTarget(*victim));
}

}  // namespace game
