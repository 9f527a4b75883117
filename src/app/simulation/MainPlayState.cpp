/*
 * Holds the play state in MainContext and answers questions about it. SetCurrentPlayState changes
 * the state, and the queries compare it with one value or combine such comparisons. Some queries
 * also read the battle config, the replay or global flags. The config may be null, so each query
 * that reads it tests it first and then answers as if no battle were set up.
 */
#include "app/Main.h"
#include "app/MainContext.h"
#include "app/lifecycle/ScalabilityMgr.h"
#include "app/saving/MarkedRecords.h"
#include "battle/replay/Replay.h"
#include "battle/session/BattleConfig.h"
#include "config/settings/GlobalVars.h"
#include "services/settings/LocalNotifManager.h"

// The play state (home, visit, battle) and the queries that depend on it.
namespace game {

Main::GamePlayState Main::State() {
    return Context().currentPlayState;
}

Main::GamePlayState Main::GetCurrentPlayState() {
    return State();
}

void Main::SetCurrentPlayState(GamePlayState state) {
    MarkedRecords::Write();  // in the state in which the changes were made
    // Needs both states, so it has to run before the assignment below; after it, State() would
    // give the new one twice.
    LocalNotifManager::OnGameStateChanged(State(), state);
    Context().currentPlayState = state;
    // A change to any other state leaves the start time as it is.
    if (state == GamePlayState::Home) Context().originalBattleStartTime = 0;
}

void Main::SetBattleConfig(std::shared_ptr<BattleConfig> config) {
    Context().currentBattleConfig = std::move(config);
}

bool Main::IsAtPeacefulHome() {
    return State() == GamePlayState::Home;
}

bool Main::IsInReplay() {
    return State() == GamePlayState::Replay;
}

bool Main::IsInFriendlyBattle() {
    return State() == GamePlayState::Attack_Friendly_Battle;
}

bool Main::ShouldApplyCoalitions() {
    const auto& config = Context().currentBattleConfig;
    return config && config->isWorldWar && !config->challengeMessage && !IsInFriendlyBattle() &&
           !IsInFriendlyChallengeReplay();
}

bool Main::IsVisiting() {
    return State() == GamePlayState::Visit;
}

bool Main::IsInSinglePlayerAttack() {
    return State() == GamePlayState::Attack_Single_Player;
}

bool Main::IsCampaignMap() {
    return IsInSinglePlayerAttack();
}

bool Main::IsInMultiplayerPlayerAttack() {
    return State() == GamePlayState::Attack_Multi_Player;
}

bool Main::IsInAttackState() {
    return IsInMultiplayerPlayerAttack() || IsInSinglePlayerAttack() || IsInFriendlyBattle();
}

bool Main::IsAttackingRealPerson() {
    const auto& config = Context().currentBattleConfig;
    // A replay gives false even if its config carries the flag.
    return config && !IsInReplay() && config->isAttackingRealPerson;
}

bool Main::IsInRealMultiplayerPlayerAttack() {
    return IsInMultiplayerPlayerAttack() && IsAttackingRealPerson();
}

bool Main::IsInHomeDefense() {
    const auto& config = Context().currentBattleConfig;
    // Goes by the state noted in the config, not by State(), so the two can differ.
    return config && config->gameState == GamePlayState::Home_Defense;
}

bool Main::IsOnHomeBlob() {
    const auto& config = Context().currentBattleConfig;
    // The Home state alone isn't enough: a config marked in one of these three ways makes the
    // answer false even then.
    const bool isAway = config && (config->isReplay || config->isVisiting || config->isAttackingRealPerson);
    return !isAway && IsAtPeacefulHome();
}

bool Main::ShouldSaveInBattle() {
    return !IsInReplay() && !IsInFriendlyBattle();
}

bool Main::ShouldReplayLogData() {
    const auto& replay = Context().replay;
    return !ScalabilityMgr::IsLowEndDevice() && IsInReplay() && replay && replay->data.HasBattleLog();
}

bool Main::ShouldBattleLogData() {
    return !IsAtPeacefulHome() && !IsInSinglePlayerAttack() && !IsInReplay() && GlobalVars::EnableReplayDebug;
}

bool Main::IsLoggedIn() {
    return Context().isPlayerLoaded;
}

bool Main::IsSimulationRunning() {
    return Context().initSimulationComplete && GlobalVars::isWorldFinishedPopulating;
}

PlayerModel* Main::GetCurrentPlayerModel() {
    const auto& replay = Context().replay;
    // The state can be Replay while no replay is set, so the pointer is tested, too. A replay
    // without an attacker's model falls back to pm(), as does every other state.
    PlayerModel* attacker = IsInReplay() && replay ? replay->data.attackerModel.get() : nullptr;
    return attacker ? attacker : pm();
}

int32_t Main::GetFixedUpdateCount() {
    return Context().fixedUpdateCount;
}

}  // namespace game
