#pragma once

#include "battle/ai/UnitAI.h"

namespace game {

struct TargetSelectorSearchResult;

// How attacking soldiers and helicopters take orders and keep their target. They differ in how they get there.
class AttackerAI : public UnitAI {
  public:
    bool HasRallyTarget() const override { return m_rallyTarget.IsSet(); }

    void Rally(engine::Vector3 position) override;
    void Rally(EntityController& target, const Action& onTargetFoundDead) override;
    void SetAttackTarget(EntityController& target) override;
    void PathTo(engine::Vector3 location) override;  // followed only while rallying

  protected:
    using UnitAI::UnitAI;

    virtual void FindPathToTarget(EntityController& target) = 0;
    virtual void FindPath(engine::Vector3 location) = 0;
    virtual void OnRallyEffect() {}

    void ClearPathing() override;
    void ImposeTarget(EntityController& target);
    bool IsAfter(EntityController& target) const;  // also through a wall
    void AdoptTarget(EntityController& target, EntityController* behindWall);
    // Deals with a target that is dead or has changed sides. Returns true when it did; the step ends then.
    bool DropLostTarget();

  private:
    void StartAttackLimiter(EntityController& target);
    void ResumeRallyThroughBreach();

    TargetRef m_originalNonWallTarget;  // what the unit is after when its target is a wall
    engine::Vector3 m_rallyLocation;
    bool m_attackLimiterSet = false;
    bool m_playedTargetFoundAnimation = false;  // only a unit's first target is marked
};

}  // namespace game
