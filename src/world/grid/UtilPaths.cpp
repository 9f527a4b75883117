#include "world/grid/UtilPaths.h"

#include "world/grid/UtilGrid.h"

namespace game::Util {

bool HasLineOfSight(engine::Vector3 startPos, engine::Vector3 endPos) {
    constexpr float STEP = 0.34f;
    const engine::Vector3 way = endPos - startPos, step = way.Normalized() * STEP;
    const int steps = engine::RoundTowardZero(way.Length() / STEP);
    engine::Vector3 place = startPos;
    for (int i = 1; i < steps; ++i) {
        place += step;
        if (!IsCompletelyOpenGridSquare(place)) return false;
    }
    return true;
}

std::vector<engine::Vector3> SmoothWaypoints(const std::vector<engine::Vector3>& waypoints) {
    const size_t count = waypoints.size();
    if (count < 3) return waypoints;
    std::vector<engine::Vector3> smooth{waypoints[0]};
    for (size_t anchor = 0; anchor < count; ++anchor) {
        for (size_t next = anchor + 2; next < count; ++next) {
            if (HasLineOfSight(waypoints[anchor], waypoints[next])) continue;
            // The first from which it can be seen; the point before it at the latest.
            while (++anchor < next - 1 && !HasLineOfSight(waypoints[anchor], waypoints[next])) {
            }
            smooth.push_back(waypoints[anchor]);
        }
    }
    smooth.push_back(waypoints.back());
    return smooth;
}

}  // namespace game::Util
