/*
 * Holds a single-pass path smoother, a rounding of corners into curves and a line walk in cell
 * steps. The walk keeps its state in a LineWalkInfo passed by value: StartLineWalk fills it, and
 * each result of ContinueLineWalk goes into the next call until one is empty.
 */
#include "world/grid/UtilPathShapes.h"

#include <cmath>

#include "world/grid/WorldGrid.h"

namespace game::Util {

Waypoints SmoothWaypointsSlightlyFasterNotCorrect(const Waypoints& waypoints) {
    if (waypoints.size() < 3) return waypoints;
    Waypoints smooth{waypoints.front()};
    for (size_t next = 2; next < waypoints.size(); ++next)
        if (!HasLineOfSight(smooth.back(), waypoints[next])) smooth.push_back(waypoints[next - 1]);
    smooth.push_back(waypoints.back());
    return smooth;
}

Waypoints BezierWaypoints(const Waypoints& waypoints) {
    constexpr int POINTS_PER_CORNER = 6;
    if (waypoints.size() < 3) return waypoints;
    Waypoints curve{waypoints.front()};
    for (size_t i = 1; i + 1 < waypoints.size(); ++i) {
        // t runs from 0.33 to 0.66, the middle third of the curve. The corner itself only pulls
        // the curve and isn't one of its points.
        float t = 0.33f;
        for (int point = 0; point < POINTS_PER_CORNER; ++point, t += 0.066f)
            curve.push_back(waypoints[i + 1] * (t * t) + waypoints[i] * (2 * t * (1 - t)) +
                            waypoints[i - 1] * ((1 - t) * (1 - t)));
    }
    curve.push_back(waypoints.back());
    return curve;
}

engine::Vector3 Waypoint2World(engine::Vector3 waypoint) {
    return waypoint + World::GetGridWorldOffset();
}

LineWalkInfo StartLineWalk(float startx, float starty, float endx, float endy) {
    const float dx = std::abs(endx - startx), dy = std::abs(endy - starty);
    return {.curX = startx,
            .curY = starty,
            .x0 = startx,
            .x1 = endx,
            .y0 = starty,
            .y1 = endy,
            .dx = dx,
            .dy = dy,
            .curError = dx - dy,
            .sx = startx < endx ? 1.0f : -1.0f,
            .sy = starty < endy ? 1.0f : -1.0f};
}

std::optional<LineWalkInfo> ContinueLineWalk(LineWalkInfo info) {
    const auto isAtEnd = [&info] { return info.curX == info.x1 && info.curY == info.y1; };
    if (isAtEnd()) return std::nullopt;
    // Taken before either step, so both tests judge the same error and one call can move
    // diagonally. From (0, 0) to (2, 1) the walk visits (1, 0), then (2, 1).
    const float doubledError = 2 * info.curError;
    if (doubledError > -info.dy) {
        info.curError -= info.dy;
        info.curX += info.sx;
    }
    if (!isAtEnd() && doubledError < info.dx) {
        info.curError += info.dx;
        info.curY += info.sy;
    }
    return info;
}

}  // namespace game::Util
