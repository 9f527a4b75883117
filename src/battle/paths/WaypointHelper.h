#pragma once

#include <functional>
#include <vector>

#include "engine/Math.h"

namespace game {

class EntityController;

// Moves an entity along a list of places, one fixed step at a time. Ground units walk from one to the next. Aircraft
// head for the last one: a helicopter turns on the spot and flies straight, a plane keeps making passes over it.
//
//     waypoints.SetAllWaypointsForPath(path);
//     ...                                       // in each fixed step
//     if (!waypoints.HasArrived()) waypoints.Update(speed);
class WaypointHelper {
  public:
    using Path = std::vector<engine::Vector3>;
    enum class Model : uint8_t { Ground, Helicopter, Plane };

    explicit WaypointHelper(EntityController& entity, Model model = Model::Ground) : ec(entity), m_model(model) {}

    void SetAllWaypointsForPath(Path positions);
    void ClearWaypoints();     // an aircraft stays in its manoeuvre
    bool Update(float speed);  // true when it has turned to the next place; planes use their flight speed

    bool HasArrived() const { return IsWaypointReached() && m_waypoints.empty(); }  // also without any path
    bool IsFinalDestinationReached() const { return HasArrived() && m_running; }
    bool IsWaypointReached() const { return m_distanceToTravel <= 0; }
    bool ShouldMove() const { return moveEnabled && !IsFinalDestinationReached(); }
    bool IsRunning() const { return m_running; }
    void SetRunning(bool running) { m_running = running; }
    float GetDistanceTravelled() const { return m_distanceTravelled; }

    // --- aircraft (WaypointHelperFlight.cpp); turning speeds are degrees a second
    void InitPlaneParams(float turningSpeed, float flightSpeed);
    void InitHeliParams(float turningSpeed, float minDistance);  // it keeps hovering for places nearer than that
    void ResetPlaneState() { m_currentPlaneState = m_nextPlaneState = PlaneState::None; }
    void ResetHeliState() { m_currentHeliState = m_nextHeliState = HeliState::None; }

    bool moveEnabled = true;
    std::function<void()> StartTargetApproach;               // an aircraft sets off towards its place
    std::function<void()> OnTargetApproach, OnTargetDepart;  // in each step of flying towards it, or away from it

  private:
    enum class PlaneState : uint8_t { None, TurningAway, FlyingAway, TurningTowards, FlyingTowards };
    enum class HeliState : uint8_t { None, Hovering, Turning, Moving };

    static float Snap(float length);
    static engine::Vector3 Snap(engine::Vector3 place);
    void TakeNextWaypoint();
    void Walk(float speed);

    engine::Vector3 FlatFacing() const;
    engine::Vector3 FlatWayToGo() const;
    float MaxTurn() const;  // radians in one step
    void SetCourse();
    void FlyHelicopter(float speed);
    void AdvanceHelicopter(float speed);
    void FlyPlane();
    void ChoosePlaneTurn();
    engine::Vector3 EnterPlaneState();
    engine::Vector3 SteerPlane(engine::Vector3 heading, float flown);

    EntityController& ec;
    Model m_model;
    Path m_waypoints;  // not yet begun
    engine::Vector3 m_nextDirection;
    float m_distanceToTravel = 0, m_distanceTravelled = 0;
    bool m_running = false;

    PlaneState m_currentPlaneState = PlaneState::None, m_nextPlaneState = PlaneState::None;
    HeliState m_currentHeliState = HeliState::None, m_nextHeliState = HeliState::None;
    engine::Vector3 m_nextMoveLocation, m_lastPosition2D;
    float m_turningSpeed = 0, m_flightSpeed = 0, m_minDistance = 0;
    float m_distanceLeft = 0;  // of a plane's straight run
    float m_elapsedTimeAttemptTurnTowards = 0;
};

}  // namespace game
