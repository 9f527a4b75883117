/*
 * Turns leaderboard records from JSON into LeaderboardData and ranks them. LoadObjects passes each
 * record to LoadObject, drops those that give nothing, and sorts the rest by trophies.
 */
#include "social/leagues/LeaderboardData.h"

#include <algorithm>

#include "config/tags/Tag.h"
#include "core/io/JsonValue.h"
#include "core/io/UtilEncoding.h"

namespace game {

std::optional<LeaderboardData> LeaderboardData::LoadObject(const JsonValue& record) {
    constexpr int32_t SAYS_THE_DATA_VERSION = 2;
    // These keys must be present, though purchased_crowns isn't stored. The later fields are
    // optional and fall back to -1 or an empty text.
    for (const char* key : {"id", "xp", "purchased_crowns", "age", "nation"})
        if (record[key].IsNull()) return std::nullopt;
    const JsonValue& player = record["id"];
    if (!player["name"].IsText()) return std::nullopt;
    LeaderboardData data;
    data.id = player["id"].ToInt(-1);
    data.name = Util::Base64Decode(player["name"].ToText());
    data.xp = record["xp"].ToInt();
    data.age = record["age"].ToInt();
    data.nation = Tag::GetTagFromString(record["nation"].ToText());
    data.trophies = record["trophies"].ToInt(-1);
    data.league = record["leagueId"].ToInt(-1);
    data.division = record["leagueDivision"].ToInt(-1);
    data.season = record["leagueSeason"].ToInt(-1);
    data.allianceId = record["allianceId"].ToInt(-1);
    data.allianceCrest = record["allianceCrest"].ToInt(-1);
    data.allianceName = record["allianceName"].ToText();
    // BV is read only from records of version 2; with another version the field keeps its default
    // of 1.
    if (record["v"].ToInt() == SAYS_THE_DATA_VERSION) data.playerDataVersion = record["BV"].ToInt(1);
    return data;
}

std::vector<LeaderboardData> LeaderboardData::LoadObjects(const JsonValue& records) {
    std::vector<LeaderboardData> players;
    for (const JsonValue& record : records.Items())
        if (auto player = LoadObject(record)) players.push_back(std::move(*player));
    // Trophies of 300, -1, 500 and 300 become 500, 300, 300, -1: ties keep their incoming order,
    // and a player without trophies comes last.
    std::ranges::stable_sort(players, std::greater(), &LeaderboardData::trophies);
    return players;
}

}  // namespace game
