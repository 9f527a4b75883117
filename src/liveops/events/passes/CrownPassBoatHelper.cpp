/*
 * Moves the royal ship in to the dock and out again. The container that joins the simulation finds
 * its boat among its group objects, has it embark, and passes its own ticks on to it. The course
 * runs from In to Docked, where ticks do nothing, and Depart() turns it to Out. At the end of that
 * voyage the container is removed, which tells the dock that the next ship may come.
 */
#include "liveops/events/passes/CrownPassBoatHelper.h"

#include <utility>

#include "app/Main.h"
#include "app/simulation/MainSimulation.h"
#include "config/settings/GlobalVars.h"
#include "config/settings/GlobalVarsBuiltIns.h"
#include "engine/SceneObject.h"
#include "presentation/display/Display.h"
#include "world/entity/EntityController.h"
#include "world/entity/HelperTypes.h"

namespace game {

void CrownPassBoatHelper::Reset() {
    m_boatContainer = nullptr;
    m_voyage.reset();
    m_course = Course::In;
    m_level = 1;
    m_isFading = false;
}

void CrownPassBoatHelper::Embark(EntityController& container) {
    constexpr float SECONDS_TO_APPEAR = 3;
    m_boatContainer = &container;
    m_voyage.emplace(container);
    m_voyage->SailIn(GlobalVars::LeagueBoatStartingLoc, GlobalVars::CrownPassBoatTargetLoc);
    ec.GarrisonDefenderInit();
    ShowSailing(true);
    // The voyage has begun by now, so a boat without a display still sails and lands.
    if (!ec.display) return;
    ec.display->Object().SetActive(Main::IsAtPeacefulHome() && !GlobalVars::inMapEditorMode);
    ec.display->FadeIn({}, SECONDS_TO_APPEAR);
}

void CrownPassBoatHelper::ShowSailing(bool isSailing) {
    ec.ChangeDisplayState(isSailing ? TagEnum::walk : TagEnum::idle);
    isSailing ? ec.PlayParticle(TagEnum::boat_wake) : ec.StopParticle(TagEnum::boat_wake);
}

void CrownPassBoatHelper::Depart() {
    // The dock asks for this on every tick while it has nothing due; without the test on the
    // course, the voyage out would start over each time.
    if (!m_voyage || m_course == Course::Out) return;
    m_course = Course::Out;
    m_voyage->SailOut(GlobalVars::CrownPassBoatTargetLoc, GlobalVars::ExpeditionBoatEndingLoc);
    ShowSailing(true);
}

void CrownPassBoatHelper::SimTick() {
    constexpr float FADES_FROM = 0.05f;
    if (!Main::IsAtPeacefulHome() || !m_voyage || m_course == Course::Docked) return;
    // Tested before the step, so the ship lands on the tick after the one that brought it to the
    // end.
    if (m_voyage->HasArrived()) return Land();
    m_voyage->Step();
    // Fading starts in the last twentieth of the way out. The flag is the later test, so it is set
    // only once that point is reached, and keeps the fade from restarting on each tick.
    if (IsLeaving() && m_voyage->GetShareLeft() < FADES_FROM && !std::exchange(m_isFading, true) && ec.display)
        ec.display->FadeOut({});
}

void CrownPassBoatHelper::Land() {
    if (IsLeaving()) return Main::RemoveFromSimulation(m_boatContainer.Get());
    m_course = Course::Docked;
    ShowSailing(false);
}

EntityController* CrownPassBoatContainerHelper::GetBoat() const {
    const auto parts = ec.GetGroupObjects();
    return parts.empty() ? nullptr : parts.front().Get();
}

void CrownPassBoatContainerHelper::OnAddedToSimulation() {
    if (EntityController* boat = GetBoat()) boat->Get<CrownPassBoatHelper>()->Embark(ec);
}

void CrownPassBoatContainerHelper::SimTick() {
    if (EntityController* boat = GetBoat()) boat->Get<CrownPassBoatHelper>()->SimTick();
}

REGISTER_HELPER(CrownPassBoatHelper, CrownPassBoatHelperConfig);
REGISTER_HELPER(CrownPassBoatContainerHelper, CrownPassBoatContainerHelperConfig);

}  // namespace game
