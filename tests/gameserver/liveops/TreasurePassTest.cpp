/*
 * Buys, claims and syncs daily passes for one player, with the day of each request chosen by the
 * test, so nothing waits for real time. Purchases and claims go through the server's route
 * handlers by way of Ask, while the second test calls the rows of SyncParts directly and looks at
 * what they add to an answer. In both, what the client says it holds matters: a pass that has
 * ended is told again until a request shows that the player knows.
 */
#include <gmock/gmock.h>

#include "features/Sync.h"
#include "gameserver/ServerFixture.h"

namespace gameserver {
namespace {

using testing::ElementsAre;

// A player who talks to the server on whatever day the test says.
class TreasurePassTest : public ServerTest {
  protected:
    // The time is in milliseconds and falls on the first moment of a day: On(2) gives 20'002 *
    // DAY_SECONDS * 1000.
    Call On(int day) { return {database, (FIRST_DAY + day) * DAY_SECONDS * 1000, JsonValue(owner.id).ToLong()}; }
    // FindRoute fills call.parts from the path, so it has to run before the handler. Its result is
    // used at once, so the path must belong to a route.
    Reply Ask(int day, const std::string& path, JsonValue body = JsonValue::MakeMap()) {
        Call call = On(day);
        call.body = std::move(body);
        std::string player;
        return FindRoute("POST", path, call.parts, player)->handler(call);
    }
    JsonValue Claim(int day, JsonValue request = JsonValue::MakeMap()) {
        return Ask(day, "daily_login/" + owner.id, std::move(request)).data;
    }
    // The data that buy answers with is the whole body of verify. A refused buy skips verify, so
    // false means that either step said no.
    bool Buy(int day, const char* product, const char* pass) {
        const std::string store = "store/" + owner.id;  // asked as by earlier clients, which leave the rest to it
        const Reply paid = Ask(day, store + "/buy", JsonValue::MakeMap({{"product", product}, {"token", pass}}));
        return paid.status == Status::OK && Ask(day, store + "/verify", paid.data).status == Status::OK;
    }
    // Maps a pass to the next claim time that the client knows. An empty map says that it holds
    // none, which is not the same as a request without the key.
    static JsonValue Holding(JsonValue passes) {
        return JsonValue::MakeMap(
            {{"treasurePassEventHashes", JsonValue::MakeList()}, {"treasurePasses", std::move(passes)}});
    }
    int64_t Crowns() { return ReadAmount(database, On(0).player, "serverCrowns"); }

    // The passes travel as JSON text inside the JSON answer, so they are parsed a second time.
    static JsonValue PassesIn(const JsonValue& data) { return FromJson(data["daily_login_bonuses"].ToText()); }
    static std::vector<bool> ClaimedDays(const JsonValue& pass) {
        std::vector<bool> days;
        for (const JsonValue& day : pass["claimedDays"].Items()) days.push_back(day.ToBool());
        return days;
    }

