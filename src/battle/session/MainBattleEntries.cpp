/*
 * Opens battles, replays and visits by filling in a BattleConfig and passing it to
 * BattleMgr::Start; it also starts and stops scripted sequences and picks the campaign. BeginEntry
 * is the common first step: it takes the inStartPlayerAttack flag, drops the old replay and
 * flushes queued saves. BeginMapEntry and BeginPlayerEntry build on it for local maps and for
 * opponents with a player id. A null configuration means that the entry was refused, and its
 * caller has to return without starting anything. AbandonBattle, on the way home, clears the flag
 * again.
 */
#include <utility>

#include "app/MainContext.h"
#include "app/loading/WinMgrLoading.h"
#include "app/saving/MainSaving.h"
#include "battle/campaign/CampaignMgr.h"
#include "battle/paths/FloodSearchManager.h"
#include "battle/replay/Replay.h"
#include "battle/session/BattleConfig.h"
#include "battle/session/BattleMgr.h"
#include "battle/session/ISequence.h"
#include "battle/session/MainBattle.h"
#include "config/settings/GlobalVars.h"
#include "config/settings/LoggingSettings.h"
#include "core/io/UtilEncoding.h"
#include "core/log/UtilSplunk.h"
#include "player/PlayerModel.h"
#include "presentation/input/GameInputArbitrator.h"
#include "social/chat/ChatMessages.h"
#include "ui/manager/WinMgr.h"
#include "ui/manager/WinMgrHiding.h"
#include "ui/manager/WinMgrModes.h"

