/*
 * Carries a trap from noticing a unit to the end of its effects. SearchForEnemy picks the target
 * and asks for the fire state; entering that state runs OnFire, which has FireTrap start the
 * effects and then saves and reveals the trap. Most effects aim at or start from m_currentTarget,
 * so it must be set before the state changes. Damage done directly and defenders called up are
 * both recorded, which lets GetTotalDamageDealt credit the trap with the two together. Some
 * effects outlast the call: an air trap hits after a delay, and a decoy stays until CleanupDecoy.
 */
#include "app/Main.h"
#include "app/saving/MainSaving.h"
#include "app/simulation/MainLoops.h"
#include "app/simulation/MainSimulation.h"
#include "battle/ai/AoeManager.h"
#include "battle/combat/UtilTargets.h"
#include "battle/defences/DefenceRules.h"
#include "battle/defences/TrapHelper.h"
#include "battle/rules/UtilTroopKinds.h"
#include "battle/session/BattleMgr.h"
#include "core/log/DBG.h"
#include "presentation/audio/AudioMgr.h"
#include "presentation/display/Display.h"
#include "presentation/display/DisplayConfig.h"
#include "presentation/display/EntityFactory.h"
#include "presentation/display/IsoBody.h"
#include "presentation/display/IsoTransform.h"
#include "presentation/effects/ParticleEffectsMgr.h"
#include "ui/overlays/BubbleText.h"
#include "world/entity/EntityConfig.h"
#include "world/entity/EntityController.h"
#include "world/entity/EntityHelper.h"
#include "world/entity/HelperKinds.h"
#include "world/grid/UtilPaths.h"
#include "world/grid/WorldGrid.h"

