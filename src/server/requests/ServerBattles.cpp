#include "server/requests/ServerBattles.h"
#include "core/io/UtilJson.h"
#include "server/ServerHVMREST.h"
#include "server/ServerRequests.h"
#include "server/transport/ServerUrl.h"

namespace game {

using ServerRequests::Ask;
using ServerTransfer = ServerDataTransferHVMREST;

namespace {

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
