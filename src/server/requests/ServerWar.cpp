/*
 * Talks to the war service: reading wars, searching for an opponent, donating, spying, locking a
 * target and taking the loot. Most calls build a body and pass it through AskWarService or
 * ChangeWar to SendMessage, which flushes waiting saves, adds the common fields and sends it.
 * SendToWar then reduces the reply to one WarStatus number for the caller's handler.
 * SetWorldWarStatus and WorldWarRequestAttackLock use paths of their own and flush for themselves.
 * The loot functions only queue entries in the save batch, as does the second half of a troop
 * donation.
 */
#include "server/requests/ServerWar.h"

#include <fmt/format.h>

#include <utility>

#include "app/Main.h"
#include "battle/army/TroopModel.h"
#include "battle/replay/AttackHistoryData.h"
#include "battle/tactics/SpellBucket.h"
#include "content/texts/MiscMessageMgr.h"
#include "core/io/UtilEncoding.h"
#include "core/io/UtilJson.h"
#include "core/log/DBG.h"
#include "player/PlayerModel.h"
#include "server/ServerHooks.h"
#include "server/ServerRequests.h"
#include "server/transport/ServerContentTypes.h"
#include "social/war/WorldWarConfig.h"
#include "social/war/WorldWarHistoryData.h"
#include "social/war/WorldWarMgr.h"
#include "ui/popups/GlobalMessage.h"
#include "ui/toolkit/UIMarkup.h"

