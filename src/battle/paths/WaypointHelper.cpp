/*
 * Moves an entity by one step for each call of Update, along a path that is replaced as a whole.
 * Ground units and helicopters go by the distance left to the current place: at zero or below, the
 * next place is taken, and the first step towards it may follow in the same call. Ground units use
 * up the list one by one; aircraft steer by their own states.
 */
#include "battle/paths/WaypointHelper.h"

#include <algorithm>
#include <utility>

#include "app/Main.h"
#include "battle/paths/FloodNode.h"
#include "config/settings/GlobalVarsBuiltIns.h"
#include "presentation/display/IsoBody.h"
#include "world/entity/EntityController.h"
#include "world/grid/UtilGrid.h"

namespace game {

float WaypointHelper::Snap(float length) {
    return Util::FixedPoint(length, static_cast<float>(GlobalVars::FixedPoint));
}

engine::Vector3 WaypointHelper::Snap(engine::Vector3 place) {
    return Util::FixedPointV3(place, static_cast<float>(GlobalVars::FixedPoint));
}

void WaypointHelper::ClearWaypoints() {
    m_waypoints.clear();
    m_nextDirection = {};
    // With no distance left, the next Update takes up a new path at once.
    m_distanceToTravel = m_distanceTravelled = 0;
    m_running = false;
    moveEnabled = true;
}

void WaypointHelper::SetAllWaypointsForPath(Path positions) {
    ClearWaypoints();
    m_running = true;
    m_waypoints = std::move(positions);
    if (m_model != Model::Ground) return;
    const auto below = std::ranges::find_if(m_waypoints, [](engine::Vector3 place) { return place.z < 0; });
    if (below != m_waypoints.end()) below->z = 0;
}

bool WaypointHelper::Update(float speed) {
    const bool takesNext = IsWaypointReached() && !m_waypoints.empty();
    if (takesNext) m_model == Model::Ground ? TakeNextWaypoint() : SetCourse();
    switch (m_model) {
        case Model::Ground:
            Walk(speed);
            break;
        case Model::Helicopter:
            FlyHelicopter(speed);
            break;
        case Model::Plane:
            FlyPlane();
            break;
    }
    return takesNext;
}

void WaypointHelper::TakeNextWaypoint() {
    // Measured from where the unit stands, not from the last place, so rounding doesn't add up
    // along the path.
    const engine::Vector3 way = m_waypoints.front() - ec.isobody->position();
    m_waypoints.erase(m_waypoints.begin());
    m_distanceToTravel = Snap(way.Length());
    m_nextDirection = way.Normalized();
}

void WaypointHelper::Walk(float speed) {
    if (m_distanceToTravel <= 0) return;
    const engine::Vector3 position = ec.isobody->position();
    const engine::Vector3 way = m_nextDirection * Main::FIXED_UPDATE_TIME * speed;
    const engine::Vector3 candidate = Snap(position + way);
    if (!FloodCell::At(candidate).IsValid()) {
        // The unit stays put and gives up this place; the next call goes on to the following one.
        m_distanceToTravel = 0;
        return;
    }
    const float step = Snap(way.Length() + 0.00001f);
    const bool ends = step > m_distanceToTravel;
    // With 0.1 left and a step of 0.25, the unit goes 0.4 of the way; the distance falls to -0.15,
    // which counts as reached.
    const engine::Vector3 next = ends ? position + way * (m_distanceToTravel / step) : candidate;
    m_distanceToTravel -= step;
    m_distanceTravelled += step;
    ec.UpdatePositionAndWorldGrid(next);
}

}  // namespace game
