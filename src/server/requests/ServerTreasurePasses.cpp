#include "server/requests/ServerTreasurePasses.h"

#include <utility>

#include "app/Main.h"
#include "player/PlayerModel.h"
#include "server/ServerHooks.h"
#include "server/ServerRequests.h"

namespace game {
namespace {

void AskForPasses(const char* name, std::string path, bool updatesOwned, ServerHVMREST::DataAction OnComplete) {
    ServerRequests::Ask(
        ServerDataTransferHVMREST::Post(name, std::move(path),
                                        JsonValue::MakeMap({{"treasurePasses", ServerLayer().GetTreasurePasses()}})),
        [updatesOwned, OnComplete = std::move(OnComplete)](const JsonValue& data) {
            PlayerModel* player = Main::pm();
            if (player && !data.IsNull()) {
                player->sm.LoadAllDailyLoginBonusData(data, updatesOwned);
                if (data.Has("serverCrowns")) player->SetServerStats(data["serverCrowns"].ToInt(), {});
            }
            OnComplete(data);
        });
}

std::string OwnPassPath(const char* verb, const char* rest) {
    return verb + std::to_string(ServerRequests::Session().playerId) + rest;
}

}  // namespace

void ServerHVMREST::HarvestTreasurePassTreasures(DataAction OnComplete) {
    AskForPasses("HarvestTreasurePass", OwnPassPath("daily_login/", ""), true, std::move(OnComplete));
}

void ServerHVMREST::GetTreasurePassInfo(DataAction OnComplete) {
    AskForPasses("GetTreasurePassInfo", OwnPassPath("get_daily_login/", "/treasure_pass"), false,
                 std::move(OnComplete));
}

}  // namespace game
