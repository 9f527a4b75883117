/*
 * Runs a building that answers nearby enemies with waves of defenders. Once it is in the
 * simulation, SimTick advances the timers and then the state machine, which searches for an enemy,
 * counts down the wave's delay, releases one defender per step, and then searches again or turns
 * inactive. The states share the wave clock and the counters, and the list of tracked defenders
 * limits how many more may come out. OnDefenderDeath takes the dead off that list, and Reset
 * clears it all for the next battle.
 */
#include "battle/defences/DefenderFactoryHelper.h"

#include <algorithm>
#include <cmath>

#include "app/Main.h"
#include "battle/ai/AoeManager.h"
#include "config/bxml/UtilBXml.h"
#include "config/tags/Tag.h"
#include "player/PlayerModel.h"
#include "presentation/audio/AudioMgr.h"
#include "presentation/display/EntityFactory.h"
#include "presentation/effects/ParticleEffectsMgr.h"
#include "services/devtools/ReplayTester.h"
#include "world/entity/EntityConfig.h"
#include "world/entity/EntityController.h"
#include "world/entity/HelperTypes.h"
#include "world/entity/TagQuery.h"
#include "world/rules/UtilSpriteNames.h"

namespace game {

namespace {

constexpr float SPAWNER_RIM_INSET = 0.625f;

}  // namespace

// spawnInterval is cut to whole seconds, so 30.8 becomes 30.
DefenderFactoryHelperConfig::DefenderFactoryHelperConfig(const BXmlNode& node)
    : DefenderTriggerConfig(node),
      continous(Util::BXmlBool(node, "continuous", false)),
      spawnInterval(std::trunc(Util::BXmlFloat(node, "spawnInterval", 0))),
      defenderSource(Util::BXmlTagEnumNoEdit(node, "defenderSource")),
      defenderType(Util::BXmlTagEnumNoEdit(node, "defenderType")) {}

bool DefenderFactoryHelperConfig::IsAllowedToSpawnDefenders(const PlayerModel& pm) const {
    return defenderSource == TagEnum::NULL_TAG || pm.GetTotalStat(defenderSource) > 0;
}

const DefenderFactoryHelperConfig& DefenderFactoryHelper::Config() const {
    return *ec.c->defenderFactoryHelperConfig;
}

void DefenderFactoryHelper::InitOnceOnCreateNew() {
    using enum StateMachine2::StateAction;
    // STATE_IDLE gets no callback, so the building does nothing until OnPostAddedToSimulation asks
    // for the search. Reset leaves the callbacks in place, which is why registering them once is
    // enough.
    m_stateMachine.Register(STATE_SEARCH_FOR_ENEMY, ON_TICK, [this] { LookForEnemy(); });
    m_stateMachine.Register(STATE_SPAWN_DEFENDER, ON_ENTER, [this] { StartWave(); });
    m_stateMachine.Register(STATE_SPAWN_DEFENDER, ON_TICK, [this] { SpawnTick(); });
    m_stateMachine.Register(STATE_INACTIVE, ON_ENTER, [this] { Defence::ShowDefenderBar(ec, false); });
}

void DefenderFactoryHelper::Reset() {
    // Sets both states by hand, so that no change asked for earlier is still pending.
    m_stateMachine.currentState = m_stateMachine.nextState = STATE_IDLE;
    m_spawnCooldownTimeElapsed = m_defendersCreated = m_wavesCreated = m_boostAmount = 0;
    m_myDefenders.clear();
    m_lockdown.Stop();
    m_suppression.Stop();
    m_overlayInitialized = false;
    // Makes the next working step sum up the boosts again. The sprite name is cleared too, because
    // it depends on the level and the nation.
    m_initBoost = true;
    m_spriteName.clear();
    Defence::ShowDefenderBar(ec, false);
}

void DefenderFactoryHelper::OnPostAddedToSimulation() {
    Defence::Watch(ec, Config().targetType, 0, GetRange());
    m_stateMachine.NextState(STATE_SEARCH_FOR_ENEMY);
}

// --- timers

void DefenderFactoryHelper::SetLockdown(bool onOff, double duration) {
    onOff ? m_lockdown.Start(duration) : m_lockdown.Stop();
}

// A new suppression replaces a running one: its amount is overwritten and its time starts over.
void DefenderFactoryHelper::SetSuppressed(double duration, int amount) {
    m_suppressedAmount = amount;
    m_suppression.Start(duration);
    ec.PlayParticle(TagEnum::building_suppressed);
}

void DefenderFactoryHelper::EndSuppression() {
    m_suppression.Stop();
    ec.StopParticle(TagEnum::building_suppressed);
}

// While this is false, SimTick halts the timers and the state machine alike.
bool DefenderFactoryHelper::CanWork() const {
    return ec.pm && Config().IsAllowedToSpawnDefenders(*ec.pm) && DefenderWaveSize() >= 1 &&
           (!ec.HasActivation() || ec.GetBattleFill() >= 1);
}

void DefenderFactoryHelper::SimTick() {
    if (Main::IsAtPeacefulHome()) return;
    // Must come before the CanWork check: when that fails the timers stand still, and a dead
    // building could keep its suppression particle.
    if (IsSuppressed() && ec.IsDead()) EndSuppression();
    if (!CanWork()) return;
    // Must run before the states tick, since the wave's delays depend on the boosts.
    if (std::exchange(m_initBoost, false)) CalculateBoostAmount();
    if (Defence::IsOutOfAction(ec)) m_stateMachine.NextState(STATE_INACTIVE);
    AdvanceTimers();
    m_stateMachine.Tick();
}

void DefenderFactoryHelper::AdvanceTimers() {
    // Suppression is stepped first, so the step that ends it already counts in full. A lockdown
    // freezes the wave clock, even on the step that ends it. With a 50 ms step and an amount of 2,
    // a step adds 25 ms, so a delay of 10 s takes 20 s.
    if (m_suppression.Step()) EndSuppression();
    if (IsLockdown())
        m_lockdown.Step();
    else
        m_spawnCooldownTimeElapsed += Main::FIXED_UPDATE_TIME_MS / (IsSuppressed() ? m_suppressedAmount : 1);
}

// --- waves

bool DefenderFactoryHelper::IsGroundUnitDeployed() {
    for (const auto& unit : TagQuery::All(TagEnum::player_troop))
        if (unit && Defence::IsOnOrNearGround(*unit)) return true;
    return false;
}

// Two conditions must hold: a unit in range that can raise the alarm, and a ground or hovering
// unit anywhere among the player's troops. An aircraft in range can thus trigger a wave, but not
// when aircraft attack alone.
void DefenderFactoryHelper::LookForEnemy() {
    if (IsLockdown()) return;
    const auto alarms = [this](const auto& unit) { return unit && Defence::CanAlarmDefenders(ec, *unit); };
    if (std::ranges::none_of(AoeManager::GetReceiversInRange(ec, true), alarms) || !IsGroundUnitDeployed()) return;
    m_stateMachine.NextState(STATE_SPAWN_DEFENDER);
    if (Defence::IsBattleLogged())
        ReplayTester::RecordReplayCall("defender_factory_triggered",
                                       Tag::GetStringFromTag(ec.entityId) + std::to_string(ec.battleId));
}

void DefenderFactoryHelper::StartWave() {
    // The clock also runs during the search, so without this the time spent searching would
    // shorten the delay.
    m_defendersCreated = m_spawnCooldownTimeElapsed = 0;
    Defence::ShowDefenderBar(ec, true);
    if (!std::exchange(m_overlayInitialized, true)) return;
    ParticleEffectsMgr::Play(TagEnum::garrison_ping, ec);
    AudioMgr::Play(TagEnum::defender_troop_deployed);
}

int DefenderFactoryHelper::GetWaveDelayMs() const {
    // With an initial delay of 10 and an interval of 30 seconds, the first wave waits 10000 ms and
    // later ones 30000. With an initial delay of 0, the first waits 30000 as well.
    const float initialDelay = m_wavesCreated <= 0 ? GetInitialDelay() : 0;
    return engine::RoundTowardZero((initialDelay > 0 ? initialDelay : GetSpawnInterval()) * 1000);
}

// For some defenders the number in the sprite's name is higher than the level.
const std::string& DefenderFactoryHelper::GetSpriteName() {
    if (!m_spriteName.empty()) return m_spriteName;
    TagEnum shown = GetDefenderType();
    if (IsUnique()) shown = GetUniqueUnit() == TagEnum::NULL_TAG ? TagEnum::soldier : GetUniqueUnit();
    const bool isSoldier = shown == TagEnum::defender_soldier || (IsUnique() && shown == TagEnum::soldier);
    // At level 3, a soldier's number is 4 and a bazooka's 7. A unique type whose nation has no
    // unit of its own is shown as a soldier.
    const int level = GetDefenderLevel() + (isSoldier ? 1 : shown == TagEnum::defender_bazooka ? 4 : 0);
    m_spriteName = Util::GetUnitSpriteName(shown, level, Tag::GetStringFromTag(ec.GetNation()));
    return m_spriteName;
}

void DefenderFactoryHelper::SpawnTick() {
    const int delay = GetWaveDelayMs();
    if (m_spawnCooldownTimeElapsed < delay)
        Defence::FillDefenderBar(ec, GetSpriteName(), "isSpriteMedium", m_spawnCooldownTimeElapsed, delay);
    else if (CanCreateDefenders())
        SpawnDefender(true);
    // If the maximum is reached midway, the wave stays open until a defender dies: with a wave of
    // 3, a maximum of 5 and 4 living, one comes out and two wait.
    if (m_spawnCooldownTimeElapsed <= delay || m_defendersCreated < DefenderWaveSize()) return;
    if (!Config().continous) return m_stateMachine.NextState(STATE_INACTIVE);
    Defence::ShowDefenderBar(ec, false);
    m_stateMachine.NextState(STATE_SEARCH_FOR_ENEMY);
    // From now on GetWaveDelayMs uses the spawn interval.
    ++m_wavesCreated;
}

// --- defenders

bool DefenderFactoryHelper::CanCreateDefenders() const {
    return !IsLockdown() && m_defendersCreated < DefenderWaveSize() && NumLivingDefenders() < MaxDefenders();
}

EntityController* DefenderFactoryHelper::SpawnDefender(bool track) {
    if (track) ++m_defendersCreated;  // also when it fails, so that the wave ends
    // The place is drawn before CreateUnit can fail, so even a failed spawn uses up a random draw.
    EntityController* defender = Defence::CreateUnit(ec.pm, GetDefenderType(), GetDefenderLevel(),
                                                     Defence::DrawPlaceOnRim(ec, SPAWNER_RIM_INSET));
    if (!defender) return nullptr;
    // Set before the unit is queued, so that it enters the simulation with its factory known.
    defender->m_creatingFactory = &ec;
    Defence::SendIntoBattle(*defender);
    if (track) {
        m_myDefenders.emplace_back(defender);
        ec.ChargeBattleUse();
    }
    return defender;
}

// May return fewer than count, as failed spawns are left out.
DefenderFactoryHelper::Entities DefenderFactoryHelper::SpawnExtraDefenders(int count) {
    Entities extra;
    if ((ec.HasActivation() && ec.GetFillLevel() <= 0) || ec.IsLockdown()) return extra;
    for (int i = 0; i < count; ++i)
        if (EntityController* defender = SpawnDefender(false)) extra.emplace_back(defender);
    return extra;
}

// Frees a place under the maximum, so a waiting wave can go on. For an untracked defender the
// erase finds nothing, but the use is still charged.
void DefenderFactoryHelper::OnDefenderDeath(EntityController& defender) {
    std::erase(m_myDefenders, engine::Ref(&defender));
    ec.ChargeUse();
}

int DefenderFactoryHelper::NumLivingDefenders() const {
    return static_cast<int>(std::ranges::count_if(
        m_myDefenders, [](const auto& unit) { return unit && !unit->IsDead() && unit->HasTag(TagEnum::defender); }));
}

int DefenderFactoryHelper::numUnspawnedDefenders() const {
    // A single wave counts in full until its first defender is created, then as 0. Otherwise the
    // room under the maximum limits it: a maximum of 6 with 4 living and a wave of 3 gives 2.
    if (!Config().continous) return m_defendersCreated == 0 ? DefenderWaveSize() : 0;
    return std::min(MaxDefenders() - NumLivingDefenders(), DefenderWaveSize());
}

std::vector<TroopModel> DefenderFactoryHelper::GetUnspawnedDefenders() const {
    // Once the delay is over the wave is already coming out, so nothing is reported as waiting
    // inside.
    if (m_stateMachine.currentState == STATE_SPAWN_DEFENDER && m_spawnCooldownTimeElapsed >= GetWaveDelayMs())
        return {};
    return {TroopModel(GetDefenderType(), GetDefenderLevel(), ec.GetNation(), numUnspawnedDefenders())};
}

EntityController* DefenderFactoryHelper::GetSpawnedDefender() const {
    EntityController* defender = EntityFactory::CreateEntityByConfig(GetDefenderType(), *ec.pm);
    if (defender) defender->SetLevel(GetDefenderLevel());
    return defender;
}

REGISTER_HELPER(DefenderFactoryHelper, DefenderFactoryHelperConfig);

}  // namespace game
