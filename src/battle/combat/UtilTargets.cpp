/*
 * Measures distances and chooses what a unit attacks. The pickers walk through candidates, drop
 * the dead and the ignored, turn each distance into a score where lower is better, and keep the
 * best in a NearestTarget. PickTarget looks nearby and then everywhere, while PickPreferredTarget
 * goes by tags and may find nothing. The range checks differ in whether they measure to a centre,
 * an edge or a square of cells, and in whether the limit itself counts, so they are not
 * interchangeable. The area functions add up health per square or filter units by angle.
 */
#include "battle/combat/UtilTargets.h"

#include <algorithm>
#include <cmath>
#include <limits>

#include "battle/ai/AoeManager.h"
#include "battle/combat/CoordinateDamageHelperConfig.h"
#include "config/settings/ArmySettings.h"
#include "engine/Trig.h"
#include "presentation/display/IsoBody.h"
#include "world/entity/EntityConfig.h"
#include "world/entity/EntityController.h"
#include "world/entity/TagQuery.h"
#include "world/grid/UtilGrid.h"
#include "world/grid/UtilPaths.h"

namespace game::Util {
namespace {

// The nearest of the candidates that it is offered; the first wins a tie.
struct NearestTarget {
    // Starts at the largest float so that the first real offer wins. `distance` may be a weighted
    // score and not a true distance.
    EntityController* entity = nullptr;
    float distance = std::numeric_limits<float>::max();

