/*
 * Runs a tactic's marker on the ground, from its set-up to its removal. The Init methods copy the
 * cast into m_cast, after which SimTick advances the marker's own clock, fires the pulses and
 * notices the end. A pulse heals or harms the units that AoeManager finds in range, or sends
 * defenders towards a living decoy. A decoy marker also deploys its decoys and keeps references to
 * them, so it can end early when the last one is reported dead. Both endings go through Cleanup,
 * which takes the marker out of the simulation.
 */
#include "battle/tactics/SpellMarkerHelper.h"

#include <algorithm>

#include "app/Main.h"
#include "app/simulation/MainSimulation.h"
#include "battle/ai/AoeManager.h"
#include "battle/army/TroopBonusRules.h"
#include "battle/army/TroopModel.h"
#include "battle/combat/UtilCombatVisuals.h"
#include "battle/combat/UtilTargets.h"
#include "battle/rules/UtilTroopDrop.h"
#include "battle/session/BattleMgr.h"
#include "battle/session/MainBattle.h"
#include "battle/tactics/SpellLevelConfig.h"
#include "battle/tactics/UtilAreaEffects.h"
#include "engine/Trig.h"
#include "liveops/rails/RailsMgr.h"
#include "player/PlayerModel.h"
#include "presentation/display/Display.h"
#include "presentation/display/IsoBody.h"
#include "presentation/display/IsoTransform.h"
#include "presentation/display/UtilDirections.h"
#include "presentation/effects/ParticleEffectsMgr.h"
#include "world/entity/EntityController.h"
#include "world/entity/HelperTypes.h"
#include "world/entity/TagQuery.h"
#include "world/grid/UtilGrid.h"

