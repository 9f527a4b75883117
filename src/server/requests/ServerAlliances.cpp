/*
 * Carries out a player's dealings with alliances on the server: searching, founding, joining,
 * managing members and donating troops. Most calls flush the waiting blob actions, send a request
 * to a path such as "alliance/12/join" and end in one completion call. Many replies are first
 * compared with a table of refusals that picks the banner to show; codes outside the table go on
 * to the general status check. Founding an alliance and moving donated troops travel as blob
 * actions in a batch instead, and are answered through OnEnd. Objects that completions get by
 * pointer live only until the completion returns, so receivers must copy what they keep.
 */
#include "server/requests/ServerAlliances.h"

#include <fmt/format.h>

#include "core/io/UtilEncoding.h"
#include "core/io/UtilJson.h"
#include "server/ServerHooks.h"
#include "server/ServerRequests.h"
#include "server/requests/ServerAllianceStatus.h"
#include "server/transport/ServerUrl.h"
#include "social/alliance/AllianceRecord.h"

namespace game {
namespace {

using ServerTransfer = ServerDataTransferHVMREST;
using Reply = ServerTransportData;

// Pairs a status code with the id of the banner text that explains it.
struct Refusal {
    int32_t status;
    const char* messageId;
};
// For requests about the player's own alliance, where 1002 means that the player isn't in it. A
// code should stand only once in a table, because CheckOrExplain stops at the first match.
constexpr Refusal MEMBER_REFUSALS[] = {{ServerStatus::RANK_TOO_LOW, "alliance_insufficient_permissions"},
                                       {ServerStatus::NOT_IN_ALLIANCE, "alliance_not_in_alliance"},
                                       {ServerStatus::ALLIANCE_FULL, "alliance_member_cap"},
                                       {ServerStatus::UNKNOWN_ALLIANCE, "alliance_not_exist"}};
// Separate from MEMBER_REFUSALS because 1002 needs the opposite message here: the player already
// belongs to some alliance. DECLINED (400) has a text of its own only in this table; with the
// other one it falls through to CheckStatus.
constexpr Refusal JOIN_REFUSALS[] = {{ServerStatus::NOT_IN_ALLIANCE, "alliance_already_in_alliance"},
                                     {ServerStatus::ALLIANCE_FULL, "alliance_member_cap"},
                                     {ServerStatus::ALREADY_ASKED_TO_JOIN, "alliance_too_many_requests"},
                                     {ServerStatus::ALLIANCE_CLOSED, "alliance_join_closed"},
                                     {ServerStatus::TOO_FEW_MEDALS, "alliance_need_more_glory"},
                                     {ServerStatus::UNKNOWN_ALLIANCE, "alliance_not_exist"},
                                     {ServerStatus::DECLINED, "alliance_cant_happen"}};

// Returns whether the reply is a success, and shows a banner if the table knows the refusal. For
// example, a reply with Success set and status 1003 shows "alliance_member_cap" and gives false,
// while 200 matches no row and is left to CheckStatus. Taking the table by reference lets N be
// deduced, so tables of different lengths fit without passing a count.
template <size_t N>
bool CheckOrExplain(const Reply& reply, const Refusal (&refusals)[N]) {
    for (const auto& [status, messageId] : refusals) {
        // Success alone doesn't mean that the server agreed: a refusal arrives with Success set
        // and its own status. Without Success the code isn't compared at all, and every row is
        // skipped.
        if (!reply.Success || reply.StatusCode != status) continue;
        ServerLayer().ShowBanner(messageId);
        return false;
    }
    // Failed replies and codes without a row end here, so a table needs to list only the refusals
    // that have their own text.
    return ServerRequests::CheckStatus(reply);
}

// Builds the path of an operation on one alliance: 12 and "kick" give "alliance/12/kick".
std::string PathOf(int32_t allianceId, std::string_view operation) {
    return fmt::format("alliance/{}/{}", allianceId, operation);
}

// The common way of the requests that change something inside an alliance and report only success
// or failure. OnComplete may be empty, as it is by default for accepting and rejecting join
// requests.
void AskAsMember(const char* name, int32_t allianceId, std::string_view operation, const JsonValue& body,
                 ServerHVMREST::SuccessAction OnComplete) {
    // Hands over the waiting blob actions before the request, so that changes the player made
    // earlier aren't left behind it in a batch.
    ServerHVMREST::FlushAllBatches();
    ServerRequests::Send(ServerTransfer::Change(name, PathOf(allianceId, operation), body),
                         [OnComplete = std::move(OnComplete)](const Reply& reply) {
                             const bool isDone = CheckOrExplain(reply, MEMBER_REFUSALS);
                             // Calling an empty std::function throws, hence the test. The banner,
                             // if there is one, has been shown by now.
                             if (OnComplete) OnComplete(isDone);
                         });
}

// The body for operations that act on a single member, who is named by "member_id".
JsonValue NameMember(int32_t memberId) {
    return JsonValue::MakeMap({{"member_id", memberId}});
}

// Both searches share this body and reply handling, and differ in name and path. The search text
// and the language are sent even when they are empty; the other criteria are left out unless they
// are set.
void AskForAlliances(const char* name, const char* path, const GetAlliancesListHVMParameters& wanted,
                     ServerHVMREST::AlliancesAction OnComplete) {
    JsonValue body = JsonValue::MakeMap({{"search_like", wanted.search}, {"language", wanted.language}});
    // Tests whether the optional holds a value, not the value itself: a "clean" of false is sent
    // too, and only an unset one is left out.
    if (wanted.clean) body.Set("clean", *wanted.clean);
    // Zero stands for "no limit" in the three numbers, so a limit of 0 can't be asked for
    // explicitly.
    if (wanted.maxMemberCount > 0) body.Set("member_count", wanted.maxMemberCount);
    if (wanted.minRatingRequirement > 0) body.Set("min_rating_requirement", wanted.minRatingRequirement);
    if (wanted.minGloryRequirement > 0) body.Set("min_glory_requirement", wanted.minGloryRequirement);
    ServerHVMREST::FlushAllBatches();
    ServerRequests::Ask(ServerTransfer::Post(name, path, body),
                        [OnComplete = std::move(OnComplete)](const JsonValue& data) {
                            // A null pointer means failure. A search that finds nothing gives a
                            // pointer to an empty list instead, so callers can tell the two apart.
                            if (data.IsNull()) return OnComplete(nullptr);
                            std::vector<Clan2> alliances;
                            for (const JsonValue& record : data["alliances"].Items())
                                alliances.emplace_back().LoadData(record);
                            OnComplete(&alliances);
                        });
}

// Queues one step of a donation as a blob action. With "give" and 7 the inner record is {"step":
// "give", "id": 7}, placed under the key that "subType" names.
void MoveTroop(const char* step, int32_t donationId, ServerHVMREST::SuccessAction OnComplete) {
    JsonValue donation = JsonValue::MakeMap({{"step", step}, {"id", donationId}});
    // Nothing is flushed here: the action waits for the next flush and goes out with whatever else
    // is in the batch, such as the save that belongs to it.
    ServerRequests::AddToBatch(
        {.playerId = ServerRequests::Session().playerId,
         .type = PlayerBlobType::ServerDataModel,
         .data = JsonValue::MakeMap({{"subType", "troopDonation"}, {"troopDonation", std::move(donation)}}),
         .OnEnd = [OnComplete = std::move(OnComplete)](int32_t status, const JsonValue&) {
             if (OnComplete) OnComplete(status == ServerStatus::OK);
         }});
}

// Returns a reply handler that updates the alliance with the server's data and passes it to the completion.
auto GiveAlliance(Clan2 alliance, std::function<void(const Clan2*)> OnComplete) {
    // LoadData changes the captured copy, so the handler is mutable, and so must be the lambdas
    // that store it. The caller's own object stays as it was.
    return [alliance = std::move(alliance), OnComplete = std::move(OnComplete)](const JsonValue& data) mutable {
        // Also the way out for refusals, which arrive as null data. The copy isn't touched then,
        // and the completion gets null.
        if (!data["alliance"].IsMap()) return OnComplete(nullptr);
        alliance.LoadData(data["alliance"]);
        OnComplete(&alliance);
    };
}

}  // namespace

void ServerHVMREST::GetAlliancesList(const GetAlliancesListHVMParameters& wanted, AlliancesAction OnComplete) {
    AskForAlliances("GetAlliancesList", "alliance/search", wanted, std::move(OnComplete));
}

void ServerHVMREST::GetOpenAlliancesList(const GetAlliancesListHVMParameters& wanted, AlliancesAction OnComplete) {
    AskForAlliances("GetOpenAlliancesList", "alliance/open", wanted, std::move(OnComplete));
}

// Uses Send instead of Ask because the handler needs the status code to explain a refusal.
void ServerHVMREST::GetAllianceMembers(int32_t allianceId, AllianceAction OnComplete) {
    FlushAllBatches();
    ServerRequests::Send(ServerTransfer::Get("GetAllianceMembers", fmt::format("alliance/{}", allianceId)),
                         [allianceId, OnComplete = std::move(OnComplete)](const Reply& reply) {
                             // The status check comes first, so a refusal shows its banner; a good
                             // status without an alliance record still counts as a failure.
                             if (!CheckOrExplain(reply, MEMBER_REFUSALS) || !reply.Data["alliance"].IsMap())
                                 return OnComplete(nullptr);
                             const Alliance alliance = Alliance::FromServer(reply.Data["alliance"], allianceId);
                             OnComplete(&alliance);
                         });
}

// Success is judged by the "alliance" map in the answer, not by the status, which the handler
// ignores.
void ServerHVMREST::SaveNewAlliance(const Clan2& alliance, const JsonValue& spend,
                                    std::function<void(const Clan2*)> OnComplete) {
    ServerRequests::AddToBatch(
        {.playerId = ServerRequests::Session().playerId,
         .type = PlayerBlobType::ServerDataModel,
         .data = JsonValue::MakeMap(
             {{"subType", "allianceFounding"}, {"allianceFounding", alliance.GetSaveData()}, {"spend", spend}}),
         .OnEnd = [give = GiveAlliance(alliance, std::move(OnComplete))](int32_t, const JsonValue& data) mutable {
             give(data);
         }});
    // Must follow AddToBatch. If it came before, the founding would stay behind and wait for a
    // later flush.
    FlushAllBatches();
}

void ServerHVMREST::UpdateAlliance(const Clan2& alliance, std::function<void(const Clan2*)> OnComplete) {
    FlushAllBatches();
    ServerRequests::Send(
        ServerTransfer::Change("UpdateAlliance", PathOf(alliance.clanId, "update"), alliance.GetSaveData()),
        [give = GiveAlliance(alliance, std::move(OnComplete))](const Reply& reply) mutable {
            // Turns a refusal into null data, so that GiveAlliance reports it in the same way as
            // an answer without an alliance.
            give(CheckOrExplain(reply, MEMBER_REFUSALS) ? reply.Data : JsonValue::Null());
        });
}

void ServerHVMREST::JoinAlliance(int32_t allianceId, const std::string& message,
                                 std::function<void(bool, int32_t)> OnComplete) {
    FlushAllBatches();
    ServerRequests::Send(
        ServerTransfer::Change("JoinAlliance", PathOf(allianceId, "join"), JsonValue::MakeMap({{"message", message}})),
        [OnComplete = std::move(OnComplete)](const Reply& reply) {
            // The status goes along because false alone doesn't tell the caller which refusal it
            // was. OnComplete is called without a test and must be set.
            OnComplete(CheckOrExplain(reply, JOIN_REFUSALS), reply.StatusCode);
        });
}

// The applicant's id is sent as "member_id", as in the operations on members.
void ServerHVMREST::AcceptAllianceRequest(int32_t allianceId, int32_t playerId, SuccessAction OnComplete) {
    AskAsMember("AcceptAllianceRequest", allianceId, "accept", NameMember(playerId), std::move(OnComplete));
}

void ServerHVMREST::RejectAllianceRequest(int32_t allianceId, int32_t playerId, SuccessAction OnComplete) {
    AskAsMember("RejectAllianceRequest", allianceId, "reject", NameMember(playerId), std::move(OnComplete));
}

// Doesn't go through AskAsMember, whose table would treat 1002 as a refusal and show a banner. The
// leaving player is named by "target_id", not "member_id".
void ServerHVMREST::LeaveAlliance(int32_t allianceId, int32_t playerId, SuccessAction OnComplete) {
    FlushAllBatches();
    ServerRequests::Send(ServerTransfer::Change("LeaveAlliance", PathOf(allianceId, "leave"),
                                                JsonValue::MakeMap({{"target_id", playerId}})),
                         [OnComplete = std::move(OnComplete)](const Reply& reply) {
                             // "Not in the alliance" counts as having left it.
                             const bool hasLeft = reply.Success && reply.StatusCode == ServerStatus::NOT_IN_ALLIANCE;
                             // The short circuit keeps CheckStatus from seeing 1002, which isn't a
                             // failure here.
                             OnComplete(hasLeft || ServerRequests::CheckStatus(reply));
                         });
}

void ServerHVMREST::PromoteAllianceMember(int32_t allianceId, int32_t memberId, SuccessAction OnComplete) {
    AskAsMember("PromoteAllianceMember", allianceId, "promote", NameMember(memberId), std::move(OnComplete));
}

void ServerHVMREST::DemoteAllianceMember(int32_t allianceId, int32_t memberId, SuccessAction OnComplete) {
    AskAsMember("DemoteAllianceMember", allianceId, "demote", NameMember(memberId), std::move(OnComplete));
}

void ServerHVMREST::KickAllianceMember(int32_t allianceId, int32_t memberId, SuccessAction OnComplete) {
    AskAsMember("KickAllianceMember", allianceId, "kick", NameMember(memberId), std::move(OnComplete));
}

void ServerHVMREST::AllianceSendMail(int32_t allianceId, const std::string& subject, const std::string& message,
                                     const std::string& imageId, SuccessAction OnComplete) {
    AskAsMember("AllianceSendMail", allianceId, "leaderMail",
                JsonValue::MakeMap({{"subject", subject}, {"message", message}, {"imageId", imageId}}),
                std::move(OnComplete));
}

// The preference is sent as the text "True" or "False", not as a JSON boolean.
void ServerHVMREST::SetWorldWarCombatantPreference(int32_t allianceId, int32_t memberId, bool takesPart,
                                                   SuccessAction OnComplete) {
    AskAsMember("SetWorldWarCombatantPreference", allianceId, "warPreference",
                JsonValue::MakeMap({{"member_id", memberId}, {"war_preference", takesPart ? "True" : "False"}}),
                std::move(OnComplete));
}

void ServerHVMREST::TroopRequestFulfillmentSave2(const TroopDonation& donation, DataAction OnComplete) {
    // This record is sent as one string inside the outer body, so it is serialized by itself. Its
    // numbers are written as text, so level 7 becomes "7", while the outer body keeps its own as
    // numbers. The donor's name is in Base64.
    const std::string record =
        Util::JsonSerialize(JsonValue::MakeMap({{"name64", Util::Base64Encode(donation.donorName)},
                                                {"donorId", std::to_string(donation.donorId)},
                                                {"nation", donation.nation},
                                                {"level", std::to_string(donation.level)},
                                                {"troopType", donation.troopType},
                                                {"numTroops", std::to_string(donation.numTroops)},
                                                {"numDiff", std::to_string(donation.numDiff)}}));
    auto request = ServerTransfer::ChangeNow("TroopRequestFulfillment", PathOf(donation.allianceId, "troopRequest"),
                                             JsonValue::MakeMap({{"requesterId", donation.requesterId},
                                                                 {"amount", donation.numTroops},
                                                                 {"requestTime", donation.requestTime},
                                                                 {"requestType", "TROOP_REQUEST"},
                                                                 {"fulfillment", EscapeUrl(record)}}));
    // Lets the promise go at once instead of waiting behind queued requests. Its order relative to
    // them isn't kept, and no batch is flushed for it.
    request->Queue = ServerQueue::IMMEDIATE;
    ServerRequests::Send(std::move(request), [OnComplete = std::move(OnComplete)](const Reply& reply) {
        OnComplete(CheckOrExplain(reply, MEMBER_REFUSALS) ? reply.Data : JsonValue::Null());
    });
}

void ServerHVMREST::GiveTroop(int32_t donationId, SuccessAction OnComplete) {
    MoveTroop("give", donationId, std::move(OnComplete));
}

// Nobody waits for the answer; MoveTroop accepts the empty completion.
void ServerHVMREST::TakeTroop(int32_t donationId) {
    MoveTroop("take", donationId, {});
}

}  // namespace game