    void Offer(EntityController& candidate, float itsDistance) {
        if (itsDistance < distance) *this = {&candidate, itsDistance};
    }
};

float DistanceBetweenCenters(const EntityController& a, const EntityController& b) {
    return engine::Vector3::Distance(a.isobody->position(), b.isobody->position());
}

float DistanceToTarget(const EntityController& source, const EntityController& target) {
    // Something that moves is measured to its centre, anything else to its edge, so a large
    // building does not seem farther away for its size.
    return target.Moves() ? DistanceBetweenCenters(target, source) : GetDistanceFromObjectBoundry(target, source);
}

bool IsLeftAsTarget(const EntityController* candidate, EntitySpan toIgnore) {
    return candidate && !candidate->IsDead() &&
           std::find(toIgnore.begin(), toIgnore.end(), candidate) == toIgnore.end();
}

// Falls back to the last candidate when the limiter rules out all of them.
template <class Targets>
EntityController* PickBestOf(const EntityController& source, const Targets& targets, EntitySpan toIgnore) {
    const bool prefersDefenders = source.GetPreferredTarget() == TagEnum::defender;
    NearestTarget best;
    EntityController* fallback = nullptr;
    for (const EntityController::Ref& listed : targets) {
        EntityController* target = listed.Get();
        if (!IsLeftAsTarget(target, toIgnore)) continue;
        // Recorded before the limiter is asked, which keeps a refused target available as a last
        // resort. A rangedsiege source never asks the limiter.
        fallback = target;
        if (source.entityId != TagEnum::rangedsiege && !source.AttackLimiterShouldAttack(*target)) continue;
        const float distance = DistanceToTarget(source, *target);
        // For a source that prefers defenders, a defender at 10 scores 5 and so beats another
        // target at 6.
        best.Offer(*target, prefersDefenders && target->HasTag(TagEnum::defender) ? distance * 0.5f : distance);
    }
    return best.entity ? best.entity : fallback;
}

bool IsWorthAttacking(const EntityController& source, const EntityController& candidate) {
    // For a spy, a trap's state alone decides, without the attackable tag; a building that can be
    // tampered with must be both out of lockdown and attackable.
    if (source.IsSpy() && candidate.HasTag(TagEnum::trap)) return IsTrapSpyTargetable(candidate);
    if (source.IsSpy() && candidate.HasTag(TagEnum::can_be_spy_tampered) && !IsBuildingSpyTargetable(candidate))
        return false;
    return candidate.HasTag(TagEnum::attackable);
}

void OfferPreferred(const EntityController& source, EntityController& candidate, NearestTarget& best) {
    float distance = DistanceToTarget(source, candidate);
    if (candidate.HasTag(TagEnum::defensive))
        distance = std::max(distance - GlobalVars::defensive_weight_priority, 1.0f);
    // Added after the floor, so a wall in between costs a commando the full weight.
    if (source.IsCommando() && HasWallBlockingLineOfSight(source.isobody->position(), candidate.isobody->position()))
        distance += GlobalVars::defensive_weight_target_behind_wall;
    best.Offer(candidate, distance);
}

}  // namespace

// --- ranges

bool AttackerRangeCheck(const EntityController& target, const EntityController& attacker, float attackRadius,
                        bool air) {
    return attackRadius >= GetDistanceFromObjectBoundry(target, attacker, air);
}

bool AttackerRangeCheckCenter(const EntityController& target, const EntityController& attacker, float attackRadius) {
    return attackRadius >= DistanceBetweenCenters(target, attacker);
}

float Vec3HoriDist(engine::Vector3 a, engine::Vector3 b) {
    return (a.XY() - b.XY()).Length();
}

bool RangeCheck(float range, engine::Vector3 origin, engine::Vector3 target) {
    return Vec3HoriDist(origin, target) <= range;
}

bool RangeCheck(float range, engine::Vector3 origin, const EntityController& target) {
    const IsoBody& body = *target.isobody;
    // Both points are floored to cells and half the box width is taken off, so the range runs to
    // the edge: a box 4 wide with its centre 10 cells off is at 8. A range of exactly 8 fails
    // here, unlike in the overload for two points.
    return Vec3HoriDist(FloorV3(origin), FloorV3(body.GetBaseCenter())) - body.box().x * 0.5f < range;
}

bool GridRangeCheck(float range, engine::Vector3 origin, const EntityController& target) {
    const IsoBody& body = *target.isobody;
    const engine::Vector3 cells = FloorV3(origin) - FloorV3(body.GetBaseCenter());
    // Tests a square, not a circle. A box 3 wide and a range of 2.5 give ceil(1 + 2.5) = 4, so a
    // cell 4 off on both axes is in reach though it lies about 5.7 away.
    const float reach = std::ceil(std::floor(body.box().x * 0.5f) + range);
    return std::abs(cells.x) <= reach && std::abs(cells.y) <= reach;
}

bool AttackerGridRangeCheck(const EntityController& target, const EntityController& attacker) {
    return GridRangeCheck(attacker.GetAttackRadius(), attacker.isobody->GetBaseCenter(), target);
}

float AngleBetweenPoints(engine::Vector3 a, engine::Vector3 b, engine::Vector3 c) {
    const engine::Vector3 u = (a - b).Normalized(), v = (c - b).Normalized(), none;
    // The angle is taken at b. A zero vector has no direction, so it yields 0 rather than the
    // right angle that its dot product of 0 would suggest.
    return u == none || v == none ? 0 : engine::Acos(engine::Vector3::Dot(u, v));
}

// A bastion is hit on the side that faces the attacker.
engine::Vector3 GetTargetLocation(const EntityController& target, engine::Vector3 direction) {
    // `direction` must be a unit vector pointing from the attacker to the target: with the
    // attacker at x 0 and a bastion at x 10, the result is x 8.5.
    const engine::Vector3 position = target.isobody->position();
    return target.HasTag(TagEnum::bastion) ? position - 1.5f * direction : position;
}

// --- targets

EntityController* PickTarget(const EntityController& source, EntitySpan toIgnore) {
    const auto near =
        GetEntitiesInIsoAreaOfType(source.isobody->position(), 2 * source.GetAttackRadius(), TagEnum::attackable);
    EntityController* best = PickBestOf(source, near->List, toIgnore);
    // Reached only when the nearby list holds no living target outside `toIgnore`; a nearby one
    // that the limiter refuses is still returned as the fallback and ends the search.
    return best ? best : PickBestOf(source, TagQuery::All(TagEnum::attackable), toIgnore);
}

EntityController* PickBestTargetFromList(const EntityController& source, EntitySpan targets, EntitySpan toIgnore) {
    return PickBestOf(source, targets, toIgnore);
}

EntityController* PickPreferredTarget(const EntityController& source, EntitySpan toIgnore, TagEnum preferredTargetTag,
                                      std::span<const TagEnum> multiplePreferredTargetTags, float maxRange) {
    // A non-empty list of tags replaces the single one.
    const auto tags = multiplePreferredTargetTags.empty() ? std::span<const TagEnum>(&preferredTargetTag, 1)
                                                          : multiplePreferredTargetTags;
    const EntityController* current = source.GetCurrentTarget();
    NearestTarget best;
    for (const TagEnum tag : tags)
        for (const EntityController::Ref& listed : TagQuery::All(tag)) {
            EntityController* candidate = listed.Get();
            // The current target is skipped, so the result is a different one or null; the
            // limiter's refusals have no fallback here.
            if (candidate == current || !IsLeftAsTarget(candidate, toIgnore)) continue;
            // -1 means no limit. The distance between centres is tested before any weighting, and
            // a candidate exactly at maxRange is out.
            if (maxRange != -1 && DistanceBetweenCenters(*candidate, source) >= maxRange) continue;
            if (IsWorthAttacking(source, *candidate) && source.AttackLimiterShouldAttack(*candidate))
                OfferPreferred(source, *candidate, best);
        }
    return best.entity;
}

bool IsTrapSpyTargetable(const EntityController& trap) {
    return !trap.IsTrapSpent() && !trap.IsTrapFired() && !trap.IsTrapDisarmed();
}

bool IsBuildingSpyTargetable(const EntityController& building) {
    return !building.IsLockdown();
}

// --- areas

engine::Vector3 PickPreferredTargetArea(const EntityController& source) {
    // Returned as it is when no square qualifies, so a caller must tell it from a real place.
    engine::Vector3 best{-9000, -9000, -9000};
    const CoordinateDamageHelperConfig* config = source.c->coordinateDamageHelperConfig.Get();
    // A step below 1 would keep the loops from ending.
    if (!config || config->gridSize < 1) return best;
    const int size = std::min(config->gridSize, World::Width());
    float bestHealth = 0;
    for (int startY = World::BOTTOM_RIGHT_Y; startY < World::TOP_LEFT_Y; startY += size)
        for (int startX = World::BOTTOM_RIGHT_X; startX < World::TOP_LEFT_X; startX += size) {
            const int endX = std::min(startX + size, World::TOP_LEFT_X);
            const int endY = std::min(startY + size, World::TOP_LEFT_Y);
            const float health = GetHealthInRange(startX, endX, startY, endY, source);
            // Starting from 0, this passes over squares without counted health, and a tie leaves
            // the earlier square in place.
            if (health <= bestHealth) continue;
            bestHealth = health;
            // Whole division: a square from 0 to 5 has its centre at 2.
            best = {static_cast<float>((startX + endX) / 2), static_cast<float>((startY + endY) / 2), 0};
        }
    return best;
}

float GetHealthInRange(int startX, int endX, int startY, int endY, const EntityController& source) {
    const float minRange = source.GetMinRange();
    float health = 0;
    // End cells are excluded, so neighbouring squares do not share a cell. Troops in stealth or
    // within the source's minimum range add nothing.
    for (int y = startY; y < endY; ++y)
        for (int x = startX; x < endX; ++x)
            for (const EntityController::Ref& unit : World::GetAllUnits(x, y))
                if (unit && unit->HasTag(TagEnum::player_troop) && !unit->IsStealth() &&
                    Vec3HoriDist(unit->isobody->position(), source.isobody->position()) > minRange)
                    health += unit->GetHealth();
    return health;
}

std::vector<EntityController::Ref> GetUnitsInCone(const EntityController& source, const EntityController& center,
                                                  int arcAngle) {
    // Whole division: an arc of 45 gives 22 to each side, and a unit's angle must be smaller than
    // that. An arc of 360 is let through separately, since a unit straight behind, at 180, would
    // fail the test.
    const auto halfArc = static_cast<float>(arcAngle / 2);
    std::vector<EntityController::Ref> units;
    for (const EntityController::Ref& unit : AoeManager::GetReceiversInRange(source, true))
        if (arcAngle == 360 || halfArc > DegreesBetweenPoints(center.isobody->position(), source.isobody->position(),
                                                              unit->isobody->position()))
            units.push_back(unit);
    return units;
}

}  // namespace game::Util
