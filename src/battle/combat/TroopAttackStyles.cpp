/*
 * Shows a unit's attacks and decides when their hits land. The styles that shoot play their sound
 * and visuals at once and hand the hit to Launch, which ties it to a projectile or, without one,
 * to a fixed wait. Delayed hits are wrapped by WhileInThisLife, so they are dropped once the unit
 * has left its present life. A callback reads attackTarget again when it runs, while the place of
 * impact is fixed when the shot is fired. HeliRadialAttack, ninjas and planes without a damage
 * delay hit within the call itself.
 */
#include "battle/combat/Projectile.h"
#include "battle/combat/TroopAttackHelper.h"
#include "battle/combat/TroopHelper.h"
#include "battle/combat/UtilCombatVisuals.h"
#include "battle/session/BattleMgr.h"
#include "config/settings/GlobalVars.h"
#include "presentation/audio/AudioMgr.h"
#include "presentation/display/IsoBody.h"
#include "world/entity/EntityController.h"

// The visuals of attacks, and the timing of their hits.
namespace game {
namespace {

constexpr float SECONDS_TO_STRIKE = 0.5f;  // of an attack without a projectile

bool HelicoptersMayFire() {
    return GlobalVars::isInBattle() && !BattleMgr::IsFinishingBattle();
}

}  // namespace

// --- shared steps

TroopAttackHelper::Action TroopAttackHelper::WhileInThisLife(Action hit) const {
    // The hits passed in capture a bare this, so they rely on this reference being checked first.
    // It still holds for a dead unit and turns empty when the unit goes back to its pool.
    return [unit = EntityRef(&ec), hit = std::move(hit)] {
        if (unit) hit();
    };
}

void TroopAttackHelper::After(float seconds, Action hit) const {
    BattleMgr::WaitSecondsDeterministic(seconds, WhileInThisLife(std::move(hit)));
}

void TroopAttackHelper::Launch(TagEnum projectile, engine::Vector3 shot, EntityController* target, Action hit) const {
    // Without a projectile there is no flight to time the hit, so shot and target go unused and
    // the fixed wait takes over.
    if (projectile == TagEnum::NULL_TAG) return After(SECONDS_TO_STRIKE, std::move(hit));
    const engine::Vector3 from =
        GetProjectileStartingPos(ec.isobody->GetBaseCenter(), troop.projectileAnimationHeightOffset());
    Projectile::Fire(projectile, from, shot, target, WhileInThisLife(std::move(hit)));
}

void TroopAttackHelper::FaceTarget(const EntityController& target) const {
    ec.isobody->LookAt(&target);
    ec.isobody->direction(target.isobody->GetBaseCenter() - ec.isobody->GetBaseCenter());
}

void TroopAttackHelper::FireForwardParticle(float slideOffset) const {
    const TagEnum particle = troop.forwardAttackParticle();
    // Skipped when the unit has no such particle or nobody is watching the battle.
    if (particle != TagEnum::NULL_TAG && Util::IsBattleSeen())
        ec.FireParticleInForward(particle, troop.forwardAttackParticleOffset(), 0, slideOffset);
}

void TroopAttackHelper::PlayHitEffect(engine::Vector3 shot) const {
    const TagEnum effect = troop.projectileHitAnimation();
    if (effect != TagEnum::NULL_TAG) Util::ShowImpact(effect, shot, projectileHitAnimationSize);
}

// A shell can't land closer than the unit's minimum range; it overshoots by that much.
engine::Vector3 TroopAttackHelper::BeyondMinRange(engine::Vector3 aim) const {
    const engine::Vector3 way = aim - ec.isobody->position();
    // With a minimum range of 4 and a target 1 away, the shell lands 1 + 4 = 5 away on the same
    // line. A target 4 or more away is hit where it stands.
    return way.Length() < troop.minRange() ? aim + troop.minRange() * way.Normalized() : aim;
}

void TroopAttackHelper::ShootOrStrike(EntityController& target, TagEnum projectile, bool alwaysDamages,
                                      Action onComplete) {
    // Copied now, so the impact effect appears where the target stood when the shot was fired,
    // even if it has moved on.
    const engine::Vector3 shot = target.isobody->position();
    const bool shoots = projectile != TagEnum::NULL_TAG;
    Launch(projectile, shot, &target, [this, shot, shoots, alwaysDamages, onComplete = std::move(onComplete)] {
        // The target may have gone during the flight, hence the check of attackTarget instead of
        // the captured target.
        if (shoots && troop.splashRadius() == 0 && attackTarget) Util::ShowDamageAnimation(ec, *attackTarget);
        // Attack passes false for alwaysDamages, so a unit with useCastOnAttackVariants deals no
        // damage here, though its completion still runs. HeliAttack passes true.
        if (alwaysDamages || !troop.useCastOnAttackVariants) ApplyDamage();
        // Runs after the damage, since a completion that chose a new attackTarget would otherwise
        // redirect this hit.
        if (onComplete) onComplete();
        if (shoots) PlayHitEffect(shot);
    });
}

// --- on the ground

void TroopAttackHelper::ShowAttackState(const EntityController& target) const {
    // A ram has one animation for ramming a wall and another for all other targets.
    if (troop.isBatteringRam) return ec.ChangeDisplayState(RamsWall(target) ? TagEnum::attack : TagEnum::attack2);
    if (troop.isMeleeAndRanged()) return ec.ChangeDisplayState(troop.useMeleeMode ? TagEnum::attack2 : TagEnum::attack);
    // In a burst of 3 the state is set while 2 attacks remain. At 1 and 0 the burst counts as
    // continuing, so the animation isn't started again unless the unit animates each attack.
    const bool continuesBurst = ec.HasTag(TagEnum::has_burst_attack) && troop.IsInBurstAttackMode() &&
                                troop.burstAttacksRemaining != troop.numberOfBurstAttacks() - 1;
    if (!continuesBurst || troop.animateEachBurstAttack()) ec.ChangeDisplayState(troop.attackDisplayState1());
}

void TroopAttackHelper::Attack(Action onComplete) {
    EntityController* target = attackTarget.Get();
    if (!target) return CompleteWithoutTarget(std::move(onComplete));
    AudioMgr::Play(ec, troop.attackAudio());
    FaceTarget(*target);
    ShowAttackState(*target);
    FireForwardParticle(troop.forwardAttackParticleSlideOffset());
    // In melee mode the projectile is withheld, which makes the hit land after SECONDS_TO_STRIKE.
    const bool strikes = troop.isMeleeAndRanged() && troop.useMeleeMode;
    ShootOrStrike(*target, strikes ? TagEnum::NULL_TAG : troop.projectileAnimation(), false, std::move(onComplete));
}

// The AI waits for the completion, so it runs even if the target is gone.
void TroopAttackHelper::CompleteWithoutTarget(Action onComplete) const {
    if (onComplete) After(SECONDS_TO_STRIKE, std::move(onComplete));
}

void TroopAttackHelper::MortarAttack(Action onComplete) {
    static constexpr int PLAIN_EXPLOSION_SIZE = 3;
    EntityController* target = attackTarget.Get();
    if (!target) return CompleteWithoutTarget(std::move(onComplete));
    AudioMgr::Play(ec, AudioClipAction::Attack);
    FaceTarget(*target);
    ec.ChangeDisplayState(TagEnum::attack);
    // The damage and the explosion both use this point, so a target that walks away can escape the
    // shell.
    const engine::Vector3 shot = BeyondMinRange(target->isobody->position());
    const bool shoots = troop.projectileAnimation() != TagEnum::NULL_TAG;
    Launch(troop.projectileAnimation(), shot, target, [this, shot, shoots, onComplete = std::move(onComplete)] {
        if (shoots && troop.splashRadius() == 0 && attackTarget) Util::ShowDamageAnimation(ec, *attackTarget);
        ApplyMortarDamage(shot);
        if (onComplete) onComplete();
        // A shell without a hit animation of its own gets a plain cannon explosion. A unit without
        // a projectile shows neither.
        if (shoots && troop.projectileHitAnimation() == TagEnum::NULL_TAG)
            Util::ShowImpact(TagEnum::cannonExplosion, shot, PLAIN_EXPLOSION_SIZE);
        else if (shoots)
            PlayHitEffect(shot);
    });
    if (ec.HasTag(TagEnum::uses_forward_attack_particle)) FireForwardParticle();
}

// Called once for each shot of a volley, with the number of the shot. It aims at a position and
// gives the projectile no target, so it works without an attackTarget.
void TroopAttackHelper::MultiAttack(int attackNumber, engine::Vector3 targetPosition) {
    AudioMgr::Play(ec, AudioClipAction::Attack);
    // Only the first shot turns the unit and starts the animation; the later ones would restart
    // it.
    if (attackNumber == 0) {
        ec.isobody->LookAt(targetPosition);
        ec.ChangeDisplayState(TagEnum::attack);
    }
    FireForwardParticle();
    // Numbers past the end of the pattern start over: with its ten offsets, shot 12 uses offset 2.
    // At a radius of 2 that lands about (1.0, 3.1) from the aim.
    const size_t place = static_cast<size_t>(attackNumber) % std::size(MULTI_PATTERN_OFFSET);
    const engine::Vector3 shot =
        BeyondMinRange(targetPosition) + MULTI_PATTERN_OFFSET[place] * troop.multiAttackRadius();
    const bool shoots = troop.projectileAnimation() != TagEnum::NULL_TAG;
    Launch(troop.projectileAnimation(), shot, nullptr, [this, shot, shoots] {
        ApplyMortarDamage(shot);
        if (shoots) PlayHitEffect(shot);
    });
}

void TroopAttackHelper::Taunt(EntityController& taunter) {
    // Hits of Attack that are already on their way go to the taunter too, because they look up
    // attackTarget on landing.
    attackTarget = &taunter;
}

// Foot soldiers and riders draw a defender away from more vulnerable troops.
void TroopAttackHelper::DoSoldierCavalryEdgeCase() {
    const auto holdsTheLine = [](const EntityController& unit) {
        return unit.HasTag(TagEnum::soldier) || unit.HasTag(TagEnum::cavalry);
    };
    if (!holdsTheLine(ec) || ec.IsDead() || !attackTarget || !attackTarget->HasTag(TagEnum::defender)) return;
    const EntityController* victim = attackTarget->GetCurrentTarget();
    // A defender without a target is left alone, and so is one that already aims at a soldier or a
    // rider.
    if (victim && !holdsTheLine(*victim)) attackTarget->SwitchTarget(&ec);
}

// --- from the air

void TroopAttackHelper::HeliAttack(Action onComplete) {
    // Nothing happens outside a running battle, and onComplete isn't run either.
    if (!HelicoptersMayFire()) return;
    EntityController* target = attackTarget.Get();
    if (!target) return CompleteWithoutTarget(std::move(onComplete));
    AudioMgr::Play(ec, AudioClipAction::Attack);
    FireForwardParticle();
    ec.isobody->LookAt(target);
    ShootOrStrike(*target, troop.projectileAnimation(), true, std::move(onComplete));
}

void TroopAttackHelper::HeliRadialAttack(Entities targets) {
    if (!HelicoptersMayFire()) return;
    AudioMgr::Play(ec, AudioClipAction::Attack);
    FireForwardParticle();
    // These hits land at once, without Launch, and each target gets its own result from the damage
    // formula. Empty references are skipped.
    for (const EntityRef& target : targets)
        if (target) Deliver(*target, GetDamageDoneToTarget(*target));
}

void TroopAttackHelper::PlaneAttack(TargetAction onComplete) {
    AudioMgr::Play(ec, AudioClipAction::Attack);
    FireForwardParticle();
    // The strike falls where the plane is now, not where it will be after the delay, and not at
    // the target.
    const engine::Vector3 location = ec.isobody->position().XY();
    const auto strike = [this, location, onComplete = std::move(onComplete)] {
        PlaneAttackHelper(location);
        PlayHitEffect(location);
        if (onComplete) onComplete(attackTarget.Get());
    };
    // Without a delay the strike and its completion run before PlaneAttack returns, so the caller
    // must be ready for that.
    if (troop.damageDelay() > 0)
        After(troop.damageDelay(), strike);
    else
        strike();
}

// --- commandos and spies

void TroopAttackHelper::CommandoBuilding() {
    constexpr float SECONDS_OF_FUSE = 2;
    EntityController* target = attackTarget.Get();
    if (!target) return;
    const bool isNinja = ec.entityId == TagEnum::event_ninja || ec.entityId == TagEnum::event_white_ninja;
    FaceTarget(*target);
    ec.ChangeDisplayState(TagEnum::attack2);
    Util::ShowEffectAt(isNinja ? TagEnum::ninja_hit : TagEnum::attack_commando, target->isobody->position(), 1);
    // Ninjas strike at once: no charge, no fuse and no return to idle from here.
    if (isNinja) return ApplyDamage();
    AudioMgr::Play(ec, AudioClipAction::Plant);
    After(SECONDS_OF_FUSE, [this] {
        ApplyDamage();
        // The charge goes off even if its planter has died, but a dead unit must not be put back
        // into its idle state.
        if (!ec.IsDead()) ec.ChangeDisplayState(TagEnum::idle);
    });
}

// The work is done even if the spy dies meanwhile, but only a living one completes.
void TroopAttackHelper::SpyAction(float delay, Action act, Action onComplete) {
    if (attackTarget) FaceTarget(*attackTarget);
    ec.ChangeDisplayState(TagEnum::attack2);
    After(delay, [this, act = std::move(act), onComplete = std::move(onComplete)] {
        // The target is checked after the wait, so act may use attackTarget without a check of its
        // own.
        if (attackTarget) act();
        if (ec.IsDead()) return;
        ec.ChangeDisplayState(TagEnum::idle);
        if (onComplete) onComplete();
    });
}

void TroopAttackHelper::AttackSpyLockdown(float delay, Action onComplete) {
    // SpyAction runs this only while attackTarget is set.
    const auto lockDown = [this] { attackTarget->SetLockdown(true, false, troop.lockdownDuration()); };
    SpyAction(delay, lockDown, std::move(onComplete));
}

void TroopAttackHelper::AttackSpyDisarm(float delay, TargetAction onComplete) {
    const auto disarm = [this] { attackTarget->DisarmTrap(); };
    // SpyAction takes an Action without a parameter, so this wrapper fetches the target on
    // completion. The wrapper itself is never empty, which is why onComplete is checked again
    // inside.
    SpyAction(delay, disarm, [this, onComplete = std::move(onComplete)] {
        if (onComplete) onComplete(attackTarget.Get());
    });
}

}  // namespace game
