/*
 * Turns the loot tables of the rules into items for a player's age and hands them out. RollLoot
 * draws the items, and PayLoot grants them and answers with them and the fresh inventory mailbox;
 * expeditions are paid the same way. The routes for boxes, chests and presents first check the
 * claim, then use up the item, the cooldown or the price, and pay last. The routes that only show
 * a table describe it with the same code that the draw uses.
 */
#include "features/Loot.h"

#include <fmt/format.h>

#include <algorithm>

#include "features/Batch.h"
#include "features/GlobalSettings.h"
#include "features/Mail.h"
#include "features/Stock.h"
#include "features/progression/Museum.h"
#include "features/progression/Wonders.h"

namespace gameserver {
namespace {

// The chances of a table are shares of 1.
const JsonValue& DrawLootItem(const JsonValue& items) {
    // Takes each chance off the draw until it falls below 0. With 0.5, 0.3 and 0.2, a draw of 0.6
    // leaves 0.1 and then -0.2, which is the second item.
    double left = DrawShare();
    for (const JsonValue& item : items.Items())
        if ((left -= item["percentChance"].ToDouble()) < 0) return item;
    // Rounding may leave the sum of the chances a little under 1, and then the last item wins. The
    // list mustn't be empty; RollLoot checks that.
    return items[items.Count() - 1];
}

// As the player of this age gets it. An item that is a box or a legendary artifact carries its description.
JsonValue DescribeItem(JsonValue item, int32_t age) {
    // Picks the one quantity for this age, the first being for age 1, and drops the list.
    if (const JsonValue quantities = item["quantitiesByAge"]; quantities.IsList()) {
        item.Set("quantity", quantities[age - 1]);
        item.Remove("quantitiesByAge");
    }
    if (const std::string payload = PayloadOf(item["tag"].ToText()); !payload.empty()) item.Set("jsonPayload", payload);
    return item;
}

JsonValue DescribeItems(const JsonValue& items, int32_t age) {
    JsonValue list = JsonValue::MakeList();
    for (const JsonValue& item : items.Items()) list.Append(DescribeItem(item, age));
    return list;
}

// Null if there is no such table, which the callers test for.
JsonValue DescribeLootTable(const std::string& name, int32_t age) {
    const JsonValue& table = Rules()["lootTables"][name];
    if (!table.IsMap()) return {};
    return JsonValue::MakeMap({{"guaranteed", DescribeItems(table["guaranteed"], age)},
                               {"possible", DescribeItems(table["possible"], age)},
                               {"numRolls", table["numRolls"].ToInt()}});
}

// Always gives an age from 1 to NUM_AGES, and 1 for a player without a readable model. The callers
// index tables with age - 1 and rely on that.
int32_t ReadModelAttrib(Call& call, int64_t player, const char* path) {
    auto rows = call.database.Query(
        "SELECT CAST(json_extract(data, ?) AS INTEGER) FROM blobs WHERE player = ? AND type = 'model' AND "
        "json_valid(data)",
        std::string_view(path), player);
    return static_cast<int32_t>(
        std::clamp<int64_t>(rows.Next() ? rows.Number(0) : 1, 1, GlobalSettings::Number("NUM_AGES")));
}

Reply GetLootTable(Call& call) {
    JsonValue table = DescribeLootTable(call.body["lootTable"].ToText(), ReadAge(call, call.player));
    return table.IsNull() ? Reply::Decline("no such loot table") : Reply{.data = std::move(table)};
}

Reply GetMysteryBoxes(Call& call) {
    const int32_t age = ReadAge(call, call.player);
    JsonValue boxes = JsonValue::MakeMap();
    for (const JsonValue& id : call.body["boxes"].Items()) {
        // A box that is asked for twice is described once; unknown ones are left out without an
        // error.
        if (boxes.Has(id.ToText())) continue;
        const JsonValue table = DescribeLootTable(id.ToText(), age);
        if (!table.IsMap()) continue;
        JsonValue box = Rules()["boxes"][id.ToText()];  // one that is an item too has a title and pictures
        if (!box.IsMap()) box = JsonValue::MakeMap();
        // Where the box and its table share a key, the table's value wins.
        for (const auto& [key, value] : table.Entries()) box.Set(key, value);
        box.Set("lootTable", id);
        boxes.Set(id.ToText(), ToJson(box));
    }
    return {.data = std::move(boxes)};
}

// Strips what an item's name adds to that of its box: "ghost_chest!3" is looked up as "chest". A
// name without a "!" is kept to its end.
const JsonValue& BoxOfItem(std::string_view item) {
    constexpr std::string_view GHOST = "ghost_";
    if (item.starts_with(GHOST)) item.remove_prefix(GHOST.size());
    return Rules()["boxes"][item.substr(0, item.find('!'))];
}

Reply ClaimInventoryBox(Call& call) {
    const std::string item = call.body["item"].ToText();
    // Rolled before the item is taken, so an item that is no box stays in the inventory. If the
    // item isn't there, the roll is thrown away.
    JsonValue items = RollLoot(call, BoxOfItem(item)["lootTableId"].ToText());
    if (items.IsNull()) return Reply::Decline("no such box");
    if (!TakeItems(call, JsonValue::MakeMap({{item, 1}}))) return Reply::Decline("not in the inventory");
    return PayLoot(call, std::move(items));
}

// The request carries the player's record after the price: both are saved, or the server owes the price.
Reply BuyMuseumChest(Call& call) {
    Reply saved = SaveBlob(call, {"model", "update", "", call.body});
    return saved.status == Status::OK ? PayLoot(call, RollLoot(call, "museum_chest")) : saved;
}

// For owners of the wonder, once in each cooldown.
Reply ClaimWonderChest(Call& call) {
    const std::string kind = call.body["wonder"].ToText();
    const JsonValue& chest = Rules()["chests"][kind];
    // Checked before the cooldown is touched, so a claim without the wonder can't use it up.
    if (!chest.IsMap() || !OwnsKind(call, kind)) return Reply::Decline("no such chest");
    // Too early isn't declined: the client gets an answer that says so.
    if (!UseWonderChest(call, kind, chest["cooldown"].ToLong()))
        return {.data = JsonValue::MakeMap({{"alreadyTaken", true}})};
    const JsonValue& ofAge = chest["lootTablesByAge"][ReadAge(call, call.player) - 1];
    // A table named for the chest as a whole comes first; the one for the player's age is used
    // only without it.
    return PayLoot(call, RollLoot(call, chest["lootTable"].ToText(ofAge.ToText())));
}

// --- presents of event buildings

struct PresentWorkshop {
    std::string kind, bought, lastClaim;  // what the amounts are called
    const JsonValue& rules;               // null: there is no such building

