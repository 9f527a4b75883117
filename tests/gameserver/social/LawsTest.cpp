/*
 * Talks to the server directly as two players, anna and ben, with requests written by hand. The
 * fixture stores an alliance, the members' ages and their buildings; the tests then send
 * contributions to laws or ask for help with a job, and check the reply as well as what the next
 * sync tells the other member. States that would take long to reach, such as a passed law or
 * yesterday's points, are written straight into the database. Some answers carry JSON as text
 * inside JSON, which is why many of them are parsed once more.
 */
#include "features/alliances/Laws.h"

#include <gtest/gtest.h>

#include "core/random/IndexableRandom.h"
#include "gameserver/ServerFixture.h"

namespace gameserver {
namespace {

// Two members of one alliance, at the fourth age, each with a parliament. Requests come from no client.
class LawsTest : public ServerTest {
  protected:
    // The alliance is written first, then the members join it. Both start with rank 0, which is
    // not enough to recommend a law. The age is saved as 4 because the prices depend on it, and
    // each member gets a parliament as object 7 and a farm that is being upgraded as object 8.
    LawsTest() {
        Run("INSERT INTO alliances (id, name, crest, motto, description, privacy, rating_requirement, language) "
            "VALUES (5, 'Laws', 1, '', '', 'PUBLIC', 0, '')");
        for (const OtherPlayer* member : {&anna, &ben}) {
            member->Save(Batch(*member), "model", "update", "", FromJson(R"({"attribs":{"AGE":"4"}})"));
            member->Save(Batch(*member), "genericObject", "update", "7", FromJson(PARLIAMENT));
            member->Save(Batch(*member), "genericObject", "update", "8", FromJson(FARM));
            Run("UPDATE players SET alliance = 5 WHERE id = " + member->id);
            Run("INSERT INTO alliance_standing (player, rank, joined) VALUES (" + member->id + ", 0, 1)");
        }
    }
    static constexpr const char* PARLIAMENT =
        R"({"entityId":"parliament","components":[{"componentType":"EntityController","data":{"statsHelper":{"level":1}}}]})";
    // The upgrade began at 900000, in seconds. Help moves this time back, which brings the end of
    // the job nearer.
    static constexpr const char* FARM =
        R"({"entityId":"food_mine","components":[{"componentType":"EntityController","data":{"upgradeHelper":{"nextState":"state_upgrading","m_startTime":"900000"}}}]})";

    static std::string Batch(const OtherPlayer& member) { return "users/" + member.id + "/batch"; }
    // Opens a connection of its own for each statement, beside the running server, which sees the
    // change with its next query.
    void Run(const std::string& sql) const { Database(folder / "data/players.db").Run(sql.c_str()); }
    // Sends a batch with a single action and returns the data of its only result, so the tests
    // need not unpack the reply.
    static JsonValue Do(const OtherPlayer& member, const char* type, const char* verb, const std::string& key,
                        const JsonValue& data) {
        const JsonValue action = JsonValue::MakeMap({{"type", type}, {"action", verb}, {"key", key}, {"data", data}});
        return member.Ask(
            Batch(member),
            ToJson(JsonValue::MakeMap({{"actions", JsonValue::MakeList({action})}})))["data"]["results"][0]["data"];
    }
    static JsonValue Sync(const OtherPlayer& member) { return member.Ask("users/" + member.id + "/sync")["data"]; }

