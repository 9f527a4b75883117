#pragma once

#include <span>
#include <vector>

#include "config/tags/TagEnum.h"
#include "engine/Math.h"
#include "engine/Ref.h"

namespace game {

class EntityController;

// Range checks and the choice of targets. Distances are in cells.
namespace Util {

using EntitySpan = std::span<const engine::Ref<EntityController>>;

// --- from the attacker to the edge of the target; with `air`, heights don't count
bool AttackerRangeCheck(const EntityController& target, const EntityController& attacker, float attackRadius,
                        bool air = false);
inline bool AttackerRangeCheck2D(const EntityController& target, const EntityController& attacker, float attackRadius) {
    return AttackerRangeCheck(target, attacker, attackRadius, true);
}
bool AttackerRangeCheckCenter(const EntityController& target, const EntityController& attacker, float attackRadius);

// --- on the ground
float Vec3HoriDist(engine::Vector3 a, engine::Vector3 b);
bool RangeCheck(float range, engine::Vector3 origin, engine::Vector3 target);
bool RangeCheck(float range, engine::Vector3 origin, const EntityController& target);      // by whole cells, exclusive
bool GridRangeCheck(float range, engine::Vector3 origin, const EntityController& target);  // a square of cells
bool AttackerGridRangeCheck(const EntityController& target, const EntityController& attacker);
inline bool DefenderGridRangeCheck(const EntityController& target, const EntityController& attacker) {
    return AttackerGridRangeCheck(target, attacker);
}
float AngleBetweenPoints(engine::Vector3 a, engine::Vector3 b, engine::Vector3 c);  // at b, in radians
inline float DegreesBetweenPoints(engine::Vector3 a, engine::Vector3 b, engine::Vector3 c) {
    return AngleBetweenPoints(a, b, c) * 57.29578f;
}
engine::Vector3 GetTargetLocation(const EntityController& target, engine::Vector3 direction);  // where to aim

// --- picking a target; null when there is none
EntityController* PickTarget(const EntityController& source, EntitySpan toIgnore = {});
EntityController* PickBestTargetFromList(const EntityController& source, EntitySpan targets, EntitySpan toIgnore = {});
// The list of tags, unless it is empty, replaces the single tag. A maxRange of -1 is no limit.
EntityController* PickPreferredTarget(const EntityController& source, EntitySpan toIgnore, TagEnum preferredTargetTag,
                                      std::span<const TagEnum> multiplePreferredTargetTags = {}, float maxRange = -1);
bool IsTrapSpyTargetable(const EntityController& trap);
bool IsBuildingSpyTargetable(const EntityController& building);

// --- areas
// The middle cell of the square with the most attacker health; outside the grid when there is none.
engine::Vector3 PickPreferredTargetArea(const EntityController& source);
float GetHealthInRange(int startX, int endX, int startY, int endY, const EntityController& source);  // ends excluded
// The source's area-effect receivers within an arc, in degrees, around the direction to `center`.
std::vector<engine::Ref<EntityController>> GetUnitsInCone(const EntityController& source,
                                                          const EntityController& center, int arcAngle);

}  // namespace Util
}  // namespace game
