/*
 * Keeps the hit points of a structure and takes it through damage, fire and destruction.
 * UpdateHealth applies a change, marks the structure dead when its health reaches zero and may set
 * it on fire; the following ticks let the fire go out and let the state machine handle the death.
 * The maximum is the level's health scaled by the percentage from FindHealthBonus, plus the town
 * hall's road bonus. That percentage must be found before health is set, because SetHealth and
 * FillHealth depend on the maximum. Death and fire wake the entity, since both are carried on in
 * SimTick.
 */
#include "world/buildings/BuildingHelper.h"

#include <algorithm>
#include <cmath>

#include "app/Main.h"
#include "app/saving/MainSaving.h"
#include "battle/ai/AoeManager.h"
#include "battle/session/BattleMgr.h"
#include "config/bxml/BXmlNode.h"
#include "config/bxml/UtilBXml.h"
#include "config/settings/GlobalVars.h"
#include "core/log/DBG.h"
#include "player/PlayerModel.h"
#include "presentation/audio/AudioMgr.h"
#include "presentation/display/Display.h"
#include "presentation/display/IsoBody.h"
#include "presentation/display/IsoTransform.h"
#include "presentation/display/UtilDirections.h"
#include "presentation/effects/ParticleEffectsMgr.h"
#include "world/buildings/TownHallHelper.h"
#include "world/citizens/CitizenHelper.h"
#include "world/citizens/CitizenManager.h"
#include "world/entity/EntityConfig.h"
#include "world/entity/EntityController.h"
#include "world/entity/HelperTypes.h"
#include "world/entity/SleepingEntities.h"
#include "world/entity/StatsHelper2.h"
#include "world/grid/WorldGrid.h"

