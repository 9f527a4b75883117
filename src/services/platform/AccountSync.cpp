/*
 * Handles the ACCOUNTS part of a server reply in two steps: the networks that already belong to a
 * city come first and may start a login to it, then the Facebook connection is brought in line.
 * Each step tests for itself whether the game is in a state to take the change, and otherwise
 * drops its part.
 */
#include "app/Main.h"
#include "app/lifecycle/MainLogin.h"
#include "config/settings/GlobalVars.h"
#include "config/settings/PlatformSettings.h"
#include "core/io/JsonValue.h"
#include "player/PlayerModel.h"
#include "player/session/SyncReaders.h"
#include "services/platform/SocialNetworkMgr.h"

namespace game {
namespace {

// If one of the player's outside accounts is linked to another city, logs in to that city. The server checks this
// login.
void ApplyExistingNetworks(const PlayerModel& pm, const JsonValue& networks) {
    if (!Main::IsAtPeacefulHome() || !GlobalVars::isWorldFinishedPopulating || GlobalVars::isResetting() ||
        GlobalVars::isWakingUp)
        return;
    for (const auto& [name, account] : networks.Entries()) {
        const auto network = ParseSocialNetwork(name);
        const int32_t id = account["existing_network_id"].ToInt();
        // The first entry that passes ends the loop, so one reply starts at most one login. An id
        // of 0 or the player's own id is passed over.
        if (network && SocialNetworkExtensions::IsUsedForRecovery(*network) && id > 0 && id != pm.id())
            return Main::LoginByID(id, true);
    }
}

void ApplyConnectedNetworks(const PlayerModel& pm, const JsonValue& networks) {
    if (!Main::IsAtPeacefulHome() || !pm.HasBeenLoaded() || !GlobalVars::FacebookEnabled) return;
    const JsonValue& connected = networks[ToText(SocialNetwork::FACEBOOK)];
    // Null says nothing about the connection, so the registration stays as it is. False also
    // switches the preference off, while true leaves it alone.
    if (connected.IsNull()) return;
    SocialNetworkMgr::SetRegistered(SocialNetwork::FACEBOOK, connected.ToBool());
    if (!connected.ToBool()) SocialNetworkMgr::SetPreference(SocialNetwork::FACEBOOK, false);
}

SYNC_READER(ACCOUNTS, [](const SyncReply& reply) {
    ApplyExistingNetworks(reply.pm, reply.data["existing_networks"]);
    ApplyConnectedNetworks(reply.pm, reply.data["connected_networks"]);
});

}  // namespace
}  // namespace game
