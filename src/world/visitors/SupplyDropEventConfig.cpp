/*
 * Turns the server's announcement of a supply-drop event into the current config, which the
 * spawner and the boxes read. Each sync that lists events builds a new object and swaps it in
 * instead of changing the old one, so code that still holds the old shared pointer keeps a
 * consistent event. The spawner is ensured last, because it looks at the config just stored.
 */
#include "world/visitors/SupplyDropEventConfig.h"

#include "app/Main.h"
#include "config/settings/GlobalVars.h"
#include "content/gameconfig/GameConfig.h"
#include "core/io/JsonValue.h"
#include "core/log/DBG.h"
#include "liveops/inbox/MysteryBox.h"
#include "player/session/SyncReaders.h"
#include "world/visitors/SupplyDropSpawnerHelper.h"

namespace game {

// Start and end arrive in milliseconds and are kept in seconds, so 90000 becomes 90. The spawn
// frequency is already in seconds and isn't divided.
SupplyDropEventConfig SupplyDropEventConfig::GetByServer(const JsonValue& record) {
    return {.dataHash = record["dataHash"].ToText(),
            .startDate = record["start"].ToDouble() / 1000,
            .endDate = record["end"].ToDouble() / 1000,
            .respawnRateSeconds = record["spawnFrequency"].ToDouble(),
            .title = TextInLanguage(record["title"]),
            .maxSupplyDrops = record["max"].ToInt(),
            .lootTableId = record["lootTableId"].ToText(),
            .artTag = record["artTag"].ToText(),
            .sprite = record["sprite"].ToText(),
            .guitarPick = record["guitarPick"].ToText(),
            .actionIcon = record["hudIcon"].ToText(),
            .boxBaseSprite = record["boxBaseSprite"].ToText(),
            .boxTopOpen = record["boxTopOpen"].ToText(),
            .boxTopClosed = record["boxTopClosed"].ToText()};
}

void SupplyDropEventConfig::Sync(const JsonValue& reply) {
    const JsonValue& events = reply["supplydrop_event"];
    if (!events.IsList()) return;
    if (events.Count() > 1)
        DBG::Log(
            "It looks like there is more than one supply drop event happening at once, please deactivate any that "
            "shouldn't be running",
            DBG::ERROR);
    // Stays null if the list is empty, which ends the current event. With several records, the
    // last one that has a hash wins.
    std::shared_ptr<SupplyDropEventConfig> current;
    for (const JsonValue& record : events.Items())
        if (record.Has("dataHash")) current = std::make_shared<SupplyDropEventConfig>(GetByServer(record));
    GlobalVars::SupplyDropHash = current ? current->dataHash : "0";
    Main::gameConfig().supplyDropEventConfig = std::move(current);
    // The check for an existing spawner counts entities, so it waits until the world is populated.
    if (GlobalVars::isWorldFinishedPopulating) SupplyDropSpawnerHelper::EnsureSpawner();
}

SYNC_READER(SUPPLY_DROP, [](const SyncReply& reply) { SupplyDropEventConfig::Sync(reply.data); });

}  // namespace game
