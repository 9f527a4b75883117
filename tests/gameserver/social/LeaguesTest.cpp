/*
 * Plays two players against a running server and checks leagues, leaderboards, the boat's rewards
 * and recruiting by the answers they get. Ratings are written straight into the server's database,
 * since no request here sets them, while ages go through the same batch request that a game would
 * send. Each test then asks the server again, so it checks that the server works from what is
 * stored. Refusals are told apart from successes by the status code in the answer.
 */
#include "features/Leagues.h"

#include <gtest/gtest.h>

#include "gameserver/ServerFixture.h"

namespace gameserver {
namespace {

class LeaguesTest : public ServerTest {
  protected:
    void Run(const std::string& sql) const { Database(folder / "data/players.db").Run(sql.c_str()); }
    static JsonValue Sync(const OtherPlayer& player) { return player.Ask("users/" + player.id + "/sync")["data"]; }
    static int32_t Do(const OtherPlayer& player, const std::string& path, const std::string& body = "{}") {
        return player.Ask(path, body)["status_code"].ToInt();
    }
    static JsonValue Look(const OtherPlayer& player, const char* list) {
        const std::string url = player.base + "v2/" + list + '/' + player.id + "?user=" + player.id;
        return FromJson(engine::Http::Fetch({.url = url + "&token=" + player.token}).body)["data"]["leaderboard"];
    }
    // The age is saved as text, so age 3 is sent as {"attribs":{"AGE":"3"}}.
    static void Reach(const OtherPlayer& player, int age) {
        player.Save("users/" + player.id + "/batch", "model", "update", "",
                    FromJson(R"({"attribs":{"AGE":")" + std::to_string(age) + "\"}}"));
    }

    OtherPlayer ada{*server, "ada"}, bob{*server, "bob"};
};

TEST_F(LeaguesTest, RatingDecidesTheDivision) {
    // The lowest league starts at 250, so 249 is the last rating without one, and -1 stands for
    // that.
    EXPECT_EQ(LeagueOf(249).league, -1);
    EXPECT_EQ(LeagueOf(250).division, 0);
    EXPECT_EQ(LeagueOf(449).division, 1);
    // A rating far above the last threshold stays in league 3 instead of running past the table.
    EXPECT_EQ(LeagueOf(1'000'000).league, 3);
    EXPECT_EQ(Sync(ada)["leagueId"].ToInt(), -1);
    Run("UPDATE players SET rating = 800 WHERE id = " + ada.id);
    EXPECT_EQ(Sync(ada)["leagueId"].ToInt(), 1);
    EXPECT_EQ(Sync(ada)["leagueDivision"].ToInt(), 1);
}

TEST_F(LeaguesTest, LeaderboardsListTheBestFirst) {
    Reach(ada, 3);
    Reach(bob, 3);
    Run("UPDATE players SET rating = 100000 WHERE id = " + ada.id);
    Run("UPDATE players SET rating = 200000 WHERE id = " + bob.id);
    // Bob has the higher rating although he was created second, so the order can't come from the
    // ids.
    const JsonValue players = Look(ada, "leaderboard");
    EXPECT_EQ(players[0]["id"]["id"].ToText(), bob.id);
    EXPECT_EQ(players[1]["id"]["id"].ToText(), ada.id);
    EXPECT_EQ(Look(ada, "leagueleaderboard").Count(), 2);
}

TEST_F(LeaguesTest, TheBoatKeepsItsOfferAndPaysOnce) {
    Reach(ada, 5);
    const std::string ask = "leagueboatrewards/" + ada.id, claim = "claimboatreward/" + ada.id;
    EXPECT_TRUE(ada.Ask(ask, "{}")["data"]["rewards"].IsNull());  // in no league
    Run("UPDATE players SET rating = 800 WHERE id = " + ada.id);
    const JsonValue rewards = ada.Ask(ask, "{}")["data"]["rewards"];
    ASSERT_GT(rewards["GEMS"].ToInt(), 0);
    EXPECT_EQ(ada.Ask(ask, "{}")["data"]["rewards"], rewards);
    EXPECT_NE(Do(ada, claim, R"({"rewardType":"RUBIES"})"), Status::OK);
    EXPECT_EQ(Do(ada, claim, R"({"rewardType":"GEMS"})"), Status::OK);
    // A repeated claim is answered with OK as well. That it pays nothing shows in the inventory
    // below, which holds the offer's gems once.
    EXPECT_EQ(Do(ada, claim, R"({"rewardType":"GEMS"})"), Status::OK);
    Database database(folder / "data/players.db");
    auto rows = database.Query(("SELECT count FROM inventory WHERE item = 'GEMS' AND player = " + ada.id).c_str());
    ASSERT_TRUE(rows.Next());
    EXPECT_EQ(rows.Number(0), rewards["GEMS"].ToInt());
    EXPECT_TRUE(ada.Ask(ask, "{}")["data"]["rewards"].IsNull());  // the next comes a day later
}

TEST_F(LeaguesTest, AFriendBringsARewardForEachAge) {
    const std::string code = Sync(ada)["recruitAFriend"]["recruitToken"].ToText();
    const auto accept = [](const std::string& text) { return R"({"code":")" + text + "\"}"; };
    // Ada's own code is refused for herself, and so is an empty one. After Bob has accepted, a
    // second try with the same code fails.
    EXPECT_NE(Do(ada, "recruit/accept", accept(code)), Status::OK);
    EXPECT_NE(Do(bob, "recruit/accept", accept("")), Status::OK);
    EXPECT_EQ(Do(bob, "recruit/accept", accept(code)), Status::OK);
    EXPECT_NE(Do(bob, "recruit/accept", accept(code)), Status::OK);
    Reach(bob, 3);
    const JsonValue recruit = Sync(ada)["recruitAFriend"]["recruitAFriendModel"]["recruits"][0];
    EXPECT_EQ(recruit["age"].ToInt(), 3);
    EXPECT_EQ(recruit["rewards"].Count(), 4);
    const auto claim = [this](int age) {
        return R"({"recruitId":)" + bob.id + R"(,"age":)" + std::to_string(age) + "}";
    };
    // Bob is at age 3, so the reward for age 2 is due, but once. Age 4 is still ahead of him, and
    // he can't claim for himself as the recruit.
    EXPECT_EQ(Do(ada, "recruit/claim", claim(2)), Status::OK);
    EXPECT_NE(Do(ada, "recruit/claim", claim(2)), Status::OK);
    EXPECT_NE(Do(ada, "recruit/claim", claim(4)), Status::OK);
    EXPECT_NE(Do(bob, "recruit/claim", claim(3)), Status::OK);
}

}  // namespace
}  // namespace gameserver
