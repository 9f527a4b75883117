/*
 * Samples the cells along straight lines, finds points on the edges of square targets, and reworks
 * found paths for single units. PostProcessWaypoints ties these together: it picks the final
 * position, shifts the inner points at random and then smooths the result with the same sight
 * test. The battle variants draw from the battle stream, so adding, removing or reordering such
 * calls changes the draws that follow.
 */
#include "world/grid/UtilPaths.h"

#include <algorithm>
#include <cmath>

#include "battle/ai/TroopSpreader.h"
#include "core/random/UtilRandom.h"
#include "engine/Trig.h"
#include "presentation/display/IsoBody.h"
#include "world/entity/EntityController.h"
#include "world/grid/LineHelper.h"
#include "world/grid/UtilGrid.h"
#include "world/grid/UtilRandomPoints.h"

namespace game::Util {

namespace {

// Cells are one unit wide, so a straight line along an axis gets about three samples per cell. A
// line can still clip a corner between two samples.
constexpr float SIGHT_STEP = 0.34f;
constexpr float PATH_NOISE = 0.4f;

template <class Test>
bool AllAlongLine(engine::Vector3 start, engine::Vector3 end, float step, const Test& passes) {
    // The first Next() discards the start. A line shorter than two steps has no points left to
    // test and passes: with a step of 0.34, a length of 1 tests only the point at 0.34, and a
    // length of 0.6 tests none.
    LineHelper line(start, end, step);
    for (line.Next(); !line.Done();)
        if (!passes(line.Next())) return false;
    return true;
}

// The angle varies evenly to both sides of the direction to the source; 10 percent allows up to 18
// degrees each way. Dividing by the larger of cosine and sine stretches the ray to the square's
// edge: a half size of 2 gives 2 straight ahead and about 2.83 at 45 degrees. `draw` is called
// even for 0 percent. Only extents.x is read, so the target must be square.
engine::Vector3 PointOnSquare(engine::Vector3 source, const engine::Bounds& bounds, float pad, float randomPercent,
                              float (*draw)(float, float)) {
    const engine::Vector3 direction = source - bounds.center;
    const float spread = randomPercent / 100 * engine::PI;
    const float angle = engine::Atan2(direction.y, direction.x) + draw(0, 2 * spread) - spread;
    const float x = engine::Cos(angle), y = engine::Sin(angle);
    return bounds.center + engine::Vector3(x, y) * ((bounds.extents.x + pad) / std::max(std::abs(x), std::abs(y)));
}

// Where a unit stands to attack. `last` is the end of the path that was found.
engine::Vector3 ChooseAttackPosition(const EntityController& unit, const EntityController& target,
                                     engine::Vector3 last) {
    const float spread = unit.GetSpreadRadius();
    const bool targetMoves = target.Moves();
    const engine::Vector3 targetPosition = target.isobody->position();
    // A moving target is aimed at directly; only a still one has places handed out by
    // TroopSpreader.
    const engine::Vector3 spot =
        targetMoves ? targetPosition : TroopSpreader::RequestPosition(unit, target, unit.isobody->position(), spread);
    if (unit.IsRangedUnit() && HasLineOfSight(spot, last) && IsCompletelyOpenGridSquare(spot)) return spot;
    if (!targetMoves) TroopSpreader::ReleasePosition(target);
    if (!unit.IsRangedUnit() && !target.IsWall()) {
        if (targetMoves || HasLineOfSight(spot, target)) return spot;
        // Asks again from the end of the path, this time without spread.
        if (spread < 2) return TroopSpreader::RequestPosition(unit, target, last, 0);
    }
    // Reached by ranged units whose spot was refused, by other units that attack a wall, and by
    // those with a spread of 2 or more that have no line of sight to a still target.
    return RandomSpotCloseToForBattle(last, PATH_NOISE);
}

}  // namespace

bool HasLineOfSight(engine::Vector3 startPos, engine::Vector3 endPos) {
    return AllAlongLine(startPos, endPos, SIGHT_STEP, &IsCompletelyOpenGridSquare);
}

bool HasLineOfSight(engine::Vector3 startPos, const EntityController& target) {
    return HasLineOfSight(startPos, GetPointOnEdgeOfTarget(startPos, target));
}

// A sample outside the grid counts as blocked, just like a wall.
bool HasWallBlockingLineOfSight(engine::Vector3 startPos, engine::Vector3 endPos) {
    return !AllAlongLine(startPos, endPos, SIGHT_STEP, [](engine::Vector3 point) {
        const int32_t x = World::GamePosToWorldPosX(point), y = World::GamePosToWorldPosY(point);
        return World::IsValid(x, y) && !World::IsWall(x, y);
    });
}

bool DoesTroopHaveClearPath(const EntityController& troop, const EntityController& target) {
    const engine::Vector3 start = troop.isobody->position();
    const engine::Vector3 end = SquareIntersectForBattle(start, target.GetBounds(), 0.1f, 0);
    return AllAlongLine(start, end, 0.25f, &IsOpenOrPartialBlockedGridSquare);
}

engine::Vector3 GetPointOnEdgeOfTarget(engine::Vector3 startPos, const EntityController& target) {
    const engine::Bounds bounds = target.GetBounds();
    const engine::Vector3 way = bounds.center - startPos;
    return bounds.center - way.Normalized() * std::abs(bounds.extents.x / DominantComponent(way.XY()));
}

engine::Vector3 SquareIntersect(engine::Vector3 source, const engine::Bounds& bounds, float pad, float randomPercent) {
    return PointOnSquare(source, bounds, pad, randomPercent, &RandomFloatBetween);
}

engine::Vector3 SquareIntersectForBattle(engine::Vector3 source, const engine::Bounds& bounds, float pad,
                                         float randomPercent) {
    return PointOnSquare(source, bounds, pad, randomPercent, &RandomFloatBetweenForBattle);
}

// `end` is a copy taken before the noise and before the front is overwritten, so it survives even
// when the path has a single waypoint. It is appended rather than put in place of the last
// waypoint, and smoothing comes last so that it sees the final points.
void PostProcessWaypoints(const EntityController& unit, const EntityController* target, Waypoints& waypoints) {
    if (waypoints.empty()) return;
    const engine::Vector3 end = target ? ChooseAttackPosition(unit, *target, waypoints.back()) : waypoints.back();
    waypoints = AddNoiseToPath(std::move(waypoints), true);
    waypoints.front() = unit.isobody->position();
    waypoints.push_back(end);
    waypoints = SmoothWaypoints(waypoints);
}

Waypoints AddNoiseToPath(Waypoints waypoints, bool forBattle) {
    for (size_t i = 1; i + 1 < waypoints.size(); ++i) {
        engine::Vector3& point = waypoints[i];
        // A point on a cell that isn't completely open stays exactly where the path put it.
        if (!IsCompletelyOpenGridSquare(point)) continue;
        point = forBattle ? RandomSpotCloseToForBattle(point, PATH_NOISE) : RandomSpotCloseTo(point, PATH_NOISE);
    }
    return waypoints;
}

Waypoints SmoothWaypoints(const Waypoints& waypoints) {
    const size_t count = waypoints.size();
    if (count < 3) return waypoints;
    Waypoints smooth{waypoints[0]};
    for (size_t anchor = 0; anchor < count; ++anchor) {
        // Starts two ahead because neighbouring waypoints are taken as connected without a test.
        // If 0 sees 2 but not 3, waypoint 1 is tried next; if that fails too, 2 is kept untested.
        for (size_t next = anchor + 2; next < count; ++next) {
            if (HasLineOfSight(waypoints[anchor], waypoints[next])) continue;
            // Find the first waypoint with a clear line to `next`, or else the one just before it.
            while (++anchor < next - 1 && !HasLineOfSight(waypoints[anchor], waypoints[next])) {
            }
            smooth.push_back(waypoints[anchor]);
        }
    }
    smooth.push_back(waypoints.back());
    return smooth;
}

// Distances are compared as game positions, while the result stays in world coordinates. On a tie
// the earlier entry of SIDES wins. The chosen cell isn't checked for being open.
engine::Vector3 FindClosestNonDiagonalGridSquare(const EntityController& entity, engine::Vector3 worldPos) {
    const engine::Vector3 position = entity.isobody->position();
    constexpr engine::Vector3 SIDES[] = {{-1, 0}, {0, -1}, {1, 0}, {0, 1}};
    return V2D(worldPos) + std::ranges::min(SIDES, {}, [&](engine::Vector3 side) {
               return (GetGameCoordinatesOfPosition(worldPos + side) - position).LengthSquared();
           });
}

// Moves the position one unit straight away from the wall's centre: with a wall at (5, 5), a unit
// at (5.5, 5) is treated as standing at (6.5, 5).
engine::Vector3 GetCurrentIsoPositionForPathfinding(const EntityController& entity) {
    const engine::Vector3 position = entity.isobody->position();
    const EntityController* wall = World::GetEntityWithTag(IsoPositionWithoutPartialOffset(entity), TagEnum::wall);
    return wall ? position - CalcDirection(position, wall->isobody->position()) : position;
}

// Replaces the larger coordinate and keeps the other, so the plane flies parallel to an axis: (5,
// -8) gives (5, -22) on entry and (5, -26) on exit. On a tie y is replaced.
engine::Vector3 GetPlaneDestination(engine::Vector3 position, bool exit) {
    const float x = position.x, y = position.y;
    const bool isNearMiddle = std::abs(x) < 11 && std::abs(y) < 11;
    const float distance = exit ? 26 : isNearMiddle ? 22 : 28;
    if (std::abs(x) > std::abs(y)) return {x < 0 ? -distance : distance, y};
    return {x, y < 0 ? -distance : distance};
}

}  // namespace game::Util
