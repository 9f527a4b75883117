/*
 * Finds opponents for a player, and serves the league ratings and the shared raid maps. A search
 * selects players by rating, filters them by whether they can be attacked, and reserves those it
 * returns. Raid maps are stored under a name that all players share, while a record of the player
 * who inserted one marks its author.
 */
#include "features/Battles.h"

#include <algorithm>

#include "engine/Pending.h"
#include "features/Attacks.h"
#include "features/Stock.h"

namespace gameserver {
namespace {

constexpr int64_t MOST_OPPONENTS = 20;

bool IsListed(const JsonValue& ids, int64_t id) {
    return std::any_of(ids.Items().begin(), ids.Items().end(), [id](const JsonValue& item) { return item == id; });
}

}  // namespace

// Players whose rating lies between the steps around one's own, the nearest first. Others see no more than this.
Reply FindOpponents(Call& call) {
    auto own = call.database.Query("SELECT rating FROM players WHERE id = ?", call.player);
    // The rating comes from the database, not from the request. The steps do come from the
    // request, and negative ones count as 0: with a rating of 1000 and steps of 100 and 200, the
    // range is 900 to 1200.
    const int64_t rating = own.Next() ? own.Number(0) : 0;
    const int64_t lower = std::max<int64_t>(0, call.body["lowerStep"].ToLong());
    const int64_t upper = std::max<int64_t>(0, call.body["upperStep"].ToLong());
    // The query reads more rows than MOST_OPPONENTS, because the loop still drops excluded players
    // and those who can't be attacked. The join leaves out players without a status record.
    auto rows = call.database.Query(
        "SELECT players.id, players.name, players.rating, blobs.data FROM players JOIN blobs ON blobs.player = "
        "players.id AND blobs.type = 'playerStatusModel' WHERE players.id <> ?1 AND players.rating BETWEEN ?2 AND ?3 "
        "ORDER BY abs(players.rating - ?4) LIMIT 200",
        call.player, rating - lower, rating + upper, rating);
    JsonValue players = JsonValue::MakeList();
    while (rows.Next() && players.Count() < MOST_OPPONENTS) {
        const JsonValue status = FromJson(rows.Text(3));
        if (IsListed(call.body["excluded"], rows.Number(0)) || !CanBeAttacked(call, rows.Number(0), status)) continue;
        players.Append(JsonValue::MakeMap({{"id", rows.Number(0)},
                                           {"name", rows.Text(1)},
                                           {"rating", rows.Number(2)},
                                           {"ELO", Rules()["ratingDeltas"]},
                                           {"LossELO", Rules()["lossDelta"]}}));
    }
    // Only those who made it into the answer are reserved; candidates that were dropped stay free
    // for others.
    for (const JsonValue& player : players.Items()) Reserve(call, player["id"].ToLong());
    PENDING("matchmaking: the request that gives back those whom the player passes over");
    return {.data = JsonValue::MakeMap({{"players", std::move(players)}})};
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
    // The map is kept as the client's text, so it is parsed here just to turn down what couldn't
    // be read later.
    if (FromJson(map).IsNull()) return Reply::Decline("no map");
    auto rows = call.database.Query("SELECT 1 FROM raid_maps WHERE name = ?", name);
    const bool exists = rows.Next(), isNew = call.body["action"].ToText() == "insert";
    // An insert needs a free name, and any other action an existing map. So one request can't
    // overwrite a map by inserting it again.
    if (exists == isNew) return Reply::Decline(exists ? "the map exists" : "no such map");
    // Everybody plays on it, and only its author changes it.
    if (exists && ReadRecord(call.database, call.player, "raidMap", name).IsNull()) {
        return Reply::Decline("somebody else's map");
    }
    // This record is what the check above looks for. It is written once, with the map's first
    // version, so a map without it can't be changed by anybody.
    if (isNew) SetRecord(call.database, call.player, "raidMap", name, call.Seconds());
    call.database.Run("INSERT OR REPLACE INTO raid_maps VALUES (?, ?)", name, map);
    return {};
}

static const RouteTable BATTLES_ROUTES = {
    {"POST", "matchmaking", FindOpponents, Effect::Changes},
    {"GET", "leagueRankings", GetLeagueRankings},
    {"GET", "raidmaps/{}", GetRaidMap},
    {"POST", "raidmaps/{}", SaveRaidMap, Effect::Changes},
};

}  // namespace gameserver
