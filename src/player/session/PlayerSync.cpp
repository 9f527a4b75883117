/*
 * Runs a beat at a fixed real-time interval on the application object and, from each beat, may ask
 * the server for a sync. The request remembers the alliance held when it was sent. The reply goes
 * to PlayerSyncCallback of whoever is the player when it arrives, which need not be the object
 * that asked.
 */
#include "app/Main.h"
#include "app/MainContext.h"
#include "app/simulation/MainLoops.h"
#include "core/flow/UtilWaits.h"
#include "liveops/store/PurchaseMgr.h"
#include "player/PlayerModel.h"
#include "player/session/Player.h"
#include "player/session/PlayerStatusModel.h"
#include "server/ServerHVMREST.h"
#include "server/requests/ServerLogin.h"
#include "services/platform/SocialNetworkMgr.h"

// Keeps the game and the server in step.
namespace game {

namespace {

// For a reply that is older than the player's latest change of alliance.
JsonValue WithoutAlliance(JsonValue reply) {
    // The parameter is a copy, so the caller's const reply stays as it came. The id is overwritten
    // with the one held now, not removed like the other two keys.
    for (const char* key : {"alliance", "allianceRank"}) reply.Remove(key);
    reply.Set("allianceId", Main::pm()->GetClanId2());
    return reply;
}

}  // namespace

void Player::StartPlayerStatusModelHeartbeat() {
    // Stopping first keeps a second call from leaving two loops running. Without an application
    // object the heartbeat stays stopped.
    m_heartbeat.Stop();
    if (Main::Driver* main = Main::GetInstance()) m_heartbeat = main->StartTask(BeatForever());
}

engine::Task Player::BeatForever() {
    while (true) {
        // The task belongs to the application object, and outlives an account.
        if (Player* player = Main::player()) player->ServiceHeartbeat();
        co_await engine::RealSeconds(Main::ACTIVE_HEARTBEAT_TIME);
    }
}

void Player::ServiceHeartbeat() {
    if (Main::IsAtPeacefulHome()) PurchaseMgr::OnHeartbeat();
    // An id of -1 means there is no player to report on yet, so neither a sync nor a status update
    // goes out.
    if (PlayerStatusModel* status = GetPlayerStatusModel(); status && status->playerId.id != -1) {
        status->lastTimePlayed = Main::getUnwarpedTime();
        if (!ServerHVMREST::IsSyncWaiting()) Sync(status->playerId.id, false);  // one reply has all the news
        PlayerStatusQuery::Update(*status, {.flushBatch = true});
    }
    Main::CheckForAFK();
}

void Player::Sync(int32_t playerId, bool ignoreSaleEvents) {
    const bool isLoaded = Main::pm() && Main::pm()->HasBeenLoaded();
    // Captured by value for the reply. If the request leaves with alliance 7 and the player has
    // joined 9 before the answer comes, 9 differs from 7 and the reply loses its alliance keys. A
    // first sync is taken whole.
    const int32_t allianceId = Main::pm() ? Main::pm()->GetClanId2() : -1;
    ServerHVMREST::SyncPlayer(
        playerId,
        [allianceId](const JsonValue& reply, bool isFirstSync) {
            Player* player = Main::player();
            if (!player) return;
            const bool isOutdated = !isFirstSync && Main::pm() && Main::pm()->GetClanId2() != allianceId;
            player->PlayerSyncCallback(isOutdated ? WithoutAlliance(reply) : reply, isFirstSync);
        },
        isLoaded ? SocialNetworkMgr::GetNetworks() : JsonValue(), ignoreSaleEvents);
}

}  // namespace game
