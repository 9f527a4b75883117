/*
 * Remembers where a plane came in, sends it to an exit derived from that place, and takes it out
 * of the simulation after a fade. HasReachedExit can be true only between HeadForExit and
 * FinishReturnToTray.
 */
#include "battle/ai/PlaneAI.h"

#include "app/simulation/MainSimulation.h"
#include "battle/combat/TroopHelper.h"
#include "battle/combat/UtilTargets.h"
#include "presentation/display/Display.h"
#include "world/grid/UtilPaths.h"

namespace game {

void PlaneAI::OnAddedToSimulation() {
    UnitAI::OnAddedToSimulation();
    m_initialStartingLocation = Position();
    m_waypointer.InitPlaneParams(troop.turningSpeed(), troop.GetFlightSpeedWithBonuses());
    if (IsInBattleWorld()) TakeOff();
}

void PlaneAI::HeadForExit() {
    m_exitLocation = Util::GetPlaneDestination(m_initialStartingLocation, true);
    PathTo(*m_exitLocation);
}

bool PlaneAI::HasReachedExit() const {
    constexpr float NEAR_ENOUGH = 0.8f;
    return m_exitLocation && !m_finishingReturnToTray && Util::Vec3HoriDist(Position(), *m_exitLocation) <= NEAR_ENOUGH;
}

void PlaneAI::FinishReturnToTray() {
    // With the flag set first, HasReachedExit turns false, so a caller that asks in every step
    // doesn't start a second fade.
    m_finishingReturnToTray = true;
    if (ec.display) ec.display->FadeOut([] {});
    After(1, [this] {
        if (troop.IsDead()) return;  // shot down meanwhile, and taken out by its death
        OnLeftMap();
        Main::RemoveFromSimulation(&ec);
    });
}

}  // namespace game