    static constexpr int64_t FIRST_DAY = 20'000;
    OtherPlayer owner{*server, "owner"};
    Database database{folder / "data/players.db"};
};

TEST_F(TreasurePassTest, EachDayPaysOnceAndAMissedOneIsLost) {
    ASSERT_GT(On(0).player, 0) << owner.id;
    ASSERT_TRUE(Buy(0, "treasure_pass_trip", "coastal_trip"));
    EXPECT_FALSE(Buy(0, "treasure_pass_trip", "coastal_trip")) << "the player has it";
    EXPECT_FALSE(Buy(0, "treasure_pass_trip", "royal_week")) << "at another one's price";

    struct Day {
        int day;
        int64_t crowns;
        int32_t daysLeft;
        std::vector<bool> claimed;
    };
    // Day 0 comes twice, and the second claim leaves the crowns at 100. Day 1 is left out, so on
    // day 2 its flag stays false, the total is 200 rather than 300, and no day is left.
    for (const Day& each :
         {Day{0, 100, 2, {true, false, false}}, {0, 100, 2, {true, false, false}}, {2, 200, 0, {true, false, true}}}) {
        SCOPED_TRACE(each.day);
        const JsonValue data = Claim(each.day), pass = PassesIn(data)[0];
        EXPECT_EQ(data["serverCrowns"].ToLong(), each.crowns);
        EXPECT_EQ(pass["numDaysLeft"].ToInt(), each.daysLeft);
        EXPECT_EQ(ClaimedDays(pass), each.claimed);
        // Only the rows of day 0 have days left, so their next claim is the start of day 1. A time
        // of -1 says that there is none.
        EXPECT_EQ(pass["nextClaimTime"].ToLong(), each.daysLeft > 0 ? (FIRST_DAY + 1) * DAY_SECONDS * 1000 : -1);
    }
    // The ended pass is sent again while the request is silent about passes. Once the client says
    // that it holds none, it is dropped, and the same pass can be bought again.
    EXPECT_EQ(PassesIn(Claim(2)).Count(), 1) << "the answer may have been lost";
    EXPECT_EQ(PassesIn(Claim(2, Holding(JsonValue::MakeMap()))).Count(), 0) << "the player has seen its end";
    EXPECT_EQ(Crowns(), 200);
    EXPECT_TRUE(Buy(2, "treasure_pass_trip", "coastal_trip")) << "again";
}

TEST_F(TreasurePassTest, APassWhoseLastDayWasMissedIsToldUntilThePlayerHasSeenIt) {
    ASSERT_TRUE(Buy(0, "treasure_pass_week", "royal_week"));
    EXPECT_EQ(Crowns(), 300) << "at once";
    // All rows add to the same map, so a key missing from the result means that no row had
    // anything to tell.
    const auto sync = [&](int day, const JsonValue& request) {
        Call asked = On(day);
        JsonValue data = JsonValue::MakeMap();
        for (const auto add : SyncParts::Rows()) add(asked, asked.player, request, data);
        return data;
    };
    const JsonValue none = JsonValue::MakeMap({{"treasurePassEventHashes", JsonValue::MakeList()}});
    const JsonValue offers = sync(0, none)["crown_pass_events"];
    ASSERT_EQ(offers.Count(), 2);
    const JsonValue bought = PassesIn(sync(0, Holding(JsonValue::MakeMap())))[0];
    // The client repeats the claim time that it was told at the purchase, so on day 0 there is no
    // news for it.
    const JsonValue running = Holding(JsonValue::MakeMap({{"royal_week", bought["nextClaimTime"]}}));
    EXPECT_FALSE(sync(0, running).Has("daily_login_bonuses"));
    // Telling the end once must not count as seen, so the same request gets the same answer twice.
    for (const char* answer : {"lost", "there"})
        EXPECT_EQ(PassesIn(sync(7, running))[0]["nextClaimTime"].ToLong(), -1) << answer;
    // A client that reports -1 already knows of the end. A request without the key is still told
    // of it, until one with an empty map follows.
    EXPECT_FALSE(sync(7, Holding(JsonValue::MakeMap({{"royal_week", -1}}))).Has("daily_login_bonuses"));
    EXPECT_EQ(PassesIn(sync(7, JsonValue::MakeMap())).Count(), 1) << "the next login: the player wasn't at the dock";
    EXPECT_FALSE(sync(7, Holding(JsonValue::MakeMap())).Has("daily_login_bonuses"));
    EXPECT_EQ(PassesIn(sync(7, JsonValue::MakeMap())).Count(), 0) << "its window has been shown";

    // The client knows both current offers and one that isn't offered. Neither offer is sent
    // again, and only the unknown one is named for removal.
    JsonValue known = JsonValue::MakeList({"ended", offers[0]["dataHash"], offers[1]["dataHash"]});
    const JsonValue later = sync(7, JsonValue::MakeMap({{"treasurePassEventHashes", std::move(known)}}));
    EXPECT_FALSE(later.Has("crown_pass_events"));
    EXPECT_THAT(later["remove_treasure_pass_hashes"].Items(), ElementsAre(JsonValue("ended")));

    ASSERT_TRUE(Buy(8, "treasure_pass_week", "royal_week"));
    EXPECT_EQ(PassesIn(sync(15, JsonValue::MakeMap())).Count(), 1) << "a login";
    // This request lists event hashes but no passes. Its answer is ignored: it is made for its
    // effect on the login after it, which no longer tells of the pass.
    sync(15, none);
    EXPECT_EQ(PassesIn(sync(15, JsonValue::MakeMap())).Count(), 0) << "an earlier client doesn't say what it holds";
}

}  // namespace
}  // namespace gameserver
