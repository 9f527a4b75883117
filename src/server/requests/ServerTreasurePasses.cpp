/*
 * Asks for the treasure passes or harvests their shipments, sending along the names of the passes
 * that the player owns. Both calls go through AskForPasses, which puts the answer into the
 * player's model and then runs the callback.
 */
#include "server/requests/ServerTreasurePasses.h"

#include <utility>

#include "app/Main.h"
#include "player/PlayerModel.h"
#include "server/ServerHooks.h"
#include "server/ServerRequests.h"

namespace game {
namespace {

void AskForPasses(ServerTransportDataPtr request, bool updatesOwned, ServerHVMREST::DataAction OnComplete) {
    ServerRequests::Ask(std::move(request), [updatesOwned, OnComplete = std::move(OnComplete)](const JsonValue& data) {
        PlayerModel* player = Main::pm();
        // The player may be gone by the time the answer arrives, and the data is null after a
        // failure. The model is left alone in both cases, but the callback still runs.
        if (player && !data.IsNull()) {
            player->sm.LoadAllDailyLoginBonusData(data, updatesOwned);
            if (data.Has("serverCrowns")) player->SetServerStats(data["serverCrowns"].ToInt(), {});
        }
        OnComplete(data);
    });
}

JsonValue NameOwnedPasses() {
    return JsonValue::MakeMap({{"treasurePasses", ServerLayer().GetTreasurePasses()}});
}

// With player 7, "get_daily_login/" and "/treasure_pass" give "get_daily_login/7/treasure_pass".
std::string OwnPassPath(const char* verb, const char* rest) {
    return verb + std::to_string(ServerRequests::Session().playerId) + rest;
}

}  // namespace

void ServerHVMREST::HarvestTreasurePassTreasures(DataAction OnComplete) {
    AskForPasses(
        ServerDataTransferHVMREST::Change("HarvestTreasurePass", OwnPassPath("daily_login/", ""), NameOwnedPasses()),
        true, std::move(OnComplete));
}

void ServerHVMREST::GetTreasurePassInfo(DataAction OnComplete) {
    AskForPasses(ServerDataTransferHVMREST::Post("GetTreasurePassInfo",
                                                 OwnPassPath("get_daily_login/", "/treasure_pass"), NameOwnedPasses()),
                 false, std::move(OnComplete));
}

}  // namespace game
