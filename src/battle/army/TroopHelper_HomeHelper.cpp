/*
 * Moves a unit around the home city and lets it idle between walks. PathTo searches a route, hands
 * the waypoints to m_waypointer and keeps the callback; SimTick advances the walk and, on arrival,
 * stands the unit still and runs the callback. While a ground unit isn't walking, the same tick
 * switches its animations on and off at random intervals. m_isMoving decides which of the two
 * happens.
 */
#include "battle/army/TroopHelper_HomeHelper.h"

#include <utility>

#include "app/Main.h"
#include "battle/combat/TroopHelper.h"
#include "config/settings/GlobalVarsBuiltIns.h"
#include "core/random/UtilRandom.h"
#include "presentation/display/Display.h"
#include "presentation/display/IsoBody.h"
#include "world/entity/EntityController.h"
#include "world/grid/UtilGrid.h"
#include "world/grid/UtilPaths.h"
#include "world/grid/WorldGrid.h"

namespace game {
namespace {

constexpr float CLEAR_OF_HOME = 2;

float DrawIdleSeconds() {
    return Util::RandomFloatBetween(3, 8);
}

// Obstacles are dear but not forbidden, so a route is still found for a unit that is closed in. In
// multiples of the base cost, open ground and gates cost 1, walls and full buildings 10, and
// partly blocked tiles 1 straight or 2 diagonally. Expansion is tested first and overrides the
// rest. The gate and partial marks are left on the node as well.
int32_t TroopStepCost(GridCostParameters step) {
    using Code = World::GridCode;
    constexpr int32_t OBSTACLE = 10;
    FloodNode& node = step.node;
    const int codes = World::GetCodes(node.worldX, node.worldY);
    const int32_t base = GlobalVars::BASE_MOVE_COST;
    if (codes & Code::Expansion) return base;
    if (codes & Code::Wall) {
        node.gate = codes & Code::Gate;
        return node.gate ? base : OBSTACLE * base;
    }
    if (!(codes & Code::Building)) return base;
    node.partial = codes & Code::PartialBlocked;
    if (!node.partial) return OBSTACLE * base;
    return step.isDiagonal ? 2 * base : base;
}

}  // namespace

TroopHelper_HomeHelper::TroopHelper_HomeHelper(TroopHelper& troop)
    : ec(troop.ec), m_targetSelector(troop.ec), m_waypointer(troop.ec) {}

// The random start keeps units from fidgeting in step. m_onPathToComplete is left alone, because
// CancelPathingHome still needs it to report the arrival.
void TroopHelper_HomeHelper::Reset() {
    m_isMoving = false;
    m_idleCooldown = DrawIdleSeconds();
    m_playingAnimations = Util::RandomFloatBetween(0, 1) > 0.5f;
    m_waypointer.ClearWaypoints();
}

bool TroopHelper_HomeHelper::CanSalute() const {
    return ec.HasTag(TagEnum::salutes);
}

UnitNodeCostData TroopHelper_HomeHelper::GetUnitNodeCostData() const {
    return {FloodSearchCategory::BaseDefender, TroopStepCost};
}

// Without a path the unit walks straight, so that its arrival is still reported.
void TroopHelper_HomeHelper::PathTo(engine::Vector3 location, const std::function<void()>& onComplete) {
    // Replaces the callback of an unfinished walk, which is then not called.
    m_onPathToComplete = onComplete;
    TargetSelectorSearchResult found = m_targetSelector.Search(ec.isobody->position(), location, GetUnitNodeCostData());
    if (ec.currentDisplayAction == TagEnum::salute) ec.CancelInterruptingAnimation_EndWithCurrentAction();
    ec.ChangeDisplayState(TagEnum::walk);
    if (ec.display) ec.display->PlayAnimations();
    m_isMoving = true;
    if (home)
        std::erase_if(found.path, [this](engine::Vector3 place) {
            return Util::GetDistanceFromObjectBoundry(*home, place) <= CLEAR_OF_HOME;
        });
    // Added after the clearing, so the destination survives even when it lies close to home.
    found.path.push_back(location);
    m_waypointer.SetAllWaypointsForPath(Util::SmoothWaypoints(found.path));
    ec.AddGatesForPath(found.gatesOnPath);
}

void TroopHelper_HomeHelper::CancelPathing() {
    m_waypointer.ClearWaypoints();
    if (!ec.IsAirUnit()) ec.ChangeDisplayState(TagEnum::idle);
}

void TroopHelper_HomeHelper::CancelPathingHome() {
    Reset();
    m_isMoving = true;
    m_waypointer.SetRunning(true);
}

void TroopHelper_HomeHelper::SimTick() {
    if (m_isMoving && m_waypointer.IsFinalDestinationReached()) {
        m_isMoving = false;
        StandIdle();
        // The callback is taken out and m_isMoving cleared before the call, so that it may start a
        // new walk through PathTo without having it wiped afterwards.
        if (const auto onComplete = std::exchange(m_onPathToComplete, {})) onComplete();
    }
    if (m_isMoving) m_waypointer.Update(ec.isobody->speed);
    // With the cooldown at 0, the first idle tick after a walk switches the animations at once and
    // draws a new interval.
    if (m_isMoving || ec.IsAirUnit())
        m_idleCooldown = 0;
    else
        TickIdle();
}

void TroopHelper_HomeHelper::StandIdle() {
    ec.ChangeDisplayState(TagEnum::idle);
    ec.ForceDirection({0, -1, 0});
}

void TroopHelper_HomeHelper::TickIdle() {
    if (m_idleCooldown <= 0) {
        StandIdle();
        m_playingAnimations = !m_playingAnimations;
        if (ec.display) m_playingAnimations ? ec.display->PlayAnimations() : ec.display->StopAnimations();
        m_idleCooldown = DrawIdleSeconds();
    }
    m_idleCooldown -= Main::FIXED_UPDATE_TIME;
}

}  // namespace game
