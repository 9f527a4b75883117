/*
 * Runs a citizen's day as a state machine: each state has steps for entering, ticking or leaving
 * it, and a step moves on by naming the next state. FindPath fills the waypoints, Walk uses them
 * up tick by tick, and WalkThen changes the state on arrival. The pending state doubles as the
 * slot for orders from outside, so ticking steps compare it with their own state first and give
 * way if it differs. A conversation involves two citizens, each with its own state, flag and
 * timer, so both sides have to be started and ended.
 */
#include "world/citizens/CitizenHelper.h"

#include "app/Main.h"
#include "config/bxml/UtilBXml.h"
#include "config/settings/GlobalVarsBuiltIns.h"
#include "config/tags/Tag.h"
#include "core/log/DBG.h"
#include "core/random/UtilRandom.h"
#include "presentation/display/Display.h"
#include "presentation/display/IsoBody.h"
#include "world/citizens/CitizenManager.h"
#include "world/entity/EntityController.h"
#include "world/entity/HelperTypes.h"
#include "world/entity/SleepingEntities.h"
#include "world/entity/TagQuery.h"
#include "world/grid/UtilGrid.h"
#include "world/grid/UtilPaths.h"
#include "world/grid/UtilRandomPoints.h"

// How citizens spend their time.
namespace game {

namespace {

constexpr float BESIDE = 0.25f;  // from a wall
// Applied only to paths found in the state run_for_hills.
constexpr int32_t FLIGHT_COST_DIVISOR = 4;

// Extents are half sizes, so a building with 1.5 gets 1.75, and the random place lies a quarter
// unit outside its wall.
engine::Vector3 PlaceBeside(const EntityController& entity) {
    engine::Bounds around = entity.GetBounds();
    around.extents += {BESIDE, BESIDE, BESIDE};
    return Util::GetRandomOnBoundsEdge(around, true);
}

}  // namespace

CitizenHelper::CitizenHelper(EntityController& entity)
    : EntityHelper(entity), m_targetSelector(entity), m_waypointer(entity) {}

void CitizenHelper::InitOnceOnCreateNew() {
    m_speed = Util::RandomFloatBetween(MIN_SPEED, MAX_SPEED);
    InitStateMachine();
}

// The table holds the states whose steps are plain methods. States that need a few lines or an
// argument for WalkThen are registered below it, and some, such as moving_random, get their enter
// step from the table and their tick from there.
void CitizenHelper::InitStateMachine() {
    using Step = void (CitizenHelper::*)();
    struct State {
        const char* name;
        Step onEnter, onTick;
    };
    static constexpr State STATES[] = {
        {"moving_random", &CitizenHelper::ChooseBuilding, nullptr},
        {"random_action", &CitizenHelper::StandAbout, &CitizenHelper::StopStanding},
        {"waiting_for_talk", nullptr, &CitizenHelper::WaitForPartner},
        {"moving_to_talk", nullptr, &CitizenHelper::ComeToTalk},
        {"talking", &CitizenHelper::BeginTalk, &CitizenHelper::Talk},
        {"start", &CitizenHelper::GoToJob, &CitizenHelper::TryJobAgain},
        {"moving", &CitizenHelper::BeginWay, &CitizenHelper::GoOn},
        {"continue", &CitizenHelper::AppearAtJob, nullptr},
        {"in_job", &CitizenHelper::BeginWork, &CitizenHelper::Work},
        {"moving_home", &CitizenHelper::GoHome, nullptr},
        {"run_for_hills", &CitizenHelper::RunForHills, nullptr},
    };
    const auto on = [this](const char* state, std::string_view event, Step step) {
        // An empty entry in the table registers nothing, so the step is never called through a
        // null pointer.
        if (step) m_stateMachine.Register(state, event, [this, step] { (this->*step)(); });
    };
    for (const State& state : STATES) {
        m_stateMachine.Register(state.name);
        on(state.name, StateMachine::ON_ENTER, state.onEnter);
        on(state.name, StateMachine::ON_TICK, state.onTick);
    }
    m_stateMachine.Register("idle", StateMachine::ON_ENTER, [this] {
        ec.ChangeDisplayState(TagEnum::walk);
        Next("home");
    });
    m_stateMachine.Register("home", StateMachine::ON_ENTER, [this] {
        Show(false);
        m_inHomeTime = Util::RandomFloatBetween(MIN_TIME_TO_LEAVE_HOUSE, MAX_TIME_TO_LEAVE_HOUSE);
    });
    on("home", StateMachine::ON_TICK, &CitizenHelper::LeaveHomeInTime);
    // These are the two states that can hide a citizen who goes on living in the city: at home,
    // and while researching inside a university. Showing on exit covers every way out of them,
    // including an order that comes early.
    for (const char* state : {"home", "in_job"})
        m_stateMachine.Register(state, StateMachine::ON_EXIT, [this] { Show(true); });
    m_stateMachine.Register("moving_random", StateMachine::ON_TICK, [this] { WalkThen("random_action"); });
    m_stateMachine.Register("moving_home", StateMachine::ON_TICK, [this] { WalkThen("home"); });
    m_stateMachine.Register("run_for_hills", StateMachine::ON_TICK, [this] { WalkThen("hide_in_hills"); });
    m_stateMachine.Register("hide_in_hills", StateMachine::ON_ENTER, [this] {
        Show(false);
        m_speedBoost = false;
    });
}

// Forgets the references, flags and path of the life before, then picks the first state: idle,
// which leads home, in a peaceful or visited city, and flight in any other case.
void CitizenHelper::Reset() {
    home = Target = m_citizenToConverse = m_randomTarget = nullptr;
    isInConversation = m_speedBoost = m_sneaking = false;
    m_timeWorking = 0;
    m_huntingTries = 0;
    m_waypointer.ClearWaypoints();
    Next(Main::IsAtPeacefulHome() || Main::IsVisiting() ? "idle" : "run_for_hills");
    m_stateMachine.ReenterCurrentState();
}

void CitizenHelper::SimTick() {
    m_stateMachine.Tick();
}

bool CitizenHelper::IsIdle() const {
    // Both states are compared because an order changes only the next one at first. A hidden
    // citizen who has just been given a job has "start" pending and is no longer idle.
    return m_stateMachine.currentState == "hide_in_hills" && m_stateMachine.nextState == "hide_in_hills";
}

// Only notes the wish, so lines after a call still run in the old state, and a later call before
// the change replaces it. The entity must be woken, since a sleeping one would not tick and the
// order would lie there.
void CitizenHelper::Next(const char* state) {
    m_stateMachine.nextState = state;
    SleepingEntities::WakeUp(ec);
}

TagEnum CitizenHelper::GetGender() const {
    return ec.entityId == TagEnum::citizen ? TagEnum::Male : TagEnum::Female;
}

void CitizenHelper::DoWave() {
    ec.DoInteruptingAnimation(TagEnum::wave, WAVE_TIME);
}

void CitizenHelper::Show(bool isShown) const {
    if (!ec.display) return;
    if (isShown)
        ec.display->Show();
    else
        ec.display->Hide();
}

// --- ways

void CitizenHelper::FindPath(engine::Vector3 place) {
    // The old path goes first, so that a place outside the world leaves no path instead of a walk
    // to the former goal.
    m_waypointer.ClearWaypoints();
    const engine::Vector3 cell = Util::GetWorldCoordinatesOfPosition(place);
    const auto width = static_cast<float>(GlobalVars::WorldWidth);
    // The world is square, so the width limits both axes: with a width of 40, cells 0 to 39 are
    // inside.
    if (cell.x < 0 || cell.y < 0 || cell.x >= width || cell.y >= width) {
        if (Target)
            DBG::Log("{0} tried to path to {1} while it's outside the world: ({2}, {3})", DBG::ERROR, DBG::Pathing,
                     Tag::GetStringFromTag(ec.entityId), Tag::GetStringFromTag(Target->entityId), cell.x, cell.y);
        return;
    }
    // Must come before the search, which starts from the citizen's present position.
    StepOutside();
    // The flight test below reads the current state, so it relies on run_for_hills being current
    // already while its enter step looks for the path.
    UnitNodeCostData costs = m_targetSelector.GetUnitNodeCostData();
    // When a battle begins, all citizens flee at once. Cheaper steps make the path search greedy: it ends faster, with
    // a path that is good enough.
    if (m_stateMachine.currentState == "run_for_hills")
        costs.mCostFunction = [price = std::move(costs.mCostFunction)](GridCostParameters step) {
            return price(step) / FLIGHT_COST_DIVISOR;
        };
    const TargetSelectorSearchResult found = m_targetSelector.Search(ec.isobody->position(), place, std::move(costs));
    m_waypointer.SetAllWaypointsForPath(Util::SmoothWaypoints(found.path));
    ec.AddGatesForPath(found.gatesOnPath);
}

// A citizen who has just moved in stands in the middle of the house, and would be seen walking through its walls.
void CitizenHelper::StepOutside() {
    if (!home || !home->IsPositionValid()) return;
    engine::Bounds inside = home->GetBounds();
    // The box shrinks by a quarter unit on each side, so only someone well inside is moved. With
    // extents of 1.5, a citizen in the middle is put at 1.75, while one at 1.4, close to the wall,
    // stays.
    inside.extents += {-BESIDE, -BESIDE, 0};
    if (inside.Contains(ec.isobody->position())) ec.ForcePosition(PlaceBeside(*home));
}

void CitizenHelper::FindPathToEdge(const EntityController& entity) {
    FindPath(PlaceBeside(entity));
}

void CitizenHelper::Walk() {
    // A citizen with speed 0.6 runs at 3 with the boost.
    m_waypointer.Update(m_speedBoost ? m_speed * JOB_SPEED_BOOST : m_speed);
    ec.ChangeDisplayState(m_speedBoost ? TagEnum::run : TagEnum::walk);
}

void CitizenHelper::WalkThen(const char* state) {
    // An order that came meanwhile goes first.
    if (m_stateMachine.nextState != m_stateMachine.currentState) return;
    if (m_waypointer.HasArrived())
        Next(state);
    else
        Walk();
}

// --- leisure

void CitizenHelper::LeaveHomeInTime() {
    // During a home defense the countdown stands still, and whoever is at home stays there.
    if (Main::IsInHomeDefense()) return;
    m_inHomeTime -= Main::FIXED_UPDATE_TIME;
    // The time may be up in the same step in which an order came; the order then wins.
    if (m_inHomeTime > 0 || m_stateMachine.nextState != "home") return;
    m_speedBoost = false;
    Next("moving_random");
}

void CitizenHelper::ChooseBuilding() {
    m_waypointer.ClearWaypoints();
    std::vector<engine::Ref<EntityController>> buildings;
    for (const auto& building : TagQuery::All(TAG_FOR_THINGS_TO_RANDOMLY_STOP_AT))
        if (building) buildings.push_back(building);
    if (buildings.empty()) return;
    // The upper bound is left out, so three buildings give an index from 0 to 2. The list was
    // checked for being empty before, as there would be nothing to pick.
    m_randomTarget = buildings[static_cast<size_t>(Util::RandomRange(0, static_cast<int32_t>(buildings.size())))];
    FindPathToEdge(*m_randomTarget);
}

void CitizenHelper::StandAbout() {
    m_randomActionTime = Util::RandomFloatBetween(MIN_IDLE_STOP_TIME, MAX_IDLE_STOP_TIME);
    ec.ChangeDisplayState(TagEnum::idle);
    // Values run from 0 to 99, and 20 of them are below the limit, which makes a chance of one in
    // five.
    if (!isInConversation && Util::RandomRange(0, 100) < CHANCE_TO_TALK) TryConversation();
}

// Takes the first available citizen who isn't this one and isn't talking. This one waits where it
// stands and the partner walks over; both get the same talk time, so they finish at about the same
// moment.
void CitizenHelper::TryConversation() {
    for (const CitizenManager::Citizen& other : CitizenManager::GetAvailableCitizens()) {
        auto* partner = other && other != &ec ? other->Get<CitizenHelper>() : nullptr;
        if (!partner || partner->isInConversation) continue;
        isInConversation = true;
        m_talkTime = Util::RandomFloatBetween(TALK_TIME_MIN, TALK_TIME_MAX);
        m_citizenToConverse = other;
        partner->RequestConversation(ec, m_talkTime);
        return Next("waiting_for_talk");
    }
}

void CitizenHelper::StopStanding() {
    if (m_stateMachine.nextState != "random_action") return;
    // In an attack on the home city nobody finishes standing about; they run home.
    if (Main::IsInHomeDefense()) {
        m_randomActionTime = 0;
        m_speedBoost = true;
        return Next("moving_home");
    }
    m_randomActionTime -= Main::FIXED_UPDATE_TIME;
    // The stop ends with one second left on the clock, so a drawn time of 5.5 means standing for
    // about 4.5 seconds.
    if (m_randomActionTime > 1) return;
    // Of the 101 values from 0 to 100, 30 lead home, slightly under 30 percent.
    Next(Util::RandomRangeInclusive(0, 100) < PERCENT_CHANCE_TO_GO_HOME ? "moving_home" : "moving_random");
    m_speedBoost = false;
}

// Called by the citizen who wants to talk, on the one who has to come. The path leads to the
// caller's present place, which holds because the caller waits there.
void CitizenHelper::RequestConversation(EntityController& partner, float talkTime) {
    m_citizenToConverse = &partner;
    m_talkTime = talkTime;
    isInConversation = true;
    FindPath(partner.isobody->GetBaseCenter());
    Next("moving_to_talk");
}

// Ends only this side of the talk. The partner keeps its flag until its own timer runs out or
// somebody cancels it too, as StartCitizenJob does.
void CitizenHelper::CancelConversation() {
    isInConversation = false;
    Next("moving_home");
}

// Citizens also wait while the building of their job is moved; they have no partner then.
void CitizenHelper::WaitForPartner() {
    if (isInConversation && !m_citizenToConverse) CancelConversation();
}

void CitizenHelper::ComeToTalk() {
    if (m_stateMachine.nextState != "moving_to_talk") return;
    auto* partner = m_citizenToConverse ? m_citizenToConverse->Get<CitizenHelper>() : nullptr;
    if (!partner) return CancelConversation();
    const engine::Vector3 way = m_citizenToConverse->isobody->GetBaseCenter() - ec.isobody->GetBaseCenter();
    // Within one unit, or at the end of the path, the talk begins. The second condition keeps a
    // citizen who can't get closer from walking on without end.
    if (way.XY().Length() > 1 && !m_waypointer.HasArrived()) return Walk();
    // Both sides are switched in the same step, as the waiting partner doesn't check the distance
    // itself.
    StartTalking();
    partner->StartTalking();
}

void CitizenHelper::BeginTalk() {
    if (m_citizenToConverse) ec.isobody->LookAt(m_citizenToConverse.Get());
    ec.ChangeDisplayState(TagEnum::talk);
}

void CitizenHelper::Talk() {
    m_talkTime -= Main::FIXED_UPDATE_TIME;
    // The timer keeps falling after an order has come, but the check of the pending state keeps
    // the end of the talk from overwriting that order.
    if (m_talkTime <= 0 && m_stateMachine.nextState == "talking") CancelConversation();
}

void CitizenHelper::GoHome() {
    m_waypointer.ClearWaypoints();
    // Without a house that stands somewhere there is no way to walk, so the citizen goes straight
    // into the state home and is hidden on the spot.
    if (home && home->IsPositionValid())
        FindPathToEdge(*home);
    else
        Next("home");
}

void CitizenHelper::RunForHills() {
    m_waypointer.ClearWaypoints();
    const auto townHall = TagQuery::First(TagEnum::town_hall);
    // Without a town hall there is no goal for the flight, so the citizen is hidden where it
    // stands.
    if (!townHall) {
        DBG::Log("Attacking someone without a townhall");
        return Show(false);
    }
    FindPathToEdge(*townHall);
    m_speedBoost = true;
}

CitizenHelperConfig::CitizenHelperConfig(const BXmlNode& node)
    : nationLevel(Util::BXmlInt(node, "nationLevel", 0)),
      nationSpecific(Util::BXmlBool(node, "nationSpecific", false)) {}

REGISTER_HELPER(CitizenHelper, CitizenHelperConfig);

}  // namespace game