    // What an honest client would send next.
    static JsonValue NextContribution(const OtherPlayer& member) {
        const JsonValue day = FromJson(Sync(member)["contributions"].ToText());
        const int32_t count = day["numberOfContributions"].ToInt();
        const auto& table = *LawRules().GetMultiplierLevel(1);
        // Both sides reach the same roll without sending it: the day's seed and the number of
        // contributions so far pick one random number. Its remainder by the sum of the weights
        // lies between 0 and that sum less one, and Pick() turns it into points.
        game::IndexableRandom random(day["seed"].ToInt());
        int32_t index = 0;
        const int32_t points = table.Pick(random[count] % table.SumWeights, {}, index);
        game::ResourceEnum resource{};
        // The price depends on the age, here 4, and on how many contributions came before, so an
        // old contribution does not fit the next price.
        const int32_t price = LawRules().GetResearchCost(4, count, game::AllianceLaw::SPEEDUPS_BUILDING, resource);
        return JsonValue::MakeMap(
            {{"law", "SPEEDUPS_BUILDING"},
             {"allianceId", 5},
             {"parliamentLevel", 1},
             {"multiplierSeed", day["seed"]},
             {"numContributions", count},
             {"pointsContributed", points},
             {"spend", JsonValue::MakeMap({{"resource", ToText(resource)}, {"resourceAmount", price}})}});
    }
    static JsonValue Contribute(const OtherPlayer& member, const JsonValue& data) {
        return Do(member, "allianceResearch", "contribute", "7", data);
    }
    // Until the law is passed the server declines requests for help with a building.
    void PassSpeedUpLaw() const { Run("INSERT INTO alliance_laws VALUES (5, 'SPEEDUPS_BUILDING', 5)"); }

