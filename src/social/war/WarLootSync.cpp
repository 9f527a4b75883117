/*
 * Registers two readers that take the war loot out of each sync reply. One parses a command post
 * sent as text and passes its stats to the player model; the other hands the list of deliveries to
 * WarLootDelivery, which stores it for later.
 */
#include "config/settings/WarSettings.h"
#include "core/io/JsonValue.h"
#include "core/io/UtilJson.h"
#include "core/log/DBG.h"
#include "player/PlayerModel.h"
#include "player/session/SyncReaders.h"
#include "social/war/WarLootDelivery.h"
#include "world/entity/EntityController.h"

namespace game {
namespace {

// For servers that keep the command post's loot themselves: they send its stats as a whole saved entity.
void ApplyCommandPost(PlayerModel& pm, const JsonValue& data) {
    if (!GlobalVars::worldWarEnabled || !data["command_post"].IsText()) return;
    const JsonValue entity = Util::JsonDeserialize(*data["command_post"].AsText());
    // Points into the parsed entity, so it must not outlive it. If several components match, the
    // last one counts.
    const JsonValue* stats = nullptr;
    for (const JsonValue& component : entity["components"].Items())
        if (component["componentType"] == JsonValue("EntityController")) stats = component["data"].Find("statsHelper");
    if (!stats || !stats->IsMap()) {
        DBG::Log("[Player] Unable to deserialized command post in player sync : no stats", DBG::ERROR, DBG::Player);
        return;
    }
    // Stored first, because the load takes no argument and has only the model to draw on.
    pm.StoreCommandPostLoot(*stats);
    pm.TryLoadCommandPostLoot();
}

SYNC_READER(COMMAND_POST, [](const SyncReply& reply) { ApplyCommandPost(reply.pm, reply.data); });
SYNC_READER(WAR_LOOT,
            [](const SyncReply& reply) { WarLootDelivery::TakeFromSync(reply.data["warLoot"], reply.isFirst); });

}  // namespace
}  // namespace game
