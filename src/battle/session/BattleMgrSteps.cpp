/*
 * Carries a battle from the scouting countdown through the fighting to the start of its end.
 * BattleMgr::FixedUpdate sends each step down the live path or the replay path. SignalBattleStart
 * takes the phase from Scouting to Raging, and EndFighting takes it on to Ending, where
 * BeginEndSequence settles the attack. The phase in GlobalVars decides what a step may do, while
 * timers and flags live in BattleState. Delayed actions run on a scheduler that the same steps
 * tick.
 */
#include <algorithm>

#include "app/Main.h"
#include "battle/army/ArmyMarkerHelpers.h"
#include "battle/army/TroopMgr.h"
#include "battle/paths/FloodSearchManager.h"
#include "battle/replay/Replay.h"
#include "battle/session/BattleConfig.h"
#include "battle/session/BattleMatchmaker.h"
#include "battle/session/BattleOutcome.h"
#include "battle/session/BattleScreens.h"
#include "battle/session/BattleState.h"
#include "battle/session/MainBattle.h"
#include "battle/session/NoTroopsZoneManager.h"
#include "battle/tactics/SpellMgr.h"
#include "config/settings/BattleSettings.h"
#include "config/settings/GlobalVars.h"
#include "core/flow/UtilWaits.h"
#include "player/PlayerModel.h"
#include "presentation/audio/AudioMgr.h"
#include "server/requests/ServerAttacks.h"
#include "world/entity/EntityController.h"
#include "world/entity/TagQuery.h"

