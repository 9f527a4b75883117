/*
 * Plays weeks of the quest event through the server's HTTP interface, where saves with lifetime
 * counters turn into progress, and progress into claims, places and payments. The fixture puts the
 * clock at the first moment of week 2000 and gives two players a first save. Tests then move the
 * clock by hours and ask again, so the order of passing time, saves and syncs decides what they
 * see. What has been paid is read from the server's database and not from its replies.
 */
#include <gmock/gmock.h>

#include "gameserver/ServerFixture.h"

namespace gameserver {
namespace {

using testing::ElementsAre;
using testing::HasSubstr;
using testing::Not;

// In seconds, as PassTime takes them. DriveClock and the event's own times are in milliseconds,
// hence the factors of 1000.
constexpr double HOUR = 3600, WEEK = 168 * HOUR;

// Two players of the fifth age, and the week's event from its first moment on: 12 hours of announcement, 132 of play,
// 24 for the results.
class EventsTest : public ServerTest {
  protected:
    EventsTest() {
        // The clock must be set before the players log in. 2000 whole weeks also give the event
        // its number, as in harvest_fair_2000.
        DriveClock(static_cast<int64_t>(2000 * WEEK * 1000));
        ada = std::make_unique<OtherPlayer>(*server, "ada");
        bob = std::make_unique<OtherPlayer>(*server, "bob");
        // An empty first save sets the age and gives the next save something to be compared with.
        for (const OtherPlayer* player : {ada.get(), bob.get()}) Count(*player, "{}");
    }

    // Saves a record with these totals of the player's life.
    static void Count(const OtherPlayer& player, const char* totals) {
        // The totals are those of a whole life and not what was added: 4 and then 6 animals mean
        // two more, not ten.
        const JsonValue model = JsonValue::MakeMap(
            {{"attribs", JsonValue::MakeMap({{"AGE", "5"}})}, {"lifetimeQuestStats", FromJson(totals)}});
        EXPECT_EQ(player.Save("users/" + player.id + "/batch", "model", "update", "", model), Status::OK);
    }
    static JsonValue Sync(const OtherPlayer& player) { return player.Ask("users/" + player.id + "/sync")["data"]; }
    // The event comes as JSON text inside the JSON reply, so it is parsed a second time. The same
    // goes for the progress below.
    static JsonValue Event(const OtherPlayer& player) { return FromJson(Sync(player)["event"].ToText()); }
    static JsonValue Progress(const OtherPlayer& player) {
        return FromJson(Sync(player)["userQuestEventData"].ToText());
    }
    // "ok", or why not.
    static std::string Claim(const OtherPlayer& player, const char* source, int id) {
        const JsonValue body = JsonValue::MakeMap({{"source", source}, {"index", id}});
        return Result(player.Ask("event/quest/" + player.id + "/claim", ToJson(body)));
    }
    static std::string ClaimPlaces(const OtherPlayer& player) {
        return Result(player.Ask("event/quest/leaderboard/" + player.id + "/claim"));
    }
    // Turns a reply into one word or the server's reason, so that a failed check shows why a claim
    // was turned down.
    static std::string Result(const JsonValue& reply) {
        return reply["status_code"].ToInt() == Status::OK ? "ok" : reply["error"].ToText();
    }
    static std::vector<int32_t> Ranks(const OtherPlayer& player, const std::string& path) {
        const std::string url = player.base + "v2/event/quest/leaderboard/" + path;
        const JsonValue reply =
            FromJson(engine::Http::Fetch({.url = url + "?user=" + player.id + "&token=" + player.token}).body);
        std::vector<int32_t> players;
        for (const JsonValue& row : reply["data"]["leaderboard"].Items()) {
            // Ranks must be 1, 2, 3 without a gap or a tie, in the order of the rows.
            EXPECT_EQ(row["rank"].ToInt(), std::ssize(players) + 1);
            players.push_back(row["userID"].ToInt());
        }
        return players;
    }
    int64_t Held(const OtherPlayer& player, const std::string& what) const {
        // Opened anew for each question, beside the server that is writing to the same file.
        Database database(folder / "data/players.db");
        return ReadAmount(database, JsonValue(player.id).ToLong(), what);
    }

    int64_t Inventory(const OtherPlayer& player, const std::string& item) const {
        Database database(folder / "data/players.db");
        auto rows = database.Query("SELECT count FROM inventory WHERE player = ? AND item = ?",
                                   JsonValue(player.id).ToLong(), item);
        // Without a row the player has none of the item, which counts as 0.
        return rows.Next() ? rows.Number(0) : 0;
    }

