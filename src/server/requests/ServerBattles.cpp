/*
 * Fetches the league ranking and reads or writes raid maps by name. Each request is made only
 * after FlushAllBatches, so changes that were waiting are sent off ahead of it. A map travels as
 * JSON text inside the JSON body, so saving serializes it first and loading has to unpack it a
 * second time.
 */
#include "server/requests/ServerBattles.h"
#include "core/io/UtilJson.h"
#include "server/ServerHVMREST.h"
#include "server/ServerRequests.h"
#include "server/transport/ServerUrl.h"

namespace game {

using ServerRequests::Ask;
using ServerTransfer = ServerDataTransferHVMREST;

namespace {

// The name becomes part of the path, so it is escaped here for reading and writing alike.
std::string RaidMapPath(const std::string& name) {
    return "raidmaps/" + EscapeUrl(name);
}

void SaveRaidMap(const char* action, const std::string& name, const JsonValue& data) {
    ServerHVMREST::FlushAllBatches();
    const std::string map = Util::JsonSerialize(data);
    if (map.empty()) return;  // already logged; an empty map would overwrite the stored one
    Ask(ServerTransfer::Post("MasterRaidMap", RaidMapPath(name),
                             JsonValue::MakeMap({{"action", action}, {"map", map}})),
        {});
}

}  // namespace

void ServerHVMREST::GetLeagueRankingData(DataAction OnComplete) {
    FlushAllBatches();
    Ask(ServerTransfer::Get("GetLeagueRankingData", "leagueRankings"), std::move(OnComplete));
}

void ServerHVMREST::LoadMasterRaidMapData(const std::string& name, DataAction OnComplete) {
    FlushAllBatches();
    Ask(ServerTransfer::Get("MasterRaidMap", RaidMapPath(name)),
        [OnComplete = std::move(OnComplete)](const JsonValue& data) {
            // Without a text under "map" the callback still runs, with a JSON null.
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
