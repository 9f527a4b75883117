#include "features/attacks/Matchmaking.h"

#include <algorithm>

#include "battle/session/BattleMatchmaker.h"
#include "features/GlobalSettings.h"
#include "features/accounts/Accounts.h"
#include "features/attacks/Attacks.h"
#include "features/attacks/Rivals.h"
#include "features/war/War.h"

// The choice of opponents: docs/protocol/matchmaking.md.
namespace gameserver {
namespace {

constexpr size_t OPPONENTS_PER_SEARCH = 3, MOST_LISTED_PLAYERS = 1000;

// The age of each city. A search looks at thousands, so it can't read their records. These statements follow every
// change of a record, whoever makes it.
#define KEEP_AGE(WHAT, EVENT)                                                                       \
    "CREATE TRIGGER IF NOT EXISTS age_of_" WHAT "_city AFTER " EVENT                                \
    " ON blobs WHEN new.type = 'model' BEGIN INSERT OR REPLACE INTO city_ages VALUES (new.player, " \
    "CAST(iif(json_valid(new.data), json_extract(new.data, '$.attribs.AGE'), 0) AS INTEGER)); END;"
const Schema AGES_SCHEMA = {
    "CREATE TABLE IF NOT EXISTS city_ages (player INTEGER PRIMARY KEY, age INTEGER)",
    // Once, for cities from before this table.
    "INSERT INTO city_ages SELECT player, CAST(iif(json_valid(data), json_extract(data, '$.attribs.AGE'), 0) AS "
    "INTEGER) "
    "FROM blobs WHERE type = 'model' AND NOT EXISTS (SELECT 1 FROM city_ages)",
    KEEP_AGE("new", "INSERT"),
    KEEP_AGE("changed", "UPDATE OF data"),
    "CREATE TRIGGER IF NOT EXISTS age_of_lost_city AFTER DELETE ON blobs WHEN old.type = 'model' "
    "BEGIN DELETE FROM city_ages WHERE player = old.player; END;",
};

std::vector<int64_t> ReadPlayerIds(const JsonValue& list) {
    std::vector<int64_t> ids;
    for (const JsonValue& id : list.Items())
        if (ids.size() < MOST_LISTED_PLAYERS) ids.push_back(id.ToLong(-1));
    return ids;
}

bool IsOpenToAttack(Call& call, int64_t defender) {
    auto rows = call.database.Query("SELECT data FROM blobs WHERE player = ? AND type = 'playerStatusModel'", defender);
    return defender != call.player && rows.Next() && CanBeAttacked(call, defender, FromJson(rows.Text(0))) &&
           ReadAge(call.database, defender) >= game::BattleMatchmaker::FIRST_AGE;
}

// Real players whose rating lies between the steps around the caller's, the nearest first. Allies and those who can't
// be attacked for long are left out here already, so that they don't use up the limit. The treaties of nearly all may
// run, so their records are read one by one, until enough are found.
std::vector<int64_t> FindRealOpponents(Call& call, const std::vector<int64_t>& excluded) {
    auto rows = call.database.Query(
        "SELECT id FROM (SELECT other.id AS id FROM players AS own, players AS other JOIN city_ages ON player = "
        "other.id "
        "WHERE own.id = ?1 AND other.rating BETWEEN own.rating - ?2 AND own.rating + ?3 "
        "AND other.id NOT IN (SELECT player FROM rivals) AND other.id NOT IN (SELECT player FROM newcomers) "
        "AND (own.alliance = -1 OR other.alliance <> own.alliance) "
        "AND age >= ?4 "
        "ORDER BY abs(other.rating - own.rating), other.last_sync LIMIT 2000) WHERE EXISTS (SELECT 1 FROM blobs WHERE "
        "player = id AND type = 'playerStatusModel' AND json_valid(data) AND coalesce(CAST(data ->> "
        "'$.shield_end_time' "
        "AS REAL), 0) <= ?5) LIMIT 200",
        call.player, std::max(0, call.body["lowerStep"].ToInt()), std::max(0, call.body["upperStep"].ToInt()),
        game::BattleMatchmaker::FIRST_AGE, call.Seconds());
    std::vector<int64_t> found;
    while (found.size() < OPPONENTS_PER_SEARCH && rows.Next()) {
        const int64_t id = rows.Number(0);
        if (std::ranges::count(excluded, id) == 0 && IsOpenToAttack(call, id)) found.push_back(id);
    }
    return found;
}

// Others learn no more of a player than this.
JsonValue DescribeOpponent(Database& database, int64_t id) {
    auto rows = database.Query("SELECT name, rating FROM players WHERE id = ?", id);
    rows.Next();
    return JsonValue::MakeMap({{"id", id},
                               {"name", rows.Text(0)},
                               {"rating", rows.Number(1)},
                               {"ELO", Rules()["ratingDeltas"]},
                               {"LossELO", Rules()["lossDelta"]}});
}

Reply FindOpponents(Call& call) {
    const int64_t age = ReadAge(call.database, call.player);
    if (age < game::BattleMatchmaker::FIRST_AGE) return Reply::Decline("too early an age");
    const std::vector<int64_t> excluded = ReadPlayerIds(call.body["excluded"]);
    std::vector<int64_t> opponents;
    if (!IsNewcomer(call.database, call.player) && MayFightPlayers(call)) opponents = FindRealOpponents(call, excluded);
    if (opponents.empty()) opponents = OfferRivals(call, age, OPPONENTS_PER_SEARCH, excluded);
    JsonValue players = JsonValue::MakeList();
    for (const int64_t id : opponents) {
        // A rival is held for whoever looks at it, or a few searches would leave the others none of their age.
        if (!IsRival(call.database, id)) Reserve(call, id);
        players.Append(DescribeOpponent(call.database, id));
    }
    return {.data = JsonValue::MakeMap({{"players", std::move(players)}})};
}

Reply UnlockOpponents(Call& call) {
    for (const int64_t id : ReadPlayerIds(call.body["players"])) {
        Release(call, id);
        EndWarLocks(call, id);
    }
    return {};
}

Reply RequestAttack(Call& call) {
    const int64_t defender = call.body["target_id"].ToLong(-1);
    if (!IsOpenToAttack(call, defender)) return Reply::Decline("can't be attacked now");
    Reserve(call, defender);
    return {};
}

const RouteTable MATCHMAKING_ROUTES = {
    {"POST", "matchmaking", FindOpponents, Effect::Changes},
    {"POST", "matchmaking/unlock", UnlockOpponents, Effect::Changes},
    {"POST", "attack_request", RequestAttack, Effect::Changes},
};

}  // namespace

int64_t ReadAge(Database& database, int64_t player) {
    auto rows = database.Query("SELECT data FROM blobs WHERE player = ? AND type = 'model'", player);
    const int64_t age = rows.Next() ? FromJson(rows.Text(0))["attribs"]["AGE"].ToLong(1) : 1;
    return std::clamp<int64_t>(age, 1, GlobalSettings::Number("NUM_AGES"));
}

}  // namespace gameserver
