#pragma once

#include <optional>

#include "battle/ai/UnitAI.h"

namespace game {

// Base of attacking planes and interceptors: they come in from the edge of the map, never stop, and leave on the
// side that they came from.
class PlaneAI : public UnitAI {
  public:
    void OnAddedToSimulation() override;
    void PathTo(engine::Vector3 location) override { m_waypointer.SetAllWaypointsForPath({location}); }

  protected:
    PlaneAI(TroopHelper& troop, TroopAttackHelper& attackHelper) : UnitAI(troop, attackHelper, Family::Plane) {}

    void Fly() { m_waypointer.Update(0); }
    void HeadForExit();
    bool HasReachedExit() const;  // and hasn't begun to fade out
    void FinishReturnToTray();    // fades out, and leaves the simulation a second later
    virtual void OnLeftMap() {}

  private:
    engine::Vector3 m_initialStartingLocation;
    std::optional<engine::Vector3> m_exitLocation;
    bool m_finishingReturnToTray = false;
};

}  // namespace game
