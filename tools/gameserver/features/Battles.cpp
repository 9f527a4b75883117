#include "features/Battles.h"

#include <algorithm>

#include "engine/Pending.h"
#include "features/Attacks.h"
#include "features/Stock.h"

namespace gameserver {
namespace {

constexpr int64_t MOST_ATTACKS_SHOWN = 100;

bool IsListed(const JsonValue& ids, int64_t id) {
    return std::any_of(ids.Items().begin(), ids.Items().end(), [id](const JsonValue& item) { return item == id; });
}

int64_t PlayerIn(const JsonValue& field) {
    return (field.IsMap() ? field["id"] : field).ToLong(-1);
}

}  // namespace

// The rating is the server's: it moves by the stars of the attack, once for each that was fought here. Of practice and
// friendly battles only their fighter keeps a record.
Reply AddAttack(Call& call) {
    const JsonValue& record = call.body["record"];
    if (PlayerIn(record["attacker"]) != call.player) return Reply::Decline("somebody else's attack");
    const std::string key = record["replayId"].ToText();
    AddRecord(call.database, call.player, "attack", key, record);
    AddRecord(call.database, call.player, "replay", key, call.body["replay"]);
    const int64_t defender = PlayerIn(record["attackee"]);
    if (!CountAttack(call, defender)) return {};
    AddRecord(call.database, defender, "attack", key, record);
    AddRecord(call.database, defender, "news", key, record);
    const int32_t stars = std::clamp(record["starsWon"].ToInt(), 0, Rules()["ratingDeltas"].Count());
    const int64_t delta = stars > 0 ? Rules()["ratingDeltas"][stars - 1].ToLong() : -Rules()["lossDelta"].ToLong();
    call.database.Run("UPDATE players SET rating = max(1, rating + ?) WHERE id = ?", delta, call.player);
    call.database.Run("UPDATE players SET rating = max(1, rating - ?) WHERE id = ?", delta, defender);
    return {.data = JsonValue::MakeMap({{"ratingDelta", delta}})};
}

Reply GetAttacks(Call& call) {
    JsonValue attacks = JsonValue::MakeList();
    auto rows =
        call.database.Query("SELECT data FROM records WHERE player = ? AND kind = 'attack' ORDER BY id DESC LIMIT ?",
                            call.player, MOST_ATTACKS_SHOWN);
    while (rows.Next()) attacks.Append(FromJson(rows.Text(0)));
    return {.data = JsonValue::MakeMap({{"attacks", std::move(attacks)}})};
}

Reply GetLeagueRankings(Call&) {
    return {.data = Rules()["leagueRatings"]};
}

Reply GetRaidMap(Call& call) {
    auto rows = call.database.Query("SELECT data FROM raid_maps WHERE name = ?", call.parts.at(0));
    if (!rows.Next()) return Reply::Decline("no such map");
    return {.data = JsonValue::MakeMap({{"map", rows.Text(0)}})};
}

Reply SaveRaidMap(Call& call) {
    const std::string& name = call.parts.at(0);
    const std::string map = call.body["map"].ToText();
    if (FromJson(map).IsNull()) return Reply::Decline("no map");
    auto rows = call.database.Query("SELECT 1 FROM raid_maps WHERE name = ?", name);
    const bool exists = rows.Next(), isNew = call.body["action"].ToText() == "insert";
    if (exists == isNew) return Reply::Decline(exists ? "the map exists" : "no such map");
    // Everybody plays on it, and only its author changes it.
    if (exists && ReadRecord(call.database, call.player, "raidMap", name).IsNull()) {
        return Reply::Decline("somebody else's map");
    }
    if (isNew) SetRecord(call.database, call.player, "raidMap", name, call.Seconds());
    call.database.Run("INSERT OR REPLACE INTO raid_maps VALUES (?, ?)", name, map);
    return {};
}

static const RouteTable BATTLES_ROUTES = {
    {"GET", "users/{player}/attacks", GetAttacks},
    {"POST", "users/{player}/attacks", AddAttack, Effect::Saves},
    {"GET", "leagueRankings", GetLeagueRankings},
    {"GET", "raidmaps/{}", GetRaidMap},
    {"POST", "raidmaps/{}", SaveRaidMap, Effect::Changes},
};

}  // namespace gameserver
