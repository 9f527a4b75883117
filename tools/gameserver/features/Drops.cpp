#include <fmt/format.h>

#include <algorithm>

#include "features/Loot.h"
#include "features/Stock.h"
#include "features/Sync.h"
#include "features/offers/OfferSchedule.h"

// The boxes that stand in a city: an emissary's, and those of a supply-drop event. Each is rolled when it is first
// asked for and paid when it is opened. Its row stays, so that it is neither rolled nor paid again.
namespace gameserver {
namespace {

const Schema DROPS_SCHEMA = {R"(
CREATE TABLE IF NOT EXISTS drops (
    number INTEGER PRIMARY KEY AUTOINCREMENT, player INTEGER NOT NULL REFERENCES players, id TEXT NOT NULL,
    event TEXT NOT NULL, data TEXT NOT NULL, placed INTEGER NOT NULL DEFAULT 0, claimed INTEGER NOT NULL DEFAULT 0,
    UNIQUE (player, id));
)"};

struct StoredDrop {
    JsonValue data;       // null: there is none
    int64_t claimed = 0;  // when, in seconds
};

StoredDrop ReadDrop(Call& call, int64_t player, const std::string& id) {
    auto rows = call.database.Query("SELECT data, claimed FROM drops WHERE player = ? AND id = ?", player, id);
    return rows.Next() ? StoredDrop{FromJson(rows.Text(0)), rows.Number(1)} : StoredDrop{};
}

StoredDrop ReadOrRollDrop(Call& call, int64_t player, const std::string& id, const std::string& table,
                          const std::string& event = {}) {
    StoredDrop drop = ReadDrop(call, player, id);
    if (!drop.data.IsNull()) return drop;
    JsonValue items = RollLoot(call, table);
    if (items.IsNull()) return drop;
    drop.data = JsonValue::MakeMap({{"id", id}, {"items", std::move(items)}});
    call.database.Run("INSERT INTO drops (player, id, event, data) VALUES (?, ?, ?, ?)", player, id, event,
                      ToJson(drop.data));
    return drop;
}

Reply ClaimDrop(Call& call) {
    const std::string id = call.body["id"].ToText();
    const StoredDrop drop = ReadDrop(call, call.player, id);
    // A client removes the box after either answer.
    if (drop.data.IsNull() || drop.claimed) return {.data = JsonValue::MakeMap({{"alreadyTaken", true}})};
    call.database.Run("UPDATE drops SET claimed = ? WHERE player = ? AND id = ?", call.Seconds(), call.player, id);
    return PayLoot(call, drop.data["items"]);
}

// --- emissaries

Reply ListAgeDrops(Call& call, int32_t firstAge, int32_t lastAge) {
    JsonValue drops = JsonValue::MakeList();
    for (int32_t age = firstAge; age <= lastAge; ++age) {
        const std::string name = fmt::format("emissary_{}", age);
        StoredDrop drop = ReadOrRollDrop(call, call.player, name, name);
        if (drop.data.IsNull() || drop.claimed) continue;
        drop.data.Set("age", age);
        drops.Append(std::move(drop.data));
    }
    return {.data = JsonValue::MakeMap({{"drops", std::move(drops)}})};
}

Reply GetAgeUpDrop(Call& call) {
    const int32_t age = call.Part(0);
    if (age < 1 || age > ReadStartedAge(call, call.player)) return Reply::Decline("that age hasn't begun");
    return ListAgeDrops(call, age, age);
}

Reply GetUnclaimedDrops(Call& call) {
    return ListAgeDrops(call, 1, ReadStartedAge(call, call.player));
}

// The first comes in the second age, the next a while after its box was opened.
void AddFirstTimeEmissary(Call& call, int64_t player, const JsonValue&, JsonValue& data) {
    if (ReadAge(call, player) < 2) return;
    JsonValue due = JsonValue::MakeMap();
    for (int32_t number = 1; number <= 2; ++number) {
        const std::string name = fmt::format("emissary_ftue{}", number);
        const StoredDrop drop = ReadOrRollDrop(call, player, name, name);
        if (!drop.claimed)
            due = JsonValue::MakeMap({{"numEmissary", number}, {"drops", JsonValue::MakeList({drop.data})}});
        if (!drop.claimed || call.Seconds() - drop.claimed < Rules()["secondEmissaryDelay"].ToLong()) break;
    }
    data.Set("availableRewards", ToJson(JsonValue::MakeList({JsonValue::MakeMap({{"ftueEmissary", ToJson(due)}})})));
}

// --- supply drops

// Each period is an event of its own. Null for a player who is too young for it.
JsonValue CurrentSupplyEvent(Call& call, int64_t player) {
    JsonValue event = Rules()["supplyDropEvent"];
    const int64_t period = event["period"].ToLong();
    if (period < 1 || ReadAge(call, player) < event["minAge"].ToInt()) return {};
    const int64_t number = call.Seconds() / period;
    event.Set("dataHash", fmt::format("supplies_{}", number));
    event.Set("start", number * period * 1000);
    event.Set("end", (number + 1) * period * 1000);
    return event;
}

void AddSupplyEvent(Call& call, int64_t player, const JsonValue&, JsonValue& data) {
    const JsonValue event = CurrentSupplyEvent(call, player);
    data.Set("supplydrop_event",
             event.IsNull() ? JsonValue::MakeList() : JsonValue::MakeList({Translate(call.database, player, event)}));
}

// Rolls a drop for each interval since the last one. The first interval begins when the player first asks. Returns the
// time of the last drop.
int64_t RollDueDrops(Call& call, const JsonValue& event) {
    const std::string hash = event["dataHash"].ToText();
    const int64_t interval = std::max<int64_t>(1, event["spawnFrequency"].ToLong()), most = event["max"].ToLong();
    const JsonValue stored = ReadRecord(call.database, call.player, "supplyDrops", "");
    int64_t last = stored["event"].ToText() == hash ? stored["last"].ToLong() : call.Seconds();
    const int64_t due = (call.Seconds() - last) / interval;
    last += due * interval;
    for (int64_t back = std::min(due, most) - 1; back >= 0; --back)
        ReadOrRollDrop(call, call.player, fmt::format("drop_{}", last - back * interval), event["lootTableId"].ToText(),
                       hash);
    SetRecord(call.database, call.player, "supplyDrops", "", JsonValue::MakeMap({{"event", hash}, {"last", last}}));
    // The player may be about to open a chest that stands in the city and whose place a new one takes.
    constexpr int64_t SECONDS_TO_OPEN = 600;
    const bool mayBeOpening = call.Seconds() - last < SECONDS_TO_OPEN;
    call.database.Run(
        "DELETE FROM drops WHERE player = ? AND event != '' AND number NOT IN "
        "(SELECT number FROM drops WHERE player = ? AND event = ? AND NOT claimed ORDER BY number DESC LIMIT ?) "
        "AND NOT (? AND placed AND NOT claimed)",
        call.player, call.player, hash, most, mayBeOpening ? 1 : 0);
    return last;
}

// A drop is sent until a saved object holds its id.
Reply GetSupplyDrops(Call& call) {
    const JsonValue event = CurrentSupplyEvent(call, call.player);
    const std::string hash = event["dataHash"].ToText();
    JsonValue data = JsonValue::MakeMap(
        {{"last_drop", nullptr}, {"lootTableName", event["lootTableId"].ToText()}, {"drops", JsonValue::MakeList()}});
    if (hash.empty() || hash != call.body["supplyDropHash"].ToText()) return {.data = std::move(data)};
    data.Set("last_drop", RollDueDrops(call, event) * 1000);
    call.database.Run(
        "UPDATE drops SET placed = 1 WHERE player = ? AND event = ? AND NOT placed AND "
        "EXISTS (SELECT 1 FROM objects WHERE objects.player = drops.player AND instr(objects.data, drops.id))",
        call.player, hash);
    auto rows = call.database.Query(
        "SELECT data FROM drops WHERE player = ? AND event = ? AND NOT placed ORDER BY number", call.player, hash);
    while (rows.Next()) data.Entry("drops").Append(FromJson(rows.Text(0)));
    return {.data = std::move(data)};
}

const SyncParts DROP_SYNC_PARTS = {AddFirstTimeEmissary, AddSupplyEvent};

const RouteTable DROP_ROUTES = {
    {"POST", "emissary/{player}", GetUnclaimedDrops},
    {"POST", "emissary/{player}/{}", GetAgeUpDrop},
    {"POST", "supplydrop/{player}", GetSupplyDrops},
    {"POST", "boxes/{player}/drop", ClaimDrop, Effect::Deferrable},
};

}  // namespace
}  // namespace gameserver
