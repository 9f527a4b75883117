#include "world/items/LootTable.h"

#include <algorithm>

#include "config/settings/GlobalVars.h"
#include "core/io/JsonValue.h"
#include "liveops/inbox/MysteryBox.h"
#include "ui/info/WinMgrInventory.h"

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

JsonValue LootItem::GetSaveObject() const {
    return JsonValue::MakeMap(
        {{"tag", key}, {"quantity", amount}, {"level", level}, {"jsonPayload", extraData}, {"rollNum", rollNum}});
}

bool LootItem::IsRare() const {
    return chance < GlobalVars::MysteryBoxRarityThreshold;
}

std::string LootItem::GetDisplayName() const {
    const auto box = MysteryBox::OfItem(*this);
    return box ? box->displayName : WinMgr::GetDisplayNameTextOnly(key, level);
}

std::string LootItem::GetSpriteName() const {
    const auto box = MysteryBox::OfItem(*this);
    return box ? box->sprite : WinMgr::GetInventoryIcon(key, level);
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