namespace game {
namespace {

// The outermost of a lane's rings on which a unit may stand.
engine::Vector3 FindExpandedOpenLocationOnLane(engine::Vector3 center, float angle, float ringDistance) {
    constexpr int NUM_DECOY_RINGS = 3;  // the first is the centre
    // With a ring distance of 2, the radii tried are 4 and then 2. The centre is the fallback and
    // is not tested. Any answer except InvalidLocation counts as a place to stand.
    for (int ring = NUM_DECOY_RINGS - 1; ring > 0; --ring) {
        const float radius = ringDistance * static_cast<float>(ring);
        const auto place = center + engine::Vector3{radius * engine::Cos(angle), radius * engine::Sin(angle)};
        if (Util::CanDropAt(place) != Util::TroopDropResult::InvalidLocation) return place;
    }
    return center;
}

}  // namespace

// Takes copies of what the pulses need from the effect, so the marker does not hold on to the
// config. The display is refreshed last because it reads the range, type and decoy flag stored by
// then.
void SpellMarkerHelper::InitMarker(TagEnum type, float amount, double duration, float range,
                                   const SpellEffectConfig& se, engine::Vector3, int possibleTargets) {
    m_cast.markerType = type;
    m_cast.amount = amount;
    m_cast.duration = static_cast<float>(duration);
    m_cast.range = range;
    m_cast.possibleTargets = possibleTargets;
    m_cast.pulse = static_cast<float>(se.pulse);
    m_cast.speedBonus = se.speedBonus;
    m_cast.animation = se.animation;
    UpdateMarkerDisplay();
}

void SpellMarkerHelper::UpdateMarkerDisplay() const {
    constexpr float RADIUS_OF_PICTURE = 2;
    if (!ec.display) return;
    // The picture covers a radius of 2 at scale 1, so a range of 5 gives a scale of 2.5.
    const float scale = m_cast.range / RADIUS_OF_PICTURE;
    ec.display->GetDisplayChild("default")->SetLocalScale({scale, scale, 1});
    // Healing and harming fields share one display state. This test comes before the decoy flag,
    // so a decoy marker of either type would show it too.
    if (m_cast.markerType == TagEnum::heal || m_cast.markerType == TagEnum::dot)
        ec.display->changeState("heal", {.forceRebuild = true});
    else if (m_cast.isDecoy)
        ec.display->changeState("decoy", {.forceRebuild = true});
}

void SpellMarkerHelper::InitDecoyMarker(TagEnum type, int amount, double duration, float range,
                                        const SpellEffectConfig& se, engine::Vector3 location, int possibleTargets,
                                        TagEnum particleEffect) {
    m_cast.decoyParticle = particleEffect;
    // Set before InitMarker, which refreshes the display and chooses the "decoy" state by this
    // flag.
    m_cast.isDecoy = true;
    InitMarker(type, static_cast<float>(amount), duration, range, se, location, possibleTargets);
    for (int lane = 0; lane < amount; ++lane) {
        // Spreads the lanes evenly over the circle: an amount of 4 gives 0, 90, 180 and 270
        // degrees. An amount of 0 skips the loop, so nothing is divided by it.
        const float angle = static_cast<float>(lane) * (2 * engine::PI / static_cast<float>(amount));
        SpawnDecoy(se.decoyType,
                   FindExpandedOpenLocationOnLane(location, angle, static_cast<float>(se.decoyRingRadius)), type);
    }
    // Tanks stand at the centre. The null tag makes SpawnDecoy take their level from trade_decoy
    // instead of from this tactic.
    for (int i = 0; i < se.decoyTankAmount; ++i) SpawnDecoy(TagEnum::decoy_tank, location, TagEnum::NULL_TAG);
    ParticleEffectsMgr::Play(particleEffect, IsoTransform::iso2Screen(location), engine::RoundTowardZero(range),
                             ParticleEffectsMgr::WHOLE_EFFECT, &ec);
}

void SpellMarkerHelper::SpawnDecoy(TagEnum kind, engine::Vector3 position, TagEnum tactic) {
    const int level = ec.pm->GetSpellLevel(tactic != TagEnum::NULL_TAG ? tactic : TagEnum::trade_decoy);
    EntityController* decoy =
        Main::DeployTroopByModel(TroopModel(kind, level, ec.pm->GetNation(), 1), position, *ec.pm);
    // A failed deployment is skipped, so the marker may hold fewer decoys than its amount.
    if (!decoy) return;
    decoy->SetCanSurvive(false);
    decoy->ChangeDisplayState(TagEnum::spawn);
    RailsMgr::OnSummonTroops(kind, 1);
    m_cast.decoyTroops.emplace_back(decoy);
    decoy->SetSpellMarker(*this);
}

// Range and targets are handed over here, which is why the marker must be initialised before it
// enters the simulation.
void SpellMarkerHelper::OnAddedToSimulation() {
    AoeManager::RegisterAoeSource(ec, static_cast<AoeManager::PossibleTargets>(m_cast.possibleTargets), 0,
                                  m_cast.range);
    if (ec.display) ec.display->SetOverlayColor(Util::GetAttackerColor());
}

void SpellMarkerHelper::OnRemovedFromSimulation() {
    if (AoeManager::IsSource(ec)) AoeManager::UnregisterAoeSource(ec);
}

void SpellMarkerHelper::SimTick() {
    constexpr float THOUSANDTHS = 1000;
    // Rounding at each step keeps float error from building up in the clock, on which the pulses
    // and the end depend.
    m_cast.battleTimer = Util::FixedPoint(m_cast.battleTimer + Main::FIXED_UPDATE_TIME, THOUSANDTHS);
    // The end is noted at the close of one step and acted on at the start of the next, so a pulse
    // that falls due in the final step still happens.
    if (m_cast.isOver) return Cleanup();
    // The first pulse waits for a full interval, and each interval runs from the step in which the
    // last pulse fired. With steps of 0.25, a pulse of 1 and a duration of 3, pulses come at 1.25
    // and 2.5, and the time is up at 3.25.
    if (m_cast.battleTimer > m_cast.pulseStart + m_cast.pulse) {
        Pulse();
        m_cast.pulseStart = m_cast.battleTimer;
    }
    m_cast.isOver = m_cast.battleTimer > m_cast.duration;
}

void SpellMarkerHelper::Pulse() const {
    // Healing is decided before the decoy flag, and the decoy flag before harming. A marker that
    // is none of the three does nothing in its pulses.
    const bool heals = m_cast.markerType == TagEnum::heal;
    if (!heals && m_cast.isDecoy) return DoDecoy();
    if (!heals && m_cast.markerType != TagEnum::dot) return;
    for (const EntityController::Ref& unit : AoeManager::GetReceiversInRange(ec, true))
        if (unit && !unit->IsDead() && !unit->IsDecoy()) heals ? DoHeal(*unit) : DoAoeDamage(*unit);
}

// The attacker's research raises the percentage itself: an amount of 10 with a bonus of 20 gives
// 12 percent, which is 60 for a unit with 500 maximum health. There must be an attacker model.
void SpellMarkerHelper::DoHeal(EntityController& unit) const {
    const float bonus = TotalAsReal(*BattleMgr::GetAttackerModel(), TagEnum::TECH_TACTIC_DAMAGE);
    const float percent = (100 + bonus) / 100 * m_cast.amount;
    Util::DoHeal(unit, percent / 100 * unit.GetMaxHealth(), false);
}

// No research bonus is added here: an amount of 10 takes 50 from a unit with 500 maximum health.
void SpellMarkerHelper::DoAoeDamage(EntityController& unit) const {
    Util::DoReverseHeal(unit, m_cast.amount / 100 * unit.GetMaxHealth(), ec.pm);
    if (!m_cast.animation.empty()) Util::ShowAnimation(unit, m_cast.animation);
}

// Defenders are drawn to the first living decoy in order of deployment, so lane decoys come before
// tanks. Once it dies, a later pulse picks the next.
void SpellMarkerHelper::DoDecoy() const {
    const auto lure =
        std::ranges::find_if(m_cast.decoyTroops, [](const auto& decoy) { return decoy && !decoy->IsDead(); });
    if (lure == m_cast.decoyTroops.end()) return;
    for (const EntityController::Ref& defender : TagQuery::AllAlive(TagEnum::defender)) {
        if (defender->IsRallying() || !Util::AttackerRangeCheck(*defender, ec, m_cast.range)) continue;
        defender->RallyToTarget(lure->Get(), [] {});
        // The march is given the marker's full duration, however much of it has passed, so it can
        // outlast the marker; Cleanup stops it.
        defender->StartQuickMarch(m_cast.duration, m_cast.speedBonus, false);
        if (defender->display) defender->display->Blip();
    }
}

void SpellMarkerHelper::ReportDecoyDeath(EntityController& decoy) {
    // Cleans up only if this report removed the last decoy. A repeated report, or one for a decoy
    // not in the list, erases nothing and has no effect.
    if (std::erase(m_cast.decoyTroops, &decoy) > 0 && m_cast.decoyTroops.empty()) Cleanup();
}

void SpellMarkerHelper::Cleanup() {
    if (m_cast.isDecoy) {
        ParticleEffectsMgr::RequestStopUnloopedParticle(m_cast.decoyParticle, ec);
        // This marker has not been removed yet and may be in the count. If others remain, the
        // marches go on for their sake.
        if (TagQuery::All(TagEnum::spell_marker).Count() <= 1)
            for (const EntityController::Ref& defender : TagQuery::All(TagEnum::defender)) defender->StopQuickMarch();
        // The list is emptied before the decoys are killed, so a death reported meanwhile finds
        // nothing to erase and cannot start Cleanup again.
        for (const EntityController::Ref& decoy : std::exchange(m_cast.decoyTroops, {}))
            if (decoy && !decoy->KillTroop()) decoy->OnDeath();
    }
    // Comes last, because the steps above still work with the marker's entity.
    Main::RemoveFromSimulation(&ec);
}

REGISTER_HELPER(SpellMarkerHelper, SpellMarkerHelperConfig);

}  // namespace game
