/*
 * Steers aircraft with two state machines, one for helicopters and one for planes. A step makes
 * the next state current, does the entry work if that is a change, and then acts; a state chosen
 * while acting therefore starts one step later. SetCourse feeds both with the last place of the
 * path. A helicopter turns, moves and hovers, while a plane goes round a cycle of turning away,
 * gaining distance, turning back and flying over the place.
 */
#include <algorithm>
#include <cmath>
#include <utility>

#include "app/Main.h"
#include "battle/paths/WaypointHelper.h"
#include "core/random/UtilRandom.h"
#include "engine/Trig.h"
#include "presentation/display/IsoBody.h"
#include "world/entity/EntityController.h"
#include "world/grid/UtilGrid.h"

// How helicopters and planes turn and fly. All steering is done on the ground plane; the height stays as it is.
namespace game {

namespace {

constexpr float BOMBER_DISTANCE_COEF = 1, FIGHTER_DISTANCE_COEF = 1.6f;  // fighters turn back sooner
constexpr float FIGHTER_MAX_TURN_TOWARD_TIME = 2;                        // seconds

engine::Vector3 TurnedBy(engine::Vector3 heading, float angle) {
    const float cosine = engine::Cos(angle), sine = engine::Sin(angle);
    return {heading.x * cosine - heading.y * sine, heading.x * sine + heading.y * cosine};
}

// Signed in the sense in which TurnedBy turns: from (1, 0) to (0, 1) is a quarter turn, and
// positive. The vectors needn't have the same length.
float TurnBetween(engine::Vector3 from, engine::Vector3 to) {
    return engine::Atan2(from.x * to.y - from.y * to.x, from.x * to.x + from.y * to.y);
}

// Turns the heading towards a unit vector. Once it is near enough it snaps to it, and true is returned.
bool TurnTowards(engine::Vector3& heading, engine::Vector3 wanted, float maxTurn) {
    heading = TurnedBy(heading, std::clamp(TurnBetween(heading, wanted), -maxTurn, maxTurn));
    // Without a bearing there is nothing to turn to; counting that as done keeps the states from
    // waiting for ever.
    const bool hasNoBearing = heading == engine::Vector3() || wanted == engine::Vector3();
    // The squared gap is held against the turn itself: at 0.09 radians a step, the heading snaps
    // once the two tips are less than 0.3 apart.
    if (!hasNoBearing && (heading - wanted).LengthSquared() >= maxTurn) return false;
    if (wanted != engine::Vector3()) heading = wanted;
    return true;
}

}  // namespace

void WaypointHelper::InitPlaneParams(float turningSpeed, float flightSpeed) {
    m_turningSpeed = turningSpeed;
    m_flightSpeed = flightSpeed;
}

void WaypointHelper::InitHeliParams(float turningSpeed, float minDistance) {
    m_turningSpeed = turningSpeed;
    m_minDistance = minDistance;
}

engine::Vector3 WaypointHelper::FlatFacing() const {
    return Util::V2D(ec.isobody->direction());
}

engine::Vector3 WaypointHelper::FlatWayToGo() const {
    return m_nextMoveLocation - Util::V2D(ec.isobody->position());
}

float WaypointHelper::MaxTurn() const {
    // Never negative, because TurnTowards clamps between minus this and this, and std::clamp needs
    // its bounds in order.
    return std::max(0.0f, m_turningSpeed * engine::DEG_TO_RAD * Main::FIXED_UPDATE_TIME);
}

void WaypointHelper::SetCourse() {
    m_nextMoveLocation = Util::V2D(m_waypoints.back());
    m_waypoints.clear();
    // A plane's distance to travel stays 0: it counts as arrived once its path is taken, and takes
    // up a new path in any state.
    if (m_model == Model::Plane)
        ChoosePlaneTurn();
    else
        m_distanceToTravel = Snap(FlatWayToGo().Length());
}

// --- helicopters

void WaypointHelper::FlyHelicopter(float speed) {
    // The exchange returns the state of the step before, so this is true only in the first step of
    // a state.
    if (std::exchange(m_currentHeliState, m_nextHeliState) != m_nextHeliState) {
        // The gap alone may have ended the flight, with some distance left over.
        if (m_currentHeliState == HeliState::Hovering) m_distanceToTravel = 0;
        if (m_currentHeliState == HeliState::Moving && StartTargetApproach) StartTargetApproach();
    }
    switch (m_currentHeliState) {
        case HeliState::None:
            m_nextHeliState = HeliState::Turning;
            break;
        case HeliState::Hovering:
            if (FlatWayToGo().Length() > m_minDistance) m_nextHeliState = HeliState::Turning;
            break;
        case HeliState::Turning: {
            engine::Vector3 heading = FlatFacing().Normalized();
            if (TurnTowards(heading, FlatWayToGo().Normalized(), MaxTurn())) m_nextHeliState = HeliState::Moving;
            ec.isobody->direction(heading);
            break;
        }
        case HeliState::Moving:
            AdvanceHelicopter(speed);
            break;
    }
}

void WaypointHelper::AdvanceHelicopter(float speed) {
    if (OnTargetApproach) OnTargetApproach();
    const bool ralliesToPlace = ec.IsRallying() && !ec.GetCurrentTarget();
    // A rally without a target ends when the planned distance is flown. Otherwise only a gap of
    // zero ends the approach: until then the helicopter stays in this state and OnTargetApproach
    // goes on being called, even with no distance left.
    if (ralliesToPlace ? m_distanceToTravel <= 0 : FlatWayToGo().Length() <= 0) {
        m_nextHeliState = HeliState::Hovering;
        return;
    }
    if (m_distanceToTravel <= 0) return;
    const float step = Snap(Main::FIXED_UPDATE_TIME * speed);
    const engine::Vector3 position = ec.isobody->position(), way = FlatFacing() * step;
    const bool ends = step > m_distanceToTravel;
    engine::Vector3 next = ends ? position + way * (m_distanceToTravel / (step + 0.00001f)) : Snap(position + way);
    next.z = position.z;  // snapping it again and again would let it drift
    m_distanceToTravel -= step;
    ec.UpdatePositionAndWorldGrid(next);
}

// --- planes

// A plane that is too close to turn towards its place first gains distance.
void WaypointHelper::ChoosePlaneTurn() {
    const engine::Vector3 way = FlatWayToGo();
    const float degrees = std::abs(TurnBetween(FlatFacing(), way)) / engine::DEG_TO_RAD;
    // The turn must take less than a quarter of the flight there: 90 degrees at 45 a second take 2
    // seconds, so at speed 2 the place must be more than 16 away.
    const bool hasRoom = degrees / m_turningSpeed * 4 < way.Length() / ec.isobody->speed;
    m_nextPlaneState = hasRoom ? PlaneState::TurningTowards : PlaneState::TurningAway;
}

void WaypointHelper::FlyPlane() {
    const engine::Vector3 position = ec.isobody->position();
    const float flown = engine::Vector3::Distance(Util::V2D(position), m_lastPosition2D);
    m_lastPosition2D = Util::V2D(position);
    const bool changes = std::exchange(m_currentPlaneState, m_nextPlaneState) != m_nextPlaneState;
    const engine::Vector3 heading = SteerPlane(changes ? EnterPlaneState() : FlatFacing().Normalized(), flown);
    ec.UpdatePositionAndWorldGrid(position + heading * Main::FIXED_UPDATE_TIME * m_flightSpeed);
}

// Returns the heading with which the state begins.
engine::Vector3 WaypointHelper::EnterPlaneState() {
    const engine::Vector3 way = FlatWayToGo(), heading = FlatFacing().Normalized();
    const engine::Vector3 towards = way.Normalized() == engine::Vector3() ? heading : way.Normalized();
    switch (m_currentPlaneState) {
        case PlaneState::FlyingTowards:
            m_distanceLeft = way.Length();
            ec.isobody->direction(towards);
            if (StartTargetApproach) StartTargetApproach();
            return towards;
        case PlaneState::FlyingAway: {
            const float coefficient = ec.IsBomberTypeUnit() ? BOMBER_DISTANCE_COEF : FIGHTER_DISTANCE_COEF;
            // The ground covered in a half turn, less the gap there is already. At 90 degrees a
            // second and speed 3 that is 6 for a bomber and 3.75 for a fighter; from 2 away, 4 and
            // 1.75 are left. At zero or below, the state lasts one step.
            m_distanceLeft = 180 / m_turningSpeed * m_flightSpeed / coefficient - way.Length();
            ec.isobody->direction(-towards);
            return -towards;
        }
        case PlaneState::TurningTowards: {
            m_elapsedTimeAttemptTurnTowards = 0;
            // With the place straight behind, both ways round are equally long; this nudge settles
            // which one the plane takes.
            const float sense = Util::RandomFloatBetweenForBattle(0, 1) < 0.5f ? -1 : 1;
            return TurnedBy(heading, sense * MaxTurn());
        }
        default:
            return heading;
    }
}

engine::Vector3 WaypointHelper::SteerPlane(engine::Vector3 heading, float flown) {
    const engine::Vector3 towards = FlatWayToGo().Normalized();
    switch (m_currentPlaneState) {
        case PlaneState::TurningAway:
            if (TurnTowards(heading, -towards, MaxTurn())) m_nextPlaneState = PlaneState::FlyingAway;
            break;
        case PlaneState::FlyingAway:
            if (OnTargetDepart) OnTargetDepart();
            if (m_distanceLeft <= 0) m_nextPlaneState = PlaneState::TurningTowards;
            m_distanceLeft -= flown;
            break;
        case PlaneState::TurningTowards:
            // A place inside the turning circle could be circled for ever, so after two seconds of
            // trying the plane goes off to gain distance. The limit holds for bombers too.
            if (TurnTowards(heading, towards, MaxTurn()))
                m_nextPlaneState = PlaneState::FlyingTowards;
            else if ((m_elapsedTimeAttemptTurnTowards += Main::FIXED_UPDATE_TIME) >= FIGHTER_MAX_TURN_TOWARD_TIME)
                m_nextPlaneState = PlaneState::TurningAway;
            break;
        case PlaneState::FlyingTowards:
            if (OnTargetApproach) OnTargetApproach();
            // The pass is over; choosing afresh from here brings the plane round again without a
            // new path.
            if (m_distanceLeft <= 0) ChoosePlaneTurn();
            m_distanceLeft -= flown;
            break;
        case PlaneState::None:
            break;
    }
    return heading;
}

}  // namespace game