    // Pointers, because the players may only be made in the constructor's body, after the clock
    // has been set.
    std::unique_ptr<OtherPlayer> ada, bob;
};

TEST_F(EventsTest, EachWeekHasItsEvent) {
    const JsonValue first = Event(*ada);
    EXPECT_EQ(first["eventId"].ToText(), "harvest_fair_2000");
    EXPECT_EQ(first["activeStartTime"].ToLong() - first["countdownStartTime"].ToLong(), 12 * HOUR * 1000);
    PassTime(WEEK);
    EXPECT_EQ(Event(*ada)["eventId"].ToText(), "war_games_2001");
    // The default of -1 tells progress that is absent from progress that is 0.
    EXPECT_EQ(Progress(*ada)["eventXP"].ToInt(-1), 0);
}

TEST_F(EventsTest, ItStartsNeitherTooEarlyNorForThoseWhoAreTooYoung) {
    Count(*ada, R"({"event_kill_animal":50})");
    EXPECT_EQ(Progress(*ada)["eventXP"].ToInt(-1), 0) << "during the announcement nothing counts";
    // This player never calls Count and so has no save with age 5.
    const OtherPlayer child(*server, "child");
    EXPECT_TRUE(Sync(child)["event"].IsNull());
    EXPECT_TRUE(Sync(child)["userQuestEventData"].IsNull());
}

// Progress is the difference between a save's counters and those of the save before it.
TEST_F(EventsTest, SavesBringProgressAndRewardsArePaidOnce) {
    // Play begins after 12 hours, so this is one hour into it.
    PassTime(13 * HOUR);
    Count(*ada, R"({"event_kill_animal":4})");
    // The same total again brings a difference of 0. If it counted once more, there would be 8
    // animals, beyond the 6 that reach the goal below, and the claim would succeed.
    Count(*ada, R"({"event_kill_animal":4})");
    EXPECT_EQ(Claim(*ada, "REWARD_TRACK", 1), "not earned");
    // Only two animals are new here, but with the earlier four they make six.
    Count(*ada, R"({"event_kill_animal":6,"event_collect_food":20000,"event_gather_fruit_tree":6000})");
    const JsonValue progress = Progress(*ada);
    EXPECT_EQ(progress["rewardPoints"].ToInt(), 180) << "three goals, and the one for all of them";
    EXPECT_GE(progress["eventXP"].ToInt(), 450);

    EXPECT_EQ(Claim(*ada, "STAGE", 1), "ok");
    EXPECT_EQ(Claim(*ada, "STAGE", 1), "already claimed");
    EXPECT_EQ(Claim(*ada, "REWARD_TRACK", 2), "only with the event pass");
    // An index beyond the end of the track is answered like a reward that hasn't been reached.
    EXPECT_EQ(Claim(*ada, "REWARD_TRACK", 9999), "not earned");
    EXPECT_EQ(Claim(*ada, "GLOBAL_LEADERBOARD", 1), "no such source");
    EXPECT_EQ(Claim(*bob, "STAGE", 1), "not earned");
}

TEST_F(EventsTest, PlacesArePaidAfterTheEvent) {
    PassTime(13 * HOUR);
    // Bob saves first and still comes second: the order follows the points, not the time.
    Count(*bob, R"({"event_kill_animal":6})");
    Count(*ada, R"({"event_kill_animal":6,"event_collect_food":20000,"event_gather_fruit_tree":6000})");
    const std::vector<int32_t> order{JsonValue(ada->id).ToInt(), JsonValue(bob->id).ToInt()};
    EXPECT_EQ(Ranks(*ada, ada->id), order);
    EXPECT_EQ(Ranks(*bob, "group/" + Progress(*bob)["leaderboardGroup"].ToText()), order);
    EXPECT_EQ(ClaimPlaces(*ada), "not yet");

    // 13 and 132 hours make 145, one hour after play has ended at 144.
    PassTime(132 * HOUR);  // the results
    Count(*bob, R"({"event_kill_animal":60,"event_collect_food":90000})");
    EXPECT_EQ(Ranks(*ada, ada->id), order) << "too late";
    EXPECT_EQ(ClaimPlaces(*ada), "not yet");
    // Hour 147. Places are not paid right at the end, since saves from the last moments may still
    // arrive for a short while.
    PassTime(2 * HOUR);
    EXPECT_EQ(ClaimPlaces(*ada), "ok");
    EXPECT_EQ(ClaimPlaces(*ada), "nothing to claim");
    EXPECT_EQ(Held(*ada, "RUBIES"), 60) << "for the first of a group";
    EXPECT_EQ(Claim(*ada, "STAGE", 1), "ok") << "rewards of goals can still be claimed";
    // 147 and 21 make 168 hours, the first moment of the next week, so the answer is about an
    // event that hasn't been played yet.
    PassTime(21 * HOUR);
    EXPECT_EQ(ClaimPlaces(*bob), "not yet") << "the next event has been announced";
}

TEST_F(EventsTest, WhatIsntClaimedIsPaidOnceAfterTheEvent) {
    PassTime(13 * HOUR);
    Count(*ada, R"({"event_kill_animal":6,"event_collect_food":20000,"event_gather_fruit_tree":6000})");
    EXPECT_EQ(Claim(*ada, "REWARD_TRACK", 1), "ok");
    // Taken after the claim, so that the sums below contain only what the server pays by itself.
    const int64_t speedUps = Inventory(*ada, "archive_speedup_building!1"),
                  boxes = Inventory(*ada, "mystery_box_bronze");
    PassTime(3 * WEEK);
    // The first sync can trigger the payment, and the second shows that it isn't made again. FOOD
    // would be 30000 if the claimed reward were paid twice.
    for (int sync = 0; sync < 2; ++sync) {
        EXPECT_THAT(ToJson(Sync(*ada)["mailbox"]), HasSubstr("Rewards of the last event"));
        EXPECT_EQ(Inventory(*ada, "FOOD"), 15000) << "was claimed";
        EXPECT_EQ(Inventory(*ada, "GOLD"), 0) << "only with the event pass";
        EXPECT_EQ(Inventory(*ada, "archive_speedup_building!1"), speedUps + 3);
        EXPECT_EQ(Inventory(*ada, "mystery_box_bronze"), boxes + 1 + 2) << "of the track and the stage";
        EXPECT_EQ(Held(*ada, "RUBIES"), 60) << "for the first of a group";
    }
    // Bob has reached nothing, so there is nothing to tell him.
    EXPECT_THAT(ToJson(Sync(*bob)["mailbox"]), Not(HasSubstr("Rewards of the last event")));
}

// The connection breaks 30 seconds before the end and is back 95 seconds later. Then a sync may overtake the save.
TEST_F(EventsTest, GoalsOfTheLastMomentsCountWhenTheConnectionIsBack) {
    PassTime(144 * HOUR - 30);
    Sync(*ada);
    Sync(*bob);
    // 30 seconds before the end plus 95 is 65 seconds after it, when a late save is still
    // accepted.
    PassTime(95);
    // Only Bob syncs before he saves. That sync must not close the event for him, or his late goal
    // would be lost.
    Sync(*bob);
    for (const OtherPlayer* player : {ada.get(), bob.get()}) {
        Count(*player, R"({"event_kill_animal":6})");
        EXPECT_GT(Progress(*player)["eventXP"].ToInt(), 0) << player->id;
    }
    // Now it is 185 seconds after the end. Ada's food comes too late, so she has no more points
    // than Bob, who never sent any.
    PassTime(120);
    Count(*ada, R"({"event_kill_animal":6,"event_collect_food":20000})");
    EXPECT_EQ(Progress(*ada)["eventXP"], Progress(*bob)["eventXP"]) << "what is reached later doesn't count";
}

TEST_F(EventsTest, APassIsWorthItsPriceIfTheEventEndsDuringThePurchase) {
    PassTime(13 * HOUR);
    Count(*ada, R"({"event_kill_animal":6,"event_collect_food":20000,"event_gather_fruit_tree":6000})");
    std::vector<JsonValue> payments;
    for (const OtherPlayer* player : {ada.get(), bob.get()}) {
        // The token names the event for which the pass is bought. The reply is kept, because it is
        // the body of the later verification.
        payments.push_back(player->Ask("store/" + player->id + "/buy",
                                       R"({"product":"citygame.event_pass","token":"harvest_fair_2000"})")["data"]);
        ASSERT_TRUE(payments.back().Has("transaction"));
    }
    // The payment is verified in the week of another event, so the pass can't simply be switched
    // on.
    PassTime(WEEK);
    ada->Ask("store/" + ada->id + "/verify", ToJson(payments[0]));
    bob->Ask("store/" + bob->id + "/verify", ToJson(payments[1]));
    EXPECT_GT(Inventory(*ada, "GOLD"), 0) << "the rewards that she has reached";
    // Either the rewards or the crowns are given: Ada gets what the pass unlocks and no crowns,
    // Bob gets crowns because there is nothing to unlock.
    EXPECT_EQ(Held(*ada, "serverCrowns"), 0);
    EXPECT_EQ(Held(*bob, "serverCrowns"), 1200) << "he has reached none";
}

TEST_F(EventsTest, ThePassIsNamedInThePlayersLanguage) {
    Database database(folder / "data/players.db");
    // The language is written straight into the player's record. The title depends on the week's
    // event as well, here the harvest fair.
    SetRecord(database, JsonValue(ada->id).ToLong(), "language", "", "de-de");
    const JsonValue products =
        ada->Ask("store/" + ada->id + "/products", R"({"products":["citygame.event_pass"]})")["data"]["products"];
    EXPECT_EQ(products["citygame.event_pass"]["title"].ToText(), "Pass zum Erntefest");
}

}  // namespace
}  // namespace gameserver
