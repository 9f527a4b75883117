#pragma once

#include "battle/ai/DefensiveSoldierTargetSelector.h"
#include "battle/ai/UnitAI.h"

namespace game {

struct SpellConfig;

// A defending ground unit. It hunts the nearest attacker anywhere on the map, and has no post to return to. A general
// also casts his ability on a timer.
class DefensiveSoldierTroopAI : public UnitAI {
  public:
    DefensiveSoldierTroopAI(TroopHelper& troop, TroopAttackHelper& attackHelper);

    void OnAddedToSimulation() override;
    void Reset() override;
    void OnKnockbackWakeup() override;
    using UnitAI::Rally;  // it doesn't rally to places
    void Rally(EntityController& target, const Action& onTargetFoundDead) override;
    void SetAttackTarget(EntityController& target) override;
    void ShootAtTarget(EntityController& target) override;
    UnitNodeCostData GetUnitNodeCostData() const override;

  protected:
    // How the unit stands to its target in this step.
    struct Stance {
        bool canStrike = false;  // no reason to walk on
        bool attacks = false, givesUp = false;
    };

    void Think() override;
    void ClearPathing() override;
    void ResetForNewTarget() override;
    void OnFinishedAttack() override;
    virtual void OnTargetFound(const TargetSelectorSearchResult& result);
    virtual EntityController* PickTarget() const;
    virtual bool IsTargetInWorldBounds(const EntityController& target) const;
    void TickGeneralAbility();

    bool KeepUpTarget();  // false: the step ends
    Stance JudgeStance() const;

    float m_attackSpeed = 0;  // the interval against the current target

  private:
    void SearchForTarget();
    void FindPathTo(EntityController& target);
    float AttackIntervalAgainst(const EntityController& target) const;
    void InitializeGeneralAbility();

    DefensiveSoldierTargetSelector m_targetSelector;
    const SpellConfig* m_ability = nullptr;
    float m_abilityCooldown = 0;
};

}  // namespace game
