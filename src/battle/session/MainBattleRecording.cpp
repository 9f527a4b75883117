/*
 * Gives access to the replay that is being recorded or watched, adds commands to it and reports a
 * finished attack to the server. SaveReplayAndAttackResult fills in the attack record, sends it
 * along with the recording, and uses the reply to update the league, the record, refused payments
 * and a friend's challenge before the caller hears of it. TryShareReplay depends on that path,
 * since the replay's URL can come from the reply.
 */
#include "app/MainContext.h"
#include "app/saving/MainSaving.h"
#include "battle/replay/AttackHistoryData.h"
#include "battle/replay/Replay.h"
#include "battle/session/BattleConfig.h"
#include "battle/session/BattleState.h"
#include "battle/session/MainBattle.h"
#include "config/settings/GlobalVars.h"
#include "config/settings/ReplaySettings.h"
#include "config/tags/Tag.h"
#include "content/texts/MiscMessageMgr.h"
#include "core/log/DBG.h"
#include "player/PlayerModel.h"
#include "progression/collections/Collectible.h"
#include "server/requests/ServerAttacks.h"
#include "social/alliance/windows/WinMgrAlliance.h"
#include "social/assistance/RefusedPayments.h"
#include "social/chat/ChatMessages.h"
#include "social/chat/ChatMgr.h"
#include "social/leagues/LeagueMgr.h"
#include "ui/manager/WinMgrHiding.h"
#include "ui/manager/WinMgrState.h"
#include "ui/popups/GlobalMessage.h"
#include "ui/toolkit/UIMarkup.h"

