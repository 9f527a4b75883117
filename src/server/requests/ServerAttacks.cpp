/*
 * Reads other cities, reports battles while they run, and stores and fetches attack records and
 * replays. AttackInitiated inserts the record of a battle and flushes it at once; the AHD calls
 * then add events under the same battle id, and these wait in the batch for a later flush. Reports
 * of running battles are dropped unless the battle is for real. Reads go out as requests of their
 * own, and their answers reach the completion as JSON. Replays travel packed as Base64 text, and
 * GetReplayDataBlob turns them back into plain text.
 */
#include "server/requests/ServerAttacks.h"

#include <fmt/format.h>

#include <memory>
#include <utility>

#include "battle/replay/AttackHistoryData.h"
#include "battle/replay/Replay.h"
#include "battle/replay/ReplayCommands.h"
#include "battle/session/BattleState.h"
#include "battle/session/MainBattle.h"
#include "config/settings/ReplaySettings.h"
#include "config/tags/Tag.h"
#include "core/flow/UtilWaits.h"
#include "core/io/UtilJson.h"
#include "core/log/DBG.h"
#include "server/AttackEvent.h"
#include "server/ServerHooks.h"
#include "server/ServerRequests.h"
#include "server/ServerSaves.h"
#include "server/transport/ServerContentTypes.h"

