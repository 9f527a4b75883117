#pragma once

#include <cstdint>
#include <string>
#include <vector>

namespace game {

class JsonValue;

// Something that the server gives, or may give: its key names a kind, a resource, an item or a box.
struct LootItem {
    std::string key;
    int32_t amount = 0, level = 0;
    float chance = 0;       // of an item that may be given: a share of 1
    bool showCase = false;  // featured in the window of its box
    std::string extraData;  // what a box or an artifact holds, as JSON
    int32_t rollNum = 0;    // the roll that it belongs to

    static LootItem GetFromServer(const JsonValue& item);
    static LootItem GetFromBlob(const JsonValue& save);
    JsonValue GetSaveObject() const;  // its keys differ from the server's

    bool IsRare() const;
    std::string GetDisplayName() const;  // plain text
    std::string GetSpriteName() const;
};

// The server's loot table. It draws a given number of the possible items.
struct LootTable {
    std::vector<LootItem> guaranteedItems, possibleItems;
    int32_t numRolls = 0;

    static LootTable GetFromServer(const JsonValue& table);  // empty for what is no table
    void SortPossible();                                     // the rarest first
};

}  // namespace game
