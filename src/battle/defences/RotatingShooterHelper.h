#pragma once

#include "battle/defences/RotatingShooterHelperConfig.h"
#include "core/flow/StateMachine2.h"
#include "engine/Ref.h"
#include "engine/Task.h"
#include "world/entity/EntityHelper.h"

namespace game {

// Turns a building's turret to its target, in sixteen directions. It is purely visual: no rule of a battle depends on
// it.
class RotatingShooterHelper final : public EntityHelper {
  public:
    enum State { STATE_IDLE, STATE_UPGRADING, STATE_DEAD, STATE_AIM, STATE_FIRE, NUM_STATES };
    static constexpr int ANGLE_STEP = 225, FULL_CIRCLE = 3600;  // angles are tenths of a degree
    // The direction of each multiple of ANGLE_STEP.
    static constexpr TagEnum ROTATIONS[] = {
        TagEnum::e, TagEnum::ne_e, TagEnum::ne, TagEnum::n_ne, TagEnum::n, TagEnum::nw_n, TagEnum::nw, TagEnum::w_nw,
        TagEnum::w, TagEnum::w_sw, TagEnum::sw, TagEnum::s_sw, TagEnum::s, TagEnum::se_s, TagEnum::se, TagEnum::e_se};

    using EntityHelper::EntityHelper;
    const RotatingShooterHelperConfig& Config() const;
    static int TurnOneStep(int currentAngle, int targetAngle);  // the shorter way round

    void InitOnceOnCreateNew() override;
    void Reset() override;
    void OnAddedToSimulation() override;
    void SimTick() override;
    void OnDeath() override;

    bool HasMetRequirements() const;
    void SetTarget(EntityController* target) { m_target = target; }
    void FireProjectile();  // shows the shot that the building's weapon has fired
    void ChangeDisplayState(TagEnum action, TagEnum rotation);
    void UpdateDisplay(bool forceSimulation) override;
    void UpdateSecondaryDisplay() override;

  private:
    void IdleTick();
    bool HasTarget() const;
    engine::Vector3 GetAimVector() const;
    void UpdateTargetAngle(engine::Vector3 aim);
    void UpdateCurrentAngle();
    void RotateToTarget();
    void InstantRotateToTarget();
    void RotateToBorder();
    void ChangeRotationState();
    engine::Task ShowShot();

    StateMachine2 m_stateMachine{NUM_STATES};
    engine::Ref<EntityController> m_target;
    int m_currentAngle = 0, m_targetAngle = 0;
    double m_lastIdleRotation = 0;
    bool m_inSimulation = false;
    engine::TaskHandle m_shot;
};

}  // namespace game
