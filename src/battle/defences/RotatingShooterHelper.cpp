/*
 * Keeps a turret's picture pointing the right way through a state machine. While idle at home, or
 * in battle without a living target, the turret drifts to random directions; with a target it
 * turns one step per tick, and a shot snaps it round at once. m_targetAngle is where it should
 * point and m_currentAngle what is shown, both multiples of ANGLE_STEP below FULL_CIRCLE.
 * FireProjectile runs ShowShot as a task that moves the machine to STATE_FIRE and back to
 * STATE_AIM, so Reset and OnDeath stop that task first.
 */
#include "battle/defences/RotatingShooterHelper.h"

#include <algorithm>

#include "app/Main.h"
#include "core/random/UtilRandom.h"
#include "presentation/display/Display.h"
#include "presentation/display/IsoBody.h"
#include "presentation/display/UtilDirections.h"
#include "world/entity/EntityConfig.h"
#include "world/entity/EntityController.h"
#include "world/entity/HelperTypes.h"
#include "world/entity/StatsHelper2.h"

namespace game {

namespace {

constexpr double IDLE_ROTATION_COOLDOWN = 5;  // seconds
constexpr float TURRET_SHOT_SECONDS = 0.5f;

// The angle must lie from 0 to below FULL_CIRCLE, or the index leaves the table. For example, 450
// / 225 = 2 gives ne.
TagEnum RotationOfAngle(int angle) {
    return RotatingShooterHelper::ROTATIONS[angle / RotatingShooterHelper::ANGLE_STEP];
}

}  // namespace

const RotatingShooterHelperConfig& RotatingShooterHelper::Config() const {
    return *ec.c->rotatingShooterHelperConfig;
}

void RotatingShooterHelper::InitOnceOnCreateNew() {
    using enum StateMachine2::StateAction;
    for (State state : {STATE_IDLE, STATE_UPGRADING, STATE_AIM})
        m_stateMachine.Register(state, ON_ENTER, [this] { ec.UpdateDisplay(); });
    m_stateMachine.Register(STATE_IDLE, ON_TICK, [this] { IdleTick(); });
    // The end of an upgrade leads back to idle, where IdleTick chooses between home and battle
    // behaviour.
    m_stateMachine.Register(STATE_UPGRADING, ON_TICK, [this] {
        if (!ec.IsUpgrading()) m_stateMachine.NextState(STATE_IDLE);
    });
    m_stateMachine.Register(STATE_AIM, ON_TICK, [this] { HasTarget() ? RotateToTarget() : RotateToBorder(); });
    // STATE_FIRE has no tick action, so the turret holds its direction until ShowShot moves on to
    // STATE_AIM.
    m_stateMachine.Register(STATE_FIRE, ON_ENTER, [this] { InstantRotateToTarget(); });
    m_stateMachine.Register(STATE_DEAD, ON_ENTER, [this] { ec.ChangeDisplayState(TagEnum::die); });
}

void RotatingShooterHelper::Reset() {
    m_shot.Stop();
    m_target = nullptr;
    // Starting the clock now delays the first random turn by the full idle cooldown.
    m_lastIdleRotation = Main::getTime();
    m_inSimulation = false;
    m_currentAngle = m_targetAngle = 0;
}

void RotatingShooterHelper::OnAddedToSimulation() {
    // Both states are set directly instead of through NextState, and the display is then refreshed
    // by hand. m_inSimulation must be set before that refresh, since it decides whether level 0 is
    // drawn as a ruin.
    m_stateMachine.currentState = m_stateMachine.nextState = STATE_IDLE;
    m_inSimulation = true;
    UpdateDisplay(false);
}

void RotatingShooterHelper::SimTick() {
    // At level 0 the machine rests, except that a pending STATE_DEAD still gets its tick so that
    // the ruin can appear.
    if (ec.GetLevel() > 0 || m_stateMachine.nextState == STATE_DEAD) m_stateMachine.Tick();
}

void RotatingShooterHelper::OnDeath() {
    // A shot task left running would later ask for STATE_AIM and pull the machine out of
    // STATE_DEAD.
    m_shot.Stop();
    m_stateMachine.NextState(STATE_DEAD);
}

void RotatingShooterHelper::IdleTick() {
    if (ec.IsUpgrading())
        m_stateMachine.NextState(STATE_UPGRADING);
    else if (Main::IsAtPeacefulHome())
        RotateToBorder();
    else
        m_stateMachine.NextState(STATE_AIM);
}

bool RotatingShooterHelper::HasMetRequirements() const {
    return Config().requiresTech == TagEnum::NULL_TAG || OwnerTotal(Config().requiresTech) > 0;
}

// --- turning

int RotatingShooterHelper::TurnOneStep(int currentAngle, int targetAngle) {
    // Adding FULL_CIRCLE keeps the remainder from going negative. From 0 to 3375, ahead is 3375,
    // more than half a circle, so 3375 is added, which is one step back. From 3375 to 225, ahead
    // is 450, so the turret steps forward to 3600 % 3600 = 0. An exact half turn goes forward.
    const int ahead = (targetAngle - currentAngle + FULL_CIRCLE) % FULL_CIRCLE;
    if (ahead == 0) return currentAngle;
    return (currentAngle + (ahead <= FULL_CIRCLE / 2 ? ANGLE_STEP : FULL_CIRCLE - ANGLE_STEP)) % FULL_CIRCLE;
}

bool RotatingShooterHelper::HasTarget() const {
    return m_target && !m_target->IsDead();
}

engine::Vector3 RotatingShooterHelper::GetAimVector() const {
    // The caller must have made sure that m_target is set.
    return m_target->isobody->GetBaseCenter() - ec.isobody->GetBaseCenter();
}

void RotatingShooterHelper::UpdateTargetAngle(engine::Vector3 aim) {
    aim.z = 0;  // the height of an aircraft would bend the direction
    ec.isobody->direction(aim);
    const auto* rotation = std::ranges::find(ROTATIONS, Util::GetDirectionFromV3(aim, true, true, true));
    // The position in ROTATIONS gives the angle: n is at index 4, so 4 * 225 = 900. A direction
    // that isn't in the table leaves the old target angle in place.
    if (rotation != std::end(ROTATIONS)) m_targetAngle = static_cast<int>(rotation - ROTATIONS) * ANGLE_STEP;
}

void RotatingShooterHelper::UpdateCurrentAngle() {
    if (m_currentAngle == m_targetAngle) return;
    // One step is 22.5 degrees, so a half turn takes eight calls.
    m_currentAngle = TurnOneStep(m_currentAngle, m_targetAngle);
    ChangeRotationState();
}

void RotatingShooterHelper::RotateToTarget() {
    UpdateTargetAngle(GetAimVector());
    UpdateCurrentAngle();
}

void RotatingShooterHelper::InstantRotateToTarget() {
    // This tests for null only, so a target that has just died is still faced when the shot is
    // shown.
    if (!m_target) return;
    engine::Vector3 aim = GetAimVector();
    // For tower_air the aim is moved ahead along the target's direction by its speed, so the
    // turret leads a moving target.
    if (ec.HasTag(TagEnum::tower_air)) aim += m_target->isobody->direction().Normalized() * m_target->isobody->speed;
    UpdateTargetAngle(aim);
    m_currentAngle = m_targetAngle;
    ChangeRotationState();
}

void RotatingShooterHelper::RotateToBorder() {
    const double now = Main::getTime();
    if (now - IDLE_ROTATION_COOLDOWN > m_lastIdleRotation) {
        // A draw of 3 gives 675. Between draws the angle stays, and the turret keeps stepping
        // until it gets there.
        m_targetAngle = ANGLE_STEP * Util::RandomRangeInclusive(0, std::size(ROTATIONS) - 1);
        m_lastIdleRotation = now;
    }
    UpdateCurrentAngle();
}

// --- display

void RotatingShooterHelper::FireProjectile() {
    // A new shot replaces one still being shown, so two tasks never compete for the display and
    // the state.
    m_shot.Stop();
    if (ec.IsActiveAndEnabled()) m_shot = ec.StartTask(ShowShot());
}

engine::Task RotatingShooterHelper::ShowShot() {
    m_stateMachine.NextState(STATE_FIRE);
    m_stateMachine.ReenterCurrentState();  // a quick weapon fires again before its last shot has been shown
    // The wait grows with the stat: an ATTACK_SPEED of 100 gives half a second before the attack
    // picture appears.
    co_await engine::Seconds(static_cast<float>(ec.GetStats().Get(TagEnum::ATTACK_SPEED)) / 200);
    ec.ChangeDisplayState(TagEnum::attack, RotationOfAngle(m_targetAngle));
    co_await engine::Seconds(TURRET_SHOT_SECONDS);
    ChangeRotationState();
    m_stateMachine.NextState(STATE_AIM);
}

void RotatingShooterHelper::ChangeRotationState() {
    // The check keeps a late turn from drawing an idle turret over a ruin.
    if (!ec.IsDead()) ec.ChangeDisplayState(TagEnum::idle, RotationOfAngle(m_currentAngle));
}

void RotatingShooterHelper::ChangeDisplayState(TagEnum action, TagEnum rotation) {
    // Without the required tech the action becomes none, whichever one was asked for.
    if (ec.display)
        ec.display->ChangeRotatingShooterDisplayState(HasMetRequirements() ? action : TagEnum::none, rotation);
}

void RotatingShooterHelper::UpdateDisplay(bool) {
    ec.ReleaseGroupChildren();
    if (ec.entityId != TagEnum::trap_ambush_air) {
        ec.UpdateSecondaryDisplay();
        // In the simulation, level 0 ends with the ruin, and no turret is drawn over it.
        if (m_inSimulation && ec.GetLevel() == 0) return ec.ChangeDisplayState(TagEnum::die);
    }
    ChangeRotationState();
}

// The building below the turret is the display's secondary state. A ruin is its default state, which must not be
// removed.
void RotatingShooterHelper::UpdateSecondaryDisplay() {
    if (!ec.display || (m_inSimulation && ec.IsDead())) return;
    const int level = ec.GetLevel();
    // Level 3 gives level_3, or upgrade_3 during its upgrade. Level 0 gives construction while
    // being built and otherwise borrows level_1.
    const std::string state = !ec.IsUpgrading() ? "level_" + std::to_string(std::max(level, 1))
                              : level > 0       ? "upgrade_" + std::to_string(level)
                                                : "construction";
    if (!ec.display->HasSecondaryState(state)) return ec.display->RemoveCurrentState("secondary");
    ec.display->ChangeSecondaryState(state);
    ec.display->RemoveCurrentState("default");
}

REGISTER_HELPER(RotatingShooterHelper, RotatingShooterHelperConfig);

}  // namespace game
