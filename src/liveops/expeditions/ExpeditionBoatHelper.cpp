/*
 * Sails the ship in a straight line between the dock and the sea, one tick at a time. Arrive and
 * Depart set a course through SetSail, and SimTick follows it to its end, where the ship either
 * docks and tells the port or leaves the simulation. While it is docked, a tick changes nothing.
 */
#include "liveops/expeditions/ExpeditionBoatHelper.h"

#include "app/Main.h"
#include "app/simulation/MainSimulation.h"
#include "config/settings/GlobalVarsBuiltIns.h"
#include "presentation/display/Display.h"
#include "presentation/display/IsoBody.h"
#include "world/entity/EntityController.h"
#include "world/entity/HelperTypes.h"
#include "world/entity/TagQuery.h"

namespace game {

void ExpeditionBoatHelper::Reset() {
    m_course = Course::Docked;
    m_isFading = false;
    m_level = 1;
}

// The course starts wherever the body is now, so a ship told to depart while it comes in turns
// round on the spot.
void ExpeditionBoatHelper::SetSail(Course course, engine::Vector3 destination) {
    m_course = course;
    m_place = ec.isobody->position();
    m_destination = destination;
    ec.ChangeDisplayState(TagEnum::walk);
}

void ExpeditionBoatHelper::Arrive() {
    constexpr float SECONDS_TO_APPEAR = 3;
    // This must come before SetSail, which takes the body's position as the start of the course.
    ec.ForcePosition(GlobalVars::LeagueBoatStartingLoc);
    SetSail(Course::In, GlobalVars::LeagueBoatTargetLoc);
    if (ec.display) ec.display->FadeIn({}, SECONDS_TO_APPEAR);
}

void ExpeditionBoatHelper::PutAtDock() {
    m_course = Course::Docked;
    ec.ForcePosition(GlobalVars::LeagueBoatTargetLoc);
    ec.ChangeDisplayState(TagEnum::idle);
    if (const auto port = TagQuery::First(TagEnum::port)) port->OnBoatIsAtDock();
}

void ExpeditionBoatHelper::Depart() {
    if (m_course != Course::Out) SetSail(Course::Out, GlobalVars::ExpeditionBoatEndingLoc);
}

void ExpeditionBoatHelper::SimTick() {
    constexpr float CELLS_PER_SECOND = 3, FADE_DISTANCE = 5;
    if (m_course == Course::Docked) return;
    const engine::Vector3 way = m_destination - m_place;
    const float distance = way.Length(), step = CELLS_PER_SECOND * Main::FIXED_UPDATE_TIME;
    // Being farther away than one step also keeps the division below from dividing by zero.
    if (distance > step) {
        m_place = m_place + way * (step / distance);
        ec.isobody->position(m_place);
        // The distance test holds on each tick of the last five cells, so the flag lets the fade
        // start just once.
        if (m_course == Course::Out && distance < FADE_DISTANCE && !m_isFading) {
            m_isFading = true;
            if (ec.display) ec.display->FadeOut({});
        }
        return;
    }
    if (m_course == Course::Out) return Main::RemoveFromSimulation(&ec);
    PutAtDock();
}

REGISTER_HELPER(ExpeditionBoatHelper, ExpeditionBoatHelperConfig);

}  // namespace game