    // Members are set up before the constructor's body runs, which already saves through them.
    OtherPlayer anna{*server, "anna"}, ben{*server, "ben"};
};

// Each round changes one field of a valid contribution and leaves the rest, so a refusal can only
// come from that field. The value has to differ from the valid one: a count of 1 is wrong because
// the first contribution has the count 0.
TEST_F(LawsTest, OnlyTheNextContributionAtItsPriceAndRollCounts) {
    const JsonValue honest = NextContribution(anna);
    for (const auto& [key, value] : std::initializer_list<std::pair<const char*, JsonValue>>{
             {"pointsContributed", 7},
             {"multiplierSeed", honest["multiplierSeed"].ToLong() + 1},
             {"numContributions", 1},
             {"allianceId", 6},
             {"law", "SPEEDUPS_LIBRARY"},
             {"parliamentLevel", 0},
             {"spend", FromJson(R"({"resource":"FOOD","resourceAmount":1})")}}) {
        JsonValue forged = honest;
        forged.Set(key, value);
        const JsonValue reply = Contribute(anna, forged);
        // A refused contribution comes back with what was spent, so that the client can return it
        // to the player.
        EXPECT_EQ(FromJson(reply["failedContributions"].ToText())[0]["spend"], forged["spend"]) << key;
    }
    const JsonValue reply = Contribute(anna, honest);
    EXPECT_FALSE(reply.Has("failedContributions"));
    EXPECT_EQ(FromJson(reply["contributions"].ToText())["contributionAmount"], honest["pointsContributed"]);
    // The count has moved on, so the same contribution is no longer the next one and is refused.
    EXPECT_TRUE(Contribute(anna, honest).Has("failedContributions")) << "twice";
    EXPECT_EQ(FromJson(Sync(ben)["allianceLawData"].ToText())["laws"], reply["laws"]);
}

TEST_F(LawsTest, ARefusedPaymentIsOwedUntilTheClientHasSavedItsReturn) {
    JsonValue forged = NextContribution(anna);
    // The day's first contribution has the count 0, so this one is refused and its payment is
    // owed.
    forged.Set("numContributions", 3);
    Contribute(anna, forged);
    const JsonValue owed = Sync(anna)["refusedPayments"];
    ASSERT_EQ(owed.Count(), 1);
    // Asking does not settle anything: the same entry comes with each sync until its owner
    // confirms it by its id.
    EXPECT_EQ(Sync(anna)["refusedPayments"], owed);
    Do(ben, "allianceRequest", "settle", owed[0]["id"].ToText(), {});
    EXPECT_EQ(Sync(anna)["refusedPayments"], owed) << "not ben's";
    Do(anna, "allianceRequest", "settle", owed[0]["id"].ToText(), {});
    EXPECT_FALSE(Sync(anna).Has("refusedPayments"));
}

TEST_F(LawsTest, TheLoginTellsWhoContributedMostYesterday) {
    // Days are whole numbers of 86400 seconds since 1970, so one less is yesterday. Ben's 7 points
    // fall on that day and anna's 9 on today.
    Run("INSERT INTO law_points SELECT 5, unixepoch() / 86400 - 1, id, 7 FROM players WHERE id = " + ben.id);
    Run("INSERT INTO law_points SELECT 5, unixepoch() / 86400, id, 9 FROM players WHERE id = " + anna.id);
    const JsonValue report = FromJson(
        Post(anna.base + "login", R"({"uniqueDeviceId":"anna"})")["data"]["dailyReport"].ToText())["dailyReport"];
    // Members without points are listed too, with a score of 0, behind those who have some.
    ASSERT_EQ(report.Count(), 2);
    EXPECT_EQ(report[0]["userID"].ToText(), ben.id);
    EXPECT_EQ(report[0]["score"].ToInt(), 7);
    EXPECT_EQ(report[1]["score"].ToInt(), 0) << "today's points count tomorrow";
}

TEST_F(LawsTest, OnlyLeadersRecommendALaw) {
    // Rank 0 is refused with 1007, and an alliance that is not her own with 1002. Rank 2 may
    // recommend, but only a law that is open.
    EXPECT_EQ(anna.Ask("alliance/5/SPEEDUPS_BUILDING/highlight")["status_code"].ToInt(), 1007);
    EXPECT_EQ(anna.Ask("alliance/6/SPEEDUPS_BUILDING/highlight")["status_code"].ToInt(), 1002);
    Run("UPDATE alliance_standing SET rank = 2 WHERE player = " + anna.id);
    EXPECT_EQ(anna.Ask("alliance/5/SPEEDUPS_LIBRARY/highlight")["status_code"].ToInt(), Status::DECLINED) << "locked";
    EXPECT_EQ(anna.Ask("alliance/5/SPEEDUPS_BUILDING/highlight")["status_code"].ToInt(), Status::OK);
    EXPECT_EQ(FromJson(Sync(ben)["allianceLawData"].ToText())["highlighted"].ToText(), "SPEEDUPS_BUILDING");
}

TEST_F(LawsTest, AnAllysHelpShortensTheJobOnce) {
    const char* request =
        R"({"type":"BUILDING","targetID":"8","targetType":"building","assistResourceType":"GOLD","message":{}})";
    EXPECT_EQ(anna.Ask("alliance/5/requests/speedup", request)["status_code"].ToInt(), Status::DECLINED) << "no law";
    PassSpeedUpLaw();
    const std::string id = anna.Ask("alliance/5/requests/speedup", request)["data"]["speedupRequest"]["id"].ToText();
    ASSERT_NE(id, "");
    EXPECT_EQ(anna.Ask("alliance/5/requests/speedup", request)["status_code"].ToInt(), Status::DECLINED) << "twice";

    const auto help = [&](const OtherPlayer& member, int64_t price) {
        const JsonValue spend = JsonValue::MakeMap({{"resource", "GOLD"}, {"resourceAmount", price}});
        return Do(member, "allianceRequest", "assist", id, JsonValue::MakeMap({{"spend", spend}}));
    };
    // 60 * 4 * 2 = 480 gold. One less is refused below, so the client's price has to match the
    // server's.
    constexpr int64_t PRICE = 60 * 4 * 2;  // for ten minutes at the fourth age
    EXPECT_TRUE(help(anna, PRICE).Has("refusedPayment")) << "one's own";
    EXPECT_TRUE(help(ben, PRICE - 1).Has("refusedPayment")) << "too cheap";
    EXPECT_EQ(help(ben, PRICE)["speedupRequest"]["fulfillments"].Count(), 1);
    EXPECT_TRUE(help(ben, PRICE).Has("refusedPayment")) << "twice";

    const auto apply = [&] { return Do(anna, "allianceRequest", "apply", "", {})["archiveMessages"]; };
    // Sets a known time in milliseconds for the help, so the stored m_spedUpAt can be compared in
    // seconds: 5000000 / 1000 = 5000.
    Run("UPDATE help_times SET last = 5000000");
    // Ten minutes of help move the start back by 600 seconds, from 900000 to 899400.
    EXPECT_EQ(apply()["BUILDING!8"].ToLong(), 900000 - 600);
    Database database(folder / "data/players.db");
    auto spedUpAt =
        database.Query("SELECT atom FROM objects, json_tree(data) WHERE objects.id = 8 AND key = 'm_spedUpAt'");
    ASSERT_TRUE(spedUpAt.Next());
    EXPECT_EQ(spedUpAt.Number(0), 5000) << "when the help came, not when it was applied";
    // Help is applied once. A second call finds nothing new, or the same ten minutes would count
    // again.
    EXPECT_EQ(apply().Count(), 0);
    JsonValue done = FromJson(FARM);  // it still says when the upgrade began
    // Changes only the state and leaves m_startTime in place, so the request must end because of
    // the state.
    done.Entry("components").AsList()->front().Entry("data").Entry("upgradeHelper").Set("nextState", "state_idle");
    anna.Save(Batch(anna), "genericObject", "update", "8", done);
    EXPECT_EQ(FromJson(Sync(anna)["allianceRequests"].ToText()).Count(), 0) << "it ends with the job";
}

// A change of layout saves the whole city at once.
TEST_F(LawsTest, ACityIsSavedWhateverHelpIsAskedFor) {
    const JsonValue library = FromJson(
        R"({"entityId":"library","components":[{"componentType":"EntityController","data":{"libraryHelper":{"m_techBeingResearched":"x"}}}]})");
    anna.Save(Batch(anna), "genericObject", "update", "900", library);
    // The requests go straight into the table, all for the library's research, so that 200 are
    // open when the city is saved.
    for (int request = 0; request < 200; ++request)
        Run("INSERT INTO help_requests (alliance, player, type, target_id, target_type, resource, law_level, expires, "
            "message) VALUES (5, " +
            anna.id + ", 'LIBRARY', 'x', 'library', 'GOLD', 1, 9000000000000, '{}')");
    JsonValue actions = JsonValue::MakeList();
    // Objects 100 to 249 make 150 updates in one batch. The batch has to succeed as a whole,
    // however many requests are open.
    for (int id = 100; id < 250; ++id)
        actions.Append(JsonValue::MakeMap({{"type", "genericObject"},
                                           {"action", "update"},
                                           {"key", std::to_string(id)},
                                           {"data", JsonValue::MakeMap({{"blobData", FARM}})}}));
    const JsonValue reply = anna.Ask(Batch(anna), ToJson(JsonValue::MakeMap({{"actions", std::move(actions)}})));
    EXPECT_EQ(reply["status_code"].ToInt(), Status::OK) << reply["error"].ToText();
}

// Anna has closed her game. Each help brings the job's end nearer by ten minutes.
TEST_F(LawsTest, NobodyPaysForAJobThatIsOver) {
    PassSpeedUpLaw();
    // With 500 seconds left, one help of 600 seconds is enough to end the job.
    const JsonValue request =
        anna.Ask("alliance/5/requests/speedup", R"({"type":"BUILDING","targetID":"8","targetType":"building",)"
                                                R"("assistResourceType":"GOLD","secondsLeft":500,"message":{}})");
    const std::string id = request["data"]["speedupRequest"]["id"].ToText();
    const auto countForBen = [&] { return FromJson(Sync(ben)["allianceRequests"].ToText()).Count(); };
    EXPECT_EQ(countForBen(), 1);
    const JsonValue spend = JsonValue::MakeMap({{"resource", "GOLD"}, {"resourceAmount", 60 * 4 * 2}});
    const JsonValue help = JsonValue::MakeMap({{"spend", spend}});
    EXPECT_FALSE(Do(ben, "allianceRequest", "assist", id, help).Has("refusedPayment"));
    // The job is over by this reckoning, though anna's game has not reported it, so ben is no
    // longer shown the request.
    EXPECT_EQ(countForBen(), 0);
    // Forgets that ben has helped. The refusal that follows then comes from the finished job and
    // not from helping twice.
    Run("DELETE FROM help_given");
    EXPECT_TRUE(Do(ben, "allianceRequest", "assist", id, help).Has("refusedPayment"));
    EXPECT_EQ(FromJson(Sync(anna)["allianceRequests"].ToText()).Count(), 1) << "she is still told who has helped";
}

}  // namespace
}  // namespace gameserver
