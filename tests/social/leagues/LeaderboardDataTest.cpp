/*
 * Tests that leaderboard records become a list of players with the most trophies first.
 */
#include "social/leagues/LeaderboardData.h"

#include <gtest/gtest.h>

#include "core/io/UtilJson.h"

namespace game {
namespace {

TEST(LeaderboardDataTest, SkipsWhatItCannotReadAndSortsTheRest) {
    // The second record has neither name nor trophies and is dropped, so three records give two
    // players. Ben comes last here but leads the result with 20 trophies against 10. Names arrive
    // as Base64.
    const JsonValue records = Util::JsonDeserialize(R"([
        {"id": {"id": 1, "name": "QW5uYQ=="}, "xp": 5, "purchased_crowns": 0, "age": 3, "nation": "DEFAULT", "trophies": 10},
        {"id": {"id": 2}, "xp": 5, "purchased_crowns": 0, "age": 3, "nation": "DEFAULT"},
        {"v": 2, "BV": 7, "id": {"id": 3, "name": "QmVu"}, "xp": 5, "purchased_crowns": 0, "age": 3, "nation": "DEFAULT",
         "trophies": 20, "allianceId": 4}])");
    const auto players = LeaderboardData::LoadObjects(records);
    ASSERT_EQ(players.size(), 2);
    EXPECT_EQ(players[0].name, "Ben");
    EXPECT_EQ(players[0].playerDataVersion, 7);
    EXPECT_EQ(players[0].allianceId, 4);
    EXPECT_EQ(players[1].name, "Anna");
    // Anna's record has no league and no "BV", so both fields show their defaults.
    EXPECT_EQ(players[1].league, -1);
    EXPECT_EQ(players[1].playerDataVersion, 1);
}

}  // namespace
}  // namespace game
