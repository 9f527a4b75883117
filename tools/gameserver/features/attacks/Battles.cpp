/*
 * Serves the league ratings and the raid maps that players share. A map's text lies in raid_maps
 * under its name, while a "raidMap" record of the player who inserted it shows who may change it.
 */
#include "features/attacks/Battles.h"

#include "features/Stock.h"

namespace gameserver {

// In bytes of the map's JSON text.
static constexpr size_t LONGEST_MAP = 1u << 20;
static constexpr int64_t MOST_MAPS = 20;  // of one author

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
    // Text that yields no JSON value is refused here, before anything is stored.
    if (FromJson(map).IsNull() || map.size() > LONGEST_MAP || name.size() > Limits::NAME_LENGTH)
        return Reply::Decline("no map, or too large a one");
    auto rows = call.database.Query("SELECT 1 FROM raid_maps WHERE name = ?", name);
    const bool exists = rows.Next(), isNew = call.body["action"].ToText() == "insert";
    // An insert needs a free name, and any other action needs an existing one.
    if (exists == isNew) return Reply::Decline(exists ? "the map exists" : "no such map");
    // Everybody plays on it, and only its author changes it.
    if (exists && ReadRecord(call.database, call.player, "raidMap", name).IsNull()) {
        return Reply::Decline("somebody else's map");
    }
    auto own = call.database.Query("SELECT count(*) FROM records WHERE player = ? AND kind = 'raidMap'", call.player);
    // Only new maps count against the limit, so an author with 20 can still change them.
    if (isNew && own.Next() && own.Number(0) >= MOST_MAPS) return Reply::Decline("too many maps");
    // Written only at the insert; later saves are checked against this record.
    if (isNew) SetRecord(call.database, call.player, "raidMap", name, call.Seconds());
    call.database.Run("INSERT OR REPLACE INTO raid_maps VALUES (?, ?)", name, map);
    return {};
}

static const RouteTable BATTLES_ROUTES = {
    {"GET", "leagueRankings", GetLeagueRankings},
    {"GET", "raidmaps/{}", GetRaidMap},
    {"POST", "raidmaps/{}", SaveRaidMap, Effect::Changes},
};

}  // namespace gameserver
