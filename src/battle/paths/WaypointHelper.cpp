#include "battle/paths/WaypointHelper.h"

#include <algorithm>
#include <utility>

#include "app/Main.h"
#include "config/settings/GlobalVars.h"
#include "engine/Pending.h"
#include "presentation/display/IsoBody.h"
#include "world/entity/EntityController.h"
#include "world/grid/UtilGrid.h"

namespace game {

PENDING("battles: helicopters and planes turn and fly in their own ways");

namespace {

float SnapLength(float length) {
    return Util::FixedPoint(length, static_cast<float>(GlobalVars::FixedPoint));
}

engine::Vector3 SnapPlace(engine::Vector3 place) {
    return {SnapLength(place.x), SnapLength(place.y), SnapLength(place.z)};
}

bool IsOnWorldGrid(engine::Vector3 place) {
    const engine::Vector3 cell = Util::GetWorldCoordinatesOfPosition(place);
    return cell.x >= 0 && cell.y >= 0 && cell.x < static_cast<float>(GlobalVars::WorldWidth) &&
           cell.y < static_cast<float>(GlobalVars::WorldHeight);
}

}  // namespace

void WaypointHelper::ClearWaypoints() {
    m_waypoints.clear();
    m_nextDirection = {};
    m_distanceToTravel = m_distanceTravelled = 0;
    m_running = false;
}

void WaypointHelper::SetAllWaypointsForPath(Path positions) {
    ClearWaypoints();
    m_running = true;
    m_waypoints = std::move(positions);
    const auto below = std::ranges::find_if(m_waypoints, [](engine::Vector3 place) { return place.z < 0; });
    if (below != m_waypoints.end()) below->z = 0;
}

bool WaypointHelper::Update(float speed) {
    if (HasArrived()) return false;
    const bool takesNext = m_distanceToTravel <= 0;
    if (takesNext) TakeNextWaypoint();
    Move(speed);
    return takesNext;
}

void WaypointHelper::TakeNextWaypoint() {
    const engine::Vector3 way = m_waypoints.front() - ec.isobody->position();
    m_waypoints.erase(m_waypoints.begin());
    m_distanceToTravel = SnapLength(way.Length());
    m_nextDirection = way.Normalized();
}

void WaypointHelper::Move(float speed) {
    if (m_distanceToTravel <= 0) return;
    const engine::Vector3 position = ec.isobody->position();
    const engine::Vector3 way = m_nextDirection * Main::FIXED_UPDATE_TIME * speed;
    const engine::Vector3 candidate = SnapPlace(position + way);
    if (!IsOnWorldGrid(candidate)) {
        m_distanceToTravel = 0;
        return;
    }
    const float step = SnapLength(way.Length() + 0.00001f);
    const bool ends = step > m_distanceToTravel;
    const engine::Vector3 next = ends ? position + way * (m_distanceToTravel / step) : candidate;
    m_distanceToTravel -= step;
    m_distanceTravelled += step;
    ec.UpdatePositionAndWorldGrid(next);
}

}  // namespace game
