#include "world/items/LootTable.h"

#include <algorithm>

#include "core/io/JsonValue.h"

namespace game {

LootItem LootItem::GetFromServer(const JsonValue& item) {
    return {.key = item["tag"].ToText(),
            .amount = item["quantity"].ToInt(),
            .level = item["level"].ToInt(),
            .chance = item["percentChance"].ToFloat(),
            .showCase = item["showcase"].ToBool(),
            .extraData = item["jsonPayload"].ToText(),
            .rollNum = item["rollNum"].ToInt()};
}

LootTable LootTable::GetFromServer(const JsonValue& table) {
    LootTable loot;
    for (const JsonValue& item : table["guaranteed"].Items())
        if (item.IsMap()) loot.guaranteedItems.push_back(LootItem::GetFromServer(item));
    for (const JsonValue& item : table["possible"].Items())
        if (item.IsMap()) loot.possibleItems.push_back(LootItem::GetFromServer(item));
    loot.numRolls = table["numRolls"].ToInt();
    return loot;
}

void LootTable::SortPossible() {
    std::ranges::stable_sort(possibleItems, {}, &LootItem::chance);
}

}  // namespace game
