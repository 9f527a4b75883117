/*
 * Keeps a building's hit points and what follows from them: fire, death and a temporary weakening.
 * SimTick advances m_attackTime, ticks the state machine and then lets fires and weakening run
 * out. UpdateHealth only marks a death in m_dead; the idle state's tick finds the mark in
 * CheckDeath and moves on to the destroyed state. The maximum is worked out from stats or config,
 * construction and bonuses when it is asked for.
 */
#include "world/BuildingHelper.h"

#include <algorithm>

#include "config/BXmlNode.h"
#include "config/GlobalVars.h"
#include "config/GlobalVarsHooks.h"
#include "config/UtilBXml.h"
#include "core/ApplicationHooks.h"
#include "engine/Clock.h"
#include "engine/Pending.h"
#include "world/EntityConfig.h"
#include "world/EntityController.h"
#include "world/StatsHelper2.h"

namespace game {

BuildingHelperConfig::BuildingHelperConfig(const BXmlNode& node) {
    for (const BXmlNode& entry : node.FindChildren("maxHealth"))
        configMaxHealthList.push_back(Util::BXmlInt(entry, "amount", 0));
}

void BuildingHelper::InitOnceOnCreateNew() {
    m_stateMachine.Register(STATE_IDLE, StateMachine2::ON_TICK, [this] { CheckDeath(); });
}

void BuildingHelper::Reset() {
    StopFire();
    m_dead = false;
    m_stateMachine.currentState = m_stateMachine.nextState = STATE_IDLE;
    ResetCachedMaxHealth();
    m_healthUpdated = true;
    m_attackTime = 0;
    m_weakened = false;
}

void BuildingHelper::OnAddedToSimulation() {
    PENDING("Util::GetDefenderColor tints it");
}

void BuildingHelper::OnPostAddedToSimulation() {
    // The bonus comes before SetHealth, because that call clamps to a maximum which m_healthBonus
    // scales.
    FindHealthBonus();
    SetHealth(ec.GetStats().Get(TagEnum::HEALTH));
    ec.RegenerateHealth();
}

void BuildingHelper::OnRemovedFromSimulation() {
    StopFire();
    EndRoadBuffMode();
    CheckAndStopAllBuffs();
}

int BuildingHelper::GetConfigMaxHealth() const {
    const int age = ec.GetAge();
    if (ec.HasTag(TagEnum::citizen_estate)) return GlobalVars::EstateHealth(age);
    if (ec.HasTag(TagEnum::citizen_home)) return GlobalVars::HouseHealth(age);
    const auto& byAge = ec.c->buildingHelperConfig->configMaxHealthList;
    if (byAge.empty()) return 0;
    // Age 1 reads the first entry and ages past the list read the last: with four entries, age 9
    // gives clamp(8, 0, 3) = 3.
    return byAge[static_cast<size_t>(std::clamp(age - 1, 0, static_cast<int>(byAge.size()) - 1))];
}

// A stat of 0 counts as not set and falls back to the config. An unfinished building gets a fifth,
// 200 of 1000; the product is taken in 64 bits so that it can't overflow before the division.
int BuildingHelper::GetUnboostedMaxHealth() const {
    int health = ec.GetMaxStats().Get(TagEnum::HEALTH);
    if (health == 0) health = GetConfigMaxHealth();
    // Scaffolding is frail.
    return ec.IsConstructed() ? health : static_cast<int>(int64_t{health} * 20 / 100);
}

int BuildingHelper::GetMaxHitPoints() const {
    PENDING("BattleMgr::IsBattleRaging");
    const bool battle = false;
    if (battle && m_cachedMaxHealth != DEFAULT_MAX_HEALTH_CACHE) return m_cachedMaxHealth;
    // The bonus is a percentage where 100 changes nothing, and the road bonus is added flat
    // afterwards: 1000 at 120 with a road bonus of 50 gives 1250.
    const int64_t boosted = int64_t{GetUnboostedMaxHealth()} * m_healthBonus / 100 + m_townHallHealthRoadBonus;
    const int health = engine::SaturatingCast<int>(static_cast<double>(boosted));
    m_cachedMaxHealth = battle ? health : DEFAULT_MAX_HEALTH_CACHE;
    return health;
}

void BuildingHelper::SetHealth(int value) {
    // The outer max has the last word, so the result stays at 0 or above even if the maximum were
    // negative.
    m_health = std::max(0, std::min(value, GetMaxHitPoints()));
}

void BuildingHelper::FillHealth() {
    m_healthUpdated = true;
    m_health = std::max(0, GetMaxHitPoints());
}

void BuildingHelper::UpdateHealth(float delta, bool fireEffects) {
    m_healthUpdated = true;
    const int before = m_health;
    // The fraction of delta is dropped, so a hit of -0.9 takes nothing. The sum is formed in
    // double and saturated, which keeps huge values from wrapping around.
    m_health = std::max(0, engine::SaturatingCast<int>(static_cast<double>(before) + engine::RoundTowardZero(delta)));
    PENDING("in an attack on another player, damage counts as event progress");
    // Only the step from positive health to zero marks a death; further hits on a building at zero
    // don't mark it again.
    if (before >= 1 && m_health < 1) {
        PENDING("AoeManager::UnregisterAoeSource");
        m_dead = true;
    }
    // This comes after the death check, so a building also dies when the caller wants no fire
    // effects.
    if (before <= 0 || !fireEffects) return;
    if (m_health < 1) StopFire();
    const bool damaged = static_cast<float>(GetMaxHitPoints()) * FIRE_HEALTH > static_cast<float>(m_health);
    if (!m_dead && !m_onFire && damaged && !ec.HasTag(TagEnum::caravan) && !ec.HasTag(TagEnum::toll_collector) &&
        ec.Object().IsActive())
        StartFire();
}

void BuildingHelper::SimTick() {
    m_attackTime += engine::Clock::FixedStep();
    m_stateMachine.Tick();
    if (m_onFire) DissipateFire();
    if (m_weakened && m_durationWeakened <= m_attackTime - m_startTimeWeakened) StopWeakened();
}

// A fire goes out some time after the last change of health; on a building that still stands in a battle it burns on.
void BuildingHelper::DissipateFire() {
    if (!m_dead && !ec.HasTag(TagEnum::wall) && !SettingsHooks().IsAtPeacefulHome()) return;
    const double now = Application().GetTime();
    // Methods that change health only raise the flag. The time is stamped here, so each change
    // starts the countdown to FIRE_DISSIPATE_TIME afresh.
    if (m_healthUpdated) {
        m_timeSinceHealthChange = now;
        m_healthUpdated = false;
    } else if (m_timeSinceHealthChange + FIRE_DISSIPATE_TIME < now) {
        StopFire();
    } else if (!isPlayingFireAudio) {
        PENDING("the sound of burning starts again");
    }
}

void BuildingHelper::CheckDeath() {
    if (!m_dead) return;
    // A building that regenerates by the time of this tick is spared: the mark is cleared before
    // the destroyed state is entered.
    if (ec.IsRegenerating()) {
        m_dead = false;
        return;
    }
    m_stateMachine.NextState(STATE_DESTROYED);
    PENDING("the clouds of destruction, as wide as the body's box");
}

void BuildingHelper::OnDeath() {
    CheckAndStopAllBuffs();
    PENDING("World::RemoveObjectBuilding and BattleMgr::RecordDeath");
    if (ec.entityId == TagEnum::caravan) {
        ec.ChangeDisplayState(TagEnum::die);
        return;
    }
    PENDING("the display shows the destroyed state, without what stood on it");
    ec.ChangeDisplayState(TagEnum::die);
}

void BuildingHelper::StartFire() {
    if (ec.HasTag(TagEnum::wall)) return;
    PENDING("the looped particle effect and the sound of fire");
    m_onFire = true;
}

void BuildingHelper::StopFire() {
    if (!m_onFire || ec.HasTag(TagEnum::wall)) return;
    PENDING("the particle effect and the sound of fire end");
    m_onFire = false;
    isPlayingFireAudio = false;
}

void BuildingHelper::StartRoadBuffMode(float) {
    if (m_roadBuffMode) return;
    PENDING("the particle effect of a road connection, unless the display is hidden");
    m_roadBuffMode = true;
}

void BuildingHelper::EndRoadBuffMode() {
    if (!m_roadBuffMode) return;
    m_roadBuffMode = false;
    PENDING("the particle effect of a road connection ends");
}

void BuildingHelper::SetWeakened(double duration, float weakAmount) {
    // Measured on m_attackTime, not the application's clock: 5 seconds set at 12 end on the first
    // tick at 17 or later. A second call restarts the time and replaces the amount.
    m_durationWeakened = duration;
    m_startTimeWeakened = m_attackTime;
    PENDING("the display blinks in the weakened colour");
    m_amountWeakened = weakAmount;
    m_weakened = true;
}

void BuildingHelper::StopWeakened() {
    m_amountWeakened = 0;
    m_weakened = false;
    PENDING("the display stops blinking");
}

void BuildingHelper::CheckAndStopAllBuffs() {
    if (m_weakened) StopWeakened();
}

void BuildingHelper::OnMoveStart(bool) {
    // Roads, walls and gates look after themselves.
    if (ec.Has<RoadHelper>() || ec.Has<WallHelper>() || ec.Has<GateHelper>()) return;
    PENDING("citizens who work here wait");
}

void BuildingHelper::OnMoveComplete(const MoveEnd& end) {
    if (ec.Has<RoadHelper>() || ec.Has<WallHelper>() || ec.Has<GateHelper>()) return;
    PENDING("road connections of the town hall; saving; citizens who work here follow");
}

}  // namespace game
