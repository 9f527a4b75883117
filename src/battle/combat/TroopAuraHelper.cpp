/*
 * Runs the pulses of a unit's aura. SimTick adds up the fixed time steps and, once the delay is
 * over, lets FindTargets collect the units in range and DoEffect apply the aura's type to each.
 * Who is eligible depends on whether the unit's owner attacks or defends. The configuration is
 * read anew on each use, so the elapsed time is the only state that changes here.
 */
#include "battle/combat/TroopAuraHelper.h"

#include "app/Main.h"
#include "battle/combat/TroopHelper.h"
#include "battle/combat/UtilTargets.h"
#include "battle/session/BattleMgr.h"
#include "battle/tactics/UtilAreaEffects.h"
#include "core/log/DBG.h"
#include "player/PlayerModel.h"
#include "presentation/display/Display.h"
#include "presentation/display/IsoBody.h"
#include "world/entity/EntityController.h"
#include "world/entity/TagQuery.h"

namespace game {

float TroopAuraHelper::GetRadius() const {
    return m_troop.PlainConfig().auraRadius;
}

float TroopAuraHelper::GetBuffAmountPercentage() const {
    return m_troop.PlainConfig().auraBuffAmountPercentage;
}

TagEnum TroopAuraHelper::GetAuraType() const {
    return m_troop.PlainConfig().auraEffectType;
}

bool TroopAuraHelper::ShouldUseAura() const {
    // An aura without a particle type counts as no aura at all: it doesn't pulse, rather than
    // pulsing unseen.
    return BattleMgr::IsBattleRaging() && GetAuraType() != TagEnum::NULL_TAG && m_troop.PlainConfig().auraParticleType;
}

void TroopAuraHelper::OnAddedToSimulation() const {
    if (!m_ec.display) return;
    // The glow is hidden explicitly, since a display used before may still be showing one.
    if (ShouldUseAura())
        m_ec.display->ShowOrManuallySetupAuraGlow(*m_troop.PlainConfig().auraParticleType);
    else
        m_ec.display->HideAuraGlow();
}

void TroopAuraHelper::SimTick() {
    if (!ShouldUseAura()) return;
    // Delays shorter than MIN_DELAY are raised to it. The tick that fills up the time only counts,
    // and the next one pulses: with steps of 0.25 and a delay of 0.5, the third tick does.
    if (m_elapsedTime < std::max(MIN_DELAY, m_troop.PlainConfig().auraDelay)) {
        m_elapsedTime += Main::FIXED_UPDATE_TIME;
        return;
    }
    // The list is complete before the first effect, so what happens to one target can't change who
    // else this pulse reaches.
    for (const auto& target : FindTargets(GetRadius())) DoEffect(*target);
    m_elapsedTime = 0;
}

TroopAuraHelper::Entities TroopAuraHelper::FindTargets(float range) const {
    // By model first: in a battle against one's own city both sides have the same id.
    const auto isOwner = [this](const PlayerModel* side) { return side && side->id() == m_ec.GetOwnerPlayerId(); };
    const bool attacks = m_ec.pm != BattleMgr::GetDefenderModel() && isOwner(BattleMgr::GetAttackerModel());
    // A unit of neither side finds no targets; its timer starts over all the same.
    if (!attacks && !isOwner(BattleMgr::GetDefenderModel())) {
        DBG::Log("Troop Aura Helper cannot find attacker/defender status!", DBG::ERROR);
        return {};
    }
    Entities targets;
    const TagEnum tag = attacks ? m_troop.troopAuraTargetsOnOffense() : m_troop.troopAuraTargetsOnDefense();
    for (const auto& entity : TagQuery::All(tag))
        if (entity != &m_ec && Util::RangeCheck(range, m_ec.isobody->position(), entity->isobody->position()) &&
            !entity->IsDead())
            targets.push_back(entity);
    return targets;
}

void TroopAuraHelper::DoEffect(EntityController& target) const {
    const TroopLevelConfig& config = m_troop.PlainConfig();
    const TagEnum type = GetAuraType();
    // Healing comes before the next check, so it reaches aircraft and decoys, which the other
    // effects pass over.
    if (type == TagEnum::troop_aura_type_healing) return Util::DoHeal(target, config.auraHealAmountFlat, false);
    if (target.IsAirUnit() || target.IsDecoy()) return;
    if (type == TagEnum::troop_aura_type_buff_damage) {
        // Set again at each pulse, unlike lockdown and suppression, which skip a target already
        // under them.
        target.SetAuraDamageBuffed(config.auraDuration, config.auraBuffAmountPercentage);
    } else if (type == TagEnum::troop_aura_type_lockdown_blitzkrieg && !target.IsLockdown()) {
        target.SetLockdown(true, true, config.auraDuration);
    } else if (type == TagEnum::troop_aura_type_suppression && !target.IsSuppressed()) {
        // This call takes the damage as a whole number, 2.7 becoming 2, while StartSuppression
        // gets the exact value.
        target.SetSuppressed(m_troop.suppressionDuration(), engine::RoundTowardZero(m_troop.suppressionDamage()));
        target.StartSuppression(m_troop.suppressionDuration(), m_troop.suppressionDamage(), m_troop.suppressionSpeed());
    }
}

}  // namespace game