// The recording of the running battle, and the result that goes to the server with it.
namespace game {
namespace {

// False for a null configuration, and false again after the first report, because
// SaveReplayAndAttackResult then clears saveReplay.
bool HasAttackToReport(const BattleConfig* config) {
    return config && config->saveReplay && (config->isAttackingRealPerson || config->isFakeMultiplayerAttack) &&
           Main::IsInAttackState() && BattleMgr::ValidBattleData() && BattleMgr::DidPlayerStartAttack() &&
           Main::IsLoggedIn() && !Main::pm()->IsInFTUE();
}

// The three league keys count only together: if one is missing, all of them read as -1. A reply
// with only a leagueId of 5 therefore moves a player out of league 5 to -1. A new season alone
// doesn't cause a join, as only id and division are compared.
void TakeLeagueFromResult(const JsonValue& reply) {
    const bool isComplete = reply.Has("leagueId") && reply.Has("leagueDivision") && reply.Has("leagueSeason");
    const auto read = [&](const char* key) { return isComplete ? reply[key].ToInt(-1) : -1; };
    const LeagueObj& league = Main::pm()->GetLeague();
    if (read("leagueId") != league.id || read("leagueDivision") != league.division)
        LeagueMgr::JoinLeague(read("leagueId"), read("leagueDivision"), read("leagueSeason"), true);
}

// Copies into the record what only the server knows. A reply without a text for replayUrl leaves
// the record's old value in place.
void TakeResultReply(const JsonValue& reply, AttackHistoryData& record) {
    if (!GlobalVars::LeagueDebug) TakeLeagueFromResult(reply);
    if (record.isWorldWar && reply["overflow"].ToBool() &&
        Main::pm()->GetTotalStat(TagEnum::STAT_FTUE_WORLD_WAR_VICTORY_LOOT) > 0)
        WinMgr::State().showCommandPostOverflowFTUE = true;
    if (reply["replayUrl"].IsText()) record.replayUrl = reply["replayUrl"].ToText();
    if (reply.Has("orvaneNatTradeGood"))
        record.orvaneNatTradeGood = {Collectible::GetCombatNationalTradeGoodType(record.defenderNation),
                                     reply["orvaneNatTradeGood"].ToInt()};
}

// Loot that was taken when the city's owner was home already, and goods whose answers came too late.
void TakeWhatIsOwed(const JsonValue& records, int32_t battleId) {
    // The reply may arrive when the player has left or is in another battle. The loot is then not
    // put into the battle on screen, but GiveBack still runs for each record.
    const bool isShown = BattleMgr::ValidBattleData() && BattleMgr::GetUniqueId() == battleId;
    for (const JsonValue& record : records.Items()) {
        const JsonValue& left = record["spend"]["given"];
        if (isShown && left.IsMap())
            BattleSession::LeaveLoot(Tag::GetTagFromString(left["resource"].ToText()), left["amount"].ToInt());
        RefusedPayments::GiveBack(record);
    }
}

// A negative star count is passed on as zero, so -1 is told as 0 stars. The message is released
// only after the result has been added.
void TellChallenge(ChallengeMessage& challenge, const AttackHistoryData& record) {
    challenge.AddResult({.attackerId = record.attacker.id,
                         .stars = std::max(record.starsWon, 0),
                         .damage = record.damage,
                         .userName = record.attacker.name,
                         .battleDuration = record.attackLength});
    challenge.Release();
}

// Returns false so that TryShareReplay can show the reason and refuse in a single statement.
bool RefuseSharing(const std::string& why) {
    GlobalMessage::Add(why);
    return false;
}

}  // namespace

Replay* Main::GetReplay() {
    return Context().replay.get();
}

int32_t Main::GetCurrentReplayId() {
    return GetReplay() ? GetReplay()->GetUniqueId() : -1;
}

bool Main::HasReplayAttackStarted() {
    return GetReplay() && GetReplay()->HasAttackStarted();
}

// A defender with the id -1 marks a single-player city. Without a defender's model the answer is
// false.
bool Main::IsWatchingSinglePlayerReplay() {
    const PlayerModel* defender = BattleMgr::GetDefenderModel();
    return IsInReplay() && defender && defender->id() == -1;
}

bool Main::IsInFriendlyChallengeReplay() {
    return IsInReplay() && GetReplay() && GetReplay()->IsFriendlyChallenge();
}

// Zero stands for a start that was not set; the current time is returned instead, so the answer
// then moves on with each call.
double Main::GetOriginalBattleStartTime() {
    const double start = Context().originalBattleStartTime;
    return start != 0 ? start : getTime();
}

// The command is stamped with the current fixed step, the count by which RunBattleInputs drives
// Replay::Tick. Without a recording it is dropped.
void Main::AddReplayCommand(std::shared_ptr<IReplayCommand> command) {
    if (GetReplay() && !IsInReplay()) GetReplay()->data.AddCommand(std::move(command), GetFixedUpdateCount());
}

// Calls OnComplete at once with null when there is nothing to report, and otherwise from the
// server's reply. The function must not be empty, as it is called without a test.
void Main::SaveReplayAndAttackResult(std::function<void(std::shared_ptr<AttackHistoryData>)> OnComplete) {
    BattleConfig* config = BattleMgr::GetBattleConfig();
    if (!HasAttackToReport(config)) return OnComplete(nullptr);
    config->saveReplay = false;  // saves it only once
    Context().attackHistoryDirty = true;
    // The streamed recording is closed before GetSaveObject reads the replay further down.
    BattleMgr::EndStreamedReplayRecording();

    const std::shared_ptr<AttackHistoryData> record = BattleMgr::GetAttackHistoryData();
    // These fields have to be set before GetSaveObject, or they would be missing from what is
    // sent.
    record->replayId = GetCurrentReplayId();
    record->replayVer = GlobalVars::ReplayDataVersion;
    record->gameDataVersion = std::to_string(GlobalVars::ReplayDataVersion);
    record->configSwitchStatesBitVector = GlobalVars::GenerateReplayConfigSwitchDependencyFlags();
    // A challenge or a test attack is sent as well, but the reply must not change the league, nor
    // does the result list received goods.
    const bool isRanked = !config->challengeMessage && !config->isFakeMultiplayerAttack;
    JsonValue result = record->GetSaveObject();
    if (isRanked && !record->isWorldWar) result.Set("receivedGoods", BattleSession::GetReceivedGoods());
    // The callback holds the record and the challenge by shared pointer and not the configuration,
    // which may have been reset by the time the reply comes.
    ServerHVMREST::InsertAttackHistory(
        pm()->id(), result, GetReplay() ? GetReplay()->GetSaveObject() : JsonValue(),
        [record, isRanked, OnComplete, challenge = config->challengeMessage](const JsonValue& reply) {
            DBG::Log("Attack history save complete");
            if (isRanked && !reply.IsNull()) TakeResultReply(reply, *record);
            TakeWhatIsOwed(reply["refusedPayments"], record->uniqueId);
            if (challenge) TellChallenge(*challenge, *record);
            // Comes last, so the caller sees the record with the URL and goods from the reply. It
            // is also reached when the reply is null.
            OnComplete(record);
        });
}

// Refuses in order: no chat connection, sharing switched off, cooldown, and a record without a
// URL. Only the second and third show the player a message. World war replays need both switches
// to be on.
bool Main::TryShareReplay(const std::shared_ptr<AttackHistoryData>& record) {
    if (!ChatMgr::IsChatConnected()) return false;
    if (!GlobalVars::shareReplaysEnabled || (record && record->isWorldWar && !GlobalVars::shareWorldWarReplaysEnabled))
        return RefuseSharing(MiscMessageMgr::GetWithLoc("service_unavailable_body"));
    if (!pm()->CanShareReplay())
        return RefuseSharing(TextFormat::Format(MiscMessageMgr::GetWithLoc("replay_share_on_cooldown"),
                                                UIMarkup::GetTimeString(pm()->ReplayShareCooldownRemaining())));
    if (!record || record->replayUrl.value_or("").empty()) {
        DBG::Log("Unable to share replay as attack history data was null, or did not contain a valid replay URL.",
                 DBG::WARN);
        return false;
    }
    WinMgr::HideLeaderboard();
    WinMgr::SendReplayMessage(record);
    // Starts the cooldown that CanShareReplay checks; saving the model lets it outlast the
    // session.
    pm()->SetReplayShareTime();
    SavePlayerModel();
    return true;
}

}  // namespace game
