/*
 * Derives a player's league from the rating each time it is needed, by the thresholds in the
 * rules; the standing itself isn't stored here. LeagueOf does that for the leaderboards, the boat,
 * the sync, alliance members and names. The leaderboards come from one query with different
 * bounds. The boat has one record per player, which holds either the rewards on offer or the time
 * of the last claim, so offering and claiming take turns.
 */
#include "features/Leagues.h"

#include <fmt/format.h>

#include <algorithm>
#include <pugixml.hpp>

#include "core/io/UtilEncoding.h"
#include "features/GlobalSettings.h"
#include "features/Loot.h"
#include "features/Mail.h"
#include "features/Stock.h"
#include "features/Sync.h"
#include "features/alliances/Alliances.h"
#include "features/progression/MuseumCollection.h"
#include "player/client/PlayerLevels.h"

namespace gameserver {
namespace {

constexpr int64_t SEASON_DAYS = 28, MOST_LISTED = 100, MILLISECONDS = 1000;
constexpr const char* BOAT = "leagueBoat";

// Seasons are blocks of 28 days counted from the clock's zero, with no stored start: day 60 is in
// season 60 / 28 = 2.
int64_t SeasonOf(const Call& call) {
    return call.Seconds() / (SEASON_DAYS * DAY_SECONDS);
}

// Builds the keys of leagueRatings, which LeagueOf takes apart again: league 3, division 1 is
// "3_1".
std::string KeyOf(LeagueStanding standing) {
    return fmt::format("{}_{}", standing.league, standing.division);
}

// --- leaderboards, from what players have saved last

JsonValue DescribePlayer(const Call& call, const Database::Rows& row) {
    // The column numbers follow the order of the SELECT in ListPlayers, so a change there has to
    // be made here too.
    const LeagueStanding standing = LeagueOf(row.Number(2));
    const int64_t age = std::max<int64_t>(1, row.Number(4));
    const JsonValue id = JsonValue::MakeMap({{"id", row.Number(0)}, {"name", game::Util::Base64Encode(row.Text(1))}});
    // If the player's own leaderboard record has no xp, the total is worked out from the level in
    // the model.
    JsonValue record = JsonValue::MakeMap(
        {{"v", 2},
         {"id", id},
         {"xp", row.IsNull(3) ? game::PlayerLevels::GetTotalXPForStoredLevel(row.Number(9)) : row.Number(3)},
         {"purchased_crowns", 0},
         {"age", age},
         {"nation", row.IsNull(5) ? "DEFAULT" : row.Text(5)},
         {"trophies", row.Number(2)},
         {"leagueId", standing.league},
         {"leagueDivision", standing.division},
         {"leagueSeason", SeasonOf(call)}});
    if (!row.IsNull(10)) record.Set("BV", row.Number(10));
    // Without an alliance the join leaves its name null, and the record ends without the three
    // alliance fields.
    if (row.IsNull(7)) return record;
    record.Set("allianceId", row.Number(6));
    record.Set("allianceName", row.Text(7));
    record.Set("allianceCrest", row.Number(8));
    return record;
}

// Lists the best players with a rating of at least `least` and less than `below`.
Reply ListPlayers(Call& call, int64_t least, int64_t below) {
    EnsureAlliances(call);  // with the rivals
    JsonValue players = JsonValue::MakeList();
    // A player needs a readable model to be listed, while the leaderboard record and the alliance
    // may be missing. Equal ratings are ordered by id, which keeps the list the same from one
    // request to the next.
    auto rows = call.database.Query(
        "SELECT players.id, players.name, rating, own.data ->> '$.xp', model.data ->> '$.attribs.AGE', "
        "coalesce(own.data ->> '$.nation', model.data ->> '$.attribs.nation'), alliance, alliances.name, crest, "
        "model.data ->> '$.m_playerLevel', own.data ->> '$.BV' FROM players "
        "JOIN blobs AS model ON model.player = players.id AND model.type = 'model' AND json_valid(model.data) "
        "LEFT JOIN blobs AS own ON own.player = players.id AND own.type = 'leaderboard' AND json_valid(own.data) "
        "LEFT JOIN alliances ON alliances.id = alliance "
        "WHERE rating >= ? AND rating < ? ORDER BY rating DESC, players.id LIMIT ?",
        least, below, MOST_LISTED);
    while (rows.Next()) players.Append(DescribePlayer(call, rows));
    return {.data = JsonValue::MakeMap({{"leaderboard", std::move(players)}})};
}

// A player without a row counts as rated 0.
int64_t RatingOf(Call& call) {
    auto rows = call.database.Query("SELECT rating FROM players WHERE id = ?", call.player);
    return rows.Next() ? rows.Number(0) : 0;
}

Reply GetLeaderboard(Call& call) {
    return ListPlayers(call, INT64_MIN, INT64_MAX);
}

Reply GetLeagueLeaderboard(Call& call) {
    const LeagueStanding own = LeagueOf(RatingOf(call));
    if (own.league < 0) return {.data = JsonValue::MakeMap({{"leaderboard", JsonValue::MakeList()}})};
    // The division reaches from its own threshold up to the next higher one. With thresholds 0,
    // 400 and 800, a rating of 500 lists players from 400 to 799; in the top division there is no
    // upper bound.
    const int64_t least = Rules()["leagueRatings"][KeyOf(own)].ToLong();
    int64_t below = INT64_MAX;
    for (const auto& [key, rating] : Rules()["leagueRatings"].Entries())
        if (rating.ToLong() > least) below = std::min(below, rating.ToLong());
    return ListPlayers(call, least, below);
}

// --- the boat

pugi::xml_node FindDivision(LeagueStanding standing) {
    // Parsed once and kept, because the nodes that are returned point into this document.
    static const pugi::xml_document s_leagues = [] {
        pugi::xml_document document;
        document.load_buffer(LeaguesXml().data(), LeaguesXml().size());
        return document;
    }();
    const auto find = [](pugi::xml_node parent, const char* name, int32_t id) {
        return parent.find_child_by_attribute(name, "id", std::to_string(id).c_str());
    };
    // A league or division that isn't found gives a null node, which has no children, so the loop
    // over its rewards simply doesn't run.
    return find(find(s_leagues.child("leagues"), "league", standing.league), "division", standing.division);
}

JsonValue RollBoatRewards(Call& call, LeagueStanding standing) {
    const int32_t age = ReadAge(call, call.player);
    const int32_t bonus =
        MuseumCollection(call, call.player).Bonus(game::TagEnum::TECH_LEAGUE_TRADEGOOD_CROWN_REWARDS_BONUS);
    JsonValue rewards = JsonValue::MakeMap();
    for (const pugi::xml_node reward : FindDivision(standing).child("rewards").children("reward")) {
        if (reward.attribute("minAge").as_int() > age) continue;
        const std::string key = reward.attribute("resourceKey").value();
        const int64_t least = reward.attribute("min").as_llong(), most = reward.attribute("max").as_llong();
        // The bonus from the museum raises only gems and collectibles; other rewards stay within
        // their range.
        const bool isRaised = key == "GEMS" || key.starts_with("collectible");
        // Both ends can be drawn: 10 to 20 are 11 values, and a share of 0.5 gives 5 more than the
        // least, so 15.
        const auto more = static_cast<int64_t>(DrawShare() * static_cast<double>(most - least + 1));
        rewards.Set(key, least + more + (isRaised ? bonus : 0));
    }
    return rewards;
}

// Each hour of the bonus takes 3600 seconds off the setting: 28800 with a bonus of 2 leaves 21600.
int64_t SecondsBetweenBoats(Call& call) {
    constexpr int64_t HOUR = 3600;
    const MuseumCollection technologies(call, call.player);
    return GlobalSettings::Number("LeagueBoatSpawnTime") -
           HOUR * technologies.Bonus(game::TagEnum::TECH_LEAGUE_BOAT_TIME_BONUS_HOURS);
}

// The same rewards again until one of them is claimed.
Reply GetBoatRewards(Call& call) {
    JsonValue boat = ReadRecord(call.database, call.player, BOAT, "");
    const LeagueStanding standing = LeagueOf(RatingOf(call));
    const bool isDue = call.Seconds() - boat["claimed"].ToLong() >= SecondsBetweenBoats(call);
    // Rolls only if nothing is on offer, so asking again can't be used to draw better rewards. The
    // new record replaces the one with the time of the last claim.
    if (!boat["rewards"].IsMap() && standing.league >= 0 && isDue) {
        boat = JsonValue::MakeMap({{"rewards", RollBoatRewards(call, standing)}});
        SetRecord(call.database, call.player, BOAT, "", boat);
    }
    // While no boat is due, or in no league, there are no rewards in the answer.
    return {.data = JsonValue::MakeMap({{"rewards", boat["rewards"]}})};
}

// Everything goes to the inventory. A claim that is repeated after a lost answer gives nothing more.
Reply ClaimBoatReward(Call& call) {
    const JsonValue offered = ReadRecord(call.database, call.player, BOAT, "")["rewards"];
    if (!offered.IsMap()) return {.data = JsonValue::MakeMap({{"mailbox", ReadInventoryMailbox(call)}})};
    const std::string key = call.body["rewardType"].ToText();
    // A type that wasn't offered has no amount, and is declined.
    const int64_t amount = offered[key].ToLong();
    if (amount <= 0) return Reply::Decline("no such reward");
    // Overwrites the whole offer, so the player gets one of the rewards and the others are gone.
    // The wait for the next boat begins now.
    SetRecord(call.database, call.player, BOAT, "", JsonValue::MakeMap({{"claimed", call.Seconds()}}));
    GiveItem(call, key, amount);
    return {.data = JsonValue::MakeMap({{"mailbox", ReadInventoryMailbox(call)}})};
}

// Reads the rating from the data, so that must be there already. The end is the first moment of
// the next season: in season 2 the start of day 84, in milliseconds.
void AddLeagueToSync(Call& call, int64_t, const JsonValue&, JsonValue& data) {
    AddLeague(call, data, data["rating"].ToLong());
    data.Set("leagueSeasonEnd", (SeasonOf(call) + 1) * SEASON_DAYS * DAY_SECONDS * MILLISECONDS);
}

// The same standing as in AddLeague, but under the shorter names that member records use.
void AddLeagueToMember(Call& call, int64_t, JsonValue& member) {
    const LeagueStanding standing = LeagueOf(member["rating"].ToLong());
    member.Set("league", standing.league);
    member.Set("division", standing.division);
    member.Set("season", SeasonOf(call));
}

const MemberParts LEAGUE_MEMBER_PARTS = {AddLeagueToMember};
const SyncParts LEAGUE_SYNC_PARTS = {AddLeagueToSync};
const RouteTable LEAGUE_ROUTES = {
    {"GET", "leaderboard/{player}", GetLeaderboard},
    {"GET", "leagueleaderboard/{player}", GetLeagueLeaderboard},
    {"POST", "leagueboatrewards/{player}", GetBoatRewards, Effect::Changes},
    {"POST", "claimboatreward/{player}", ClaimBoatReward, Effect::Changes},
};

}  // namespace

// Takes the highest threshold that the rating reaches, whatever the order of the entries. A rating
// below all of them leaves the -1 of the default. With 0, 400 and 800, a rating of 799 gets the
// division at 400.
LeagueStanding LeagueOf(int64_t rating) {
    LeagueStanding reached;
    int64_t best = INT64_MIN;
    for (const auto& [key, least] : Rules()["leagueRatings"].Entries()) {
        if (least.ToLong() > rating || least.ToLong() <= best) continue;
        best = least.ToLong();
        // stoi stops at the underscore, so "12_3" gives 12, and the rest after it gives 3.
        reached = {std::stoi(key), std::stoi(key.substr(key.find('_') + 1))};
    }
    return reached;
}

std::string NameWithLeague(Database& database, int64_t player, std::string_view sent) {
    auto rows = database.Query("SELECT name, rating FROM players WHERE id = ?", player);
    if (!rows.Next()) return {};
    // What the client sent decides only whether a symbol is wanted. The name and the league come
    // from the database, so neither can be made up; an unknown player gives an empty name.
    if (!sent.starts_with("[L")) return rows.Text(0);
    const LeagueStanding standing = LeagueOf(rows.Number(1));
    // League 4, division 2 becomes "[L4_2] " before the name; a player in no league gets a symbol
    // of their own.
    return standing.league < 0 ? "[LE_E] " + rows.Text(0)
                               : fmt::format("[L{}_{}] {}", standing.league, standing.division, rows.Text(0));
}

void AddLeague(const Call& call, JsonValue& data, int64_t rating) {
    const LeagueStanding standing = LeagueOf(rating);
    data.Set("leagueId", standing.league);
    data.Set("leagueDivision", standing.division);
    data.Set("leagueSeason", SeasonOf(call));
}

}  // namespace gameserver