// The behaviour of traps in battle.
namespace game {

namespace {

constexpr float AIR_TRAP_LAUNCH_DELAY = 0.3f, AIR_TRAP_HIT_DELAY = 0.9f;  // seconds

engine::Vector3 ScenePlaceOf(const EntityController& entity) {
    return IsoTransform::iso2Screen(entity.isobody->position());
}

}  // namespace

// The last unit in range sets it off, unless one of them disarms it.
void TrapHelper::SearchForEnemy() {
    EntityController* candidate = nullptr;
    // The loop doesn't stop at the first candidate, since a later unit may still disarm the trap
    // and the candidate is then dropped. The disarm test comes before the other two, so a
    // disarming unit works even if it is undetectable or ignored by traps.
    for (const auto& unit : AoeManager::GetReceiversInRange(ec, true)) {
        if (!unit || unit->IsDead() || unit->IsFallingParatrooper()) continue;
        if (unit->HasTag(TagEnum::passive_disarm_trap)) {
            Disarm();
            if (unit->c->displayConfig) GiveDisarmHighlight(unit->c->displayConfig->disarmHighlightType);
            return;
        }
        if (!unit->HasTag(TagEnum::ignored_by_traps) && !unit->IsUndetectable()) candidate = unit.Get();
    }
    if (!candidate) return;
    // The target goes in before the state, because OnFire skips FireTrap without one.
    m_currentTarget = candidate;
    m_stateMachine.nextState = STATE_FIRE;
}

void TrapHelper::OnFire() {
    // A disarmed trap has no effects, even if it reaches the fire state.
    if (m_bDisarmed) return;
    // Cleared ahead of the UpdateEntity call below, so that the count is already 0 when the trap
    // is saved.
    m_battlesSinceTriggered = 0;
    if (m_currentTarget) FireTrap();
    if (Main::IsAttackingRealPerson() && Main::ShouldSaveInBattle()) Main::UpdateEntity(ec);
    HideHighlight();
    Reveal();
    ParticleEffectsMgr::Play(Config().particleFx, ScenePlaceOf(ec), 1);
}

void TrapHelper::FireTrap() {
    AudioMgr::Play(ec.entityId, AudioClipAction::Activate);
    // Needs no test of its own: with an ambush of 0 the loop in DoAmbush doesn't run. The effects
    // are independent, so one trap can have several.
    DoAmbush();
    if (GetDamage() > 0) DoDamage();
    if (GetSlow() > 0) DoSlow();
    if (GetDamageReduction() > 0) DoDamageReduction();
    if (Config().defenderSpawners.Count() > 0) DoAlert();
    if (ec.HasTag(TagEnum::trap_decoy)) DoDecoy();
    BubbleText::Fire(ec.GetDisplayName() + "!", ec);
}

TagEnum TrapHelper::GetParticle() const {
    const TagEnum particle = Config().GetParticle(ec.GetLevel());
    if (particle == TagEnum::NULL_TAG)
        DBG::Log("[GetParticle] Tried to load particle for entity + {0} level {1} which doesn't exist!", DBG::ERROR,
                 DBG::Main, ec.entityId, ec.GetLevel());
    return particle;
}

// --- damage

float TrapHelper::GetTotalDamageDealt() const {
    // Counts the defenders that this trap created. Those that DoAlert calls out of spawners aren't
    // recorded, so their damage is left out.
    return m_totalDamageDealt + Defence::SumOfDamageDealt(m_spawnedDefenders);
}

void TrapHelper::Hit(EntityController& unit) {
    // The amount is negative because ChangeHealth takes a change, and what it returns is added to
    // the trap's total.
    m_totalDamageDealt += Defence::ChangeHealth(unit, -static_cast<float>(GetDamage()));
}

void TrapHelper::DoDamage() {
    if (ec.HasTag(TagEnum::trap_air)) return LaunchAtAircraft();
    if (ec.HasTag(TagEnum::trap_claymore)) return BlastCone();
    // Each receiver takes the full damage; it isn't shared out among them.
    for (const auto& unit : AoeManager::GetReceiversInRange(ec, true))
        if (unit) Hit(*unit);
    Main::ParticleGroundExplosion(ScenePlaceOf(ec), engine::RoundTowardZero(GetRange()));
}

void TrapHelper::LaunchAtAircraft() {
    BattleMgr::WaitSecondsDeterministic(AIR_TRAP_LAUNCH_DELAY, [trap = engine::Ref(&ec)] {
        if (trap)
            Main::ParticleAirTrapExplosion(ScenePlaceOf(*trap), engine::RoundTowardZero(trap->GetRange()),
                                           trap->GetLevel());
    });
    // The target is copied now, so a later change of m_currentTarget doesn't redirect the hit.
    // Trap and aircraft are tested again when the time comes, as either may be gone by then.
    BattleMgr::WaitSecondsDeterministic(AIR_TRAP_HIT_DELAY, [trap = engine::Ref(&ec), aircraft = m_currentTarget] {
        if (trap && aircraft) trap->Get<TrapHelper>()->ExplodeAt(*aircraft);
    });
}

void TrapHelper::ExplodeAt(EntityController& aircraft) {
    // Read before the hit, so the splash is centred on where the aircraft was even if the hit
    // destroys it.
    const engine::Vector3 place = aircraft.isobody->position();
    Main::ParticleGroundExplosion(ScenePlaceOf(aircraft), engine::RoundTowardZero(GetRange()));
    Hit(aircraft);
    const auto around = World::GetUnitsInAreaOfType(World::GamePosToWorldPosX(place), World::GamePosToWorldPosY(place),
                                                    GetSplashRange(), TagEnum::player_troop);
    // The aircraft has taken its damage already and is left out to avoid a second hit. Ground
    // troops under the blast are spared, and the rest take the full damage whatever their
    // distance.
    for (const auto& unit : around->List)
        if (unit && unit != &aircraft && (unit->IsAirUnit() || unit->IsAirHoverUnit())) Hit(*unit);
}

// The blast reaches further than the trap notices, so it is an area-effect source of its own.
void TrapHelper::BlastCone() {
    // This helper entity exists only for the length of this method. Without it there is no blast
    // and no damage.
    EntityController* blast = EntityFactory::CreateEntityByConfig(TagEnum::trap_claymore_explosion, *ec.pm);
    if (!blast) return;
    // The place must be set before the watch starts, as the cone is measured from this entity
    // towards the current target.
    blast->ForcePosition(ec.isobody->position());
    Defence::Watch(*blast, Config().targetType, 0, GetDamageRange());
    for (const auto& unit : Util::GetUnitsInCone(*blast, *m_currentTarget, Config().arcAngle))
        if (unit) Hit(*unit);
    if (ec.display) ec.display->Show();  // the effect hangs on it
    ec.TargetWithParticle(GetParticle(), *m_currentTarget, 0);
    // Unregistered before it is dismissed, so that AoeManager doesn't keep a source that no longer
    // exists.
    AoeManager::UnregisterAoeSource(*blast);
    EntityFactory::DismissObject(*blast);
}

// --- defenders

void TrapHelper::DoAmbush() {
    for (int i = 0; i < GetAmbush(); ++i) Util::IsAirUnit(Config().defenderType) ? SpawnAirDefender() : SpawnDefender();
}

void TrapHelper::SpawnDefender() {
    // A place is drawn for each defender separately. One that can't be created is skipped and the
    // others still come.
    EntityController* defender =
        Defence::CreateUnit(ec.pm, Config().defenderType, GetAmbusherLevel(), Defence::DrawPlaceOnRim(ec));
    if (!defender) return;
    Defence::SendIntoBattle(*defender);
    m_spawnedDefenders.emplace_back(defender);
}

void TrapHelper::SpawnAirDefender() {
    ec.SetTarget(m_currentTarget.Get());
    const engine::Vector3 start = Util::GetPlaneDestination(m_currentTarget->isobody->position(), false);
    EntityController* plane = Defence::CreateUnit(ec.pm, Config().defenderType, GetAmbusherLevel(), start);
    if (!plane) return;
    plane->SetAttackTarget(m_currentTarget.Get());
    // The negated start position is the direction from the start to the origin of the map: a plane
    // starting at (30, 40) faces (-30, -40).
    plane->ForceDirection(-start);
    Defence::SendIntoBattle(*plane);
    m_spawnedDefenders.emplace_back(plane);
    ParticleEffectsMgr::Play(TagEnum::GCI_Exclaim, ec);
    ParticleEffectsMgr::Play(TagEnum::GCI_Exclaim, *plane);
    if (plane->display) plane->display->FadeIn();
    // When the plane leaves, the trap's light turns red and the trap targets itself instead of the
    // old target. The InSimulation test matters because OnRemovedFromSimulation has put the light
    // out, and this would light it again.
    plane->AddListenerOnRemoveFromSimulation([trap = engine::Ref(&ec)](EntityController&) {
        if (!trap || !trap->InSimulation) return;
        trap->Get<TrapHelper>()->ShowLight(TagEnum::Red_Light);
        trap->SetTarget(trap.Get());
    });
}

TrapHelper::Entities TrapHelper::FindAlertableSpawners() const {
    const engine::Vector3 place = ec.isobody->position();
    // The range loses its fraction here, so 7.9 searches as 7.
    const auto nearby = World::GetAllInAreaOfType(World::GamePosToWorldPosX(place), World::GamePosToWorldPosY(place),
                                                  engine::RoundTowardZero(GetRange()), TagEnum::defender_spawner);
    Entities spawners;
    for (const auto& spawner : nearby->List)
        if (spawner && Config().defenderSpawners.ContainsKey(spawner->entityId)) spawners.push_back(spawner);
    return spawners;
}

void TrapHelper::DoAlert() {
    // The lookup of the amount can be dereferenced directly, because FindAlertableSpawners returns
    // only kinds that the config lists.
    for (const auto& spawner : FindAlertableSpawners())
        for (const auto& defender : spawner->SpawnExtraDefenders(*Config().defenderSpawners.Find(spawner->entityId)))
            defender->SetAlerted(Stat(TagEnum::DURATION), GetAttackSpeedBonus(), GetMovementSpeedBonus());
    ParticleEffectsMgr::Play(GetParticle(), ec);
}

// --- the decoy

EntityController* TrapHelper::CreateDecoy(TagEnum kind) const {
    EntityController* decoy = EntityFactory::CreateEntityByConfig(kind, *ec.pm);
    if (!decoy) return nullptr;
    // The level must be set before FinalFactory runs, which reads it to give the decoy its stats.
    decoy->SetLevel(ec.GetLevel());
    if (EntityHelper* levels = decoy->Find(HelperKind::UpgradeHelper))
        levels->FinalFactory();  // gives it that level's stats
    return decoy;
}

void TrapHelper::DoDecoy() {
    m_decoyEntity = CreateDecoy(Config().defenderType);
    if (!m_decoyEntity) return;
    // Placed before it joins the simulation, so that it doesn't appear elsewhere first.
    m_decoyEntity->ForcePosition(ec.isobody->position());
    Main::AddToSimulation(m_decoyEntity.Get());
    m_decoyEntity->ActivateDecoy(ec);
    ParticleEffectsMgr::PlayBuffParticle(GetParticle(), ec);
}

void TrapHelper::CleanupDecoy() {
    // The member is emptied first, so a second call, even one set off by the removal below, ends
    // at the next test.
    const auto decoy = std::exchange(m_decoyEntity, nullptr);
    if (!decoy) return;
    ParticleEffectsMgr::RequestStopUnloopedParticle(GetParticle(), ec);
    // Done while the decoy is still in the simulation, since the units are looked up by their
    // distance from it.
    for (const auto& unit : AoeManager::GetReceiversInRange(*decoy, true))
        if (unit) unit->StopQuickMarch();
    // A decoy trap stays in the fire state as long as its decoy lasts. UpdateDisplay reads the new
    // state at once and shows the trap as sprung.
    m_stateMachine.nextState = STATE_SPENT;
    ec.UpdateDisplay();
    Main::RemoveFromSimulation(decoy.Get());
}

}  // namespace game