// The scouting countdown, the start of the fighting, and what each fixed step does until it ends. All of it counts
// steps: a battle lasts as many of them at any speed and frame rate.
namespace game {
namespace {

using Reason = BattleMgr::BattleStartReason;

// An attacker below this age sees no remaining time and can't run out of it. CheckTimeLimit and
// IsTimeUp both have to respect this.
constexpr int32_t FIRST_AGE_WITH_TIME_LIMIT = 2;
// The pause between finding no forces left and looking again, in CheckForDecision.
constexpr float EXHAUSTION_CHECK_SECONDS = 0.25f;

// Keeps the three kinds of battle that have a state of their own. Any other play state is treated
// as a single player attack.
GamePlayState BattleStateOf(GamePlayState playState) {
    switch (playState) {
        case GamePlayState::Replay:
        case GamePlayState::Attack_Multi_Player:
        case GamePlayState::Attack_Friendly_Battle:
            return playState;
        default:
            return GamePlayState::Attack_Single_Player;
    }
}

// A caravan flees, and the load that it leaves behind counts for the damage in its place.
void CaravansDropLoot(BattleState& battle) {
    for (const BattleMgr::EntityRef& caravan : TagQuery::AllAlive(TagEnum::caravan)) {
        EntityController* loot = caravan->DropLoot();
        // The load becomes a gold goal, so where the gold bonus depends on the goals, this load
        // must fall too.
        if (loot) battle.m_goldBuildings.emplace_back(loot);
        int32_t health = 0;
        // A caravan that can still be attacked keeps its own entry, and one that was never counted
        // has no health to pass on.
        if (caravan->CanBeAttacked() || !battle.healthAtStart.TryGetValue(caravan->battleId, health)) continue;
        // The health moves to the load, or leaves the total if there is none, so that 100 percent
        // stays within reach. With 5,000 in total and a caravan of 300, the total stays 5,000 with
        // a load and becomes 4,700 without one.
        battle.healthAtStart.Remove(caravan->battleId);
        if (loot)
            battle.healthAtStart.Set(loot->battleId, health);
        else
            battle.m_startingHP -= health;
    }
}

// Returns the whole seconds that are left.
int32_t AdvanceCountdown(BattleState& battle) {
    battle.m_battleCountdownTimer += Main::FIXED_UPDATE_TIME;
    // Dropping the fraction of the elapsed time rounds the rest up. With a limit of 30, 29.5
    // seconds leave 1, and 0 comes only when the full 30 have passed.
    return GlobalVars::MAX_SEARCH_TIME - engine::RoundTowardZero(battle.m_battleCountdownTimer);
}

void TickLiveCountdown(BattleState& battle) {
    const int32_t secondsLeft = AdvanceCountdown(battle);
    BattleScreens::ShowCountdown(secondsLeft);
    if (secondsLeft < 1) BattleMgr::SignalBattleStart(Reason::Timer);
}

// The live countdown may have stood still for a while, so the record says when it ran out.
void TickReplayCountdown(BattleState& battle, const ReplayData& record) {
    const bool hasRunOut = AdvanceCountdown(battle) < 1;
    // The record may not know the cause, and then the countdown here decides. If it names the
    // countdown, the recorded step must be reached. If it names another cause, the battle isn't
    // started from here.
    const std::optional<bool> byCountdown = record.WasStartedByCountdown();
    if (byCountdown ? *byCountdown && Main::GetFixedUpdateCount() >= record.GetStartingFixedUpdateCount() : hasRunOut)
        return BattleMgr::SignalBattleStart(Reason::Timer);
    // The display counts down the recorded search time instead of the usual limit, and stops at
    // zero.
    BattleScreens::ShowCountdown(
        std::max(0, engine::RoundTowardZero(battle.m_replaySearchDuration - battle.m_battleCountdownTimer)));
}

int32_t CountLiveAttackers() {
    return TagQuery::All(TagEnum::player_troop).Count();
}

// With ten units or fewer, the last loop plays on.
void PlayBattleNoise() {
    const int32_t units = CountLiveAttackers();
    if (units <= 10) return;
    // 11 to 19 units make a small battle, 20 to 39 a medium one, and 40 or more a large one.
    const TagEnum wanted = units < 20   ? TagEnum::small_battle
                           : units < 40 ? TagEnum::medium_battle
                                        : TagEnum::large_battle;
    // The wanted loop is stored and compared in one go, so a loop isn't restarted at each step
    // while the size stays the same.
    if (std::exchange(BattleMgr::State().noise, wanted) == wanted) return;
    BattleSession::StopBattleNoise();
    AudioMgr::Play(wanted);
}

void PulseBlessings(BattleState& battle) {
    AttackerBlessingMgr& blessings = battle.m_attackerBlessingMgr;
    // The step that sets the blessings up applies none. They begin with a later step.
    if (!blessings.Initalized()) return blessings.Init(*BattleMgr::GetAttackerModel());
    // The flags are updated before the units get their blessings and the times afterwards, so the
    // attacker's own troops and the summoned ones are treated alike within a step.
    blessings.UpdatePulsesFlags(battle.m_battleTimer);
    blessings.ApplyBlessing(battle.m_activeTroopList);
    for (const auto& [summoner, units] : battle.m_summonedTroopLists) blessings.ApplyBlessing(units);
    blessings.UpdatePulsesTimes(battle.m_battleTimer);
}

// The guard lets only a raging battle end, so a delayed check that comes too late can't enter the
// phase again.
void EndFighting() {
    if (BattleMgr::IsBattleRaging()) BattleSession::Enter(BattlePhase::Ending);
}

// Counts whatever can still change the result: units on the field, in the tray or on their way in,
// donated troops, spells in hand and spells whose effect is still to come.
bool HasForcesLeft() {
    return CountLiveAttackers() > 0 || TroopMgr::HasTroops() || BattleMgr::GetAttackerModel()->HasSpells() ||
           BattleMgr::HasDonatedTroops() || SpellMgr::IsAwaitingEffect() || ArmyMarker::IsAnyArmyEntering();
}

void CheckForDecision(BattleState& battle) {
    // Total destruction isn't enough while a defender lives.
    if (BattleSession::HasEarned(TagEnum::victory_100) && !BattleMgr::LivingDefender()) return EndFighting();
    // The flag keeps one delayed check under way at a time, instead of a new one at every step.
    if (battle.m_checkingForAllTroopsExhausted || HasForcesLeft()) return;
    // The last unit may have left the tray, and not be on the field yet.
    battle.m_checkingForAllTroopsExhausted = true;
    BattleMgr::WaitSecondsDeterministic(EXHAUSTION_CHECK_SECONDS, [] {
        // Cleared before the second look, so that the battle can be checked again if forces have
        // turned up by then.
        BattleMgr::State().m_checkingForAllTroopsExhausted = false;
        if (!HasForcesLeft()) EndFighting();
    });
}

void CheckTimeLimit(const BattleState& battle) {
    if (!BattleMgr::IsBattleRaging() || BattleMgr::GetAttackerModel()->GetAge() < FIRST_AGE_WITH_TIME_LIMIT) return;
    const auto remaining = static_cast<float>(std::max(0.0, BattleMgr::GetBattleDuration() - battle.m_battleTimer));
    BattleScreens::ShowTimeRemaining(remaining);
    // A spell that was cast in time may still take effect, so the end waits for it even with no
    // time remaining.
    if (BattleSession::IsTimeUp() && !SpellMgr::IsAwaitingEffect()) EndFighting();
}

void AdvanceBattleTimer(BattleState& battle) {
    BattleMgr::UpdateTransportCooldowns();
    battle.m_battleTimer += Main::FIXED_UPDATE_TIME;
}

// The attack is settled before its result shows, as the game may close any time.
void BeginEndSequence() {
    BattleMgr::SettleResults();
    Util::WaitSeconds(GlobalVars::POST_BATTLE_DURATION,
                      BattleSession::InThisBattle([] { BattleMgr::FinishBattle(false); }));
}

void OnBattleFixedUpdate(BattleState& battle) {
    // Due actions run before the rules of this step. A delayed check that ends the battle here is
    // followed by the end sequence further down, in the same step.
    BattleSession::Scheduler().Tick();
    if (Main::IsVisiting()) return;
    if (BattleMgr::isSearching && !GlobalVars::inFindingNextMatch) TickLiveCountdown(battle);
    // The phase is read again here, so a countdown that has just run out is followed by the first
    // step of fighting at once.
    if (BattleMgr::IsBattleRaging()) {
        PlayBattleNoise();
        PulseBlessings(battle);
        // A home defense has no attacking player whose forces could run out here, so of these two
        // checks only the time limit applies.
        if (Main::State() != GamePlayState::Home_Defense) CheckForDecision(battle);
        CheckTimeLimit(battle);
        // The timer moves last, so the blessings and checks above work with the time at which the
        // step began.
        AdvanceBattleTimer(battle);
    }
    // Comes after the checks, so that a battle decided in this step is also settled in it.
    if (GlobalVars::battlePhase == BattlePhase::Ending) BeginEndSequence();
    if (BattleMgr::IsBattleRaging() && BattleSession::ChangesDefendersStatus()) BattleMgr::ConfigureHiddenShield();
}

// A replay ends by its recorded command, not by the rules.
void OnReplayFixedUpdate(BattleState& battle, const Replay& replay) {
    BattleSession::Scheduler().Tick();
    BattleScreens::OnReplayStep();
    if (GlobalVars::battlePhase == BattlePhase::Scouting) TickReplayCountdown(battle, replay.data);
    if (!BattleMgr::IsBattleRaging()) return;
    PulseBlessings(battle);
    AdvanceBattleTimer(battle);
}

}  // namespace

void BattleMgr::FixedUpdate() {
    // From the Finishing phase on nothing is stepped any more, and the scheduler stands still with
    // it.
    if (Main::IsAtPeacefulHome() || IsFinishingBattle()) return;
    BattleState& battle = State();
    if (!Main::IsInReplay())
        OnBattleFixedUpdate(battle);
    else if (const Replay* replay = Main::GetReplay(); replay && !GlobalVars::isInReplayInitialization)
        OnReplayFixedUpdate(battle, *replay);
    battle.stepsCompleted = Main::GetFixedUpdateCount();
}

void BattleMgr::SignalBattleStart(BattleStartReason reason) {
    BattleState& battle = State();
    // The timer and the player may both signal a start. Only the first one counts, since the phase
    // is no longer Scouting after it.
    if (GlobalVars::battlePhase != BattlePhase::Scouting || !HasBattleConfig()) return;
    isSearching = false;
    battle.m_battleState = BattleStateOf(Main::State());
    battle.m_startingFixedUpdateCount = Main::GetFixedUpdateCount();
    // The health must be handed over before the phase changes, because RecordDeath begins to
    // measure damage as soon as the battle rages.
    CaravansDropLoot(battle);
    BattleSession::Enter(BattlePhase::Raging);
    FloodSearchManager::DirtyAllLandmarks();

    if (Main::IsInReplay())
        GlobalVars::isInReplayPausedState = false;
    else
        BattleSession::ReportBattleStart(reason);
    AudioMgr::Play(TagEnum::battle_start);
    AudioMgr::Stream(TagEnum::attack_music);
    NoTroopsZoneManager::Hide();
    BattleScreens::OnBattleStart();
}

void BattleMgr::SetPlayerStartAttack() {
    // Only the first call goes on. The flag has to be set before Note, which does nothing until
    // the player has started the attack.
    if (std::exchange(State().m_playerStartedAttack, true)) return;
    PlayerModel* attacker = GetAttackerModel();
    // Set before Note, so that the save made there includes it.
    if (attacker && Main::ShouldSaveInBattle()) attacker->battleConsumptionHistory.returningFromBattle = true;
    BattleOutcome::Note();
    // A look at the city costs neither the treaty nor the revenge, even if the countdown has run out.
    if (!BattleSession::ChangesDefendersStatus()) return;
    BattleMatchmaker::EndOwnTreaty();
    if (IsRevengeAttack())
        ServerHVMREST::RevengeAttackHistory(BattleSession::AttackerId(), GetDefenderModel()->id(),
                                            BattleSession::AttackerId());
}

bool BattleMgr::DidPlayerStartAttack() {
    return State().m_playerStartedAttack;
}

bool BattleMgr::IsBattleRaging() {
    return GlobalVars::battlePhase == BattlePhase::Raging;
}

bool BattleMgr::ShouldGoToBattleVictoryScreen() {
    return GlobalVars::battlePhase == BattlePhase::Ending || GlobalVars::battlePhase == BattlePhase::Finishing;
}

bool BattleMgr::IsFinishingBattle() {
    // The phases are ordered, so this covers Finishing and whatever comes after it.
    return GlobalVars::battlePhase >= BattlePhase::Finishing;
}

bool BattleSession::IsTimeUp() {
    const PlayerModel* attacker = BattleMgr::GetAttackerModel();
    return attacker && attacker->GetAge() >= FIRST_AGE_WITH_TIME_LIMIT &&
           BattleMgr::GetBattleTimer() >= BattleMgr::GetBattleDuration();
}

float BattleMgr::GetBattleTimer() {
    return State().m_battleTimer;
}

double BattleMgr::GetBattleDuration() {
    const PlayerModel* attacker = GetAttackerModel();
    const double seconds =
        GlobalVars::BATTLE_DURATION + (attacker ? attacker->GetTotalStat(TagEnum::BATTLE_DURATION_BONUS) : 0);
    // The art video mode stretches the battle a hundredfold: 180 seconds with a bonus of 30 become
    // 21,000 instead of 210.
    return GlobalVars::artVideoMode ? seconds * 100 : seconds;
}

double BattleMgr::GetReplayBattleDuration() {
    // The command times include the scouting. A last command at 95 seconds after a search of 30
    // makes a battle of 65.
    return State().m_lastReplayCommandTime - State().m_replaySearchDuration;
}

int32_t BattleMgr::GetStartingFixedUpdateCount() {
    return State().m_startingFixedUpdateCount;
}

int32_t BattleMgr::GetEndingFixedUpdateCount() {
    return State().m_endingFixedUpdateCount;
}

void BattleMgr::WaitSecondsDeterministic(float seconds, Action action) {
    // FixedUpdate doesn't tick the scheduler at a peaceful home, so a waiting action would never
    // run there. It runs at once instead.
    if (Main::IsAtPeacefulHome()) return action();
    BattleSession::Scheduler().WaitForSeconds(seconds, std::move(action));
}

bool BattleMgr::HasDonatedTroops() {
    const EntityRef marker = TagQuery::First(TagEnum::donated_troops_marker);
    if (marker && marker->HasDonatedTroops()) return true;
    // The attacker's model is asked only until the drop. After that only troops still held by the
    // marker count, whatever the model says.
    return !State().m_hasDroppedDonatedTroops && GetAttackerModel()->HasDonatedTroops2();
}

void BattleMgr::OnDonatedTroopsDeployed() {
    State().m_hasDroppedDonatedTroops = true;
}

void BattleMgr::TroopsIdle() {
    // Air units keep their display state, and units that are dead or gone are passed over.
    for (const BattleState::Deployment& troop : State().m_deployedTroops)
        if (troop.unit && !troop.isAir && !troop.unit->IsDead()) troop.unit->ChangeDisplayState(TagEnum::idle);
}

void BattleMgr::TroopsClearPersistentBattleFx() {
    for (const BattleState::Deployment& troop : State().m_deployedTroops)
        if (troop.unit && !troop.unit->IsDead()) troop.unit->RemovePersistentBattleFx();
}

void BattleSession::StopBattleNoise() {
    // Stops all three loops, so a caller needn't know which one is playing.
    for (const TagEnum loop : {TagEnum::small_battle, TagEnum::medium_battle, TagEnum::large_battle})
        AudioMgr::Stop(loop);
}

}  // namespace game
