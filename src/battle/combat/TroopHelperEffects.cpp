/*
 * Starts, renews and ends the temporary effects on a unit, and moves it to the other side. A timed
 * effect is stamped with the unit's clock when it starts; EndExpiredEffects compares the stamps
 * once in each step and calls the matching stop method, which also takes down the visuals. Enrage,
 * troop network stacks and knockback follow their own rules: a health threshold, a running sum and
 * a short wait. DoConvert is the one lasting change, and it depends on its order, since the health
 * maximum is cached and the bonuses in it belong to the owner.
 */
#include "battle/ai/TroopAI.h"
#include "battle/ai/TroopHelper_AwayHelper.h"
#include "battle/combat/TroopHelper.h"
#include "battle/combat/UtilCombatVisuals.h"
#include "battle/session/BattleMgr.h"
#include "config/tags/Tag.h"
#include "presentation/display/DisplayConfig.h"
#include "presentation/display/IsoBody.h"
#include "world/entity/EntityConfig.h"
#include "world/entity/EntityController.h"

// Status effects. Those that change a unit's speed invalidate the speed that its AI has cached.
namespace game {

void TroopHelper::EndExpiredEffects() {
    // An effect of 5 seconds that started at 10 ends in the first step where the clock shows 15 or
    // more. One with a duration of 0 ends at the next check.
    const auto isOver = [this](const TimedEffect& effect) {
        return effect.isOn && effect.duration <= m_attackTime - effect.startTime;
    };
    if (isOver(m_status.blocksCastOnAttackCounting)) StopBlockingOnAttackCounting();
    if (isOver(m_status.invulnerable)) StopInvulnerable();
    if (isOver(m_status.protection)) StopProtection();
    if (isOver(m_status.berserk)) StopBerserk();
    // Called in every step, because it keeps its own time and decides for itself whether it is
    // over.
    m_weakening.Tick();
    if (isOver(m_status.auraDamageBuff)) StopAuraDamageBuff();
    if (isOver(m_status.alerted)) StopAlerted();
    if (isOver(m_status.quickMarch)) StopQuickMarch();
    if (isOver(m_status.suppression)) StopSuppression();
}

// Runs when a unit leaves the simulation, where no further step would end the effects, and when it
// is converted. The tests spare a unit without effects the needless changes to its visuals.
void TroopHelper::CheckAndStopAllBuffs() {
    if (m_status.protection.isOn) StopProtection();
    if (IsInvulnerable()) StopInvulnerable();
    if (IsBerserk()) StopBerserk();
    StopWeakened();
    if (IsQuickMarch()) StopQuickMarch();
    if (IsSuppressed()) StopSuppression();
    // The record that it has raged stays, so stopping it here does not allow a second rage.
    if (IsEnraged()) StopEnraged();
    if (IsAlerted()) StopAlerted();
    if (IsUndetectable()) StopUndetectable();
    StopBlockingOnAttackCounting();
    RemovePersistentBattleFx();
}

// Finds the effect through the current configuration, so it must run before another level is
// looked up, or it would try to hide a different one.
void TroopHelper::RemovePersistentBattleFx() {
    const TagEnum effect = PlainConfig().persistentBattleFx;
    if (effect != TagEnum::NULL_TAG) Util::HideBuffEffect(ec, effect);
}

// A block that is running keeps its end: started at 10 for 5 seconds and asked for again at 13, it
// still ends at 15. Passing false changes nothing.
void TroopHelper::SetBlockingOnAttackCounting(bool onoff, double duration) {
    if (onoff && !GetIsBlockingCastOnAttackCounting()) m_status.blocksCastOnAttackCounting = StartingNow(duration);
}

// Starting and stopping both ask here, so the effect that is hidden is the one that was shown. A
// unit without a display configuration gets the common one.
TagEnum TroopHelper::InvulnerableEffect() const {
    const TagEnum own = ec.c->displayConfig ? ec.c->displayConfig->altInvulnerableEffect : TagEnum::NULL_TAG;
    return own != TagEnum::NULL_TAG ? own : TagEnum::invulnerable;
}

void TroopHelper::SetInvulnerable(bool onoff, double duration) {
    m_status.invulnerable = onoff ? StartingNow(duration) : TimedEffect{};
    if (onoff) Util::ShowBuffEffect(ec, InvulnerableEffect());
}

void TroopHelper::StopInvulnerable() {
    m_status.invulnerable = {};
    Util::HideBuffEffect(ec, InvulnerableEffect());
}

void TroopHelper::StartProtection(double duration, float protection) {
    m_status.protection = StartingNow(duration);
    m_status.protectionValue = protection;
    Util::ShowBuffEffect(ec, TagEnum::protection);
}

void TroopHelper::StopProtection() {
    m_status.protection = {};
    Util::HideBuffEffect(ec, TagEnum::protection);
}

void TroopHelper::SetBerserk(bool onoff, double duration, float damageBonus, float attackSpeedBonus,
                             TagEnum buffParticle) {
    if (IsBerserk()) StopBerserk();  // the last one may have had another particle
    m_status.berserkDamageBonus = damageBonus;
    m_status.berserkAttackSpeedBonus = attackSpeedBonus;
    // With onoff false the call amounts to a stop, though both bonuses have been stored by then.
    if (!onoff) return;
    m_status.berserk = StartingNow(duration);
    m_status.berserkParticle =
        buffParticle != TagEnum::NULL_TAG ? buffParticle : Util::GetParticleFromBuff(TagEnum::empower);
    Util::ShowBuffEffect(ec, TagEnum::empower, false, m_status.berserkParticle);
}

void TroopHelper::StopBerserk() {
    m_status.berserk = {};
    // The tag is emptied as it is read, so stopping twice does not stop the particle twice.
    const TagEnum particle = std::exchange(m_status.berserkParticle, TagEnum::NULL_TAG);
    if (particle != TagEnum::NULL_TAG) ec.StopParticle(particle);
    Util::ShowSideColor(ec);
}

void TroopHelper::SetUndetectable(bool onoff) {
    m_status.undetectable = onoff;
    if (onoff)
        Util::ShowBuffEffect(ec, TagEnum::F117);
    else
        Util::HideBuffEffect(ec, TagEnum::F117);
}

// For a scout, a configured count of 1 and a technology total of 2 give 3. Other units get the
// configured count alone.
int TroopHelper::DeployCountUndectable() const {
    const int bonus = ec.HasTag(TagEnum::scout) ? OwnerTotal(TagEnum::TECH_SCOUT_FIRST_RUN_STEALTH_BONUS) : 0;
    return PlainConfig().deployCountUndetectable + bonus;
}

void TroopHelper::SetAuraDamageBuffed(double duration, float damageBonus) {
    m_status.auraDamageBuff = StartingNow(duration);
    m_status.auraDamageBuffAmount = damageBonus;
    Util::ShowBuffEffect(ec, TagEnum::troop_aura_type_buff_damage);
}

void TroopHelper::StopAuraDamageBuff() {
    m_status.auraDamageBuff = {};
    Util::ShowSideColor(ec);
}

void TroopHelper::SetAlerted(double duration, float attackSpeedBonus, float movementSpeedBonus) {
    m_status.alerted = StartingNow(duration);
    m_status.alertedAttackSpeedBonus = attackSpeedBonus;
    m_status.alertedMovementSpeedBonus = movementSpeedBonus;
    cachedSpeedValid = false;
    Util::ShowBuffEffect(ec, TagEnum::alerted);
}

void TroopHelper::StopAlerted() {
    m_status.alerted = {};
    cachedSpeedValid = false;
    Util::HideBuffEffect(ec, TagEnum::alerted);
}

void TroopHelper::StartQuickMarch(double duration, float speedBonus, bool showEffect) {
    m_status.quickMarch = StartingNow(duration);
    m_status.quickMarchSpeedBonus = speedBonus;
    cachedSpeedValid = false;
    // StopQuickMarch hides the effect whether or not it was shown here.
    if (showEffect) Util::ShowBuffEffect(ec, TagEnum::quick_march);
}

void TroopHelper::StopQuickMarch() {
    m_status.quickMarch = {};
    cachedSpeedValid = false;
    Util::HideBuffEffect(ec, TagEnum::quick_march);
}

void TroopHelper::StartSuppression(double duration, float damage, float speed) {
    if (!m_inSimulation) return;  // the hit has killed it, and nothing would stop the effect
    m_status.suppression = StartingNow(duration);
    m_status.suppressionDamage = damage;
    m_status.suppressionSpeed = speed;
    cachedSpeedValid = false;
    ec.PlayParticle(TagEnum::building_suppressed);
}

void TroopHelper::StopSuppression() {
    m_status.suppression = {};
    cachedSpeedValid = false;
    ec.StopParticle(TagEnum::building_suppressed);
}

// --- enrage

void TroopHelper::UpdateEnrage() {
    // A fraction in spite of its name: at 0.25 a unit of 1000 health rages from 250 downwards.
    // Zero or less means that the unit never does.
    const float threshold = enrageTargetHealthPercent();
    if (threshold <= 0) return;
    if (IsEnraged()) {
        if (m_attackTime - m_status.startEnragedTime >= enragedDuration()) StopEnraged();
    } else if (!IsDead() && health() / GetMaxHealth() <= threshold) {
        // Reached again in every step while the health stays low after the rage. StartEnraged
        // turns those calls away.
        StartEnraged();
    }
}

void TroopHelper::StartEnraged() {
    if (std::exchange(m_status.hasEnraged, true)) return;
    m_status.enraged = true;
    m_status.startEnragedTime = m_attackTime;
    Util::ShowBuffEffect(ec, TagEnum::enraged);
}

void TroopHelper::StopEnraged() {
    m_status.enraged = false;
    Util::HideBuffEffect(ec, TagEnum::enraged);
}

// --- troop networks

void TroopHelper::AddRemoveStackTNEAttackBuff(float stackCount) {
    AddRemoveStack(m_status.stackCountTNEAttackBuff, stackCount);
}

void TroopHelper::AddRemoveStackTNEDamageReduction(float stackCount) {
    AddRemoveStack(m_status.stackCountTNEDamageReduction, stackCount);
}

// Both stacks share one effect, so emptying either hides it.
void TroopHelper::AddRemoveStack(float& stacks, float change) {
    // Removing more than is there leaves 0, so a surplus removal does not eat into the next
    // addition.
    stacks = std::max(stacks + change, 0.0f);
    const TagEnum effect = ec.c->displayConfig ? ec.c->displayConfig->tneBuffEffect : TagEnum::NULL_TAG;
    // From 0, adding 5 shows the effect, adding 10 more does not show it again, and removing 15
    // hides it.
    if (!m_status.isAnyTNEEffectOn && stacks > 0) {
        m_status.isAnyTNEEffectOn = true;
        Util::ShowBuffEffect(ec, effect);
    } else if (m_status.isAnyTNEEffectOn && stacks < 1) {
        m_status.isAnyTNEEffectOn = false;
        Util::HideBuffEffect(ec, effect);
    }
}

float TroopHelper::CappedStack(float stacks, TagEnum effectType) const {
    // An empty stack skips the search for a cap. The cap applies only on reading: with a sum of 30
    // and a cap of 20 the getter gives 20, and still 20 after 10 are removed, because the full sum
    // is kept.
    const float cap = stacks > 0 ? GetTroopNetworkEffectCap(effectType) : -1;
    return cap == -1 ? stacks : std::min(stacks, cap);
}

float TroopHelper::GetStackCountTNEAttackBuff() const {
    return CappedStack(m_status.stackCountTNEAttackBuff, TagEnum::tne_attack_boost);
}

float TroopHelper::GetStackCountTNEDamageReduction() const {
    return CappedStack(m_status.stackCountTNEDamageReduction, TagEnum::tne_damage_reduce);
}

// --- knockback

void TroopHelper::Knockback(engine::Vector3 source) {
    constexpr float SECONDS_STUNNED = 0.3f;
    // A second push during the first is ignored, so pushes neither add up nor lengthen the pause.
    if (IsBeingKnockedBack() || IsDead()) return;
    m_status.isBeingKnockedBack = true;
    ec.ChangeDisplayState(TagEnum::idle);
    // SimTick holds the behaviour back until this wait ends. The entity is captured as well
    // because this helper goes with it, and it has to be tested before any member is touched.
    BattleMgr::WaitSecondsDeterministic(SECONDS_STUNNED, [this, unit = EntityController::Ref(&ec)] {
        if (!unit || !m_inSimulation) return;
        m_status.isBeingKnockedBack = false;
        AI().OnKnockbackWakeup();
    });
    // The push shrinks with distance: 0.5 from a source 1 away and 0.25 from one 3 away.
    const engine::Vector3 position = ec.isobody->position(), away = position - source;
    ec.UpdatePositionAndWorldGrid(position + away.Normalized() * (1 / (away.Length() + 1)));
}

// --- changing sides

void TroopHelper::SwitchToDefense() {
    isOnDefense = true;
    isOnOffense = false;
    // Generals and donated troops are defined as attackers, and the towers around may have listed the unit as one when
    // it was placed. It returns to the grid when it enters the simulation.
    if (!ec.InSimulation && ec.HasTag(TagEnum::player_troop)) ec.isobody->LeaveWorldGrid();
    m_attackStateMachineHelper->SwitchToDefense();
    // The stored maximum was worked out for the other side, so the next call has to do it again.
    m_maxHealthInBattle.reset();
}

void TroopHelper::DoConvert(float convertReductionAttackSpeed, float convertReductionHealth) {
    m_status.isConverted = isOnOffense = true;
    isOnDefense = false;
    ec.SyncLayouts();  // the new owner may have another layout active
    // The master has to hear of the loss before the link is cut. OnDeath skips this report for
    // converted units.
    if (m_master) m_master->OnMinionDeath(ec);
    SetMaster(nullptr);
    m_status.convertReductionAttackSpeed = convertReductionAttackSpeed;
    m_status.convertReductionHealth = convertReductionHealth;
    TakeAttackerTags();

    // Cleared first, so that the reduction is taken from a total worked out after the change of
    // sides and not from the stored one.
    m_maxHealthInBattle.reset();
    SetMaxHealth(engine::RoundTowardZero(GetMaxHealth() * convertReductionHealth));
    // Health above the new base is brought down: at 900 with a base of 600 the entity is sent
    // -300. Lower health is left as it is.
    if (m_health > m_maxHealth) ec.UpdateHealth(maxHealth() - health());
    // Without an attacker's model the unit keeps its present owner and that owner's bonuses.
    if (PlayerModel* attacker = BattleMgr::GetAttackerModel()) ec.pm = attacker;
    // The calls above may have stored a maximum again with the former owner's bonuses.
    m_maxHealthInBattle.reset();
    CheckAndStopAllBuffs();
    Util::ShowSideColor(ec);
}

void TroopHelper::TakeAttackerTags() {
    Tag& tags = *ec.GetTagComponent();
    // Tells whether the tag was there, so the conditions below can drop a defender's tag and test
    // for it in one go.
    const auto remove = [&tags](TagEnum tag) {
        const bool hadIt = tags.HasTag(tag);
        if (hadIt) tags.RemoveTag(tag);
        return hadIt;
    };
    const auto hasAny = [&tags](std::initializer_list<TagEnum> kinds) {
        return std::ranges::any_of(kinds, [&tags](TagEnum kind) { return tags.HasTag(kind); });
    };
    using enum TagEnum;
    const bool isListed = ec.InSimulation;  // one that has left must not come back into the tag index
    // The unit is taken out of the index under its old tags and put back under the new ones at the
    // end. Changing tags while it is listed would leave stale entries.
    if (isListed) tags.OnRemovedFromSimulation();
    remove(defender);
    remove(attackable);
    for (const TagEnum tag : {player_troop, can_rally, retarget_to_attacking_defender}) tags.AddTag(tag);
    m_attackStateMachineHelper->DoConvert();
    // The removal has to stand first: after the || it would be skipped for a unit that matches one
    // of the listed kinds, and the defender's tag would remain.
    if (remove(defender_infantry) || hasAny({soldier, archer, batteringram, rangedsiege, supplywagon}))
        tags.AddTag(rally_speed_high);
    if (remove(defender_cavalry) || hasAny({cavalry, rangedcav})) tags.AddTag(rally_speed_low);
    if (isListed) tags.OnAddedToSimulation();
}

}  // namespace game
