#pragma once

#include <vector>

#include "engine/Math.h"

namespace game {

class EntityController;

// Moves an entity along a list of places, one fixed step at a time.
//
//     waypoints.SetAllWaypointsForPath(path);
//     ...                                       // in each fixed step
//     if (!waypoints.HasArrived()) waypoints.Update(speed);
class WaypointHelper {
  public:
    using Path = std::vector<engine::Vector3>;

    explicit WaypointHelper(EntityController& entity) : ec(entity) {}

    void SetAllWaypointsForPath(Path positions);
    void ClearWaypoints();
    bool Update(float speed);  // true when it has turned to the next place
    bool HasArrived() const { return m_distanceToTravel <= 0 && m_waypoints.empty(); }  // also without any path
    bool IsFinalDestinationReached() const { return HasArrived() && m_running; }
    float GetDistanceTravelled() const { return m_distanceTravelled; }

  private:
    void TakeNextWaypoint();
    void Move(float speed);

    EntityController& ec;
    Path m_waypoints;  // not yet begun
    engine::Vector3 m_nextDirection;
    float m_distanceToTravel = 0, m_distanceTravelled = 0;
    bool m_running = false;
};

}  // namespace game
