/*
 * Moves a caravan with a state machine: idle picks a stop and searches for a path, moving follows
 * it, working rests, and then idle starts over. In a battle, DropLoot leaves a pile of gold and
 * sends the caravan fleeing to the town hall, where it is hidden. SimTick runs the states first,
 * then advances the waypoints, and last brings the state in line with a started or ended upgrade.
 * Random picks and path searches have variants of their own for use outside the peaceful home.
 */
#include "world/roads/CaravanHelper.h"

#include <exception>
#include <vector>

#include "app/Main.h"
#include "app/simulation/MainSimulation.h"
#include "battle/combat/UtilTargets.h"
#include "core/log/DBG.h"
#include "core/random/UtilRandom.h"
#include "presentation/display/Display.h"
#include "presentation/display/EntityFactory.h"
#include "presentation/display/IsoBody.h"
#include "world/entity/EntityController.h"
#include "world/entity/HelperTypes.h"
#include "world/entity/TagQuery.h"
#include "world/grid/UtilGrid.h"
#include "world/grid/UtilPlacement.h"
#include "world/grid/UtilRandomPoints.h"
#include "world/grid/UtilWorldQueries.h"
#include "world/grid/WorldGrid.h"

namespace game {

namespace {

constexpr int STEP_MS = 130;
constexpr int RINGS_FOR_LOOT = 3;

using Places = std::vector<engine::Ref<EntityController>>;

Places AllOf(TagEnum tag) {
    Places places;
    for (const auto& entity : TagQuery::All(tag))
        if (entity) places.push_back(entity);
    return places;
}

// Without any road, caravans go between the markets and the town hall.
Places AllStops() {
    Places stops = AllOf(TagEnum::road);
    if (!stops.empty()) return stops;
    stops = AllOf(TagEnum::market);
    if (EntityController* townHall = Util::GetCurrentWorldTownHall()) stops.emplace_back(townHall);
    return stops;
}

EntityController* PickOne(const Places& places) {
    if (places.empty()) return nullptr;
    const auto count = static_cast<int32_t>(places.size());
    // Outside the peaceful home the battle variant has to be used, the same split as in
    // OnNewWorldWakeup and FindPath.
    const int32_t index = Main::IsAtPeacefulHome() ? Util::RandomRange(0, count) : Util::RandomRangeForBattle(0, count);
    return places[static_cast<size_t>(index)].Get();
}

}  // namespace

void CaravanHelper::InitOnceOnCreateNew() {
    using SM = StateMachine;
    // The handlers are registered once for the life of the helper. Reset doesn't touch them; it
    // only goes back to idle.
    m_stateMachine.Register(STATE_IDLE, SM::ON_ENTER, [this] { ChooseTarget(); });
    m_stateMachine.Register(STATE_MOVING, SM::ON_ENTER, [this] {
        if (!Stands()) ec.ChangeDisplayState(TagEnum::walk);
    });
    m_stateMachine.Register(STATE_MOVING, SM::ON_TICK, [this] { WalkOn(); });
    m_stateMachine.Register(STATE_WORKING, SM::ON_ENTER, [this] {
        m_timeWorking = 0;
        ec.ChangeDisplayState(TagEnum::idle);
    });
    m_stateMachine.Register(STATE_WORKING, SM::ON_TICK, [this] { Rest(); });
    m_stateMachine.Register(STATE_UPGRADING, SM::ON_ENTER, [this] { ec.ChangeDisplayState(TagEnum::build); });
    m_stateMachine.Register(STATE_COMBAT_FLEE, SM::ON_ENTER, [this] { Flee(); });
    m_stateMachine.Register(STATE_COMBAT_FLEE, SM::ON_TICK, [this] { FleeOn(); });
    m_stateMachine.Register(STATE_COMBAT_IDLE, SM::ON_ENTER, [this] {
        ec.ChangeDisplayState(TagEnum::idle);
        // Reset shows the display again; without that, a reused caravan would stay hidden.
        if (ec.display) ec.display->Hide();
    });
}

void CaravanHelper::Reset() {
    m_timeWorking = 0;
    m_target = m_pile = nullptr;
    m_isSelected = m_isInBadLocation = m_lootDropped = false;
    // The old path and search are cleared before idle is entered, because entering it chooses a
    // target and starts a new search.
    m_waypointer.ClearWaypoints();
    m_targetSelector.Reset();
    Next(STATE_IDLE);
    m_stateMachine.ReenterCurrentState();
    if (ec.display) ec.display->Show();
}

void CaravanHelper::OnNewWorldWakeup() {
    if (ec.IsUpgrading()) return;
    const EntityController* stop = PickOne(AllStops());
    if (!stop) return;
    // Starts the caravan at a random point on the edge of some stop. With no stop at all, or
    // during an upgrade, it stays where it is.
    ec.ForcePosition(Main::IsAtPeacefulHome() ? Util::GetRandomOnBoundsEdge(stop->GetBounds(), false)
                                              : Util::GetRandomOnBoundsEdgeForBattle(stop->GetBounds(), false));
}

// --- on the roads

void CaravanHelper::ChooseTarget() {
    // Below level 1 it doesn't travel. Entering idle again repeats this check until the level has
    // risen.
    if (ec.GetLevel() < 1) {
        ec.ChangeDisplayState(TagEnum::idle);
        return m_stateMachine.ReenterCurrentState();
    }
    if (ec.IsUpgrading()) return Next(STATE_UPGRADING);
    Places stops;
    // On a road, only the roads connected to it are candidates, so the caravan stays within its
    // own network. Off the roads, or without connections, it may pick from all stops.
    if (EntityController* road = World::GetFirstBuildingInEntityOfType(ec, TagEnum::road))
        for (const auto& connected : Util::GetBuildingsConnectedByRoad(*road).roads) stops.emplace_back(connected);
    m_target = PickOne(stops.empty() ? AllStops() : stops);
    if (!m_target || !m_target->IsPositionValid()) return Next(STATE_WORKING);  // and tries again after a rest
    Next(STATE_MOVING);
    FindPath(Util::IsoPositionWithoutPartialOffset(ec), m_target->isobody->GetBaseCenter());
}

void CaravanHelper::FindPath(engine::Vector3 from, engine::Vector3 to) {
    const auto follow = [this](const TargetSelectorSearchResult& found) {
        m_waypointer.SetAllWaypointsForPath(found.path);
        ec.AddGatesForPath(found.gatesOnPath);
    };
    // Dropped before the search, so a failed one leaves no path to an earlier target. Errors are
    // logged and don't get out of this method.
    m_waypointer.ClearWaypoints();
    try {
        if (Main::IsAtPeacefulHome())
            follow(m_targetSelector.Search(from, to));
        else
            m_targetSelector.SearchForBattle(from, to, follow);
    } catch (const std::exception& error) {
        DBG::Log(error.what(), DBG::ERROR, DBG::Pathing);
    }
}

void CaravanHelper::SimTick() {
    m_stateMachine.Tick();
    if (Is(STATE_MOVING) && !Stands()) {
        m_waypointer.Update(ec.isobody->speed);
        ec.ChangeDisplayState(TagEnum::walk);
    } else if (Is(STATE_COMBAT_FLEE)) {
        m_waypointer.Update(FLEE_SPEED);
        ec.ChangeDisplayState(TagEnum::walk);
    }
    // The pending state is read as well: a switch to upgrading that was already asked for isn't
    // asked for twice, and it is replaced with idle if the upgrade has ended meanwhile.
    const bool willUpgrade = m_stateMachine.nextState == STATE_UPGRADING;
    if (ec.IsUpgrading() && !Is(STATE_UPGRADING) && !willUpgrade) Next(STATE_UPGRADING);
    if (willUpgrade && !ec.IsUpgrading()) Next(STATE_IDLE);
}

void CaravanHelper::WalkOn() {
    const bool isThere = m_target && Util::RangeCheck(1, ec.isobody->GetBaseCenter(), *m_target);
    // Being near the target is enough, so the walk can end before the last waypoint. The end of
    // the path counts too, which covers a target that is gone.
    if (isThere || m_waypointer.IsFinalDestinationReached()) Next(STATE_WORKING);
}

void CaravanHelper::Rest() {
    m_timeWorking += STEP_MS;
    // Ends on the first tick that goes over the limit: a limit of 1000 would be passed on the
    // eighth tick, at 1040.
    if (m_timeWorking > WORK_TIME_MS) Next(STATE_IDLE);
}

// --- selected or moved by the player

TagEnum CaravanHelper::GetIdleAnim() const {
    return ec.IsUpgrading() ? TagEnum::build : TagEnum::idle;
}

void CaravanHelper::UpdateDisplay(bool) {
    ec.ChangeDisplayState(GetIdleAnim());
}

void CaravanHelper::Select() {
    m_isSelected = true;
    m_isInBadLocation = false;
    ec.ChangeDisplayState(GetIdleAnim());
}

void CaravanHelper::OnMoveComplete(const MoveEnd&) {
    m_isInBadLocation = !Util::BuildingPlacementAllowed(ec);
    // The old path began somewhere else, so a caravan put down in a valid place goes idle and
    // searches from there. Other states, such as upgrading, are left alone.
    if (!m_isInBadLocation && (Is(STATE_MOVING) || Is(STATE_WORKING))) Next(STATE_IDLE);
}

// --- in a battle

EntityController* CaravanHelper::DropLoot() {
    if (m_lootDropped || ec.IsUpgrading()) return nullptr;
    // Comes before the pile is created, so the caravan flees even if that fails. In that case
    // m_lootDropped stays false and the gold still counts as its own.
    Next(STATE_COMBAT_FLEE);
    EntityController* pile = EntityFactory::CreateEntityByConfig(TagEnum::caravan_loot, *ec.pm);
    if (!pile) return nullptr;
    // Looks for a free place within three rings around the caravan and falls back to its own
    // position.
    pile->ForcePosition(
        Util::FindVacantAroundForBattle(ec, RINGS_FOR_LOOT).value_or(Util::V2D(ec.isobody->position())));
    pile->InitLoot(&ec);
    Main::AddToSimulation(pile);
    // Started and completed in a row, so the pile doesn't have to wait for a construction.
    World::StartObjectBuilding(*pile);
    World::CompleteObjectBuilding(*pile);
    m_lootDropped = true;
    m_pile = pile;
    return pile;
}

// The pile counts from the next step on, when it enters the simulation.
int CaravanHelper::GetAvailableBattleResources(TagEnum type) const {
    // Closes the gap in the step of the drop. With 500 gold, the caravan reports 500 before the
    // drop and until the pile is in the simulation, then 0, so the gold is neither missing nor
    // counted twice.
    const bool holdsGold = !m_lootDropped || (m_pile && !m_pile->InSimulation);
    return type == TagEnum::GOLD && holdsGold ? ec.GetInitialBattleResourcesAvailable(type) : 0;
}

void CaravanHelper::Flee() {
    // Without a town hall there is no path, and FleeOn ends the flight on its next tick, which
    // hides the caravan where it stands.
    m_target = Util::GetCurrentWorldTownHall();
    if (m_target) FindPath(Util::IsoPositionWithoutPartialOffset(ec), m_target->isobody->GetBaseCenter());
}

void CaravanHelper::FleeOn() {
    if (!m_target || Util::RangeCheck(1, ec.isobody->GetBaseCenter(), *m_target)) Next(STATE_COMBAT_IDLE);
}

REGISTER_HELPER(CaravanHelper, CaravanHelperConfig);

}  // namespace game
