/*
 * Works out what coalitions cost at the moment and keeps the list of those a player has active.
 * Prices are not stored: each request derives them from the rules and the number of the current
 * period. Active coalitions are records of one kind, keyed by name, which a change in the save
 * adds or removes after checks against the rules and the embassy's places. Reading them also looks
 * into the player's saved model, so the level shown can be higher than the stored one. Routes and
 * the login answer share the same two describing functions.
 */
#include "features/progression/Coalitions.h"

#include <algorithm>
#include <string>

#include "features/Batch.h"
#include "features/Loot.h"
#include "features/Stock.h"
#include "features/Sync.h"

// The embassy's coalitions, and what they cost today. docs/protocol/coalitions.md
namespace gameserver {
namespace {

// Every query and write here uses this as the record's kind, so another value would leave the
// stored coalitions unfound.
constexpr std::string_view KIND = "coalition";
constexpr int32_t MOST_COALITION_LEVEL = 20;

const JsonValue& CoalitionRules() {
    return Rules()["coalitions"];
}

// --- prices: they depend on the time alone, so everybody sees the same

uint64_t Scramble(uint64_t value) {
    // Neighbouring inputs give unrelated results, which matters because the callers' values differ
    // by 1. The unsigned arithmetic wraps around on purpose.
    value += 0x9e3779b97f4a7c15;
    value = (value ^ (value >> 30)) * 0xbf58476d1ce4e5b9;
    value = (value ^ (value >> 27)) * 0x94d049bb133111eb;
    return value ^ (value >> 31);
}

// Two goods, the second for the same or a little less.
JsonValue PriceOfLevel(int64_t base, uint64_t chance) {
    const JsonValue& goods = CoalitionRules()["goods"];
    const auto count = static_cast<uint64_t>(goods.Count());
    // The step from first to second lies between 1 and count - 1, so the two goods always differ.
    // With 5 goods and a chance of 13, first is 3, the step is 1 + 2 and second is 1. It takes at
    // least two goods, as count - 1 is a divisor.
    const uint64_t first = chance % count, second = (first + 1 + chance / count % (count - 1)) % count;
    // Between 0 and base. A base of 10 with 4 more asks for 14 of the first good and 8 of the
    // second.
    const auto more = static_cast<int64_t>(chance / 64 % static_cast<uint64_t>(base + 1));
    return JsonValue::MakeMap({{goods[static_cast<int32_t>(first)].ToText(), base + more},
                               {goods[static_cast<int32_t>(second)].ToText(), std::max<int64_t>(1, base - more / 2)}});
}

// A coalition asks for the same two goods at every level.
JsonValue DescribePrices(Call& call) {
    const JsonValue& rules = CoalitionRules();
    // The lower bound of 1 keeps a missing period from dividing by zero. With a period of 3600,
    // second 7300 falls into number 2.
    const int64_t period = std::max<int64_t>(rules["pricesHold"].ToLong(), 1), number = call.Seconds() / period;
    JsonValue prices = JsonValue::MakeMap();
    uint64_t place = 0;
    for (const JsonValue& coalition : rules["names"].Items()) {
        // Each coalition gets its own seed by its place in the list, apart from those of the next
        // period as long as there are at most 1000 names. Reordering the names therefore changes
        // the prices.
        const uint64_t chance = Scramble(static_cast<uint64_t>(number) * 1000 + place++);
        JsonValue levels = JsonValue::MakeList();
        // One chance serves all levels, which keeps the goods the same; the amounts still vary,
        // because the remainder is taken by each level's own base.
        for (const JsonValue& base : rules["prices"].Items()) levels.Append(PriceOfLevel(base.ToLong(), chance));
        prices.Set(coalition.ToText(), std::move(levels));
    }
    // The end is the start of the next period: number 2 of 3600 seconds ends at 10800000. The
    // costs go out as JSON text inside the map, not as a nested map.
    return JsonValue::MakeMap({{"end_time_ms", (number + 1) * period * 1000}, {"costs", ToJson(prices)}});
}

Reply GetCosts(Call& call) {
    return {.data = DescribePrices(call)};
}

// --- the player's own

int64_t CountPlaces(Call& call, int64_t player) {
    // Each entry of the list is the embassy level that opens one more place. With entries 1, 5 and
    // 10, an embassy of level 6 has two.
    const int64_t embassyLevel = ReadLevelOfKind(call, player, "embassy");
    return std::ranges::count_if(CoalitionRules()["placeAtLevels"].Items(),
                                 [embassyLevel](const JsonValue& level) { return level.ToLong() <= embassyLevel; });
}

bool IsKnown(const std::string& name) {
    return std::ranges::any_of(CoalitionRules()["names"].Items(),
                               [&name](const JsonValue& known) { return known.ToText() == name; });
}

Reply ChangeCoalitions(Call& call, const Action& action) {
    const JsonValue& change = action.data["coalitions"];
    const std::string verb = change["action"].ToText(), name = change["coalitionName"].ToText();
    // Read before anything is deleted, since the answer to a removal depends on whether the name
    // was active until now.
    const JsonValue active = ReadCoalitions(call.database, call.player);
    if (verb == "remove") {
        RemoveCoalition(call.database, call.player, name);
        return active.Has(name) ? Reply{} : Reply::Decline("no such coalition");
    }
    if (verb != "add" || !IsKnown(name)) return Reply::Decline("no such change");
    if (active.Has(name)) return Reply::Decline("already active");
    // Only adding is bound by the places. Coalitions that are already active stay if the count of
    // places is lower than theirs.
    if (active.Count() >= CountPlaces(call, call.player)) return Reply::Decline("no free place");
    SetRecord(call.database, call.player, KIND, name,
              JsonValue::MakeMap(
                  {{"coalitionName", name},
                   {"coalitionLevel", std::clamp(change["coalitionLevel"].ToInt(1), 1, MOST_COALITION_LEVEL)}}));
    return {};
}

Reply GetCoalitions(Call& call) {
    // The player is the one named in the path, who need not be the caller.
    return {.data = JsonValue::MakeMap({{"data", DescribeCoalitions(call, call.Part(0))}})};
}

void AddToLogin(Call& call, int64_t player, const JsonValue& request, JsonValue& data) {
    if (!request.Has("uniqueDeviceId")) return;  // a sync: the client knows its own
    data.Set("user_coalitions", DescribeCoalitions(call, player));
    data.Set("coalition_costs", DescribePrices(call));
}

const SyncParts COALITION_PARTS = {AddToLogin};
const DataTopicTable COALITION_TOPICS = {{"coalitions", ChangeCoalitions}};
const RouteTable COALITION_ROUTES = {
    {"GET", "coalition_costs", GetCosts},
    {"GET", "coalitions/{}", GetCoalitions},
};

}  // namespace

std::string DescribeCoalitions(Call& call, int64_t player) {
    return ToJson(JsonValue::MakeMap({{"maxActiveCoalitions", CountPlaces(call, player)},
                                      {"activeCoalitions", ReadCoalitions(call.database, player)}}));
}

// Research raises those that are active, too.
JsonValue ReadCoalitions(Database& database, int64_t player) {
    JsonValue active = JsonValue::MakeMap();
    // The third column is the level in the player's saved model, under the record's key: key x is
    // looked up as $.stats.x_level. A blob that isn't valid JSON is passed over instead of failing
    // the query.
    auto rows = database.Query(
        "SELECT key, data, (SELECT data ->> ('$.stats.' || records.key || '_level') FROM blobs WHERE player = "
        "records.player AND type = 'model' AND json_valid(data)) FROM records WHERE player = ? AND kind = ? ORDER BY "
        "id",
        player, KIND);
    while (rows.Next()) {
        JsonValue coalition = FromJson(rows.Text(1));
        // The lower bound also covers players without a researched level, who count as 1.
        const auto researched = static_cast<int32_t>(std::clamp<int64_t>(rows.Number(2), 1, MOST_COALITION_LEVEL));
        // The higher level wins: 3 stored and 5 researched gives 5. The record itself isn't
        // rewritten.
        coalition.Set("coalitionLevel", std::max(coalition["coalitionLevel"].ToInt(), researched));
        active.Set(rows.Text(0), std::move(coalition));
    }
    return active;
}

void RemoveCoalition(Database& database, int64_t player, std::string_view name) {
    database.Run("DELETE FROM records WHERE player = ? AND kind = ? AND key = ?", player, KIND, name);
}

void RemoveAllCoalitions(Database& database, int64_t player) {
    database.Run("DELETE FROM records WHERE player = ? AND kind = ?", player, KIND);
}

}  // namespace gameserver
