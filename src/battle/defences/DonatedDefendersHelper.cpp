/*
 * Holds back the troops an alliance has donated until an enemy comes near, then lets them out of
 * the building. SimTick drives a state machine that searches, waits for the initial delay and then
 * goes inactive; SpawnDefenders fills the queue m_defenders on the way. Independently of the
 * state, CreateDefenders takes one unit per tick out of that queue, so the release goes on while
 * the helper is inactive. Only Reset sets the state back to searching.
 */
#include "battle/defences/DonatedDefendersHelper.h"

#include <algorithm>

#include "app/Main.h"
#include "battle/ai/AoeManager.h"
#include "battle/session/BattleMgr.h"
#include "battle/tactics/SpellConfig.h"
#include "config/tags/Tag.h"
#include "core/log/DBG.h"
#include "player/PlayerModel.h"
#include "presentation/display/Display.h"
#include "presentation/display/IsoBody.h"
#include "world/entity/EntityConfig.h"
#include "world/entity/EntityController.h"
#include "world/entity/HelperTypes.h"

namespace game {

namespace {

constexpr float DONATED_RIM_INSET = 0.25f;
constexpr int64_t MOST_UNITS_OF_A_DONATION = 1000;  // the counts come from the server

// The lists of the effect belong together by index: entry i of each describes one kind of troop.
// An entry missing from a shorter list is logged and skipped. A tactic without a summoning effect
// adds nothing.
void AddSummonedUnits(std::vector<TroopModel>& units, const SpellBucket& tactic) {
    const SpellEffectConfig* summon = SpellConfig::GetSummonTroopEffect(tactic.spellType);
    for (size_t i = 0; summon && i < summon->summonedTroopKeys.size(); ++i) {
        if (i >= std::min({summon->summonedTroopLevels.size(), summon->summonedTroopNations.size(),
                           summon->summonedTroopAmounts.size()})) {
            DBG::Log("The tactic {0} lacks the level, nation or amount of its troop {1}", DBG::ERROR, DBG::Main,
                     tactic.spellType, summon->summonedTroopKeys[i]);
            continue;
        }
        // Multiplied in 64 bits, so that large counts can't overflow before the limit applies: 3
        // tactics of 5 units give 15, while 100000 times 50000 becomes 1000. The limit holds for
        // each kind of troop in a bucket, not for the whole donation.
        const int64_t count =
            std::min(int64_t{tactic.count} * summon->summonedTroopAmounts[i], MOST_UNITS_OF_A_DONATION);
        if (count > 0)
            units.emplace_back(summon->summonedTroopKeys[i], summon->summonedTroopLevels[i],
                               summon->summonedTroopNations[i], static_cast<int>(count));
    }
}

}  // namespace

const DonatedDefendersHelperConfig& DonatedDefendersHelper::Config() const {
    return *ec.c->donatedDefendersHelperConfig;
}

// STATE_INACTIVE has no actions, so a tick in it changes nothing.
void DonatedDefendersHelper::InitOnceOnCreateNew() {
    using enum StateMachine2::StateAction;
    m_stateMachine.Register(STATE_SEARCH_FOR_ENEMY, ON_TICK, [this] { LookForEnemy(); });
    // The clock runs in the searching state too, so it is set to zero here to count the delay from
    // the alarm.
    m_stateMachine.Register(STATE_SPAWN_DEFENDER, ON_ENTER, [this] { m_spawnCooldownTimeElapsed = 0; });
    m_stateMachine.Register(STATE_SPAWN_DEFENDER, ON_TICK, [this] { SpawnTick(); });
}

void DonatedDefendersHelper::Reset() {
    // Both are set directly, so no ON_ENTER action runs. IsInactive reads nextState, which is why
    // that can't be left as it was.
    m_stateMachine.currentState = m_stateMachine.nextState = STATE_SEARCH_FOR_ENEMY;
    m_lockdown.Stop();
    m_spawnedDefenders.clear();
    m_defenders.clear();
    m_hasSpawnedDefenders = false;
}

void DonatedDefendersHelper::OnAddedToSimulation() {
    Defence::Watch(ec, Config().targetType, 0, GetRange());
}

float DonatedDefendersHelper::GetRange() const {
    return static_cast<float>(Defence::RangeBeyondWalls(ec, Config().aggroRange));
}

void DonatedDefendersHelper::SetLockdown(bool onOff, double duration) {
    onOff ? m_lockdown.Start(duration) : m_lockdown.Stop();
}

// --- what has been donated

bool DonatedDefendersHelper::IsStrongholdAtPeace() const {
    return ec.HasTag(TagEnum::stronghold) &&
           (!BattleMgr::IsWorldWar() || Main::IsInFriendlyBattle() || Main::IsInFriendlyChallengeReplay());
}

bool DonatedDefendersHelper::HasDonations() const {
    return ec.HasTag(TagEnum::stronghold) ? !ec.pm->m_donatedWorldWarTroopSpells.empty()
                                          : !ec.pm->GetDonatedTroops2().empty();
}

// Outside a world war the list is empty, whatever has been donated.
std::vector<TroopModel> DonatedDefendersHelper::GetUnitsOfDonatedTactics() const {
    std::vector<TroopModel> units;
    if (BattleMgr::IsWorldWar())
        for (const SpellBucket& tactic : ec.pm->m_donatedWorldWarTroopSpells) AddSummonedUnits(units, tactic);
    return units;
}

std::vector<TroopModel> DonatedDefendersHelper::GetDonatedTroops() const {
    if (ec.HasTag(TagEnum::stronghold)) return GetUnitsOfDonatedTactics();
    std::vector<TroopModel> units = ec.pm->GetDonatedTroops2();
    // Each entry is one unit; in the player's record its numTroops is the unit's housing.
    for (TroopModel& unit : units) unit.numTroops = 1;
    return units;
}

// Before the release this is the whole donation, afterwards what is still queued. A second call on
// a destroyed building returns nothing, as the first has taken the queue.
std::vector<TroopModel> DonatedDefendersHelper::GetUnspawnedDefenders() {
    if (!m_hasSpawnedDefenders) return GetDonatedTroops();
    // When the building is destroyed, PartisanHelper releases the rest of the queue instead, so the queue is emptied.
    return ec.IsDead() ? std::exchange(m_defenders, {}) : m_defenders;
}

// --- in battle

void DonatedDefendersHelper::SimTick() {
    if (Main::IsAtPeacefulHome()) return;
    if (IsStrongholdAtPeace()) m_stateMachine.NextState(STATE_INACTIVE);
    // An inactive helper goes on past this point, because its queue may not be empty yet.
    if (!IsInactive() && !HasDonations()) return;
    if (Defence::IsOutOfAction(ec)) m_stateMachine.NextState(STATE_INACTIVE);
    // A lockdown stops the spawn clock instead of resetting it. With a delay of 3 seconds and a
    // lockdown of 5 that starts after 1, the release comes 8 seconds after the alarm.
    if (IsLockdown())
        m_lockdown.Step();
    else
        m_spawnCooldownTimeElapsed += Main::FIXED_UPDATE_TIME_MS;
    m_stateMachine.Tick();
    // Comes after the state machine, so the first unit appears in the same tick in which the queue
    // is filled.
    CreateDefenders();
}

// The registry may hold the longer range of the building's gun, so the distance is checked again.
void DonatedDefendersHelper::LookForEnemy() {
    if (IsLockdown()) return;
    const auto alarms = [this, range = GetRange()](const engine::Ref<EntityController>& unit) {
        return unit && Defence::CanAlarmDefenders(ec, *unit) &&
               engine::Vector3::Distance(unit->isobody->position(), ec.isobody->position()) <= range;
    };
    if (std::ranges::any_of(AoeManager::GetReceiversInRange(ec, true), alarms))
        m_stateMachine.NextState(STATE_SPAWN_DEFENDER);
}

void DonatedDefendersHelper::SpawnTick() {
    // The delay is configured in seconds and the clock counts milliseconds: 1.5 becomes 1500.
    if (m_spawnCooldownTimeElapsed < engine::RoundTowardZero(Config().initialDelay * 1000) || !CanCreateDefenders())
        return;
    SpawnDefenders();
    // Leaving this state at once keeps the next tick from filling the queue a second time.
    m_stateMachine.NextState(STATE_INACTIVE);
}

void DonatedDefendersHelper::SpawnDefenders() {
    // Replaces the queue with the full donation, so another call would release everything again.
    m_defenders = GetDonatedTroops();
    // Set even for an empty donation, so that an empty queue afterwards means "all out" and not
    // "not yet released".
    m_hasSpawnedDefenders = true;
}

void DonatedDefendersHelper::CreateDefenders() {
    if (m_defenders.empty()) return;
    TroopModel& next = m_defenders.front();
    const engine::Vector3 place = Defence::DrawPlaceOnRim(ec, DONATED_RIM_INSET);
    if (EntityController* unit = Defence::CreateUnit(ec.pm, next.troopType, next.level, place, next.nation)) {
        if (unit->display) unit->display->DoWarpInTween();
        // The unit is marked and put on the defending side before it is sent into battle. The list
        // above the last step is what GetTotalDamageDealt sums up.
        unit->GetTagComponent()->AddTag(TagEnum::donated_troop);
        unit->SwitchToDefense();
        m_spawnedDefenders.emplace_back(unit);
        Defence::SendIntoBattle(*unit);
    }
    // Counted down even if no unit could be created, so a bad entry can't block the queue. An
    // entry of 3 units takes three ticks. The erase comes last because `next` refers to the erased
    // element.
    if (--next.numTroops <= 0) m_defenders.erase(m_defenders.begin());
}

REGISTER_HELPER(DonatedDefendersHelper, DonatedDefendersHelperConfig);

}  // namespace game
