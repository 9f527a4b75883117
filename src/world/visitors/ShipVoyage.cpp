/*
 * Moves a ship along a two-point path at a speed that changes by a fixed amount per step. SailIn
 * or SailOut must set the course first; after that, repeated calls of Step carry the ship on until
 * it has arrived.
 */
#include "world/visitors/ShipVoyage.h"

#include <algorithm>

#include "presentation/display/IsoBody.h"
#include "world/entity/EntityController.h"

namespace game {
namespace {

constexpr float SLOWEST_SHIP = 1, SHIP_SPEED_STEP = 0.1F;

}  // namespace

void ShipVoyage::SetCourse(engine::Vector3 from, engine::Vector3 to) {
    m_length = (to - from).Length();
    m_waypointer.SetAllWaypointsForPath({m_ship.isobody->position(), to});
}

void ShipVoyage::SailIn(engine::Vector3 sea, engine::Vector3 dock) {
    SetCourse(sea, dock);
    m_speed = m_ship.isobody->speed;
    m_isLeaving = false;
}

void ShipVoyage::SailOut(engine::Vector3 dock, engine::Vector3 sea) {
    SetCourse(dock, sea);
    m_speed = SLOWEST_SHIP;
    m_isLeaving = true;
}

// A course of length 0 counts as finished, which also avoids a division by zero.
float ShipVoyage::GetShareLeft() const {
    return m_length > 0 ? (m_length - m_waypointer.GetDistanceTravelled()) / m_length : 0;
}

void ShipVoyage::Step() {
    // On a course of 100, braking starts once more than 60 is travelled, and a speed of 2 then
    // takes about ten steps to fall to 1. It stops falling there, so the ship still reaches the
    // dock.
    constexpr float BRAKES_FROM = 0.4F;
    if (HasArrived()) return;
    if (m_isLeaving)
        m_speed = std::min(m_ship.isobody->speed, m_speed + SHIP_SPEED_STEP);
    else if (GetShareLeft() < BRAKES_FROM)
        m_speed = std::max(SLOWEST_SHIP, m_speed - SHIP_SPEED_STEP);
    m_waypointer.Update(m_speed);
}

}  // namespace game
