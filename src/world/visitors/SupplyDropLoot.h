#pragma once

#include <string>
#include <vector>

#include "world/items/LootTable.h"

namespace game {

// The loot rolled by the server for one box in the city. It is paid when the box is claimed by its id.
struct SupplyDropLoot {
    std::string eventHash;  // empty for an emissary's box
    std::vector<LootItem> loot;
    double endDate = 0;  // seconds; an event's box goes then
    std::string id;
    bool isEmissary = false, isFtueEmissary = false;
    int32_t age = 0;
    std::string lootTableName;

    static SupplyDropLoot LoadFromServer(const JsonValue& drop);
    static SupplyDropLoot LoadFromEmissaryServer(const JsonValue& drop);
    static SupplyDropLoot LoadObject(const JsonValue& save);
    JsonValue GetSaveObject() const;
};

}  // namespace game
