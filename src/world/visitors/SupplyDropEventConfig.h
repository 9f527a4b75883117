#pragma once

#include <cstdint>
#include <string>

namespace game {

class JsonValue;

// An event in which supplies are dropped on the city, as the server announces it.
struct SupplyDropEventConfig {
    std::string dataHash;                                       // its identity
    double startDate = 0, endDate = 0, respawnRateSeconds = 0;  // seconds
    std::string title;                                          // plain text
    int32_t maxSupplyDrops = 0;
    std::string lootTableId;  // without one nothing drops
    std::string artTag, sprite, guitarPick, actionIcon;
    std::string boxBaseSprite, boxTopOpen, boxTopClosed;

    static SupplyDropEventConfig GetByServer(const JsonValue& record);
    // Makes the event of a sync or login reply the current one. A reply that doesn't list events changes nothing.
    static void Sync(const JsonValue& reply);
};

}  // namespace game
