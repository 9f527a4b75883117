#pragma once

#include <vector>

#include "engine/Math.h"

// Ways over the grid, after they were found.
namespace game::Util {

// Whether every cell between two places is completely open. Those at the ends don't count.
bool HasLineOfSight(engine::Vector3 startPos, engine::Vector3 endPos);
// Without the points that can be left out because a later one is in sight.
std::vector<engine::Vector3> SmoothWaypoints(const std::vector<engine::Vector3>& waypoints);

}  // namespace game::Util
