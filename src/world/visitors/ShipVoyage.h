#pragma once

#include "battle/paths/WaypointHelper.h"

namespace game {

class EntityController;

// Sails a ship along a straight course, one fixed step at a time. It brakes before the dock, and takes up speed on its
// way out.
class ShipVoyage {
  public:
    explicit ShipVoyage(EntityController& ship) : m_ship(ship), m_waypointer(ship) {}

    // Starts at the ship's current position. `sea` is the usual starting point: its distance from the dock determines
    // where the ship brakes.
    void SailIn(engine::Vector3 sea, engine::Vector3 dock);
    void SailOut(engine::Vector3 dock, engine::Vector3 sea);
    void Stop() { m_waypointer.ClearWaypoints(); }

    void Step();
    bool HasArrived() const { return m_waypointer.HasArrived(); }
    float GetShareLeft() const;  // of the whole way, from 1 to 0

  private:
    void SetCourse(engine::Vector3 from, engine::Vector3 to);

    EntityController& m_ship;
    WaypointHelper m_waypointer;
    float m_length = 0, m_speed = 0;
    bool m_isLeaving = false;
};

}  // namespace game