namespace game {
namespace {

using ServerHVMREST::DataAction;
using ServerHVMREST::SuccessAction;

// Asks for one part of a player's city: 5 and "war" give the path "cities/5/war". The waiting
// batches are flushed first, so the player's own earlier changes are handed over before the
// question.
void AskForCity(const char* name, int32_t playerId, const char* part, DataAction OnComplete) {
    ServerHVMREST::FlushAllBatches();
    ServerRequests::Ask(ServerDataTransferHVMREST::Get(name, fmt::format("cities/{}/{}", playerId, part)),
                        std::move(OnComplete));
}

// The server returns a save as the JSON text that its owner sent, so it is parsed here.
DataAction ParsingSave(DataAction OnComplete) {
    return [OnComplete = std::move(OnComplete)](const JsonValue& reply) {
        // AsText gives null when "data" isn't text, and the completion then gets a null value
        // instead of a parsed save.
        const std::string* text = reply["data"].AsText();
        OnComplete(text ? Util::JsonDeserialize(*text) : JsonValue::Null());
    };
}

// Adapts a completion that wants a bool to the OnEnd of a batch action. Only status 200 counts as
// success.
ServerRequests::BlobAction::End TellingSuccess(SuccessAction OnComplete) {
    // An empty action must stay empty. Wrapped in the lambda below, it would look like a valid
    // callback and throw when it is called.
    if (!OnComplete) return {};
    return [OnComplete = std::move(OnComplete)](int32_t status, const JsonValue&) {
        OnComplete(status == ServerStatus::OK);
    };
}

// The step tells the server how far a battle got whose end never comes.
void ReportAttackEvent(int32_t playerId, int32_t battleId, AttackEvent event, JsonValue data) {
    // Battles that aren't for real leave no trace on the server. Each AHD call relies on this test
    // and makes none of its own.
    if (!ServerLayer().IsBattleForReal()) return;
    // The number of the enum value is what the server gets, so renumbering AttackEvent changes the
    // meaning of the reports.
    data.Set("eventType", static_cast<int32_t>(event));
    data.Set("step", BattleMgr::State().stepsCompleted);
    // The battle's id is the key, the same one that AttackInitiated inserts the record with. There
    // is no OnEnd, so callers don't learn whether an event arrived.
    ServerRequests::AddToBatch({.playerId = playerId,
                                .type = PlayerBlobType::AttackHistoryData,
                                .key = std::to_string(battleId),
                                .data = std::move(data)});
}

// Keeps the rolls in the order in which the server lists them.
std::vector<int32_t> ReadRolls(const JsonValue& list) {
    std::vector<int32_t> rolls;
    for (const JsonValue& roll : list.Items()) rolls.push_back(roll.ToInt());
    return rolls;
}

}  // namespace

// The only one of the city reads whose answer holds a save as text, and so the only one that needs
// ParsingSave.
void ServerHVMREST::GetPlayerBlob(int32_t playerId, DataAction OnComplete) {
    AskForCity("GetPlayerBlob", playerId, "model", ParsingSave(std::move(OnComplete)));
}

void ServerHVMREST::GetPlayerObjects(int32_t playerId, DataAction OnComplete) {
    AskForCity("GetPlayerObjects", playerId, "objects", std::move(OnComplete));
}

void ServerHVMREST::GetServerModelData(int32_t playerId, DataAction OnComplete) {
    AskForCity("GetServerModelData", playerId, "server", std::move(OnComplete));
}

void ServerHVMREST::GetFriendlyBattleSnapshot(int32_t userId, int32_t allianceId, DataAction OnComplete) {
    // The temporary string lives until the end of this statement, which is long enough because
    // AskForCity formats the path before it returns. Player 5 and alliance 9 give
    // "cities/5/challenge/9".
    AskForCity("GetFriendlyBattleSnapshot", userId, fmt::format("challenge/{}", allianceId).c_str(),
               std::move(OnComplete));
}

void ServerHVMREST::GetWorldWarSnapshot(int32_t playerId, DataAction OnComplete) {
    AskForCity("GetWorldWarSnapshot", playerId, "war", std::move(OnComplete));
}

// Sends the status as the body and passes on only whether it worked. Unlike the reads above, it
// leaves the waiting batches alone.
void ServerHVMREST::LookAtCity(int32_t playerId, const JsonValue& status, SuccessAction OnComplete) {
    ServerRequests::AskWhether(
        ServerDataTransferHVMREST::Post("LookAtCity", fmt::format("cities/{}/look", playerId), status),
        std::move(OnComplete));
}

// Opens the battle's record on the server and gets the results of the rolls in return. When the
// battle isn't for real or there is no replay, it returns without ever calling OnComplete, so
// callers mustn't depend on an answer.
void ServerHVMREST::AttackInitiated(int32_t playerId, int32_t battleId, RollsAction OnComplete) {
    const Replay* replay = Main::GetReplay();
    if (!ServerLayer().IsBattleForReal() || !replay) return;
    // This is shared with the battle, so the replay id and the versions set below stay in its
    // record. They must be set before GetSaveObject, or the inserted record would lack them.
    const std::shared_ptr<AttackHistoryData> record = BattleMgr::GetAttackHistoryData();
    record->replayId = replay->GetUniqueId();
    record->replayVer = GlobalVars::ReplayDataVersion;
    // The same version number again, as text: 42 is stored as 42 above and as "42" here.
    record->gameDataVersion = std::to_string(GlobalVars::ReplayDataVersion);
    ServerRequests::AddToBatch(
        {.playerId = playerId,
         .type = PlayerBlobType::AttackHistoryData,
         .verb = "insert",
         .key = std::to_string(battleId),
         .data = JsonValue::MakeMap(
             {{"record", record->GetSaveObject()}, {"replayData", ContentType::PackAsBase64(replay->data.GetJson())}}),
         .OnEnd = [OnComplete = std::move(OnComplete)](int32_t, const JsonValue& data) {
             // The status is ignored: the completion gets whatever rolls the answer holds, and no
             // sign of success or failure.
             OnComplete(ReadRolls(data["award_trade_good_roll_results"]), ReadRolls(data["fragment_roll_results"]));
         }});
    // Sends the insert now instead of leaving it for a later flush, because the rolls come only
    // with the answer.
    FlushAllBatches();
}

// Sends at most one event: 500 of GOLD becomes a GoldStolen event with {"goldStolen": 500}. Any
// resource other than the three below is silently ignored.
void ServerHVMREST::AHDResourceStolen(int32_t playerId, int32_t battleId, TagEnum resource, int32_t amount) {
    // Capturing by reference is fine because the lambda runs only before this method returns.
    const auto report = [&](AttackEvent event, const char* key) {
        ReportAttackEvent(playerId, battleId, event, JsonValue::MakeMap({{key, amount}}));
    };
    if (resource == TagEnum::GOLD) report(AttackEvent::GoldStolen, "goldStolen");
    if (resource == TagEnum::FOOD) report(AttackEvent::FoodStolen, "foodStolen");
    if (resource == TagEnum::OIL) report(AttackEvent::OilStolen, "oilStolen");
}

// Tags are sent as their text, not as enum numbers, here and in the other events.
void ServerHVMREST::AHDTradeGoodStolen(int32_t playerId, int32_t battleId, TagEnum tradeGood, int32_t count) {
    ReportAttackEvent(playerId, battleId, AttackEvent::TradeGoodsStolen,
                      JsonValue::MakeMap({{"tradeGoodsStolen", ToText(tradeGood)}, {"count", count}}));
}

void ServerHVMREST::AHDTroopsUsed(int32_t playerId, int32_t battleId, const TroopModel& unit) {
    ReportAttackEvent(playerId, battleId, AttackEvent::TroopUsed,
                      JsonValue::MakeMap({{"troop", unit.GetSaveObject()}}));
}

// Tactics of troops and other tactics have the same data, and only the event type tells them
// apart.
void ServerHVMREST::AHDTacticUsed(int32_t playerId, int32_t battleId, TagEnum tactic, int32_t level, bool isTroop) {
    ReportAttackEvent(playerId, battleId, isTroop ? AttackEvent::TroopTacticUsed : AttackEvent::TacticUsed,
                      JsonValue::MakeMap({{"tactic", ToText(tactic)}, {"level", level}}));
}

void ServerHVMREST::AHDDamageUpdate(int32_t playerId, int32_t battleId, int32_t delta) {
    ReportAttackEvent(playerId, battleId, AttackEvent::Damage, JsonValue::MakeMap({{"damage", delta}}));
}

void ServerHVMREST::AHDStarUpdate(int32_t playerId, int32_t battleId, int32_t delta, TagEnum starKind) {
    ReportAttackEvent(playerId, battleId, AttackEvent::Star,
                      JsonValue::MakeMap({{"stars", delta}, {"starType", ToText(starKind)}}));
}

// Both changes go in a single event, so the server gets them together.
void ServerHVMREST::AHDTroopDestroyed(int32_t playerId, int32_t battleId, int32_t delta, int32_t defenseRewardDelta) {
    ReportAttackEvent(playerId, battleId, AttackEvent::TroopDestroyed,
                      JsonValue::MakeMap({{"troopsDestroyed", delta}, {"defenseReward", defenseRewardDelta}}));
}

void ServerHVMREST::AHDRefundUpdate(int32_t playerId, int32_t battleId, int32_t percent) {
    ReportAttackEvent(playerId, battleId, AttackEvent::Refund, JsonValue::MakeMap({{"boost_storage_refund", percent}}));
}

void ServerHVMREST::AHDBonusNationalTradeGood(int32_t playerId, int32_t battleId, TagEnum tradeGood) {
    ReportAttackEvent(playerId, battleId, AttackEvent::BonusNationalTradeGood,
                      JsonValue::MakeMap({{"collectibleType", ToText(tradeGood)}}));
}

// The command is turned into its save object right away, so the reference needn't outlive the
// call.
void ServerHVMREST::AHDAddReplayCommand(int32_t playerId, int32_t battleId, const IReplayCommand& command,
                                        int32_t commandTime) {
    ReportAttackEvent(playerId, battleId, AttackEvent::ReplayCommand,
                      JsonValue::MakeMap({{"command", command.GetSaveObject()}, {"commandTime", commandTime}}));
}

// Stores a complete attack, record and replay together, as a request of its own instead of a batch
// of events. It is marked as a save and goes through ServerSaves, unlike the other requests here.
void ServerHVMREST::InsertAttackHistory(int32_t playerId, const JsonValue& record, const JsonValue& replay,
                                        DataAction OnComplete) {
    FlushAllBatches();
    std::string body = Util::JsonSerialize(JsonValue::MakeMap({{"record", record}, {"replay", replay}}));
    // Even an empty JSON map has the text "{}", so an empty body means that serializing failed.
    // Nothing is sent then, and the request ends without data.
    if (body.empty()) return ServerRequests::EndWithoutData(std::move(OnComplete));
    auto request = ServerDataTransferHVMREST::Post("InsertAttackHistory", fmt::format("users/{}/attacks", playerId));
    // The body is set by hand because it is already serialized and needs this packed form; that is
    // why Post gets no body above.
    request->BodyKind = ServerBody::JSON_GZIP_BASE64;
    request->Body = std::move(body);
    request->BecomeSave();
    ServerSaves::Send(std::move(request), [OnComplete = std::move(OnComplete)](const ServerTransportData& reply) {
        // ServerSaves hands over the whole reply, and GiveData passes it on in the form that a
        // DataAction takes.
        ServerRequests::GiveData(reply, OnComplete);
    });
}

// The completion gets the value of "attacks", not the whole answer.
void ServerHVMREST::LoadFullAttackHistory(int32_t playerId, DataAction OnComplete) {
    ServerRequests::Ask(
        ServerDataTransferHVMREST::Get("LoadFullAttackHistory", fmt::format("users/{}/attacks", playerId)),
        [OnComplete = std::move(OnComplete)](const JsonValue& data) { OnComplete(data["attacks"]); });
}

// Only queued: it is sent with the next flush, and no result is reported.
void ServerHVMREST::RevengeAttackHistory(int32_t playerId, int32_t attackerId, int32_t defenderId) {
    ServerRequests::AddToBatch({.playerId = playerId,
                                .type = PlayerBlobType::AttackHistoryRevenge,
                                .data = JsonValue::MakeMap({{"attackerId", attackerId}, {"defenderId", defenderId}})});
}

// The record is found by its timestamp, which serves as the key, so no data is needed. OnComplete
// may be empty, and otherwise runs only when the batch has ended.
void ServerHVMREST::ClaimAttackHistoryReward(int32_t playerId, const AttackHistoryData& record,
                                             SuccessAction OnComplete) {
    ServerRequests::AddToBatch({.playerId = playerId,
                                .type = PlayerBlobType::AttackHistoryRedeeem,
                                .key = record.timestamp,
                                .OnEnd = TellingSuccess(std::move(OnComplete))});
}

// Bypasses ReportAttackEvent, so it is queued without the test for a real battle and without a
// step or an event type. An empty list of tactics is still sent.
void ServerHVMREST::CompleteSingleCampaign(int32_t playerId,
                                           const std::vector<std::pair<TagEnum, int32_t>>& tacticsAndLevels) {
    JsonValue::List tactics;
    for (const auto& [tactic, level] : tacticsAndLevels)
        tactics.push_back(JsonValue::MakeMap({{"tactic", ToText(tactic)}, {"level", level}}));
    ServerRequests::AddToBatch({.playerId = playerId,
                                .type = PlayerBlobType::AttackHistoryData,
                                .verb = "completeCampaign",
                                .data = JsonValue::MakeMap({{"troopTactics", std::move(tactics)}})});
}

// Starts with -1 for both ids, then replaces attacker and defender as a whole with those of the
// record.
std::shared_ptr<Replay> ServerHVMREST::GetReplay(const AttackHistoryData& record) {
    const std::shared_ptr<Replay> replay = GetReplay(record.replayUrl, -1, -1);
    replay->attacker = record.attacker;
    replay->defender = record.attackee;
    return replay;
}

// Only builds the object and asks the server for nothing. The address may be missing, and the
// replay's data has to be fetched separately.
std::shared_ptr<Replay> ServerHVMREST::GetReplay(std::optional<std::string> url, int32_t attackerId,
                                                 int32_t defenderId) {
    const auto replay = std::make_shared<Replay>();
    replay->m_replayUrl = std::move(url);
    replay->attacker.id = attackerId;
    replay->defender.id = defenderId;
    return replay;
}

// The address may come from another player's message, so only the replay's number is taken from it.
void ServerHVMREST::GetReplayDataBlob(const std::string& url, std::function<void(const std::string&)> OnComplete) {
    constexpr float SECONDS_OF_PATIENCE = 15;  // a request waits in its queue for as long as the server is away
    // Two callers share this handler, the reply and the timer, and each holds its own copy. The
    // flag is behind a shared_ptr so that the copies see the same one; a plain bool would let
    // OnComplete run twice.
    const auto unpack = [OnComplete = std::move(OnComplete),
                         isSettled = std::make_shared<bool>(false)](const JsonValue& data) {
        // The first call finds false, leaves true behind and goes on. A later one finds true and
        // stops, so a reply that comes after the timeout is dropped.
        if (std::exchange(*isSettled, true)) return;
        const std::string* packed = data["replayData"].AsText();
        // Missing data and data that can't be unpacked both end as an empty text, which is the
        // only sign of failure.
        OnComplete(packed ? ContentType::UnpackBase64(*packed).value_or("") : "");
    };
    // Takes what follows the last slash: an address ending in "replays/123" gives 123. Without a
    // slash, npos + 1 wraps to 0 and the whole text is tried.
    const int64_t number = JsonValue(url.substr(url.rfind('/') + 1)).ToLong(-1);
    const std::string path = fmt::format("replays/{}", number);
    // The address must end in the path rebuilt from the number, so "replays/007", read as 7, fails
    // against "replays/7". Negative numbers are refused as well, including the -1 used as a
    // fallback above.
    if (!(url.starts_with("http://") || url.starts_with("https://")) || number < 0 || !url.ends_with(path)) {
        DBG::Log("This isn't a valid replay address", DBG::WARN, DBG::Server);
        return ServerRequests::EndWithoutData(unpack);
    }
    FlushAllBatches();
    ServerRequests::Ask(ServerDataTransferHVMREST::Get("GetReplayDataBlob", path), unpack);
    // The timer only stops the waiting and doesn't cancel the request. If the reply came first,
    // the flag makes this call do nothing.
    Util::WaitSeconds(SECONDS_OF_PATIENCE, [unpack] { unpack(JsonValue::Null()); });
}

// Packs the text in the same way as the replay in AttackInitiated. The empty completion means that
// nobody learns whether the log arrived.
void ServerHVMREST::LogReplayData(const std::string& name, const std::string& text) {
    const JsonValue log = JsonValue::MakeMap({{"name", name}, {"data", ContentType::PackAsBase64(text)}});
    ServerRequests::Ask(ServerDataTransferHVMREST::Post("LogReplayData", "replaylogs", log), {});
}

}  // namespace game
