/*
 * Drives an animal through a state machine: it grazes for a while, walks to a new place and grazes
 * again, or hides when the player isn't at a peaceful home. SimTick runs the state handlers first
 * and then moves the animal along the waypoints that FindPath has set. A hunt is steered through
 * StartHunt, Flee and OnDeath, which only set nextState. Reset must run before the animal is used,
 * as it takes over the speed and draws the grazing time.
 */
#include "world/land/FaunaHelper.h"

#include "app/Main.h"
#include "app/simulation/MainSimulation.h"
#include "core/log/DBG.h"
#include "core/random/UtilRandom.h"
#include "presentation/display/Display.h"
#include "presentation/display/IsoBody.h"
#include "world/entity/EntityController.h"
#include "world/entity/HelperTypes.h"
#include "world/grid/UtilPaths.h"
#include "world/grid/UtilPlacement.h"
#include "world/grid/UtilRandomPoints.h"
#include "world/grid/WorldGrid.h"

namespace game {

namespace {

constexpr float MIN_GRAZE_TIME = 1, MAX_GRAZE_TIME = 11;  // seconds
constexpr float HUNT_TIME = 2;                            // of a flight
constexpr float SPEED_BOOST = 3, FLEE_SPEED = 2.75f;

// Walls and buildings are expensive, never forbidden.
int32_t AnimalStepCost(GridCostParameters step) {
    using Code = World::GridCode;
    const int32_t codes = World::GetCodes(step.node.worldX, step.node.worldY);
    step.node.partial = codes & Code::PartialBlocked;
    // The first matching flag wins, so PartialExpansion makes a step cheap even where a wall
    // stands. At 100 against the usual 200, paths lean towards such tiles.
    const int32_t cost = codes & Code::PartialExpansion                       ? 100
                         : codes & Code::Expansion                            ? 600
                         : codes & (Code::Gate | Code::Wall | Code::Building) ? 100000
                                                                              : 200;
    // A diagonal step costs about 14 percent more: 200 becomes 228.
    return step.isDiagonal ? engine::RoundTowardZero(static_cast<float>(cost) * 1.1423f) : cost;
}

}  // namespace

void FaunaHelper::InitOnceOnCreateNew() {
    using SM = StateMachine;
    const auto show = [this](TagEnum action) { return [this, action] { ec.ChangeDisplayState(action); }; };
    m_stateMachine.Register(STATE_THINKING, SM::ON_TICK,
                            [this] { Next(Main::IsAtPeacefulHome() ? STATE_GRAZING : STATE_HIDE_IN_HILLS); });
    m_stateMachine.Register(STATE_GRAZING, SM::ON_ENTER, [this] {
        m_timeWorking = 0;
        ec.ChangeDisplayState(TagEnum::graze);
    });
    m_stateMachine.Register(STATE_GRAZING, SM::ON_TICK, [this] { Graze(); });
    m_stateMachine.Register(STATE_MOVING, SM::ON_TICK, [this] {
        if (m_waypointer.HasArrived()) Next(STATE_GRAZING);
    });
    m_stateMachine.Register(STATE_DEAD, SM::ON_ENTER, show(TagEnum::die));
    // This state has no tick handler, so the animal stands until another state is requested.
    m_stateMachine.Register(STATE_HUNTED_START, SM::ON_ENTER, show(TagEnum::graze));
    m_stateMachine.Register(STATE_HUNTED_CHASE, SM::ON_ENTER, [this] { BeginFlight(); });
    m_stateMachine.Register(STATE_HUNTED_CHASE, SM::ON_TICK, [this] { GoOnFleeing(); });
    m_stateMachine.Register(STATE_RUN_FOR_HILLS, SM::ON_ENTER, [this] {
        FindPath(Util::GetRandomPointInExpansionArea());
        m_speedBoost = true;
    });
    m_stateMachine.Register(STATE_RUN_FOR_HILLS, SM::ON_TICK, [this] {
        if (m_waypointer.HasArrived()) Next(STATE_HIDE_IN_HILLS);
    });
    m_stateMachine.Register(STATE_HIDE_IN_HILLS, SM::ON_ENTER, [this] {
        m_speedBoost = false;
        if (ec.display) ec.display->Hide();
        // The display is hidden before this; OnAddedToSimulation shows it again if the animal
        // comes back.
        Main::RemoveFromSimulation(&ec);
    });
}

void FaunaHelper::Reset() {
    // Drawn once per Reset, so an animal keeps the same grazing time for each stop.
    m_grazeTime = Util::RandomFloatBetween(MIN_GRAZE_TIME, MAX_GRAZE_TIME);
    m_timeWorking = 0;
    m_isSelected = m_speedBoost = false;
    m_speed = ec.isobody->speed;
    m_waypointer.ClearWaypoints();
    Next(STATE_THINKING);
    m_stateMachine.ReenterCurrentState();  // the pooled object may have been an animal that died
}

void FaunaHelper::OnAddedToSimulation() {
    if (ec.display) ec.display->Show();
}

void FaunaHelper::FindPath(engine::Vector3 place) {
    const TargetSelectorSearchResult found =
        m_targetSelector.Search(ec.isobody->position(), place, {FloodSearchCategory::Invalid, &AnimalStepCost});
    // If no path is found, the old waypoints stay.
    if (!found.path.empty())
        m_waypointer.SetAllWaypointsForPath(Util::SmoothWaypoints(Util::AddNoiseToPath(found.path, false)));
}

void FaunaHelper::Graze() {
    m_timeWorking += Main::FIXED_UPDATE_TIME;
    if (m_timeWorking < m_grazeTime) return;
    if (ec.HasTag(TagEnum::FTUE_deer)) return m_stateMachine.ReenterCurrentState();  // it waits for its hunters
    const auto place = Util::TryToGetDestination();
    // The timer isn't reset here, so the next tick tries again at once.
    if (!place) return;
    FindPath(*place);
    m_timeWorking = 0;
    Next(STATE_MOVING);
}

void FaunaHelper::BeginFlight() {
    if (const auto place = Util::TryToGetDestination()) FindPath(*place);
    m_timeWorking = 0;
    m_speedBoost = true;
}

// First fast, then at a walk; then it stands again.
void FaunaHelper::GoOnFleeing() {
    m_timeWorking += Main::FIXED_UPDATE_TIME;
    // A flight has two stages of about 2 seconds at most. When the first ends, the boost is still
    // set: it is cleared and the timer restarts for the walk. When the second ends, the boost is
    // already off and the animal stops.
    if (m_timeWorking <= HUNT_TIME && !m_waypointer.HasArrived()) return;
    if (std::exchange(m_speedBoost, false))
        m_timeWorking = 0;
    else
        Next(STATE_HUNTED_START);
}

void FaunaHelper::SimTick() {
    // The rest of the tick is skipped, so no handler searches a path from an invalid position.
    if (!ec.IsPositionValid()) {
        ec.ForcePosition(Util::GetRandomPointInExpansionArea());
        ec.isobody->MarkPositionSafeForPersistence();
        return DBG::Log("Animal out of bounds, moving to safe location", DBG::SEVERE);
    }
    m_stateMachine.Tick();
    const bool walks = Is(STATE_MOVING) || Is(STATE_RUN_FOR_HILLS);
    // Selecting a wandering animal halts it but keeps its waypoints, so it can walk on when
    // unselected. Selection doesn't stop a fleeing one.
    if (IsFleeing() || (walks && !m_isSelected)) Move();
}

void FaunaHelper::Move() {
    if (m_speedBoost) {
        // A fleeing animal runs at a fixed speed, others at three times their own: 1.5 becomes
        // 4.5.
        m_waypointer.Update(IsFleeing() ? FLEE_SPEED : m_speed * SPEED_BOOST);
        if (IsFleeing() && m_waypointer.HasArrived()) Next(STATE_HUNTED_START);
        ec.ChangeDisplayState(TagEnum::run);
    } else {
        ec.ChangeDisplayState(TagEnum::walk);
        m_waypointer.Update(m_speed);
    }
}

void FaunaHelper::Select() {
    m_isSelected = true;
    // A fleeing, dead or running animal keeps the display its state gave it.
    if (!IsFleeing() && !IsDead() && !Is(STATE_RUN_FOR_HILLS)) ec.ChangeDisplayState(TagEnum::graze);
}

REGISTER_HELPER(FaunaHelper, FaunaHelperConfig);

}  // namespace game
