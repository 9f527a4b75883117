/*
 * Keeps what the server holds for a player in three tables: amounts by name, counted items, and
 * JSON records by kind and key. Nothing is cached here, so every read and change goes straight to
 * the database. The random draws are separate from that and share one generator.
 */
#include "features/Stock.h"

#include <algorithm>
#include <limits>
#include <random>

namespace gameserver {

// A name without a row reads as 0, just like a stored 0.
int64_t ReadAmount(Database& database, int64_t player, std::string_view name) {
    auto rows = database.Query("SELECT amount FROM amounts WHERE player = ? AND name = ?", player, name);
    return rows.Next() ? rows.Number(0) : 0;
}

void SetAmount(Database& database, int64_t player, std::string_view name, int64_t amount) {
    database.Run("INSERT OR REPLACE INTO amounts VALUES (?, ?, ?)", player, name, amount);
}

void AddAmount(Database& database, int64_t player, std::string_view name, int64_t change) {
    // The client counts in 32 bits.
    constexpr int64_t MOST = std::numeric_limits<int32_t>::max();
    // A change below zero stops at 0: with 10 held, a change of -25 leaves 0, and the missing 15
    // are forgotten. Callers that must refuse a price have to compare first.
    SetAmount(database, player, name, std::clamp<int64_t>(ReadAmount(database, player, name) + change, 0, MOST));
}

void GiveItem(Call& call, const std::string& item, int64_t count) {
    call.database.Run(
        "INSERT INTO inventory VALUES (?, ?, ?, ?) ON CONFLICT DO UPDATE SET count = count + excluded.count, "
        "time = excluded.time",
        call.player, item, count, call.Seconds());
}

bool TakeItems(Call& call, const JsonValue& items) {
    const auto held = [&call](const std::string& item) {
        auto rows = call.database.Query("SELECT count FROM inventory WHERE player = ? AND item = ?", call.player, item);
        return rows.Next() ? rows.Number(0) : 0;
    };
    // Everything is checked before the first item is taken, which makes it all or none. A count of
    // 0 or less refuses the whole request, because subtracting a negative one would add items.
    for (const auto& [item, count] : items.Entries())
        if (count.ToLong() <= 0 || count.ToLong() > held(item)) return false;
    for (const auto& [item, count] : items.Entries()) {
        call.database.Run("UPDATE inventory SET count = count - ? WHERE player = ? AND item = ?", count.ToLong(),
                          call.player, item);
    }
    // An empty list takes nothing and counts as a failure.
    return items.Count() > 0;
}

JsonValue ReadRecord(Database& database, int64_t player, std::string_view kind, std::string_view key) {
    auto rows =
        database.Query("SELECT data FROM records WHERE player = ? AND kind = ? AND key = ? ORDER BY id DESC LIMIT 1",
                       player, kind, key);
    // The highest id is the newest record. Without one the result is an empty JsonValue.
    return rows.Next() ? FromJson(rows.Text(0)) : JsonValue();
}

void AddRecord(Database& database, int64_t player, std::string_view kind, std::string_view key, const JsonValue& data) {
    database.Run("INSERT INTO records (player, kind, key, data) VALUES (?, ?, ?, ?)", player, kind, key, ToJson(data));
}

void SetRecord(Database& database, int64_t player, std::string_view kind, std::string_view key, const JsonValue& data) {
    // Removes all older records of the key, where AddRecord alone would leave them beside the new
    // one.
    database.Run("DELETE FROM records WHERE player = ? AND kind = ? AND key = ?", player, kind, key);
    AddRecord(database, player, kind, key, data);
}

static std::mt19937& Chance() {
    static std::mt19937 s_random{std::random_device()()};
    return s_random;
}

double DrawShare() {
    // The distribution is made anew for each draw, so the generator holds all the state and
    // SeedDraws can restart the sequence.
    return std::uniform_real_distribution<double>(0, 1)(Chance());
}

void SeedDraws(uint32_t seed) {
    Chance().seed(seed);
}

}  // namespace gameserver
