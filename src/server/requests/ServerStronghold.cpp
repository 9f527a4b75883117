/*
 * Adds items to the stronghold's tray or removes them, both through ChangeTroopTray, which puts
 * one entry in the batch and flushes it at once. When the answer comes, the caller is told first,
 * and then the tray is requested again.
 */
#include "server/requests/ServerStronghold.h"

#include "config/tags/Tag.h"
#include "server/ServerHVMREST.h"
#include "server/ServerRequests.h"
#include "server/requests/ServerItems.h"

namespace game::ServerHVMREST {
namespace {

// requestedLevel is a JsonValue because its type depends on the action: adding a level 3 item
// sends the number 3, removing it sends the text "3". The requestedName ends in "!3" both times.
void ChangeTroopTray(int32_t playerId, const char* action, int32_t strongholdLevel, TrayItem item,
                     JsonValue requestedLevel, TrayAction OnComplete) {
    JsonValue change = JsonValue::MakeMap({{"action", action},
                                           {"requestedName", ToText(item.type) + "!" + std::to_string(item.level)},
                                           {"requestedLevel", std::move(requestedLevel)},
                                           {"level", strongholdLevel},
                                           {"isTroop", item.isTroop}});
    ServerRequests::AddToBatch(
        {.playerId = playerId,
         .type = PlayerBlobType::ServerDataModel,
         .data = JsonValue::MakeMap({{"stronghold", std::move(change)}, {"subType", "stronghold"}}),
         .OnEnd = [playerId, OnComplete = std::move(OnComplete)](int32_t status, const JsonValue&) {
             // The tray is requested after a failure too, so the client gets back to what the
             // server holds.
             OnComplete(status == ServerStatus::OK);
             GetActiveTroopSpellsInStronghold(playerId);
         }});
    FlushAllBatches();
}

}  // namespace

void AddTroopSpellToTroopTray(int32_t playerId, int32_t strongholdLevel, TrayItem item, TrayAction OnComplete) {
    ChangeTroopTray(playerId, "add", strongholdLevel, item, item.level, std::move(OnComplete));
}

void RemoveTroopSpellFromTroopTray(int32_t playerId, int32_t strongholdLevel, TrayItem item, TrayAction OnComplete) {
    ChangeTroopTray(playerId, "remove", strongholdLevel, item, std::to_string(item.level), std::move(OnComplete));
}

}  // namespace game::ServerHVMREST
