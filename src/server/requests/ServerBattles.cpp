#include "server/requests/ServerBattles.h"
#include "config/tags/Tag.h"
#include "config/tags/TagEnum.h"
#include "core/io/UtilJson.h"
#include "server/ServerHVMREST.h"
#include "server/ServerHooks.h"
#include "server/ServerRequests.h"
#include "server/ServerSaves.h"
#include "server/transport/ServerUrl.h"

namespace game {

using ServerRequests::Ask;
using ServerRequests::EndWithoutData;
using ServerTransfer = ServerDataTransferHVMREST;

namespace {

// Of the events that a running attack reports; their numbers are those of the attack history.
enum AttackEvent : int32_t { GOLD_STOLEN = 0, FOOD_STOLEN = 1, OIL_STOLEN = 2, TRADE_GOODS_STOLEN = 9 };

void ReportAttackEvent(int32_t playerId, int32_t battleId, AttackEvent event, JsonValue data) {
    if (!ServerLayer().IsBattleForReal()) return;
    data.Set("eventType", static_cast<int32_t>(event));
    ServerRequests::AddToBatch({.playerId = playerId,
                                .type = PlayerBlobType::AttackHistoryData,
                                .key = std::to_string(battleId),
                                .data = std::move(data)});
}

std::vector<AttackCandidate> ReadCandidates(const JsonValue& players) {
    std::vector<AttackCandidate> candidates;
    for (const JsonValue& player : players.Items()) {
        AttackCandidate candidate{.id = player["id"].ToInt(-1),
                                  .name = player["name"].ToText(),
                                  .rating = player["rating"].ToInt(),
                                  .ratingDeltas = {},
                                  .lossDelta = player["LossELO"].ToInt()};
        if (candidate.id == -1) continue;
        for (const JsonValue& delta : player["ELO"].Items()) candidate.ratingDeltas.push_back(delta.ToInt());
        candidates.push_back(std::move(candidate));
    }
    return candidates;
}

std::string RaidMapPath(const std::string& name) {
    return "raidmaps/" + EscapeUrl(name);
}

void SaveRaidMap(const char* action, const std::string& name, const JsonValue& data) {
    ServerHVMREST::FlushAllBatches();
    const std::string map = Util::JsonSerialize(data);
    if (map.empty()) return;  // logged; it would replace what is stored
    Ask(ServerTransfer::Post("MasterRaidMap", RaidMapPath(name),
                             JsonValue::MakeMap({{"action", action}, {"map", map}})),
        {});
}

}  // namespace

void ServerHVMREST::FindPeopleToAttack(const std::vector<int32_t>& excluded, int32_t lowerStep, int32_t upperStep,
                                       std::function<void(const std::vector<AttackCandidate>&)> OnComplete) {
    FlushAllBatches();
    JsonValue ids = JsonValue::MakeList();
    for (const int32_t id : excluded) ids.Append(id);
    Ask(ServerTransfer::Post("FindPeopleToAttack", "matchmaking",
                             JsonValue::MakeMap({{"userId", ServerRequests::Session().playerId},
                                                 {"excluded", std::move(ids)},
                                                 {"lowerStep", lowerStep},
                                                 {"upperStep", upperStep}})),
        [OnComplete = std::move(OnComplete)](const JsonValue& data) { OnComplete(ReadCandidates(data["players"])); });
}

void ServerHVMREST::InsertAttackHistory(int32_t playerId, const JsonValue& record, const JsonValue& replay,
                                        DataAction OnComplete) {
    FlushAllBatches();
    std::string body = Util::JsonSerialize(JsonValue::MakeMap({{"record", record}, {"replay", replay}}));
    if (body.empty()) return EndWithoutData(std::move(OnComplete));
    auto request = ServerTransfer::Post("InsertAttackHistory", "users/" + std::to_string(playerId) + "/attacks");
    request->BodyKind = ServerBody::JSON_GZIP_BASE64;
    request->Body = std::move(body);
    request->BecomeSave();
    ServerSaves::Send(std::move(request), [OnComplete = std::move(OnComplete)](const ServerTransportData& reply) {
        ServerRequests::GiveData(reply, OnComplete);
    });
}

void ServerHVMREST::LoadFullAttackHistory(int32_t playerId, DataAction OnComplete) {
    Ask(ServerTransfer::Get("LoadFullAttackHistory", "users/" + std::to_string(playerId) + "/attacks"),
        [OnComplete = std::move(OnComplete)](const JsonValue& data) { OnComplete(data["attacks"]); });
}

void ServerHVMREST::AHDResourceStolen(int32_t playerId, int32_t battleId, TagEnum resource, int32_t amount) {
    switch (resource) {
        case TagEnum::GOLD:
            return ReportAttackEvent(playerId, battleId, GOLD_STOLEN, JsonValue::MakeMap({{"goldStolen", amount}}));
        case TagEnum::FOOD:
            return ReportAttackEvent(playerId, battleId, FOOD_STOLEN, JsonValue::MakeMap({{"foodStolen", amount}}));
        case TagEnum::OIL:
            return ReportAttackEvent(playerId, battleId, OIL_STOLEN, JsonValue::MakeMap({{"oilStolen", amount}}));
        default:
            return;
    }
}

void ServerHVMREST::AHDTradeGoodStolen(int32_t playerId, int32_t battleId, TagEnum tradeGood, int32_t count) {
    ReportAttackEvent(playerId, battleId, TRADE_GOODS_STOLEN,
                      JsonValue::MakeMap({{"tradeGoodsStolen", Tag::GetStringFromTag(tradeGood)}, {"count", count}}));
}

void ServerHVMREST::GetLeagueRankingData(DataAction OnComplete) {
    FlushAllBatches();
    Ask(ServerTransfer::Get("GetLeagueRankingData", "leagueRankings"), std::move(OnComplete));
}

void ServerHVMREST::LoadMasterRaidMapData(const std::string& name, DataAction OnComplete) {
    FlushAllBatches();
    Ask(ServerTransfer::Get("MasterRaidMap", RaidMapPath(name)),
        [OnComplete = std::move(OnComplete)](const JsonValue& data) {
            const std::string* text = data["map"].AsText();
            OnComplete(text ? Util::JsonDeserialize(*text) : JsonValue::Null());
        });
}

void ServerHVMREST::UpdateMasterRaidMapData(const std::string& name, const JsonValue& data) {
    SaveRaidMap("update", name, data);
}

void ServerHVMREST::InsertMasterRaidMapData(const std::string& name, const JsonValue& data) {
    SaveRaidMap("insert", name, data);
}

}  // namespace game
