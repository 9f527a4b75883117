#pragma once

#include <functional>
#include <span>

#include "config/tags/TagEnum.h"
#include "engine/Math.h"
#include "engine/Ref.h"

namespace game {

class EntityController;
class TroopHelper;

// A unit's attacks. Its AI sets attackTarget and calls one of the attack styles; the hit lands later, on the battle's
// clock, on whatever attackTarget is by then. The hits of a dead unit still land. Once the unit is back in its pool
// they are dropped, and their completions don't run.
class TroopAttackHelper {
  public:
    using EntityRef = engine::Ref<EntityController>;
    using Action = std::function<void()>;
    using TargetAction = std::function<void(EntityController* target)>;  // null: the target is gone
    using Entities = std::span<const EntityRef>;

    // Where the shots of a volley land, in multiples of its radius.
    static constexpr engine::Vector3 MULTI_PATTERN_OFFSET[] = {
        {0, 0, 0},
        {1.588073f, 0.2044093f, 0},
        {0.5014291f, 1.559675f, 0},
        {-0.05323431f, 0.5946165f, 0},
        {-1.296064f, 0.3827539f, 0},
        {-1.004484f, -0.001681569f, 0},
        {-0.2334204f, -0.3886056f, 0},
        {-0.2920085f, -0.5871624f, 0},
        {0.5030555f, -1.557993f, 0},
        {0.2866555f, -0.2060119f, 0},
    };

    explicit TroopAttackHelper(TroopHelper& owner);

    void Reset();
    void OnAddedToSimulation();

    // --- attack styles (TroopAttackStyles.cpp); a completion may be empty
    void Attack(Action onComplete = {});
    void MortarAttack(Action onComplete = {});
    void MultiAttack(int attackNumber, engine::Vector3 targetPosition);
    void HeliAttack(Action onComplete = {});
    void HeliRadialAttack(Entities targets);
    void PlaneAttack(TargetAction onComplete = {});
    void CommandoBuilding();
    void AttackSpyLockdown(float delay, Action onComplete);
    void AttackSpyDisarm(float delay, TargetAction onComplete);
    void Taunt(EntityController& taunter);
    void DoSoldierCavalryEdgeCase();
    static engine::Vector3 GetProjectileStartingPos(engine::Vector3 position, float heightOffset) {
        return {position.x, position.y, position.z - heightOffset};
    }

    // --- the damage formula (TroopAttackHelper.cpp); a healer's damage is negative
    float GetDamageDoneToTarget(const EntityController& target) const;
    float GetApproximateDamageDoneToTarget_FAST(const EntityController& target) const;
    float GetDamageBonus() const { return static_cast<float>(m_bonusDamage); }  // percent
    int GetFlatDamageBonus() const { return m_flatBonusDamage; }
    void InitBonusDamage();
    void InitFlatBonusDamage();

    // --- a hit lands (TroopAttackDamage.cpp); without an attackTarget only a strafing run does anything
    void ApplyDamage();
    void ApplyMortarDamage(engine::Vector3 shot);
    void PlaneAttackHelper(engine::Vector3 location);
    void Suppress(EntityController& target) const;
    void TargetAsksForHelp(EntityController& victim) const;

    TroopHelper& troop;
    EntityController& ec;
    EntityRef attackTarget;
    float totalDamageDealt = 0;  // heals count as negative

  private:
    Action WhileInThisLife(Action hit) const;
    void After(float seconds, Action hit) const;
    void Launch(TagEnum projectile, engine::Vector3 shot, EntityController* target, Action hit) const;
    void CompleteWithoutTarget(Action onComplete) const;
    void FaceTarget(const EntityController& target) const;
    void ShowAttackState(const EntityController& target) const;
    void FireForwardParticle(float slideOffset = 0) const;
    engine::Vector3 BeyondMinRange(engine::Vector3 aim) const;
    void ShootOrStrike(EntityController& target, TagEnum projectile, bool alwaysDamages, Action onComplete);
    void PlayHitEffect(engine::Vector3 shot) const;
    void SpyAction(float delay, Action act, Action onComplete);

    bool IsSpentRam() const;
    bool RamsWall(const EntityController& target) const;
    float WithStatusEffects(float damage, const EntityController& target) const;
    float WithProtections(float damage, const EntityController& target) const;

    float Hurt(EntityController& target, float amount);
    float Deliver(EntityController& target, float amount);
    void Knockback(EntityController& target, engine::Vector3 source) const;
    void HitSingleTarget(EntityController& target, float amount);
    void Retaliate(EntityController& target) const;
    bool HitsOnlyUnits() const;
    TagEnum UnitsThatItHits() const;
    void CountSiegeDamage(float taken) const;
    void DoSplashDamage(EntityController& target, float amount);
    void DoSplashDamage(const EntityController& target, Entities colliders);
    void DoConeDamage(EntityController& target, float amount);
    void DoMortarSplashDamage(const EntityController& target, float amount, engine::Vector3 location);
    void DoAirSplashDamage(engine::Vector3 location);
    void DeliverWithFalloff(EntityController& collider, float amount, float distance);
    void Strafe();
    void ShowAmountForDebugging(float amount) const;

    int projectileHitAnimationSize = 0;
    int m_bonusDamage = 0, m_flatBonusDamage = 0;
    float m_siegeBonusDamage = 0;  // percent, of soldiers against buildings
};

}  // namespace game