    // The request gives only the number. The kind is read from the player's saved object, so the
    // client can't claim as another kind of building.
    static PresentWorkshop Find(Call& call) {
        const int64_t id = call.body["uniqueId"].ToLong(-1);
        auto rows = call.database.Query("SELECT data FROM objects WHERE player = ? AND id = ?", call.player, id);
        const std::string kind = rows.Next() ? FromJson(rows.Text(0))["entityId"].ToText() : std::string();
        return {kind, fmt::format("presents {}", id), fmt::format("present {}", id), Rules()["presents"][kind]};
    }
};

// A present is free after each cooldown. One that was bought is given first, and doesn't change the cooldown.
Reply ClaimPresent(Call& call) {
    const PresentWorkshop workshop = PresentWorkshop::Find(call);
    if (!workshop.rules.IsMap()) return Reply::Decline("no such workshop");
    const int64_t bought = ReadAmount(call.database, call.player, workshop.bought);
    if (bought > 0) {
        SetAmount(call.database, call.player, workshop.bought, bought - 1);
    } else {
        const int64_t last = ReadAmount(call.database, call.player, workshop.lastClaim);
        // The time is written only once the cooldown has passed, so asking too early doesn't
        // prolong the wait.
        if (call.Seconds() - last < workshop.rules["cooldown"].ToLong())
            return {.data = JsonValue::MakeMap({{"alreadyTaken", true}})};
        SetAmount(call.database, call.player, workshop.lastClaim, call.Seconds());
    }
    const JsonValue& tables = workshop.rules["lootTablesByLevel"];
    // Holds the level within the tables: with five of them, level 7 uses the fifth, and a building
    // without a saved level uses the first.
    const int64_t level = std::clamp<int64_t>(ReadLevelOfKind(call, call.player, workshop.kind), 1, tables.Count());
    return PayLoot(call, RollLoot(call, tables[static_cast<int32_t>(level) - 1].ToText()));
}

// The request carries the player's record after the price: both are saved, or the server owes the price.
Reply BuyPresent(Call& call) {
    const PresentWorkshop workshop = PresentWorkshop::Find(call);
    // Has to come before SaveBlob, or the price would be saved for a building that sells no
    // presents.
    if (!workshop.rules.IsMap()) return Reply::Decline("no such workshop");
    Reply saved = SaveBlob(call, {"model", "update", "", call.body});
    // Only counts the present; ClaimPresent hands it out later.
    if (saved.status == Status::OK) AddAmount(call.database, call.player, workshop.bought, 1);
    return saved;
}

const RouteTable LOOT_ROUTES = {
    {"POST", "lootTable", GetLootTable},
    {"POST", "mysteryBox", GetMysteryBoxes},
    {"POST", "boxes/{player}/inventory", ClaimInventoryBox, Effect::Deferrable},
    {"POST", "boxes/{player}/museum", BuyMuseumChest, Effect::Saves},
    {"POST", "boxes/{player}/wonder", ClaimWonderChest, Effect::Deferrable},
    {"POST", "boxes/{player}/present", ClaimPresent, Effect::Deferrable},
    {"POST", "boxes/{player}/buy_present", BuyPresent, Effect::Saves},
};

}  // namespace

JsonValue RollLoot(Call& call, const std::string& name) {
    const JsonValue table = DescribeLootTable(name, ReadAge(call, call.player));
    if (table.IsNull()) return {};
    // Guaranteed items come first and carry no rollNum. The rolls after them are numbered from 1
    // and don't affect each other, so an item can be drawn more than once.
    JsonValue items = table["guaranteed"];
    for (int32_t roll = 1; table["possible"].Count() > 0 && roll <= table["numRolls"].ToInt(); ++roll) {
        JsonValue item = DrawLootItem(table["possible"]);
        item.Set("rollNum", roll);
        items.Append(std::move(item));
    }
    return items;
}

// A box gives its rules as JSON; for other items it is the description of a legend, empty if there
// is none.
std::string PayloadOf(const std::string& item) {
    const JsonValue& box = Rules()["boxes"][item];
    return box.IsMap() ? ToJson(box) : DescribeLegend(item);
}

// These are counted as amounts of the player; GrantLoot puts everything else into the inventory.
bool IsServerCurrency(std::string_view name) {
    constexpr std::string_view CURRENCIES[] = {"RUBIES",           "MYSTERIOUS_FRAGMENT", "ARTIFACT_SUPPLIES",
                                               "ARTIFACT_UNLOCK1", "ARTIFACT_UNLOCK2",    "ARTIFACT_LEVELUP1"};
    return std::ranges::count(CURRENCIES, name) > 0;
}

void GrantLoot(Call& call, const JsonValue& items) {
    for (const JsonValue& item : items.Items()) {
        const std::string name = item["tag"].ToText();
        const int32_t level = item["level"].ToInt();
        // An item with a level goes into the inventory under a name with that level, such as
        // "sword!3", so levels are counted apart. BoxOfItem cuts this off again.
        if (IsServerCurrency(name))
            AddAmount(call.database, call.player, name, item["quantity"].ToLong());
        else
            GiveItem(call, level > 0 ? fmt::format("{}!{}", name, level) : name, item["quantity"].ToLong());
    }
}

Reply PayLoot(Call& call, JsonValue items) {
    // RollLoot gives null for an unknown table, which ends here.
    if (!items.IsList()) return Reply::Decline("no such loot table");
    // Must come before the mailbox is read, or the answer would show the inventory without the new
    // items.
    GrantLoot(call, items);
    return {.data = JsonValue::MakeMap({{"items", std::move(items)}, {"mailbox", ReadInventoryMailbox(call)}})};
}

// The value takes one of three forms: a legend's description with its quantity, a box's rules with
// the amount, both as JSON text, or the bare count for other items.
JsonValue InventoryValueOf(const std::string& item, int64_t count) {
    if (const std::string legend = DescribeLegend(item); !legend.empty())
        return ToJson(JsonValue::MakeMap({{"payload", legend}, {"quantity", count}}));
    JsonValue box = BoxOfItem(item);
    if (!box.IsMap()) return count;
    box.Set("amount", count);
    return ToJson(box);
}

int32_t ReadAge(Call& call, int64_t player) {
    return ReadModelAttrib(call, player, "$.attribs.AGE");
}

// The higher of the age reached and the one begun, so it is never below ReadAge.
int32_t ReadStartedAge(Call& call, int64_t player) {
    return std::max(ReadAge(call, player), ReadModelAttrib(call, player, "$.attribs.STARTED_AGE"));
}

// Asks about the player of the call, unlike ReadLevelOfKind, which takes any player.
bool OwnsKind(Call& call, std::string_view kind) {
    return call.database
        .Query("SELECT 1 FROM objects WHERE player = ? AND json_valid(data) AND json_extract(data, '$.entityId') = ?",
               call.player, kind)
        .Next();
}

// The highest level among buildings of the kind. max() yields a row even if there are none, so
// callers that need a real level raise the result to at least 1.
int64_t ReadLevelOfKind(Call& call, int64_t player, std::string_view kind) {
    auto rows = call.database.Query("SELECT max(level) FROM levels WHERE player = ? AND kind = ?", player, kind);
    return rows.Next() ? rows.Number(0) : 0;
}

}  // namespace gameserver