// Each way into a battle world builds its configuration and hands it to the battle manager.
namespace game {
namespace {

constexpr float SECONDS_TO_LOAD_PRACTICE = 2;

using ConfigPtr = std::shared_ptr<BattleConfig>;

// Null while another entry is loading: a double tap starts one battle.
ConfigPtr BeginEntry(GamePlayState state, const PlayerID& defender) {
    // The exchange sets the flag and returns its old value in one step, so the first caller goes
    // on and a second one gets null. Nothing below runs for a refused entry, which leaves the
    // current replay and the save queues as they are.
    if (std::exchange(GlobalVars::inStartPlayerAttack, true)) return nullptr;
    MainContext& main = Main::Context();
    main.replay.reset();
    Main::FlushPersistenceQueues();
    auto config = std::make_shared<BattleConfig>();
    config->gameState = state;
    config->playerId = defender;
    // The local player is the default attacker; StartReplay replaces this with the recorded one.
    config->attackerModel = main.pm;
    return config;
}

// A local map is named by localMapLoadId, so the player's own id fills the place of the defender.
ConfigPtr BeginMapEntry(GamePlayState state, const std::string& map) {
    const ConfigPtr config = BeginEntry(state, Main::pm()->GetPlayerID());
    if (!config) return nullptr;
    config->localMapLoadId = map;
    config->isSinglePlayerAttack = state == GamePlayState::Attack_Single_Player;
    return config;
}

ConfigPtr BeginPlayerEntry(GamePlayState state, const PlayerID& opponent, bool isWorldWar) {
    const ConfigPtr config = BeginEntry(state, opponent);
    if (!config) return nullptr;
    // The fraction of the time is cut off: 1234.9 gives the seed 1234.
    config->startingRandomSeed = engine::RoundTowardZero(Main::getUnwarpedTime());
    // HasAttackToReport needs saveReplay together with isAttackingRealPerson, so an entry that
    // must not be reported has to clear saveReplay afterwards, as StartPlayerAttack does for the
    // own city.
    config->isAttackingRealPerson = config->gatherHomeTroops = config->saveReplay = config->timedDecision = true;
    config->isWorldWar = isWorldWar;
    return config;
}

}  // namespace

void Main::StartReplay(std::shared_ptr<Replay> replay, std::shared_ptr<AttackHistoryData> record, Action OnComplete,
                       bool isWorldWar, bool isFriendly) {
    // Tested before BeginEntry takes the flag; a return after it would keep later entries locked
    // out.
    if (!replay || WinMgr::IsActive(WindowId::mapEditorWin) || GlobalVars::inMapEditorMode) return;
    const ConfigPtr config = BeginEntry(GamePlayState::Replay, replay->defender);
    if (!config) return;
    FloodSearchManager::DirtyAllLandmarks();
    // Has to follow BeginEntry, which resets the context's replay. The parameter holds its own
    // reference, so watching the same replay again doesn't destroy it in between.
    Context().replay = config->replay = replay;
    config->isReplay = true;
    config->attackerModel = replay->data.attackerModel;
    config->defenderModel = replay->data.defenderModel;
    config->isWorldWar = isWorldWar;
    config->onReplayComplete = std::move(OnComplete);
    // An empty message is enough here, as the pointer being set is what marks the battle as a
    // challenge; SaveReplayAndAttackResult tests it the same way.
    if (isFriendly) config->challengeMessage = std::make_shared<ChallengeMessage>();

    const std::string url = Util::EscapeStringValue(replay->m_replayUrl.value_or(""));
    DBG::Log("Replay url: {0}", url);
    if (GlobalVars::WriteToSplunk && !url.empty()) Util::ForceSplunkLog("replay=" + url, false, DBG::SEVERE);
    BattleMgr::Start(config, nullptr, std::move(record));
}

// Sets saveReplay, but neither of the two opponent flags that HasAttackToReport asks for besides
// it.
void Main::StartPredefinedMapAttack(const std::string& map) {
    const ConfigPtr config = BeginMapEntry(GamePlayState::Attack_Single_Player, map);
    if (!config) return;
    config->gatherHomeTroops = config->saveReplay = true;
    BattleMgr::Start(config, nullptr, nullptr);
}

void Main::StartPredefinedSingleplayMapAttack_PredefinedTroops(const std::string& map, bool isCTWEvent,
                                                               const std::string& ftue) {
    const ConfigPtr config = BeginMapEntry(GamePlayState::Attack_Single_Player, map);
    if (!config) return;
    config->isCTWEvent = isCTWEvent;
    config->ftue = ftue;
    BattleMgr::Start(config, nullptr, nullptr);
}

// Takes the seed from the caller and not from the clock, so a test can be repeated with the same
// one. The isFakeMultiplayerAttack flag also makes the result unranked, which keeps the server's
// reply from changing the league.
void Main::StartFakeMultiplayerAttack(const std::string& map, int32_t seed) {
    const ConfigPtr config = BeginMapEntry(GamePlayState::Attack_Multi_Player, map);
    if (!config) return;
    GlobalVars::isDoingCombatTest = true;
    config->isFakeMultiplayerAttack = config->saveReplay = config->timedDecision = true;
    config->startingRandomSeed = seed;
    BattleMgr::Start(config, nullptr, nullptr);
}

void Main::StartPlayerAttack(const PlayerID& opponent, std::vector<int32_t> ratingDeltas,
                             std::shared_ptr<PlayerStatusModel> status, bool isRevenge, int32_t lossRatingDelta) {
    // The id decides between practice and a real attack, and with it the game state, the loading
    // bar and whether the result is reported.
    const bool isOwnCity = opponent.id == pm()->id();
    const ConfigPtr config = BeginPlayerEntry(
        isOwnCity ? GamePlayState::Attack_Friendly_Battle : GamePlayState::Attack_Multi_Player, opponent, false);
    if (!config) return;
    if (isOwnCity) WinMgr::RegisterLoadingBar(SECONDS_TO_LOAD_PRACTICE);
    config->saveReplay = !isOwnCity;
    config->rating_deltas = std::move(ratingDeltas);
    config->loss_rating_delta = lossRatingDelta;
    config->isRevenge = isRevenge;
    BattleMgr::Start(config, std::move(status), nullptr);
}

// Unlike StartPlayerAttack, it doesn't compare ids: the state is Attack_Multi_Player for whatever
// opponent is passed.
void Main::StartWorldWarPlayerAttack(const PlayerID& opponent, std::shared_ptr<PlayerStatusModel> status) {
    if (const ConfigPtr config = BeginPlayerEntry(GamePlayState::Attack_Multi_Player, opponent, true))
        BattleMgr::Start(config, std::move(status), nullptr);
}

void Main::StartPlayerVisit(const PlayerID& player, bool isWorldWar) {
    if (WinMgr::IsWorldWarActive()) WinMgr::HideWorldWar();
    GameInputArbitrator::OnOpenWindow();
    // In the map editor BeginEntry isn't even called, so the entry flag stays free.
    const ConfigPtr config = GlobalVars::inMapEditorMode ? nullptr : BeginEntry(GamePlayState::Visit, player);
    if (!config) return;
    if (!isWorldWar) WinMgr::RegisterLoadingBar(5);
    config->isVisiting = true;
    config->isWorldWar = isWorldWar;
    BattleMgr::Start(config, nullptr, nullptr);
}

// The challenge travels in the configuration until the result is saved, when TellChallenge adds
// the outcome to it.
void Main::StartFriendlyBattle(const PlayerID& opponent, int32_t layout, bool isWorldWar,
                               std::shared_ptr<ChallengeMessage> challenge) {
    const ConfigPtr config = BeginPlayerEntry(GamePlayState::Attack_Friendly_Battle, opponent, isWorldWar);
    if (!config) return;
    WinMgr::RegisterLoadingBar(SECONDS_TO_LOAD_PRACTICE);
    config->baseLayout = layout;
    config->challengeMessage = std::move(challenge);
    BattleMgr::Start(config, nullptr, nullptr);
}

// The sequence is registered before it starts, so code that runs inside Start already finds it. It
// must not be null.
void Main::StartSequence(std::shared_ptr<ISequence> sequence) {
    Context().currentSequence = sequence;
    sequence->Start();
}

// The context lets go of the sequence before Stop runs, so a nested call finds nothing to stop.
// The local pointer keeps the object alive until Stop returns, and without a sequence nothing
// happens.
void Main::StopSequence() {
    if (const auto sequence = std::exchange(Context().currentSequence, nullptr)) sequence->Stop();
}

// Turns an age's name into a campaign index: "iron" sets 3, while "stone" and "dawn" reset the
// campaigns. A name that is not in the table changes nothing.
void Main::SetCampaign(std::string_view campaign) {
    static constexpr std::pair<std::string_view, int> CAMPAIGNS[] = {
        {"bronze", 2},    {"iron", 3},          {"classical", 4},  {"medieval", 4},
        {"gunpowder", 4}, {"enlightenment", 4}, {"industrial", 4}, {"global", 4}};
    if (campaign == "stone" || campaign == "dawn") return CampaignMgr::ResetCampaigns();
    for (const auto& [name, index] : CAMPAIGNS)
        if (name == campaign) return CampaignMgr::SetCampaign(index);
}

}  // namespace game
