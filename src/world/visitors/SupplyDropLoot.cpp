/*
 * Converts a box's loot between the server's reply, the saved game and memory. The server's form
 * and the saved form of an item differ, so each has its own reader; only the saved form is also
 * written.
 */
#include "world/visitors/SupplyDropLoot.h"

#include "core/io/JsonValue.h"

namespace game {

// Fills just the id, the age and the items. The event hash, end date and loot table name keep
// their defaults, and the spawner sets them afterwards for an event's box. Items that aren't maps
// are skipped.
SupplyDropLoot SupplyDropLoot::LoadFromServer(const JsonValue& drop) {
    SupplyDropLoot record;
    record.id = drop["id"].ToText();
    record.age = drop["age"].ToInt();
    for (const JsonValue& item : drop["items"].Items())
        if (item.IsMap()) record.loot.push_back(LootItem::GetFromServer(item));
    return record;
}

// The flag is what later lets the box open without a running event.
SupplyDropLoot SupplyDropLoot::LoadFromEmissaryServer(const JsonValue& drop) {
    SupplyDropLoot record = LoadFromServer(drop);
    record.isEmissary = true;
    return record;
}

// The end date was saved in seconds, so unlike the server's dates it isn't divided by 1000.
SupplyDropLoot SupplyDropLoot::LoadObject(const JsonValue& save) {
    SupplyDropLoot record{.eventHash = save["eventHash"].ToText(),
                          .loot = {},
                          .endDate = save["endDate"].ToDouble(),
                          .id = save["id"].ToText(),
                          .isEmissary = save["isEmissary"].ToBool(),
                          .isFtueEmissary = save["isFtueEmissary"].ToBool(),
                          .age = save["age"].ToInt(),
                          .lootTableName = save["lootTableName"].ToText()};
    for (const JsonValue& item : save["loot"].Items()) record.loot.push_back(LootItem::GetFromBlob(item));
    return record;
}

// A new field must be added both here and in LoadObject to survive a reload.
JsonValue SupplyDropLoot::GetSaveObject() const {
    JsonValue items = JsonValue::MakeList();
    for (const LootItem& item : loot) items.Append(item.GetSaveObject());
    return JsonValue::MakeMap({{"eventHash", eventHash},
                               {"loot", std::move(items)},
                               {"endDate", endDate},
                               {"id", id},
                               {"isEmissary", isEmissary},
                               {"isFtueEmissary", isFtueEmissary},
                               {"age", age},
                               {"lootTableName", lootTableName}});
}

}  // namespace game