namespace game {

class RoadHelper;

BuildingHelperConfig::BuildingHelperConfig(const BXmlNode& node) {
    // The order of the entries is their meaning: GetConfigMaxHealth takes the first as the first
    // age, the second as the next.
    for (const BXmlNode& entry : node.FindChildren("maxHealth"))
        configMaxHealthList.push_back(Util::BXmlInt(entry, "amount", 0));
}

void BuildingHelper::InitOnceOnCreateNew() {
    // Only the idle state checks for death, so a structure that has reached STATE_DESTROYED isn't
    // destroyed a second time.
    m_stateMachine.Register(STATE_IDLE, StateMachine2::ON_TICK, [this] { CheckDeath(); });
}

void BuildingHelper::Reset() {
    // Ends the particles and the sound along with the flag; clearing m_onFire alone would leave
    // them running.
    StopFire();
    m_dead = false;
    // Setting both states leaves no transition pending, which SimTick and IsIdle would otherwise
    // take for unfinished work.
    m_stateMachine.currentState = m_stateMachine.nextState = STATE_IDLE;
    ResetCachedMaxHealth();
    m_healthUpdated = true;
    m_weakening.Reset();
}

void BuildingHelper::OnAddedToSimulation() {
    ec.SetEntityColor(Util::GetDefenderColor());
}

void BuildingHelper::OnPostAddedToSimulation() {
    // Must come before the health is restored, as SetHealth cuts it to the maximum. With a base of
    // 1000 and a bonus of 120 percent, a saved 1200 is kept; with the initial 100 percent it would
    // shrink to 1000.
    FindHealthBonus();
    // A building that was never saved is new and undamaged.
    if (ec.GetStats().IndexOfPersistent(TagEnum::HEALTH) < 0)
        FillHealth();
    else
        SetHealth(ec.GetStats().Get(TagEnum::HEALTH));
    ec.RegenerateHealth();
}

void BuildingHelper::OnRemovedFromSimulation() {
    StopFire();
    EndRoadBuffMode();
    CheckAndStopAllBuffs();
}

// Estates and homes take their health from GlobalVars, other structures from their own list. An
// age beyond the list gets the last entry: with three entries, age 5 gives index 4, clamped to 2.
// Age 0 gets the first entry, and an empty list gives 0.
int BuildingHelper::GetConfigMaxHealth() const {
    const int age = ec.GetAge();
    if (ec.HasTag(TagEnum::citizen_estate)) return GlobalVars::EstateHealth(age);
    if (ec.HasTag(TagEnum::citizen_home)) return GlobalVars::HouseHealth(age);
    const auto& byAge = ec.c->buildingHelperConfig->configMaxHealthList;
    if (byAge.empty()) return 0;
    return byAge[static_cast<size_t>(std::clamp(age - 1, 0, static_cast<int>(byAge.size()) - 1))];
}

int BuildingHelper::GetUnboostedMaxHealth() const {
    // Zero means that the level stats hold no health, so the configured value for the age is used.
    int health = ec.GetMaxStats().Get(TagEnum::HEALTH);
    if (health == 0) health = GetConfigMaxHealth();
    // A building under construction has a fifth of its health.
    return ec.IsConstructed() ? health : static_cast<int>(int64_t{health} * 20 / 100);
}

int BuildingHelper::GetMaxHitPoints() const {
    const bool battle = BattleMgr::IsBattleRaging();
    // The maximum is computed once in a raging battle and then reused. Later changes of level or
    // bonus don't show until the cache is reset.
    if (battle && m_cachedMaxHealth != DEFAULT_MAX_HEALTH_CACHE) return m_cachedMaxHealth;
    // Calculated in 64 bits, since 30,000,000 * 120 already exceeds an int. A base of 1000 at 150
    // percent with a road bonus of 300 gives 1800.
    const int64_t boosted = int64_t{GetUnboostedMaxHealth()} * m_healthBonus / 100 + m_townHallHealthRoadBonus;
    const int health = engine::SaturatingCast<int>(static_cast<double>(boosted));
    // Outside a battle the marker is written back, so that a value from the last battle can't be
    // reused in the next.
    m_cachedMaxHealth = battle ? health : DEFAULT_MAX_HEALTH_CACHE;
    return health;
}

// Only clamps the number: a value of 0 doesn't mark the structure dead, as UpdateHealth does.
void BuildingHelper::SetHealth(int value) {
    m_health = std::max(0, std::min(value, GetMaxHitPoints()));
}

void BuildingHelper::FillHealth() {
    m_healthUpdated = true;
    m_health = std::max(0, GetMaxHitPoints());
}

void BuildingHelper::UpdateHealth(float delta, bool fireEffects) {
    m_healthUpdated = true;
    const int before = m_health;
    // The change loses its fraction: -0.6 takes nothing off, though it still counts as a change
    // for the fire's timer.
    m_health = std::max(0, engine::SaturatingCast<int>(static_cast<double>(before) + engine::RoundTowardZero(delta)));
    // Damage beyond the remaining health isn't counted for the event: a hit of 80 on 50 hit points
    // counts 50.
    const float counted = std::min(std::abs(delta), static_cast<float>(before));
    if (m_health != before && counted > 0 && Main::IsInRealMultiplayerPlayerAttack() && Main::pm())
        Main::pm()->UpdateEventProgress(TagEnum::event_damage_defenders_and_buildings, engine::RoundTowardZero(counted),
                                        true);
    // True only for the change that crosses from alive to zero, so further hits on a ruin don't
    // repeat the death.
    if (before >= 1 && m_health < 1) {
        if (AoeManager::IsSource(ec)) AoeManager::UnregisterAoeSource(ec);
        m_dead = true;
        SleepingEntities::WakeUp(ec);
    }
    if (before <= 0 || !fireEffects) return;
    if (m_health < 1) StopFire();
    // With a maximum of 1000 the fire starts at 799, not at 800.
    const bool damaged = static_cast<float>(GetMaxHitPoints()) * FIRE_HEALTH > static_cast<float>(m_health);
    if (!m_dead && !m_onFire && damaged && !ec.HasTag(TagEnum::caravan) && !ec.HasTag(TagEnum::toll_collector) &&
        ec.Object().IsActive())
        StartFire();
}

void BuildingHelper::SimTick() {
    // The state machine only handles death. It is skipped otherwise, because a city has hundreds of walls.
    if (m_dead || m_stateMachine.nextState != m_stateMachine.currentState) m_stateMachine.Tick();
    if (m_onFire) DissipateFire();
    m_weakening.Tick();
}

// A dead structure still in STATE_IDLE isn't idle yet, because CheckDeath has to run first.
bool BuildingHelper::IsIdle() const {
    const bool isSettled = m_stateMachine.nextState == m_stateMachine.currentState &&
                           (!m_dead || m_stateMachine.currentState == STATE_DESTROYED);
    return isSettled && !m_onFire && !m_weakening.IsOn();
}

// A fire goes out some time after the last change of health; on a building that still stands in a battle it burns on.
void BuildingHelper::DissipateFire() {
    if (!m_dead && !ec.HasTag(TagEnum::wall) && !Main::IsAtPeacefulHome()) return;
    const double now = Main::getTime();
    if (m_healthUpdated) {
        // Despite its name this holds the moment of the last change, not a duration.
        m_timeSinceHealthChange = now;
        m_healthUpdated = false;
    } else if (m_timeSinceHealthChange + FIRE_DISSIPATE_TIME < now) {
        StopFire();
    } else if (!isPlayingFireAudio) {
        // Tries again on later ticks if the sound couldn't be started with the fire.
        isPlayingFireAudio = AudioMgr::Play(TagEnum::building, AudioClipAction::OnFire);
    }
}

void BuildingHelper::CheckDeath() {
    if (!m_dead) return;
    // Regeneration cancels the death before the destroyed state is requested.
    if (ec.IsRegenerating()) {
        m_dead = false;
        return;
    }
    m_stateMachine.NextState(STATE_DESTROYED);
    if (ec.isobody) ec.FireDestroyParticles(IsoTransform::iso2Screen(ec.isobody->position()), ec.GetFootprintSize());
}

void BuildingHelper::OnDeath() {
    CheckAndStopAllBuffs();
    World::RemoveObjectBuilding(ec);
    BattleMgr::RecordDeath(ec);
    if (ec.entityId == TagEnum::caravan && ec.Moves()) {  // a walker leaves no ruin
        ec.ChangeDisplayState(TagEnum::die);
        return;
    }
    // A missing ruin image is only logged; the change to the die state follows in either case.
    if (!ec.ShowDisplayState(ec.GetDestroyedState()))
        DBG::Log("No destroyed image for: {0}", DBG::SEVERE, DBG::Main, ec.Name());
    if (ec.display) ec.display->RemoveCurrentState("secondary");
    ec.ChangeDisplayState(TagEnum::die);
}

void BuildingHelper::StartFire() {
    if (ec.HasTag(TagEnum::wall)) return;
    ParticleEffectsMgr::Play(TagEnum::fire, ec);
    isPlayingFireAudio = AudioMgr::Play(TagEnum::building, AudioClipAction::OnFire);
    m_onFire = true;
    // The fire is timed in SimTick, so a sleeping structure would go on burning.
    SleepingEntities::WakeUp(ec);
}

void BuildingHelper::StopFire() {
    if (!m_onFire || ec.HasTag(TagEnum::wall)) return;
    ParticleEffectsMgr::StopLoopedParticle(TagEnum::fire, ec);
    if (isPlayingFireAudio) AudioMgr::Stop(TagEnum::building, AudioClipAction::OnFire);
    m_onFire = false;
    isPlayingFireAudio = false;
}

// Start and end both ask here, so the particle that is stopped is the one that was played.
TagEnum BuildingHelper::GetRoadBuffParticle() const {
    return ec.HasTag(TagEnum::town_hall) || ec.HasTag(TagEnum::road) ? TagEnum::roadBuff : TagEnum::roadBuffBuilding;
}

void BuildingHelper::StartRoadBuffMode(float) {
    // While the display is hidden the mode stays off, so a later call can still start it.
    if (m_roadBuffMode || (ec.display && ec.display->IsHidden())) return;
    ParticleEffectsMgr::PlayBuffParticle(GetRoadBuffParticle(), ec, ec.HasTag(TagEnum::caravan));
    m_roadBuffMode = true;
}

void BuildingHelper::EndRoadBuffMode() {
    if (!m_roadBuffMode) return;
    m_roadBuffMode = false;
    ParticleEffectsMgr::StopLoopedParticle(GetRoadBuffParticle(), ec);
}

void BuildingHelper::OnMoveStart(bool) {
    // Workers don't wait while a road, wall or gate is moved.
    if (!ec.Has<RoadHelper>() && !ec.Has<WallHelper>() && !ec.Has<GateHelper>()) CitizenManager::OnJobMoveStart(ec);
}

void BuildingHelper::OnMoveComplete(const MoveEnd& end) {
    if (ec.Has<RoadHelper>() || ec.Has<WallHelper>() || ec.Has<GateHelper>()) return;
    TownHallHelper::CheckCurrentTownHall(end.showMessages);
    // During a purchase the end of a move doesn't save the entity.
    if (end.saveEntity && !GlobalVars::isPurchasingBuilding) Main::UpdateEntity(ec);
    CitizenManager::OnJobMoveComplete(ec);
}

REGISTER_HELPER(BuildingHelper, BuildingHelperConfig);

}  // namespace game
