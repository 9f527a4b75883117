#include "services/platform/ServerAccounts.h"

#include <fmt/format.h>

#include "core/io/JsonValue.h"
#include "server/ServerRequests.h"
#include "services/platform/Kite.h"
#include "services/platform/SocialNetworkMgr.h"
#include "services/platform/windows/AccountSyncWinController.h"

namespace game {

void ServerHVMREST::NetworkLoginPlayer(int32_t playerId, SocialNetwork network, const std::string& networkId,
                                       std::function<void(bool isLinked)> OnComplete, bool overwrite) {
    if (playerId == -1) return;
    const JsonValue body = JsonValue::MakeMap({{"network", ToText(network)},
                                               {"network_id", networkId},
                                               {"network_token", Kite::Token()},
                                               {"overwrite", overwrite}});
    ServerRequests::Send(
        ServerDataTransferHVMREST::Post("NetworkLoginPlayer", fmt::format("users/{}/network/login", playerId), body),
        [network, OnComplete = std::move(OnComplete)](const ServerTransportData& reply) {
            const bool isGood = reply.IsGood();
            if (OnComplete) OnComplete(isGood);
            SocialNetworkMgr::SetPreference(network, isGood);
            if (!isGood || !reply.Data["existing_network"].ToBool()) return;
            const JsonValue& data = reply.Data;
            WinMgr::ShowAccountSyncWin(network, {.userId = data["existing_network_id"].ToInt(-1),
                                                 .name = data["existing_network_player_name"].ToText(),
                                                 .nation = data["existing_network_player_nation"].ToText(),
                                                 .age = data["existing_network_player_level"].ToInt(1),
                                                 .crowns = data["existing_network_player_crowns"].ToInt(),
                                                 .xp = data["existing_network_player_xp"].ToInt()});
        });
}

}  // namespace game
