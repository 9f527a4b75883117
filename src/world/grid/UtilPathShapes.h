#pragma once

#include <optional>

#include "core/Util.h"
#include "world/grid/UtilPaths.h"

// Alternatives to the path smoothing and the line walker of UtilPaths.h. Battles use none of them.
namespace game::Util {

// Keeps the point before each one that is out of sight, without looking for an earlier point that sees it.
Waypoints SmoothWaypointsSlightlyFasterNotCorrect(const Waypoints& waypoints);
Waypoints BezierWaypoints(const Waypoints& waypoints);  // replaces each corner by six points of a quadratic curve
engine::Vector3 Waypoint2World(engine::Vector3 waypoint);

// Bresenham's walk from cell to cell. All coordinates must be whole numbers.
LineWalkInfo StartLineWalk(float startx, float starty, float endx, float endy);
std::optional<LineWalkInfo> ContinueLineWalk(LineWalkInfo info);  // the next cell; empty after the last one

}  // namespace game::Util