namespace game {
namespace {

using ServerTransfer = ServerDataTransferHVMREST;
using WarEnd = std::function<void(int32_t status, const JsonValue& data)>;

// The envelope of a good answer is OK, and its data has the war service's own status.
WarEnd ReadingStatus(ServerHVMREST::WarStatusAction OnComplete, const char* failure) {
    // The failure text is kept as a bare pointer and read when the answer comes, so it must
    // outlive the request; string literals do. The data is dropped, since these callers need just
    // the status.
    return [OnComplete = std::move(OnComplete), failure](int32_t status, const JsonValue&) {
        if (status != WarStatus::DONE)
            DBG::Log("Failed to {0} in world war: status code {1}", DBG::WARN, DBG::Server, failure, status);
        // WorldWarRemoveCoalition passes no callback, so a failure there is only logged.
        if (OnComplete) OnComplete(status);
    };
}

// Brings both layers of status down to one number. If the envelope fails CheckStatus, or its data
// has no readable "status", the handler gets NO_ANSWER. It therefore runs after failures too, and
// must look at the status before it trusts the data.
void SendToWar(ServerTransportDataPtr request, WarEnd OnEnd) {
    ServerRequests::Send(std::move(request), [OnEnd = std::move(OnEnd)](const ServerTransportData& reply) {
        const bool isGood = ServerRequests::CheckStatus(reply);
        if (OnEnd) OnEnd(isGood ? reply.Data["status"].ToInt(WarStatus::NO_ANSWER) : WarStatus::NO_ANSWER, reply.Data);
    });
}

using MakeRequest = decltype(ServerTransfer::Post);

// The subtype serves twice, as the request's name and as "msg_subtype". The make argument decides
// which kind of transfer is built; everything else is the same for questions and changes.
void SendMessage(MakeRequest make, const char* subtype, JsonValue body, WarEnd OnEnd) {
    // Waiting saves are sent off before the message, so that the war service isn't asked to act on
    // changes that the client still holds back.
    ServerHVMREST::FlushAllBatches();
    body.Set("user_id", ServerRequests::Session().playerId);
    body.Set("msg_type", "MESSAGE_TYPE_CLIENT_TO_SERVER");
    body.Set("msg_subtype", subtype);
    SendToWar(make(subtype, "worldwar/v1/hitme", body), std::move(OnEnd));
}

void AskWarService(const char* subtype, JsonValue body, WarEnd OnEnd) {
    SendMessage(&ServerTransfer::Post, subtype, std::move(body), std::move(OnEnd));
}

// Differs from AskWarService only in building the request with ChangeNow instead of Post.
void ChangeWar(const char* subtype, JsonValue body, WarEnd OnEnd) {
    SendMessage(&ServerTransfer::ChangeNow, subtype, std::move(body), std::move(OnEnd));
}

JsonValue OfTerritory(int32_t warId, const std::string& territoryId) {
    return JsonValue::MakeMap({{"warId", warId}, {"territory_id", territoryId}});
}

// Large wars travel packed.
JsonValue UnpackWarData(JsonValue data) {
    // Only a text that begins with "H4" is unpacked. If "war_data" is missing, is already an
    // object or is some other text, the data goes back as it came. The parameter is a copy,
    // because the reply itself is const and "war_data" is replaced in place.
    const std::string* text = data["war_data"].AsText();
    if (!text || !text->starts_with("H4")) return data;
    data.Set("war_data", Util::JsonDeserialize(ContentType::UnpackBase64(*text).value_or("")));
    return data;
}

// Picks the message for a refused lock. Status 57 names the target and 50 speaks of the differing
// version, while anything else, such as -1 for no answer, is logged and gets the general text.
void SayWhyNoAttack(int32_t status, const PlayerID& target) {
    switch (status) {
        case WarStatus::UNDER_ATTACK:
            // The target's name goes into a text with markup, so it is escaped to be shown as it
            // is and not read as tags.
            return GlobalMessage::Add(
                MiscMessageMgr::GetWithLoc("worldwar_already_under_attack", UIMarkup::Escape(target.name)));
        case WarStatus::OTHER_VERSION:
            return GlobalMessage::Add(MiscMessageMgr::GetWithLoc("error_worldwar_version_mismatch"));
        default:
            DBG::Log("Failed to request attack lock: status code {0}", DBG::WARN, DBG::Server, status);
            return GlobalMessage::Add(MiscMessageMgr::GetWithLoc("error_worldwar_load_player_data"));
    }
}

}  // namespace

void ServerHVMREST::GetWorldWar(int32_t allianceId, std::function<void(const WorldWarReply&)> OnComplete) {
    AskWarService("C2S_WAR_DATA_REQUEST",
                  JsonValue::MakeMap({{"alliance_id", allianceId}, {"currentDataFrame", WorldWarMgr::GetDataFrame()}}),
                  [OnComplete = std::move(OnComplete)](int32_t status, const JsonValue& data) {
                      // Being in no war is a valid answer. Status 41 gives success and
                      // hasNoResult, 0 gives success alone, and 48 gives no success but
                      // isInMaintenance.
                      const bool hasNoResult = status == WarStatus::NO_WAR,
                                 success = status == WarStatus::DONE || hasNoResult;
                      if (!success)
                          DBG::Log("Failed to get world war: status code {0}", DBG::WARN, DBG::Server, status);
                      // WorldWarReply holds a reference to the unpacked data, which is a temporary
                      // that ends with this statement. A callback that needs the data later must
                      // copy it.
                      OnComplete({success, status == WarStatus::MAINTENANCE, hasNoResult, UnpackWarData(data)});
                  });
}

void ServerHVMREST::GetWorldWarStatus(int32_t allianceId, std::function<void(const JsonValue&, bool)> OnComplete) {
    AskWarService("C2S_WAR_STATUS_REQUEST", JsonValue::MakeMap({{"alliance_id", allianceId}}),
                  [OnComplete = std::move(OnComplete)](int32_t status, const JsonValue& data) {
                      if (status != WarStatus::DONE)
                          DBG::Log("World War Status Failure: status code {0}", DBG::WARN, DBG::Server, status);
                      // The data is handed over after a failure as well, and the flag tells the
                      // caller about maintenance only; other failures show up just in the log.
                      OnComplete(data, status == WarStatus::MAINTENANCE);
                  });
}

void ServerHVMREST::GetWorldWarHistory(std::function<void(const std::vector<WorldWarHistoryData>&)> OnComplete) {
    // The id is taken now and kept for the answer, so the history is read for the alliance that
    // was asked about, even if the player has changed alliances meanwhile.
    const int32_t allianceId = Main::pm()->GetClanId2();
    AskWarService("C2S_ALLIANCE_WAR_HISTORY_REQUEST", JsonValue::MakeMap({{"alliance_id", allianceId}}),
                  [allianceId, OnComplete = std::move(OnComplete)](int32_t status, const JsonValue& data) {
                      const bool isGood = status == WarStatus::DONE;
                      // After a failure the parser gets null in place of the list. The callback
                      // runs all the same, but it isn't told the status.
                      OnComplete(WorldWarHistoryData::GetManyFromServer(isGood ? data["data"] : JsonValue::Null(),
                                                                        allianceId, Main::getUnwarpedTime()));
                  });
}

void ServerHVMREST::SetWorldWarStatus(int32_t allianceId, int32_t memberId, bool isChosen, SuccessAction OnComplete) {
    // This request doesn't pass through SendMessage, so it has to flush the waiting saves itself.
    FlushAllBatches();
    auto request = ServerTransfer::Change("SetWorldWarStatus", fmt::format("alliance/{}/warStatus", allianceId),
                                          JsonValue::MakeMap({{"member_id", memberId}, {"war_status", isChosen}}));
    ServerRequests::Send(std::move(request), [OnComplete = std::move(OnComplete)](const ServerTransportData& reply) {
        // Having left the alliance is picked out before CheckStatus, which is then skipped, so
        // this case gets its own banner and still reports false.
        const bool isOut = reply.Success && reply.StatusCode == ServerStatus::NOT_IN_ALLIANCE;
        if (isOut) ServerLayer().ShowBanner("alliance_not_in_alliance");
        const bool isDone = !isOut && ServerRequests::CheckStatus(reply);
        if (OnComplete) OnComplete(isDone);
    });
}

void ServerHVMREST::StartWorldWarSearch(const std::vector<int32_t>& participants, SuccessAction OnComplete) {
    // Debug mode sends nothing and reports success. RunLater keeps the callback from running
    // inside this call, as with a real answer.
    if (WorldWarMgr::IsDebugMode()) return ServerRequests::RunLater([OnComplete] { OnComplete(true); });
    JsonValue ids = JsonValue::MakeList();
    for (const int32_t id : participants) ids.Append(id);
    // The map follows from the number of participants, so the list must be complete before the
    // search starts.
    const WorldWarMap map = WorldWarMgr::GetMap(static_cast<int32_t>(participants.size()));
    ChangeWar("C2S_START_SEARCH_REQUEST",
              JsonValue::MakeMap({{"mapId", static_cast<int32_t>(map)}, {"participantIds", std::move(ids)}}),
              [OnComplete = std::move(OnComplete)](int32_t status, const JsonValue&) {
                  // One participant who has opted out gets a text of its own; every other failure
                  // shares the general one.
                  if (status != WarStatus::DONE)
                      ServerLayer().ShowBanner(status == WarStatus::OPTED_OUT ? "world_war_search_failed_user_opted_out"
                                                                              : "world_war_search_failed");
                  OnComplete(status == WarStatus::DONE);
              });
}

void ServerHVMREST::CancelWorldWarSearch(SuccessAction OnComplete) {
    if (WorldWarMgr::IsDebugMode()) return ServerRequests::RunLater([OnComplete] { OnComplete(true); });
    ChangeWar("C2S_CANCEL_SEARCH_REQUEST", JsonValue::MakeMap(),
              [OnComplete = std::move(OnComplete)](int32_t status, const JsonValue&) {
                  // A failed cancel shows no banner here; the caller learns of it through false.
                  OnComplete(status == WarStatus::DONE);
              });
}

// --- planning day

void ServerHVMREST::WorldWarUpdateRequestMessage(int32_t warId, const std::string& territoryId,
                                                 const std::string& message, SuccessAction OnComplete) {
    JsonValue body = OfTerritory(warId, territoryId);
    body.Set("donation_message64", Util::Base64Encode(message));
    ChangeWar(
        "C2S_SET_DONATION_REQUEST", std::move(body),
        ReadingStatus([OnComplete = std::move(OnComplete)](int32_t status) { OnComplete(status == WarStatus::DONE); },
                      "set donate troop message"));
}

// The server keeps a place for the troop. It changes hands with the save in which it leaves its camp, so that a crash
// neither loses nor doubles it.
void ServerHVMREST::WorldWarDonateTroop(int32_t warId, const std::string& territoryId, const TroopModel& troop,
                                        std::function<bool(int32_t)> OnAnswer) {
    JsonValue body = OfTerritory(warId, territoryId);
    body.Set("donated_troops", JsonValue::MakeList({troop.GetSaveObject()}));
    ChangeWar("C2S_TROOP_DONATION", std::move(body),
              [OnAnswer = std::move(OnAnswer)](int32_t status, const JsonValue& data) {
                  bool hasLeftCamp = false;
                  // Keeps what OnAnswer returns, which ReadingStatus would drop. Capturing by
                  // reference works because the wrapped handler is called in the next statement,
                  // while hasLeftCamp still exists.
                  const auto ask = [&](int32_t result) { hasLeftCamp = OnAnswer(result); };
                  ReadingStatus(ask, "donate troop")(status, data);
                  // OnAnswer also runs after a failure. Whenever it returns false, nothing is
                  // queued and the troop isn't handed over.
                  if (!hasLeftCamp) return;
                  // The second half of the donation: the server's own "donation" value goes back
                  // in a save entry. OnAnswer has run by now, so a camp change that it queued
                  // shares this batch, and the flush below sends both together.
                  ServerRequests::AddToBatch(
                      {.playerId = ServerRequests::Session().playerId,
                       .type = PlayerBlobType::ServerDataModel,
                       .data = JsonValue::MakeMap({{"subType", "warDonation"}, {"warDonation", data["donation"]}}),
                       // The war may have been loaded meanwhile, without the troop.
                       .OnEnd = [](int32_t, const JsonValue&) { WorldWarMgr::ServerLoadData(); }});
                  FlushAllBatches();
              });
}

void ServerHVMREST::WorldWarRemoveDonatedTroops(int32_t warId, const std::string& territoryId, const TroopModel& troop,
                                                WarStatusAction OnComplete) {
    JsonValue body = OfTerritory(warId, territoryId);
    body.Set("removed_troop", troop.GetSaveObject());
    ChangeWar("C2S_REMOVE_TROOP_DONATION", std::move(body),
              ReadingStatus(std::move(OnComplete), "remove donated troop"));
}

void ServerHVMREST::WorldWarDonateTroopSpell(int32_t warId, const std::string& territoryId, const SpellBucket& tactic,
                                             WarStatusAction OnComplete) {
    JsonValue body = OfTerritory(warId, territoryId);
    // Each call donates one tactic, always named and sent as level 1; only the type is taken from
    // the bucket.
    body.Set(
        "donated_tactics",
        JsonValue::MakeList({JsonValue::MakeMap({{"tacticName", ToText(tactic.spellType) + "!1"}, {"level", 1}})}));
    ChangeWar("C2S_TROOP_TACTIC_DONATION", std::move(body), ReadingStatus(std::move(OnComplete), "donate troop spell"));
}

void ServerHVMREST::WorldWarRemoveCoalition(int32_t warId, const std::string& territoryId, int32_t allianceId,
                                            TagEnum coalition) {
    JsonValue body = OfTerritory(warId, territoryId);
    body.Set("alliance_id", allianceId);
    body.Set("coalition", ToText(coalition));
    ChangeWar("C2S_REMOVE_COALITION", std::move(body), ReadingStatus({}, "remove coalition"));
}

void ServerHVMREST::WorldWarSpy(int32_t warId, const std::string& territoryId, WarStatusAction OnComplete) {
    // Spying goes out as a question through Post, not through ChangeWar like the donations.
    AskWarService("C2S_SPY_REQUEST", OfTerritory(warId, territoryId), ReadingStatus(std::move(OnComplete), "spy"));
}

// --- battle day

void ServerHVMREST::WorldWarRequestAttackLock(int32_t warId, const PlayerID& target, SuccessAction OnComplete) {
    // SendToWar doesn't flush, so this call does it, as SetWorldWarStatus does.
    FlushAllBatches();
    const int32_t playerId = ServerRequests::Session().playerId;
    auto request =
        ServerTransfer::Post("WorldWarRequestAttackLock", fmt::format("attack/{}/ww_attack_lock", playerId),
                             JsonValue::MakeMap({{"user_id", playerId}, {"target_id", target.id}, {"war_id", warId}}));
    // The target is copied into the handler, since the caller's reference may be gone when the
    // answer arrives. The player sees the reason before OnComplete gets false.
    SendToWar(std::move(request), [target, OnComplete = std::move(OnComplete)](int32_t status, const JsonValue&) {
        if (status != WarStatus::DONE) SayWhyNoAttack(status, target);
        OnComplete(status == WarStatus::DONE);
    });
}

// Queues the claim without flushing, so it leaves with the next batch. Claiming 5 sends {"RUBIES":
// 5} with the verb "insert".
void ServerHVMREST::ClaimWarLoot(int32_t playerId, int32_t rubies) {
    ServerRequests::AddToBatch({.playerId = playerId,
                                .type = PlayerBlobType::WarLootClaim,
                                .verb = "insert",
                                .data = JsonValue::MakeMap({{"RUBIES", rubies}})});
}

// Uses the same blob type as ClaimWarLoot, but with the verb "store", the war's id as key and no
// data. It doesn't flush either, which leaves the building's save time to join the batch.
void ServerHVMREST::ConfirmWarLoot(int32_t playerId, int32_t warId) {
    ServerRequests::AddToBatch(
        {.playerId = playerId, .type = PlayerBlobType::WarLootClaim, .verb = "store", .key = std::to_string(warId)});
}

}  // namespace game
