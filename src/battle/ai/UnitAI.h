#pragma once

#include <memory>

#include "battle/ai/TargetRef.h"
#include "battle/ai/TroopAI.h"
#include "battle/paths/WaypointHelper.h"

namespace game {

class APCHelper;
class TroopAttackHelper;
class TroopHelper;

// Base of all kinds of AI: the clocks, the target, walking, speed, and a carrier's waves. A kind supplies Think()
// and extends the resets. docs/troop-ai.md has the family tree.
//
// Clocks are seconds, counted down by the fixed step. The attack cooldown comes to rest just below 0.
class UnitAI : public TroopAI {
  public:
    ~UnitAI() override;

    void OnAddedToSimulation() override;
    void SimTick() override;
    void Reset() override;
    void OnKnockbackWakeup() override { m_isMoving = false; }
    void ShowBlessingBuffEffects() override;

    bool IsRallying() const override { return m_isRallying; }
    bool IsAttacking(TagEnum tagOfTarget) const override;
    EntityController* GetCurrentTarget() const override { return m_currentTarget.Get(); }

    void OnMinionSpawn(EntityController& minion) override;
    void OnMinionDeath(EntityController& minion) override;

    float GetSpeed();  // with bonuses and slows; cached for two seconds
    const WaypointHelper& GetWaypointer() const { return m_waypointer; }

    // The families of AI, which differ in the effects that apply to them (UnitAIEffects.cpp).
    enum class Family : uint8_t { Soldier, Defender, Commando, SupplyWagon, Helicopter, DefendingHelicopter, Plane };

  protected:
    static constexpr float SEARCH_AGAIN_COOLDOWN = 2;  // after a search that found nothing

    UnitAI(TroopHelper& troop, TroopAttackHelper& attackHelper, Family family);

    virtual void Think() = 0;  // in each step in which the unit is free to act

    // --- resets, from the least to the most that is forgotten
    virtual void ClearPathing();       // the target, the path, and any search under way
    void ResetForNewPathing();         // before an order; also stops the walk animation
    virtual void ResetForNewTarget();  // also ends a rally

    // --- the target
    engine::Vector3 Position() const;
    void SetCurrentTarget(EntityController& target);  // notes where it stands, and in which direction
    // Whether the target has moved at least minDistance since SetCurrentTarget, and its direction has changed by more
    // than minDot allows.
    bool HasTargetTurnedAway(const EntityController& target, float minDot, float minDistance) const;
    bool HasTargetEscaped(float attackRadius) const;  // it lives, moves, and is well out of range
    void MarkTarget(EntityController& target) const;  // plays the target marker on it
    void ReleaseWallTarget() const;                   // the wall has one attacker less

    // --- attacks
    bool IsRecovering() const { return !m_isRallying && attackCooldown > 0; }
    bool IsHeldByCooldown() const { return !m_isRallying && attackCooldown >= 0; }
    float WithAttackSpeedEffects(float interval, bool countsAlert = true) const;
    void BeginAttack(EntityController& target);
    void BeginExtraShot(EntityController& target, float interval);  // interrupts the unit for a second
    virtual void Strike(Action onComplete);                         // the unit's ordinary attack
    virtual void OnFinishedAttack() { m_isAttacking = false; }
    Action FinishAttack();  // a completion that calls OnFinishedAttack

    // --- moving
    bool HasArrived() const { return m_waypointer.IsFinalDestinationReached(); }
    void Move();
    void MoveOrStop(bool mayMove);  // it moves only with a target or a rally order
    bool IsRallyOver() const { return m_isRallying && HasArrived() && !m_currentTarget.IsSet(); }
    void StartMoveAnimation() const;
    void StartIdleAnimation() const;
    void TakeOff() const;  // lifts an aircraft, and turns it to the middle of the map
    static bool IsInBattleWorld();

    bool IsFalling() const;
    bool TickFall();  // true while a paratrooper is still falling
    void TickCarrier();

    // Wraps a callback so that it does nothing once this AI was replaced or its unit went back to its pool.
    template <class Function>
    auto WhileInCharge(Function function) {
        return [ai = engine::Ref<TroopAI>(this), unit = EntityController::Ref(&ec), function](auto&&... arguments) {
            if (ai && unit) function(arguments...);
        };
    }
    void After(float battleSeconds, Action action);

    TroopHelper& troop;
    TroopAttackHelper& attackHelper;
    EntityController& ec;
    WaypointHelper m_waypointer;
    std::unique_ptr<APCHelper> m_apcHelper;  // of a carrier

    TargetRef m_currentTarget, m_rallyTarget;
    engine::Vector3 m_targetStartingLocation, m_targetStartingDirection;
    float attackCooldown = 0, m_interruptTime = 0, m_searchCooldown = 0;
    bool m_isMoving = false, m_isAttacking = false, m_isRallying = false;
    bool m_attackTargetSet = false;  // it follows a call for help, and ignores further ones

  private:
    friend class SpecialAttacks;

    float ComputeSpeed() const;
    void UpdateSpeed();

    Family m_family;
    float m_cachedSpeedInvalidationCooldown = 0;
};

}  // namespace game
