#include "features/Rewards.h"

#include <fmt/format.h>

#include "engine/Pending.h"
#include "features/Batch.h"
#include "features/Stock.h"

namespace gameserver {
namespace {

// One of the items, by their chances.
const JsonValue& Draw(const JsonValue& items) {
    double sum = 0;
    for (const JsonValue& item : items.Items()) sum += item["percentChance"].ToDouble();
    double left = DrawShare() * sum;
    for (const JsonValue& item : items.Items())
        if ((left -= item["percentChance"].ToDouble()) < 0) return item;
    return items[items.Count() - 1];
}

// Returns the guaranteed and the drawn items, and all possible ones. Null for an unknown table.
JsonValue Roll(const std::string& name) {
    const JsonValue& table = Rules()["lootTables"][name];
    if (!table.IsMap()) return {};
    JsonValue guaranteed = table["guaranteed"].IsList() ? table["guaranteed"] : JsonValue::MakeList();
    const int32_t rolls = table["possible"].Count() > 0 ? table["numRolls"].ToInt() : 0;
    for (int32_t roll = 1; roll <= rolls; ++roll) {
        JsonValue item = Draw(table["possible"]);
        item.Set("rollNum", roll);
        guaranteed.Append(std::move(item));
    }
    return JsonValue::MakeMap(
        {{"guaranteed", std::move(guaranteed)}, {"possible", table["possible"]}, {"numRolls", rolls}});
}

}  // namespace

Reply RollLootTable(Call& call) {
    JsonValue rolled = Roll(call.body["lootTable"].ToText());
    return rolled.IsNull() ? Reply::Decline("no such loot table") : Reply{.data = std::move(rolled)};
}

// For show: what may be in each box.
Reply GetMysteryBoxes(Call& call) {
    JsonValue boxes = JsonValue::MakeMap();
    for (const JsonValue& id : call.body["boxes"].Items()) {
        const JsonValue& table = Rules()["lootTables"][id.ToText()];
        if (!table.IsMap()) continue;
        JsonValue box = table;
        box.Set("lootTable", id);
        boxes.Set(id.ToText(), ToJson(box));
    }
    return {.data = std::move(boxes)};
}

PENDING("boxes: the requests that claim a drop, which give what was rolled and take the drop away");

// Rolled once for each age: asking again gives the same.
Reply GetAgeUpDrop(Call& call) {
    const int32_t age = call.Part(0);
    if (age < 1 || age > Rules()["ages"].ToInt()) return Reply::Decline("no such age");
    const std::string key = std::to_string(age);
    JsonValue drop = ReadRecord(call.database, call.player, "emissary", key);
    if (drop.IsNull()) {
        drop = JsonValue::MakeMap({{"id", fmt::format("emissary_{}_{}", call.player, age)},
                                   {"age", age},
                                   {"items", Roll("emissary")["guaranteed"]}});
        SetRecord(call.database, call.player, "emissary", key, drop);
    }
    return {.data = JsonValue::MakeMap({{"drops", JsonValue::MakeList({std::move(drop)})}})};
}

Reply GetUnclaimedDrops(Call& call) {
    JsonValue drops = JsonValue::MakeList();
    auto rows =
        call.database.Query("SELECT data FROM records WHERE player = ? AND kind = 'emissary' ORDER BY id", call.player);
    while (rows.Next()) drops.Append(FromJson(rows.Text(0)));
    return {.data = JsonValue::MakeMap({{"drops", std::move(drops)}})};
}

Reply GetSupplyDrops(Call& call) {
    const JsonValue& event = Rules()["supplyDropEvent"];
    JsonValue data = JsonValue::MakeMap(
        {{"last_drop", nullptr}, {"lootTableName", event["lootTable"].ToText()}, {"drops", JsonValue::MakeList()}});
    const std::string hash = call.body["supplyDropHash"].ToText();
    if (hash.empty() || hash != event["dataHash"].ToText()) return {.data = std::move(data)};
    const std::string name = "supplyDrop " + hash;
    int64_t last = ReadAmount(call.database, call.player, name);  // seconds
    if (call.Seconds() - last >= event["spawnFrequency"].ToLong()) {
        last = call.Seconds();
        SetAmount(call.database, call.player, name, last);
        JsonValue drop = JsonValue::MakeMap({{"id", fmt::format("drop_{}_{}", call.player, last)},
                                             {"items", Roll(event["lootTable"].ToText())["guaranteed"]}});
        data.Set("drops", JsonValue::MakeList({std::move(drop)}));
    }
    data.Set("last_drop", last * 1000);
    return {.data = std::move(data), .isKept = true};
}

Reply ActivateSale(Call& call) {
    const std::string hash = call.body["hash"].ToText();
    if (!Rules()["sales"].Has(hash)) return Reply::Decline("no such sale");
    SetRecord(call.database, call.player, "sale", hash, JsonValue::MakeMap({{"activated", call.Seconds()}}));
    return {};
}

Reply BuyVipOffer(Call& call) {
    const JsonValue& offer = Rules()["vipOffers"][call.body["offer"].ToText()];
    const int64_t price = offer["vipPoints"].ToLong();
    if (!offer.IsMap()) return Reply::Decline("no such offer");
    if (price > ReadAmount(call.database, call.player, "vipPoints")) return Reply::Decline("not enough points");
    Reply saved = SaveBlob(call, {"model", "update", "", call.body});
    if (saved.status != Status::OK) return saved;
    AddAmount(call.database, call.player, "vipPoints", -price);
    GiveItem(call, offer["item"].ToText(), offer["count"].ToLong(1));
    return {.data = JsonValue::MakeMap({{"vipPoints", ReadAmount(call.database, call.player, "vipPoints")}})};
}

Reply RetrainForVip(Call& call) {
    PENDING("valued customers: nothing raises a player's vipLevel yet");
    if (ReadAmount(call.database, call.player, "vipLevel") < Rules()["vipRetrainLevel"].ToLong())
        return Reply::Decline("the VIP level is too low");
    if (ReadAmount(call.database, call.player, "vipRetrainTime") >= call.Seconds() / DAY_SECONDS * DAY_SECONDS)
        return Reply::Decline("already retrained today");
    SetAmount(call.database, call.player, "vipRetrainTime", call.Seconds());
    return {};
}

static const RouteTable REWARDS_ROUTES = {
    {"POST", "lootTable", RollLootTable, Effect::Changes},
    {"POST", "mysteryBox", GetMysteryBoxes},
    {"POST", "emissary/{player}", GetUnclaimedDrops},
    {"POST", "emissary/{player}/{}", GetAgeUpDrop, Effect::Changes},
    {"POST", "supplydrop/{player}", GetSupplyDrops},
    {"POST", "sales/{player}/activate", ActivateSale, Effect::Changes},
    {"POST", "vipstore/{player}", BuyVipOffer, Effect::Saves},
    {"POST", "vipretrain/{player}", RetrainForVip, Effect::Changes},
};

}  // namespace gameserver
