/*
 * Plays raids between accounts on a server with a driven clock, and checks what an attacker may
 * take, how a battle is settled and when a city is protected. A raid goes through a fixed order: a
 * look at the city, the start of the fight, the attack record, events and loot, and the result.
 * The tests leave out, delay or repeat parts of it. A defender's login also settles a raid that
 * was left open, so creating OtherPlayer again is an action here and not just setup. Ratings, city
 * records and news then show the outcome.
 */
#include <fmt/format.h>
#include <gtest/gtest.h>

#include "battle/replay/AttackHistoryData.h"
#include "core/io/UtilEncoding.h"
#include "features/Saves.h"
#include "gameserver/ServerFixture.h"
#include "server/transport/ServerContentTypes.h"

namespace gameserver {
namespace {

constexpr int TREATY_HOURS = 8;  // after a battle with less than half of the city in ruins

JsonValue Record(const char* text) {
    return FromJson(text);
}

// Builds a city object in the form in which the game saves it. The stored house and the looted one
// come from here and differ just in their numbers, so a refusal can't come from another shape.
JsonValue MakeHouse(int level, int food) {
    JsonValue data = JsonValue::MakeMap({{"statsHelper", JsonValue::MakeMap({{"level", level}, {"FOOD", food}})},
                                         {"upgradeHelper", JsonValue::MakeMap({{"state", "idle"}})}});
    JsonValue component = JsonValue::MakeMap({{"componentType", "EntityController"}, {"data", std::move(data)}});
    return JsonValue::MakeMap({{"entityId", "house"}, {"components", JsonValue::MakeList({std::move(component)})}});
}

// Holds the two sides of a raid. The helpers work on whatever attacker and defender point to at
// the time, so a test may swap or replace them to change the roles. A replaced defender has a new
// session, and its login counts as coming home.
class AttackTest : public ServerTest {
  protected:
    // The clock is driven before the logins, so that they happen in its time, which begins at
    // 1,000,000,000 seconds. The defender gets 500 gold, four trade goods and a house of level 4
    // with 100 food. The loot that later tests expect is derived from these amounts.
    AttackTest() {
        DriveClock();
        defender = std::make_unique<OtherPlayer>(*server, "defender");
        attacker = std::make_unique<OtherPlayer>(*server, "attacker");
        const std::string own = "users/" + defender->id + "/batch";
        const auto save = [&](const char* type, const char* key, const JsonValue& record) {
            EXPECT_EQ(defender->Save(own, type, "insert", key, record), Status::OK);
        };
        save(
            "model", "",
            Record(
                R"({"name64":"QW5u","attribs":{"AGE":"3","nation":"GERMANY"},"stats":{"GOLD":500,"GEMS":90,"collectible_type1":4},"lifetimeQuestStats":{}})"));
        save("playerStatusModel", "", Record(R"({"attacker_id":-1,"last_time_played":5,"shield_end_time":7})"));
        save("genericObject", "3", MakeHouse(4, 100));
    }
    // Writes into the defender's city with the session of somebody else. The path under
    // "attacked/" is what makes the server apply the rules for attackers instead of those for
    // owners.
    int32_t Write(const OtherPlayer& who, const char* type, const char* key, const JsonValue& record,
                  const char* verb = "update") const {
        return who.Save("attacked/" + defender->id + "/batch", type, verb, key, record);
    }
    // Moves a raid on by writing the defender's status. Not fought is a look at the city, fought
    // with the mark "battle_started" opens the battle and "battle_ended" closes it; "x" stands for
    // no mark. treatyEnd is what the attacker claims, not what the city gets.
    int32_t Step(const OtherPlayer& who, bool isFought, const char* mark = "x", double treatyEnd = 0) const {
        JsonValue status = Record(R"({"attacker_name64":"Qm9i","last_time_played":1})");
        status.Set("attacker_id", JsonValue(who.id).ToInt());
        status.Set("is_actually_under_attack", isFought);
        status.Set("shield_end_time", treatyEnd);
        status.Set(mark, true);
        return Write(who, "playerStatusModel", "", status);
    }
    // Reads the stored rating, so that asking for it needs no session and settles nothing. -1
    // means that there is no such player.
    int32_t RatingOf(const OtherPlayer& who) const {
        Database database(folder / "data/players.db");
        auto rows = database.Query("SELECT rating FROM players WHERE id = ?", who.id);
        return rows.Next() ? static_cast<int32_t>(rows.Number(0)) : -1;
    }
    // Acts on the sender's own account. Data is passed on as it is: for a blob or an object the
    // caller has to wrap the record in blobData.
    JsonValue Act(const OtherPlayer& who, const char* type, const char* verb, const std::string& key,
                  const JsonValue& data) const {
        return SendAction(who, "users/" + who.id + "/batch", type, verb, key, data);
    }
    // Sends a batch of one action and returns the result of that action, with its own status and
    // data.
    static JsonValue SendAction(const OtherPlayer& who, const std::string& path, const char* type, const char* verb,
                                const std::string& key, const JsonValue& data) {
        const JsonValue action = JsonValue::MakeMap({{"type", type}, {"action", verb}, {"key", key}, {"data", data}});
        return who.Ask(path,
                       ToJson(JsonValue::MakeMap({{"actions", JsonValue::MakeList({action})}})))["data"]["results"][0];
    }
    // Returns whether the attacker found a trade good there.
    bool Loot(int house) const {
        // Each call reports the house with 20 of its 100 food left. If something was found, the
        // answer names the house in orvaneMessages, and the comparison fails when that list is
        // missing.
        const JsonValue looted = JsonValue::MakeMap({{"blobData", ToJson(MakeHouse(4, 20))}});
        const JsonValue answer = SendAction(*attacker, "attacked/" + defender->id + "/batch", "genericObject", "update",
                                            std::to_string(house), looted);
        EXPECT_EQ(answer["status_code"].ToInt(), Status::OK);
        return answer["data"]["orvaneMessages"][0] == JsonValue(house);
    }
    // Fetches a path with the user and the token in the query, and parses the answer.
    JsonValue Read(const OtherPlayer& who, const std::string& path) const {
        return FromJson(
            engine::Http::Fetch({.url = who.base + "v2/" + path + "?user=" + who.id + "&token=" + who.token}).body);
    }
    // The number 77 ties a battle together: it is also the key under which ReportStart and
    // ReportEvent send. Reports with this record therefore belong to the same battle of the same
    // attacker.
    JsonValue MakeAttackRecord(int stars) const {
        return JsonValue::MakeMap(
            {{"uniqueId", 77}, {"attackerId", attacker->id}, {"attackeeId", defender->id}, {"stars", stars}});
    }
    // Clears the list for the accounts that exist now. A test has to create its other attackers
    // first, or they are refused as newcomers and not for the reason it is about.
    void HavePlayedForLong() const { Database(folder / "data/players.db").Run("DELETE FROM newcomers"); }
    // Opens the attack record with a packed replay that has no commands yet. The answer carries
    // the server's rolls.
    JsonValue ReportStart(const JsonValue& record) const {
        const std::string replay = game::ContentType::PackAsBase64(R"({"commands":[],"commandTimes":[]})");
        return Act(*attacker, "attackHistoryData", "insert", "77",
                   JsonValue::MakeMap({{"record", record}, {"replayData", replay}}));
    }
    // Creates cities that can be attacked: each has a model with an age, and a status without a
    // treaty. The caller still has to let time pass before their owners count as away.
    std::vector<std::unique_ptr<OtherPlayer>> FoundCities(int count) const {
        std::vector<std::unique_ptr<OtherPlayer>> owners;
        for (int city = 0; city < count; ++city) {
            owners.push_back(std::make_unique<OtherPlayer>(*server, "away" + std::to_string(city)));
            const std::string own = "users/" + owners.back()->id + "/batch";
            owners.back()->Save(own, "model", "insert", "", Record(R"({"attribs":{"AGE":"3"}})"));
            owners.back()->Save(own, "playerStatusModel", "insert", "", Record(R"({"shield_end_time":0})"));
        }
        return owners;
    }
    // Brings a raid to the point where loot is accepted. The 400 seconds make the defender count
    // as away, and the look has to come before the start. An ASSERT in here ends this helper
    // alone, so after a failure the test goes on without a running battle.
    void StartFighting() {
        HavePlayedForLong();
        PassTime(400);
        ASSERT_EQ(Step(*attacker, false), Status::OK);
        ASSERT_EQ(Step(*attacker, true, "battle_started"), Status::OK);
    }
    // The status isn't checked, so a refused event shows up later, in the record or the rating.
    void ReportEvent(const char* event) const { Act(*attacker, "attackHistoryData", "update", "77", Record(event)); }
    // A result goes to the attacks path and not into a batch. The whole answer is returned, since
    // some tests need its status and others its data.
    JsonValue ReportResult(const JsonValue& record) const {
        return attacker->Ask("users/" + attacker->id + "/attacks", ToJson(JsonValue::MakeMap({{"record", record}})));
    }
    JsonValue ReportVictory() const { return ReportResult(MakeAttackRecord(2)); }
    static JsonValue MakeBatch(const char* request, const std::string& path, const JsonValue::List& actions) {
        return MakeSave(request, path + "/batch", JsonValue::MakeMap({{"actions", actions}}));
    }
    // Describes a request that the game has kept: a name for it, its path, and its body as text.
    // The name is what the login compares to find out which saves the server already has.
    static JsonValue MakeSave(const char* request, const std::string& path, const JsonValue& body) {
        return JsonValue::MakeMap({{"request", request}, {"path", path}, {"body", ToJson(body)}});
    }
    // With saves that hadn't reached the server.
    JsonValue LogAttackerIn(const std::string& newest, const JsonValue::List& saves) const {
        // newest names the last save that the game knows to have arrived, and saves are the ones
        // after it, in their order. The device is that of the attacker, so the account is the
        // same. The session opened here isn't put into attacker.
        return Post(attacker->base + "login", ToJson(JsonValue::MakeMap({{"playerId", attacker->id},
                                                                         {"uniqueDeviceId", "attacker"},
                                                                         {"newest_save", newest},
                                                                         {"saves", saves}})))["data"];
    }

    std::unique_ptr<OtherPlayer> defender, attacker;
};

// Follows one raid from the refused look to the defender's return. A refusal shows in the status,
// but some writes are answered with OK and have no effect, so the amounts at the end are what
// proves the limits.
TEST_F(AttackTest, AnAttackerWritesOnlyWhatTheRunningAttackChanges) {
    const OtherPlayer third(*server, "third");
    const JsonValue looted = MakeHouse(4, 20),
                    loot = Record(R"({"stats":{"GOLD":100,"GEMS":0,"collectible_type1":1}})");
    EXPECT_EQ(Step(*attacker, false), Status::DECLINED) << "the defender is at play";
    PassTime(400);
    HavePlayedForLong();
    EXPECT_EQ(Write(*attacker, "genericObject", "3", looted), Status::DECLINED) << "no attack runs";
    EXPECT_EQ(Step(*attacker, true, "battle_started"), Status::DECLINED) << "nobody has looked at the city";

    // Both searchers need a city with an age before the search offers them opponents.
    for (const OtherPlayer* who : std::initializer_list<const OtherPlayer*>{attacker.get(), &third})
        who->Save("users/" + who->id + "/batch", "model", "insert", "", Record(R"({"attribs":{"AGE":"3"}})"));
    const JsonValue offer = attacker->Ask("matchmaking", R"({"lowerStep":100,"upperStep":100})");
    EXPECT_EQ(offer["data"]["players"].Count(), 1);
    EXPECT_EQ(offer["data"]["players"][0]["name"].ToText(), "Ann");
    // The offer reserves the city for the attacker, so a second searcher neither finds it nor may
    // look at it.
    EXPECT_EQ(third.Ask("matchmaking", R"({"lowerStep":100,"upperStep":100})")["data"]["players"].Count(), 0);
    EXPECT_EQ(Step(third, false), Status::DECLINED) << "somebody else's prey";
    // Claims a treaty far in the future. The battle can still start afterwards, so the claim has
    // closed nothing.
    EXPECT_EQ(Step(*attacker, false, "x", 2e9), Status::OK);
    EXPECT_EQ(Step(third, false), Status::DECLINED);
    EXPECT_EQ(Write(*attacker, "genericObject", "3", looted), Status::DECLINED) << "only a look";
    EXPECT_EQ(Step(*attacker, true, "battle_started"), Status::OK);
    const JsonValue rolls = ReportStart(MakeAttackRecord(0))["data"];
    EXPECT_EQ(rolls["fragment_roll_results"].Count(), 6);
    EXPECT_EQ(ToJson(rolls["award_trade_good_roll_results"]), "[0,0,0,0,0]") << "no embassy";

    EXPECT_EQ(Write(*attacker, "genericObject", "3", looted), Status::OK);
    EXPECT_EQ(Write(*attacker, "model", "", loot), Status::OK);
    EXPECT_EQ(Write(third, "genericObject", "3", looted), Status::DECLINED);
    // The answer is OK although the level is lower and the food higher than what is stored. At the
    // end the house still has level 4 and less food than before.
    EXPECT_EQ(Write(*attacker, "genericObject", "3", MakeHouse(1, 900)), Status::OK) << "but nothing of it is taken";
    EXPECT_EQ(Write(*attacker, "genericObject", "3", Record(R"({"entityId":"house"})")), Status::OK) << "nor of this";
    EXPECT_EQ(Write(*attacker, "genericObject", "3", Record(R"({"entityId":"wall"})")), Status::DECLINED);
    EXPECT_EQ(Write(*attacker, "genericObject", "4", looted), Status::DECLINED) << "no such object";
    EXPECT_EQ(Write(*attacker, "genericObject", "3", looted, "delete"), Status::DECLINED);
    EXPECT_EQ(Write(*attacker, "quest", "", loot), Status::DECLINED);

    const std::string login = R"({"playerId":-1,"uniqueDeviceId":"defender"})";
    // During the battle the owner's login is answered with pendingattack instead of a way home. It
    // is posted directly, as OtherPlayer is for logins that get through.
    EXPECT_TRUE(Post(defender->base + "login", login)["data"]["pendingattack"].ToBool());
    EXPECT_EQ(Step(*attacker, true, "x", 1'000'003'600), Status::OK) << "a short treaty for the defender";
    EXPECT_EQ(Step(*attacker, true, "battle_ended"), Status::OK);
    // Two stars are worth 12 points here, six for each. The second report of the same battle is
    // answered but brings no points.
    const int32_t before = RatingOf(*attacker);
    EXPECT_EQ(ReportVictory()["data"]["ratingDelta"].ToInt(), 12);
    EXPECT_FALSE(ReportVictory()["data"].Has("ratingDelta")) << "it counts once";
    EXPECT_EQ(RatingOf(*attacker), before + 12);

    const JsonValue home = Post(defender->base + "login", login)["data"];
    EXPECT_FALSE(home.Has("pendingattack"));
    const JsonValue model = FromJson(home["blobs"]["model"].ToText());
    // The attacker wrote 100 gold, a loss of 400, but 16 % of 500 is 80, and 420 stay. The 100
    // food of the house lose 16 in the same way, which gives the 84 below.
    EXPECT_EQ(model["stats"]["GOLD"].ToInt(), 420) << "in the third age 16 % can be taken";
    EXPECT_EQ(model["stats"]["collectible_type1"].ToInt(), 2) << "half of the trade goods";
    EXPECT_EQ(model["stats"]["GEMS"].ToInt(), 90);
    EXPECT_EQ(FromJson(home["blobs"]["objects"].ToText())["3"], MakeHouse(4, 84));
    const JsonValue status = FromJson(home["blobs"]["playerStatusModel"].ToText());
    EXPECT_EQ(status["attacker_name64"].ToText(), "Qm9i");
    // The attacker's status said 1. Of that record the name is taken over, but not when the
    // defender last played.
    EXPECT_EQ(status["last_time_played"].ToInt(), 5);
    // The raid began 400 seconds after the clock's start. The treaty runs for hours from then,
    // much longer than the one hour that the attacker had written.
    EXPECT_GE(status["shield_end_time"].ToInt(), 1'000'000'400 + TREATY_HOURS * 3600) << "what two stars are worth";
    EXPECT_EQ(Write(*attacker, "genericObject", "3", looted), Status::DECLINED) << "the defender is back";
}

// No result comes, so the server has to build the record from the events: 40 and 2 gold make 42,
// and one star brings six points. The record is marked as not properly completed.
TEST_F(AttackTest, ABattleThatIsCutOffCountsOnceAsFarAsItsEvents) {
    StartFighting();
    ReportStart(MakeAttackRecord(0));
    ReportEvent(R"({"eventType":12,"step":4,"commandTime":4,"command":{"type":"TroopRequestReplayCommand"}})");
    ReportEvent(R"({"eventType":3,"step":4,"troop":{"troopType":"soldier"}})");
    ReportEvent(R"({"eventType":0,"step":30,"goldStolen":40})");
    ReportEvent(R"({"eventType":0,"step":31,"goldStolen":2})");
    ReportEvent(R"({"eventType":6,"step":50,"stars":1,"starType":"victory_civic"})");
    // After 200 seconds the battle still counts as running and the owner has to wait. After 250 it
    // has ended, and the login of back settles it.
    PassTime(200);
    EXPECT_TRUE(Post(defender->base + "login", R"({"uniqueDeviceId":"defender"})")["data"]["pendingattack"].ToBool());
    PassTime(50);
    const OtherPlayer back(*server, "defender");
    EXPECT_EQ(RatingOf(*attacker), 206);
    // The defender is at the lowest rating already and can't fall, while the attacker still gains.
    // Tests that need to see a loss raise the ratings to 500 first.
    EXPECT_EQ(RatingOf(back), 200) << "the floor";

    const JsonValue news = back.Ask("users/" + back.id + "/sync")["data"]["attacks"];
    ASSERT_EQ(news.Count(), 1);
    const auto record = game::AttackHistoryData::FromServer(news[0]);
    ASSERT_TRUE(record);
    EXPECT_EQ(record->goldStolen, 42);
    EXPECT_EQ(record->starsWon, 1);
    EXPECT_EQ(record->attackee.name, "Ann");
    EXPECT_EQ(record->defenderNation, game::TagEnum::GERMANY);
    EXPECT_FALSE(record->completedProperly);

    const std::string path = "replays/" + record->timestamp;
    const JsonValue replay =
        FromJson(game::ContentType::UnpackBase64(Read(back, path)["data"]["replayData"].ToText()).value_or(""));
    // 4 is the time of the one command, and 50 is the step of the last event.
    EXPECT_EQ(ToJson(replay["commandTimes"]), "[4,50]");
    // The replay can be read by those who took part, not by a third player.
    EXPECT_EQ(Read(OtherPlayer(*server, "third"), path)["status_code"].ToInt(), Status::DECLINED);

    // The claim belongs to the defender and works once. The attacker's attempt comes first and
    // must not use it up.
    const auto claim = [&](const OtherPlayer& who) {
        return Act(who, "attackHistoryRedeem", "update", record->timestamp, {})["status_code"].ToInt();
    };
    EXPECT_EQ(claim(*attacker), Status::DECLINED);
    EXPECT_EQ(claim(back), Status::OK);
    EXPECT_EQ(claim(back), Status::DECLINED);
    EXPECT_TRUE(Read(back, "users/" + back.id + "/attacks")["data"]["attacks"][0]["redeemed"].ToBool());
}

// The attacker's game may fall silent at any moment, on purpose or not.
TEST_F(AttackTest, ARaidIsSettledThoughItsAttackerNeverReportsIt) {
    // How much the server hears before the attacker falls silent. The loot is written in every
    // case, and the outcome must be the same in each: a raid with losses and without a star.
    enum class Reported { Nothing, Start, StartAndTroops, AnEmptyResult };
    for (const Reported reported :
         {Reported::Nothing, Reported::Start, Reported::StartAndTroops, Reported::AnEmptyResult}) {
        SCOPED_TRACE(static_cast<int>(reported));
        Database database(folder / "data/players.db");
        // At 500 both sides are above the floor, so a lost and a gained point can be seen. The old
        // battles go, so that the records of one round don't mix with the next.
        database.Run("UPDATE players SET rating = 500");
        database.Run("DELETE FROM battles");
        StartFighting();
        if (reported != Reported::Nothing) ReportStart(MakeAttackRecord(0));
        if (reported == Reported::StartAndTroops)
            ReportEvent(R"({"eventType":3,"step":4,"troop":{"troopType":"soldier"}})");
        if (reported == Reported::AnEmptyResult) ReportResult(MakeAttackRecord(0));
        // Claims that nothing is left. What counts as stolen is what the rules allow: 80 of 500
        // gold and 2 of 4 trade goods.
        EXPECT_EQ(Write(*attacker, "model", "", Record(R"({"stats":{"GOLD":0,"collectible_type1":0}})")), Status::OK);
        // The refusals come five minutes and a little over six hours after the loot, both within
        // the treaty of eight hours.
        for (const int seconds : {300, 6 * 3600}) {
            PassTime(seconds);
            EXPECT_EQ(Step(*attacker, false), Status::DECLINED) << "whoever is robbed is left in peace";
        }

        // The owner's login settles the raid, so the news and ratings can't be checked before it.
        defender = std::make_unique<OtherPlayer>(*server, "defender");
        const JsonValue news = defender->Ask("users/" + defender->id + "/sync")["data"]["attacks"];
        ASSERT_EQ(news.Count(), 1);
        const auto record = game::AttackHistoryData::FromServer(news[0]);
        ASSERT_TRUE(record);
        EXPECT_EQ(record->goldStolen, 80);
        EXPECT_EQ(news[0]["metadata"]["ahd"]["tradeGoodsStolen"]["collectible_type1"].ToInt(), 2);
        EXPECT_EQ(std::to_string(record->attacker.id), attacker->id);
        EXPECT_LT(RatingOf(*attacker), 500) << "no star";
        EXPECT_GT(RatingOf(*defender), 500);
        // Puts back what was lost, so that 80 gold and 2 goods are right in the next round, too.
        database.Run(R"(UPDATE blobs SET data = '{"attribs":{"AGE":"3"},"stats":{"GOLD":500,"collectible_type1":4}}' )"
                     "WHERE player = ? AND type = 'model'",
                     defender->id);
        // A day outlasts the treaty, without which the next StartFighting would be refused.
        PassTime(24 * 3600);
    }
}

TEST_F(AttackTest, TheNextRaidDoesNotHideTheLast) {
    // Created before StartFighting, which clears the newcomers, so that this account may attack as
    // well.
    const OtherPlayer accomplice(*server, "accomplice");
    StartFighting();
    EXPECT_EQ(Write(*attacker, "model", "", Record(R"({"stats":{"GOLD":0}})")), Status::OK);
    // Nine hours are one more than the treaty, so the city is open again while its owner is still
    // away and the first raid is unsettled.
    PassTime(9 * 3600);
    ReportStart(MakeAttackRecord(0));  // in the second in which the next one begins
    EXPECT_EQ(Step(accomplice, false), Status::OK);
    EXPECT_EQ(Step(accomplice, true, "battle_started"), Status::OK);
    EXPECT_EQ(Write(accomplice, "model", "", Record(R"({"stats":{"GOLD":0}})")), Status::OK);
    PassTime(300);
    defender = std::make_unique<OtherPlayer>(*server, "defender");
    // One login has to bring the news of both raids. Settling the second must not replace the
    // record of the first.
    EXPECT_EQ(defender->Ask("users/" + defender->id + "/sync")["data"]["attacks"].Count(), 2);
}

// The next raid settles what the last one has left open, and must not undo that.
TEST_F(AttackTest, ANewRaidKeepsTheTreatyThatTheLastOneHasEarned) {
    const OtherPlayer second(*server, "second");
    StartFighting();
    ReportStart(MakeAttackRecord(0));
    ReportEvent(R"({"eventType":3,"step":4,"troop":{"troopType":"soldier"}})");
    ReportEvent(R"({"eventType":6,"step":50,"stars":1,"starType":"victory_civic"})");
    // The city is now more than half in ruins, which is worth more than TREATY_HOURS. That part of
    // the treaty is due when the raid is settled.
    ReportEvent(R"({"eventType":5,"step":60,"damage":60})");
    PassTime(1000);
    // No result was reported: the event with the star is enough.
    EXPECT_EQ(Step(second, false), Status::DECLINED) << "the star protects the city at once";
    PassTime(TREATY_HOURS * 3600);
    ASSERT_EQ(Step(second, false), Status::OK);
    ASSERT_EQ(Step(second, true, "battle_started"), Status::OK);
    ASSERT_EQ(Step(second, true, "battle_ended"), Status::OK);
    // The second raid took nothing and has ended, and 300 seconds would be enough to open such a
    // city again. A refusal after 600 can thus come just from the treaty that the first raid has
    // earned.
    PassTime(600);
    EXPECT_EQ(Step(second, false), Status::DECLINED);
}

// Its record may be gone by then, as an attacker keeps only so many.
TEST_F(AttackTest, ARaidIsSettledOnceHoweverLateItsVictimComesBack) {
    Database database(folder / "data/players.db");
    database.Run("UPDATE players SET rating = 500");
    StartFighting();
    ReportStart(MakeAttackRecord(0));
    EXPECT_EQ(Write(*attacker, "model", "", Record(R"({"stats":{"GOLD":0}})")), Status::OK);
    // Two stars bring the attacker from 500 to 512. The defender's login a month later must add
    // nothing to it, although the record by which the battle could be recognised is deleted.
    ReportVictory();
    database.Run("DELETE FROM battles");
    PassTime(30 * 24 * 3600);
    defender = std::make_unique<OtherPlayer>(*server, "defender");
    // The news survives without the attacker's record, so it can't depend on that row.
    EXPECT_EQ(defender->Ask("users/" + defender->id + "/sync")["data"]["attacks"].Count(), 1);
    EXPECT_EQ(RatingOf(*attacker), 512);
}

TEST_F(AttackTest, ARaidFromBeforeAnUpdateKeepsNobodyFromHisCity) {
    StartFighting();
    // Gives the stored limits of the running raid the older form, which doesn't say who attacks or
    // since when. Loot and the owner's login both have to cope with the two fields missing.
    Database(folder / "data/players.db")
        .Run("UPDATE attack_limits SET data = json_remove(data, '$.attacker', '$.since')");
    EXPECT_EQ(Write(*attacker, "model", "", Record(R"({"stats":{"GOLD":0}})")), Status::OK);
    PassTime(300);
    // An id shows that the login got through and that the raid no longer holds the owner off.
    EXPECT_FALSE(OtherPlayer(*server, "defender").id.empty());
}

// Goes through losses other than gold: a used blessing, a deleted one, a robbed farm and collected
// tolls. After each of them the city has to be closed to another look.
TEST_F(AttackTest, WhateverACityLosesBringsATreaty) {
    const auto makeBlessing = [](const char* uses) {
        JsonValue data = Record(R"({"uniqueId":50,"statsHelper":{"level":1},"boostHelper":{}})");
        data.Entry("boostHelper").Set("m_defenseUses", uses);
        JsonValue component = JsonValue::MakeMap({{"componentType", "EntityController"}, {"data", std::move(data)}});
        return JsonValue::MakeMap(
            {{"entityId", "boost_storage_guard"}, {"components", JsonValue::MakeList({std::move(component)})}});
    };
    const auto makeFarm = [](const char* collected, int held) {
        JsonValue data = Record(R"({"uniqueId":52,"statsHelper":{"level":1}})");
        data.Set("harvestHelper",
                 JsonValue::MakeMap({{"m_lastTimeHarvested", collected}, {"m_storedResources", held}}));
        JsonValue component = JsonValue::MakeMap({{"componentType", "EntityController"}, {"data", std::move(data)}});
        return JsonValue::MakeMap(
            {{"entityId", "food_mine"}, {"components", JsonValue::MakeList({std::move(component)})}});
    };
    const std::string own = "users/" + defender->id + "/batch";
    // Each entry does one kind of harm and returns its status. The blessing 51 has two uses behind
    // it, so its deletion is accepted. The farm was saved empty, yet a full one holds 360, and the
    // 358 left mean that two were taken.
    const std::function<int32_t()> harms[] = {
        [&] { return Write(*attacker, "genericObject", "50", makeBlessing("1")); },
        [&] { return Write(*attacker, "genericObject", "51", {}, "delete"); },
        // The farm may have made more than the server knows.
        [&] { return Write(*attacker, "genericObject", "52", makeFarm("2000000000", 358)); },
        // Half of what roads hold after eight hours.
        [&] {
            // The roads were last emptied more than a day ago, so they hold their full eight
            // hours. Moving that time to four hours ago takes half, and the five extra seconds
            // keep the claim just below it.
            const double collected = static_cast<double>(engine::Clock::UtcMilliseconds()) / 1000 - 4 * 3600 - 5;
            return Write(*attacker, "model", "", JsonValue::MakeMap({{"m_tollCollectTimes", collected}}));
        },
    };
    for (int harm = 0; const auto& doHarm : harms) {
        SCOPED_TRACE(harm++);
        // The new login ends what is left of the last round. The saves after it restore the city,
        // including the object that one of the harms deletes.
        defender = std::make_unique<OtherPlayer>(*server, "defender");
        defender->Save(own, "model", "update", "", Record(R"({"attribs":{"AGE":"3"},"m_tollCollectTimes":999900000})"));
        defender->Save(own, "genericObject", "insert", "50", makeBlessing("0"));
        defender->Save(own, "genericObject", "insert", "51", makeBlessing("2"));
        defender->Save(own, "genericObject", "insert", "52", makeFarm("999900000", 0));
        StartFighting();
        EXPECT_EQ(doHarm(), Status::OK);
        PassTime(300);
        EXPECT_EQ(Step(*attacker, false), Status::DECLINED);
        PassTime(24 * 3600);
    }
}

// A visible treaty bars its owner from signing a longer one.
TEST_F(AttackTest, OnlyAStarBringsAVisibleTreaty) {
    struct Case {
        int goldLeft, stars;
        bool isHidden;
        int seconds;
    };
    for (const Case& raid : {Case{497, 0, true, 1800}, Case{450, 0, true, TREATY_HOURS * 3600},
                             Case{497, 1, false, TREATY_HOURS * 3600}, Case{450, 1, false, TREATY_HOURS * 3600}}) {
        SCOPED_TRACE(fmt::format("{} {}", raid.goldLeft, raid.stars));
        defender = std::make_unique<OtherPlayer>(*server, "defender");
        const std::string own = "users/" + defender->id + "/batch";
        defender->Save(own, "model", "update", "", Record(R"({"attribs":{"AGE":"3"},"stats":{"GOLD":500}})"));
        defender->Save(own, "playerStatusModel", "update", "", Record(R"({"shield_end_time":0})"));
        StartFighting();
        // The treaty counts from the battle, so this is taken after StartFighting, which moves the
        // clock by 400 seconds. The attacker's own claim of 2e9 is accepted and must not show in
        // the stored end.
        const int64_t start = engine::Clock::UtcMilliseconds() / 1000;
        ReportStart(MakeAttackRecord(0));
        EXPECT_EQ(Step(*attacker, true, "x", 2e9), Status::OK) << "attackers grant no treaties";
        EXPECT_EQ(Write(*attacker, "model", "",
                        JsonValue::MakeMap({{"stats", JsonValue::MakeMap({{"GOLD", raid.goldLeft}})}})),
                  Status::OK);
        ReportResult(MakeAttackRecord(raid.stars));
        Database database(folder / "data/players.db");
        auto rows =
            database.Query("SELECT data FROM blobs WHERE player = ? AND type = 'playerStatusModel'", defender->id);
        ASSERT_TRUE(rows.Next());
        const JsonValue status = FromJson(rows.Text(0));
        EXPECT_EQ(status["shield_hidden"].ToBool(), raid.isHidden);
        EXPECT_NEAR(status["shield_end_time"].ToDouble(), static_cast<double>(start + raid.seconds), 1);
        PassTime(24 * 3600);
    }
}

TEST_F(AttackTest, AVictoryCountsThoughItsReportComesLate) {
    const OtherPlayer third(*server, "third");
    StartFighting();
    ReportStart(MakeAttackRecord(0));
    EXPECT_EQ(Write(*attacker, "model", "", Record(R"({"stats":{"GOLD":450}})")), Status::OK);
    // The hour is long past the time for a battle, but the treaty for the 50 gold is still running
    // and keeps the third player away.
    PassTime(3600);
    EXPECT_EQ(Step(third, false), Status::DECLINED);
    JsonValue result = MakeAttackRecord(5);
    // The city has lost 50, and the attacker reports 70. The difference is accepted as a bonus and
    // reaches the defender's news unchanged.
    result.Set("goldStolen", 70);
    EXPECT_EQ(ReportResult(result)["data"]["ratingDelta"].ToInt(), 30);
    const OtherPlayer back(*server, "defender");
    const JsonValue news = back.Ask("users/" + back.id + "/sync")["data"]["attacks"];
    ASSERT_EQ(news.Count(), 1);
    EXPECT_EQ(news[0]["metadata"]["ahd"]["stars"].ToInt(), 5);
    EXPECT_EQ(news[0]["metadata"]["ahd"]["goldStolen"].ToInt(), 70) << "with the attacker's bonus";
}

// Whatever she has taken when its owner was home stays with the city.
TEST_F(AttackTest, AVictoryCountsThoughTheCitysOwnerIsHomeFirst) {
    // The owner's login settles the raid before the result arrives, once with nothing known but
    // the start and once with troops and 50 gold. The late victory must replace that first
    // outcome, not add to it.
    Database database(folder / "data/players.db");
    for (const bool isFightKnown : {false, true}) {
        SCOPED_TRACE(isFightKnown);
        database.Run("UPDATE players SET rating = 500");
        database.Run("DELETE FROM battles");
        StartFighting();
        ReportStart(MakeAttackRecord(0));
        if (isFightKnown) {
            ReportEvent(R"({"eventType":3,"step":4,"troop":{"troopType":"soldier"}})");
            ReportEvent(R"({"eventType":0,"step":30,"goldStolen":50})");
            EXPECT_EQ(Write(*attacker, "model", "", Record(R"({"stats":{"GOLD":450}})")), Status::OK);
        }
        PassTime(300);
        defender = std::make_unique<OtherPlayer>(*server, "defender");
        const std::string sync = "users/" + defender->id + "/sync";
        // The flag counts as 1 or 0 here: an unknown fight makes no news and leaves the rating
        // alone, and a known one without a star costs the attacker 12 points.
        EXPECT_EQ(defender->Ask(sync)["data"]["attacks"].Count(), isFightKnown);
        EXPECT_EQ(RatingOf(*attacker), isFightKnown ? 488 : 500);

        ReportEvent(R"({"eventType":0,"step":60,"goldStolen":100})");
        JsonValue result = MakeAttackRecord(5);
        // The events name 50 and 100 gold, so twice that is 300, but the city has given just 50.
        // She keeps 100 and is refused 200. In the other case the city gave nothing, and the whole
        // 200 are refused.
        result.Set("goldStolen", isFightKnown ? 300 : 200);  // she gets twice as much as the city loses
        const JsonValue answer = ReportResult(result)["data"];
        EXPECT_EQ(answer["ratingDelta"].ToInt(), 30);
        EXPECT_EQ(answer["refusedPayments"][0]["spend"]["given"],
                  JsonValue::MakeMap({{"resource", "GOLD"}, {"amount", 200}}));
        EXPECT_FALSE(ReportResult(result)["data"].Has("ratingDelta")) << "it counts once";
        // Reckoned from 500, as if the first settlement hadn't happened: 488 goes back up by 12
        // and then by 30. The defender falls from 512 to 470 for the same reason.
        EXPECT_EQ(RatingOf(*attacker), 530);
        EXPECT_EQ(RatingOf(*defender), 470);
        const JsonValue news = defender->Ask(sync)["data"]["attacks"];
        // Still one entry: the late result changes the news that is there.
        ASSERT_EQ(news.Count(), 1);
        EXPECT_EQ(news[0]["metadata"]["ahd"]["stars"].ToInt(), 5);
        EXPECT_EQ(news[0]["metadata"]["ahd"]["goldStolen"].ToInt(), isFightKnown ? 100 : 0);
        PassTime(24 * 3600);
    }
}

// Two raiders lose the connection, and report their victories when a third one fights.
TEST_F(AttackTest, LateResultsCountForEachWhileAThirdRaidRuns) {
    // Three raids of 10 gold each follow at a day's distance. The first two are settled as defeats
    // when the next one comes, and their late victories have to find their own battle, not the one
    // that runs.
    Database database(folder / "data/players.db");
    database.Run("UPDATE players SET rating = 500");
    std::vector<std::unique_ptr<OtherPlayer>> raiders;
    for (int raid = 1; raid <= 3; ++raid) {
        // The helpers act for attacker, so each raider takes that place in turn. Its rating is set
        // again because the account is newer than the update above.
        attacker = std::make_unique<OtherPlayer>(*server, "raider" + std::to_string(raid));
        database.Run("UPDATE players SET rating = 500 WHERE id = ?", attacker->id);
        StartFighting();
        ReportStart(MakeAttackRecord(0));
        ReportEvent(R"({"eventType":3,"step":4,"troop":{"troopType":"soldier"}})");
        ReportEvent(R"({"eventType":0,"step":30,"goldStolen":10})");
        const JsonValue stats = JsonValue::MakeMap({{"GOLD", 500 - 10 * raid}});
        EXPECT_EQ(Write(*attacker, "model", "", JsonValue::MakeMap({{"stats", stats}})), Status::OK);
        // From here until the next round attacker is empty, and no helper that uses it may be
        // called.
        raiders.push_back(std::move(attacker));
        // No time passes after the third raid, so it is still running when the late reports
        // arrive.
        if (raid < 3) PassTime(24 * 3600);
    }
    EXPECT_EQ(RatingOf(*raiders[0]), 488) << "as far as it is known";
    // Two defeats of the raiders gave the defender 12 points each.
    EXPECT_EQ(RatingOf(*defender), 524);

    for (auto& raider : raiders) {
        // The address tells the last raider from the others, and it stays valid when the pointer
        // is moved out in the next line.
        const bool isLate = &raider != &raiders.back();
        attacker = std::move(raider);
        ReportEvent(R"({"eventType":0,"step":60,"goldStolen":20})");
        JsonValue result = MakeAttackRecord(5);
        result.Set("goldStolen", isLate ? 30 : 10);
        const JsonValue answer = ReportResult(result)["data"];
        EXPECT_EQ(answer["ratingDelta"].ToInt(), 30);
        // A late raider has events for 10 and 20 gold, but the city lost 10 to her. So 20 of her
        // 30 are refused, while the third raider reports just the 10 that were taken.
        EXPECT_EQ(answer["refusedPayments"][0]["spend"]["given"]["amount"].ToInt(), isLate ? 20 : 0);
        EXPECT_EQ(RatingOf(*attacker), 530);
    }
    // The two late victories each take back 12 points and cost 30 more, and the third costs 30:
    // 524 - 84 - 30 = 410.
    EXPECT_EQ(RatingOf(*defender), 410);
    PassTime(300);
    defender = std::make_unique<OtherPlayer>(*server, "defender");
    const JsonValue news = defender->Ask("users/" + defender->id + "/sync")["data"]["attacks"];
    ASSERT_EQ(news.Count(), 3);
    for (const JsonValue& attack : news.Items()) {
        EXPECT_EQ(attack["metadata"]["ahd"]["goldStolen"].ToInt(), 10);
        EXPECT_EQ(attack["metadata"]["ahd"]["stars"].ToInt(), 5);
    }
}

// He was away when he was raided, and comes home while his victim looks at his city.
TEST_F(AttackTest, ARevengeIsUsedUpOnlyIfTheCityIsOpen) {
    StartFighting();
    ReportStart(MakeAttackRecord(0));
    ReportVictory();
    PassTime(24 * 3600);
    // Reads the members when it is called, so after the swap below it acts for the former victim
    // and names the former raider.
    const auto avenge = [this] {
        const JsonValue mark = JsonValue::MakeMap({{"attackerId", defender->id}});
        return Act(*attacker, "attackHistoryRevenge", "update", "", mark)["status_code"].ToInt();
    };
    std::swap(attacker, defender);
    // The former raider has no status record yet. It is inserted with a treaty long past, so that
    // his city can be looked at.
    Act(*defender, "playerStatusModel", "insert", "",
        JsonValue::MakeMap({{"blobData", R"({"attacker_id":-1,"last_time_played":5,"shield_end_time":7})"}}));
    PassTime(400);
    ASSERT_EQ(Step(*attacker, false), Status::OK);
    // The device is "attacker", since this is the account that began in that role. His login ends
    // the look, so both the revenge and the start are refused.
    defender = std::make_unique<OtherPlayer>(*server, "attacker");
    EXPECT_EQ(avenge(), Status::DECLINED);
    EXPECT_EQ(Step(*attacker, true, "battle_started"), Status::DECLINED);
    PassTime(400);
    // A new look is needed, as the first one was lost when he came home.
    ASSERT_EQ(Step(*attacker, false), Status::OK);
    EXPECT_EQ(avenge(), Status::OK);
    EXPECT_EQ(Step(*attacker, true, "battle_started"), Status::OK);
    EXPECT_EQ(avenge(), Status::DECLINED) << "once";
}

// Asking for news doesn't use it up. It goes away when its owner's save names the newsId as
// counted, so an answer that gets lost costs nothing.
TEST_F(AttackTest, NewsComesUntilASaveHasCountedIt) {
    StartFighting();
    ReportStart(MakeAttackRecord(0));
    ReportVictory();
    PassTime(300);
    defender = std::make_unique<OtherPlayer>(*server, "defender");
    const auto askForNews = [this] {
        return defender->Ask("users/" + defender->id + "/sync", R"({"confirmsNews":true})")["data"]["attacks"];
    };
    EXPECT_EQ(askForNews().Count(), 1);
    // This is the second time that the news is asked for, and it is still there.
    const JsonValue id = askForNews()[0]["newsId"];
    const JsonValue counted = JsonValue::MakeMap({{"subType", "news"}, {"news", JsonValue::MakeList({id})}});
    // The attacker sends the same confirmation first, which must not touch the defender's news.
    Act(*attacker, "serverDataModel", "update", "", counted);
    EXPECT_EQ(askForNews().Count(), 1) << "somebody else's";
    Act(*defender, "serverDataModel", "update", "", counted);
    EXPECT_EQ(askForNews().Count(), 0);
}

// Her connection is gone before anything was taken, so no treaty keeps others away.
TEST_F(AttackTest, ARaiderWithoutAConnectionHasTimeToReport) {
    const OtherPlayer third(*server, "third");
    StartFighting();
    ReportStart(MakeAttackRecord(0));
    ReportEvent(R"({"eventType":3,"step":4,"troop":{"troopType":"soldier"}})");
    PassTime(600);
    EXPECT_EQ(Step(third, false), Status::DECLINED);
    EXPECT_EQ(Write(*attacker, "model", "", Record(R"({"stats":{"GOLD":450}})")), Status::OK);
    EXPECT_EQ(ReportResult(MakeAttackRecord(5))["data"]["ratingDelta"].ToInt(), 30);
}

// The attacker gives up three times and claims a defence reward of 8 for the city. The second
// defeat comes about an hour after the first and brings nothing; the third is more than a day
// later and pays again.
TEST_F(AttackTest, AFriendWhoLosesOnPurposeBringsCrownsOnceADay) {
    std::vector<int32_t> rewards;
    for (const int hours : {0, 1, 25}) {
        PassTime(hours * 3600);
        StartFighting();
        ReportStart(MakeAttackRecord(0));
        JsonValue defeat = MakeAttackRecord(0);
        defeat.Set("troopsDestroyed", 50);
        defeat.Set("defenseReward", 8);
        EXPECT_EQ(ReportResult(defeat)["status_code"].ToInt(), Status::OK);
        // The login settles the raid and fetches its news. It also makes the owner present again,
        // so each round depends on the wait in StartFighting.
        defender = std::make_unique<OtherPlayer>(*server, "defender");
        const JsonValue news = defender->Ask("users/" + defender->id + "/sync")["data"]["attacks"];
        ASSERT_EQ(news.Count(), 1);
        rewards.push_back(news[0]["metadata"]["ahd"]["defenseReward"].ToInt());
    }
    EXPECT_EQ(rewards, (std::vector{8, 0, 8}));
}

// The record was opened, but no troop landed and nothing was taken. After 250 seconds the owner
// gets in, no rating has changed and neither side has a battle to show.
TEST_F(AttackTest, WhoOnlyWatchesTheCountdownRunOutLosesNothing) {
    Database(folder / "data/players.db").Run("UPDATE players SET rating = 500");
    StartFighting();
    ReportStart(MakeAttackRecord(0));
    PassTime(250);
    const OtherPlayer back(*server, "defender");
    EXPECT_EQ(RatingOf(*attacker), 500);
    EXPECT_EQ(RatingOf(back), 500);
    EXPECT_EQ(back.Ask("users/" + back.id + "/sync")["data"]["attacks"].Count(), 0);
    EXPECT_EQ(Read(*attacker, "users/" + attacker->id + "/attacks")["data"]["attacks"].Count(), 0);
}

TEST_F(AttackTest, AGeneralSearchesEachLootedBuildingOnce) {
    // There are enough houses for the limit of three to be reached. They are numbered from 10,
    // clear of the house 3 that the defender already has.
    constexpr int HOUSES = 60, MOST_FOUND = 3;
    for (int house = 10; house < 10 + HOUSES; ++house)
        defender->Save("users/" + defender->id + "/batch", "genericObject", "insert", std::to_string(house),
                       MakeHouse(4, 100));
    JsonValue embassy = MakeHouse(1, 0);
    // The attacker needs an embassy for trade goods; without one the rolls bring none.
    embassy.Set("entityId", "embassy");
    attacker->Save("users/" + attacker->id + "/batch", "genericObject", "insert", "1", embassy);
    StartFighting();
    ReportStart(MakeAttackRecord(0));
    const auto lootAll = [this] {
        int found = 0;
        for (int house = 10; house < 10 + HOUSES; ++house) found += Loot(house);
        return found;
    };
    // Looting before the general has landed finds nothing and doesn't count as her search, as the
    // same houses yield three in the next pass.
    EXPECT_EQ(lootAll(), 0) << "she isn't there";
    ReportEvent(R"({"eventType":3,"step":4,"troop":{"troopType":"general_orvane","level":"13"}})");
    EXPECT_EQ(lootAll(), MOST_FOUND);
    EXPECT_EQ(lootAll(), 0);
    // The answers with two of them came after the fighting.
    JsonValue result = MakeAttackRecord(2);
    // The game says it has received one, while the server has counted three. The answer states
    // three and lists the difference of two among the refused payments.
    result.Set("receivedGoods", Record(R"({"good":"collectible_type9","isRolled":true,"found":1})"));
    const JsonValue answer = ReportResult(result)["data"];
    EXPECT_EQ(answer["orvaneNatTradeGood"].ToInt(), MOST_FOUND);
    EXPECT_EQ(answer["refusedPayments"][0]["spend"]["resourceAmount"].ToInt(), MOST_FOUND - 1);
    const JsonValue news = defender->Ask("users/" + defender->id + "/sync")["data"]["attacks"];
    EXPECT_EQ(news[0]["orvaneBonusNTGs"].ToInt(), MOST_FOUND);
}

// For each kind of helper the table names what is stored, what the attacker sends and what must be
// left. The writes are answered with OK, so the stored object is what shows which changes were
// taken.
TEST_F(AttackTest, ABattleHarmsACityNoMoreThanTheRulesAllow) {
    struct Case {
        const char *helper, *stored, *given, *left;
    };
    // The general may be gone from the city, but the switch for defending stays, an unknown name
    // is dropped and the longest cooldown is cut to 3600. Donated troops can't grow from 5 to 900
    // or gain a kind, and a fill level can't rise from 3 to 9. A blessing loses one use, though
    // three are claimed.
    const Case cases[] = {
        {"generalHelper",
         R"({"m_generalCooldowns":{},"m_generalMaxCooldowns":{},"m_activeGeneral":["general_orvane"],"m_shouldDefend":"True"})",
         R"({"m_generalCooldowns":{"general_orvane":1000000100,"nobody":1},"m_generalMaxCooldowns":{"general_orvane":1e12},"m_activeGeneral":[],"m_shouldDefend":"False"})",
         R"({"m_generalCooldowns":{"general_orvane":1000000100.0},"m_generalMaxCooldowns":{"general_orvane":3600.0},"m_activeGeneral":[],"m_shouldDefend":"True"})"},
        {"townhallHelper",
         R"({"m_donatedTroops":[{"troopType":"soldier","level":"2","nation":"roman","numTroops":"5"}]})",
         R"({"m_donatedTroops":[{"troopType":"soldier","level":"2","nation":"roman","numTroops":"900"},{"troopType":"archer"}]})",
         R"({"m_donatedTroops":[{"troopType":"soldier","level":"2","nation":"roman","numTroops":"5"}]})"},
        {"activationHelper", R"({"m_fillLevel":3})", R"({"m_fillLevel":9})", R"({"m_fillLevel":3})"},
        {"boostHelper", R"({"m_startTime":"5","m_defenseUses":"0"})", R"({"m_startTime":"0","m_defenseUses":"3"})",
         R"({"m_startTime":"5","m_defenseUses":"1"})"},
    };
    const auto makeObject = [](const Case& example, const char* state) {
        JsonValue data = JsonValue::MakeMap({{"uniqueId", 50}, {"statsHelper", JsonValue::MakeMap({{"level", 1}})}});
        data.Set(example.helper, Record(state));
        JsonValue component = JsonValue::MakeMap({{"componentType", "EntityController"}, {"data", std::move(data)}});
        return JsonValue::MakeMap(
            {{"entityId", "boost_storage_guard"}, {"components", JsonValue::MakeList({std::move(component)})}});
    };
    // The objects are numbered from 10 in the order of the table, and the loop below counts in the
    // same way. The blessing is thus number 13.
    for (int id = 10; const Case& example : cases)
        defender->Save("users/" + defender->id + "/batch", "genericObject", "insert", std::to_string(id++),
                       makeObject(example, example.stored));
    StartFighting();
    Database database(folder / "data/players.db");
    for (int id = 10; const Case& example : cases) {
        const std::string key = std::to_string(id++);
        // The second write must change nothing more: a blessing that lost a use for each write
        // would stand at 2 instead of 1.
        for (int times = 0; times < 2; ++times)
            EXPECT_EQ(Write(*attacker, "genericObject", key.c_str(), makeObject(example, example.given)), Status::OK);
        auto rows = database.Query("SELECT data FROM objects WHERE player = ? AND id = ?", defender->id, key);
        ASSERT_TRUE(rows.Next());
        EXPECT_EQ(FromJson(rows.Text(0))["components"][0]["data"][example.helper], Record(example.left))
            << example.helper << ": " << rows.Text(0);
    }
    // One use is gone, so the deletion is refused, unlike that of a blessing with two uses behind
    // it.
    EXPECT_EQ(Write(*attacker, "genericObject", "13", {}, "delete"), Status::DECLINED) << "it has uses left";
}

// Farms and roads are saved with the time of their last harvest, so what they hold has to be
// worked out for the moment of the raid. At most half of that can be taken, however often the
// attacker writes.
TEST_F(AttackTest, HalfOfWhatFarmsAndRoadsHaveCollectedStays) {
    constexpr int MOST_IN_FARM = 360;  // of the first level; it is full in less than an hour
    const auto makeFarm = [](const char* harvest) {
        JsonValue data = Record(R"({"uniqueId":20,"statsHelper":{"level":1}})");
        data.Set("harvestHelper", Record(harvest));
        const JsonValue component =
            JsonValue::MakeMap({{"componentType", "EntityController"}, {"data", std::move(data)}});
        return JsonValue::MakeMap({{"entityId", "food_mine"}, {"components", JsonValue::MakeList({component})}});
    };
    const std::string own = "users/" + defender->id + "/batch";
    // The save says 10, but the last harvest was 10,000 seconds before the clock's start, so the
    // farm is full with 360 when the raid comes.
    defender->Save(own, "genericObject", "insert", "20",
                   makeFarm(R"({"m_lastTimeHarvested":"999990000","m_storedResources":10})"));
    defender->Save(own, "model", "update", "", Record(R"({"attribs":{"AGE":"3"},"m_tollCollectTimes":999999200.5})"));
    StartFighting();
    Database database(folder / "data/players.db");
    // Writes the farm as the attacker leaves it and returns what the server has stored, or -1
    // without a row.
    const auto leftAfter = [&](const char* harvest) {
        EXPECT_EQ(Write(*attacker, "genericObject", "20", makeFarm(harvest)), Status::OK);
        auto rows = database.Query(
            "SELECT data ->> '$.components[0].data.harvestHelper.m_storedResources' FROM objects WHERE player = ? AND "
            "id = 20",
            defender->id);
        return rows.Next() ? rows.Number(0) : -1;
    };
    // 300 and 180 leave at least half of 360 and are taken as written. With 0 the server keeps
    // 180, and repeating it must not halve that again.
    EXPECT_EQ(leftAfter(R"({"m_lastTimeHarvested":"1000000400","m_storedResources":300})"), 300);
    EXPECT_EQ(leftAfter(R"({"m_lastTimeHarvested":"1000000400","m_storedResources":180})"), MOST_IN_FARM / 2);
    for (int times = 0; times < 3; ++times)
        EXPECT_NEAR(leftAfter(R"({"m_lastTimeHarvested":"1000000400","m_storedResources":0})"), MOST_IN_FARM / 2, 1);

    EXPECT_EQ(Write(*attacker, "model", "", Record(R"({"m_tollCollectTimes":1000000400})")), Status::OK);
    auto rows = database.Query("SELECT data ->> '$.m_tollCollectTimes' FROM blobs WHERE player = ? AND type = 'model'",
                               defender->id);
    ASSERT_TRUE(rows.Next());
    // The tolls had run for 1199.5 seconds when the raid began. Half of it stays, so the stored
    // time moves from 999,999,200.5 by about 600 seconds and not up to the present.
    EXPECT_NEAR(rows.Number(0), 999'999'800, 1);
}

// The status records that the attacker wrote carry no treaty, so the one that closes the city
// comes from the server. After five stars it still holds after 15 hours and has ended after 17.
TEST_F(AttackTest, ABeatenCityIsLeftInPeaceWhoeverWritesIt) {
    StartFighting();
    ReportStart(MakeAttackRecord(0));
    ReportResult(MakeAttackRecord(5));
    EXPECT_EQ(Step(*attacker, false), Status::DECLINED);
    PassTime(15 * 3600);
    EXPECT_EQ(Step(*attacker, false), Status::DECLINED);
    EXPECT_EQ(Step(OtherPlayer(*server, "third"), false), Status::DECLINED);
    PassTime(2 * 3600);
    EXPECT_EQ(Step(*attacker, false), Status::OK);
}

TEST_F(AttackTest, BattlesForACityFollowEachOtherNoFasterThanTheyTake) {
    const OtherPlayer friendly(*server, "friend");
    StartFighting();
    EXPECT_EQ(Step(*attacker, false), Status::DECLINED) << "it still runs, and what it may take with it";
    EXPECT_EQ(Step(*attacker, true, "battle_ended"), Status::OK);
    EXPECT_EQ(Step(*attacker, false), Status::DECLINED);
    EXPECT_EQ(Step(friendly, false), Status::DECLINED);
    // The battle has ended without losses, so no treaty follows, and what kept the others out was
    // the time that a battle takes.
    PassTime(300);
    EXPECT_EQ(Step(friendly, false), Status::OK);
}

// The attacker tries ten open cities in the same moment. Five fights begin, and the others are
// refused because of their number, not because of the cities.
TEST_F(AttackTest, NobodyWinsABattleASecond) {
    std::vector<std::unique_ptr<OtherPlayer>> away = FoundCities(10);
    PassTime(400);
    HavePlayedForLong();
    int fought = 0;
    for (std::unique_ptr<OtherPlayer>& next : away) {
        // Step writes to the defender, so each city takes that place. The last one stays there,
        // and the check after the wait is made on it.
        defender = std::move(next);
        if (Step(*attacker, false) == Status::OK && Step(*attacker, true, "battle_started") == Status::OK) ++fought;
    }
    EXPECT_EQ(fought, 5);
    PassTime(120);
    EXPECT_EQ(Step(*attacker, false), Status::OK);
}

// Accounts cost nothing, so any number of them could rob everybody who is away.
TEST_F(AttackTest, NewAccountsAttackOnlyRivals) {
    PassTime(400);
    attacker->Save("users/" + attacker->id + "/batch", "model", "insert", "", Record(R"({"attribs":{"AGE":"3"}})"));
    const auto isOpen = [&] {
        const JsonValue found = attacker->Ask("matchmaking", R"({"lowerStep":100,"upperStep":100})")["data"]["players"];
        // Gives the offered city back, so that the look below isn't decided by the reservation.
        attacker->Ask("matchmaking/unlock", R"({"players":[)" + defender->id + "]}");
        const bool isAdmitted = Step(*attacker, false) == Status::OK;
        EXPECT_EQ(found[0]["id"].ToText() == defender->id, isAdmitted);
        return isAdmitted;
    };
    EXPECT_FALSE(isOpen());
    HavePlayedForLong();
    EXPECT_TRUE(isOpen());
}

// Offers are reservations that keep others away. A player who searches again and again sees new
// cities, but the number held at the same time stays limited.
TEST_F(AttackTest, NobodyHoldsMoreThanAFewOpponents) {
    constexpr int MOST_HELD = 6;
    FoundCities(20);
    attacker->Save("users/" + attacker->id + "/batch", "model", "insert", "", Record(R"({"attribs":{"AGE":"3"}})"));
    PassTime(400);
    HavePlayedForLong();
    JsonValue search = Record(R"({"lowerStep":100,"upperStep":100,"excluded":[]})");
    for (int i = 0; i < 10; ++i) {
        const JsonValue found = attacker->Ask("matchmaking", ToJson(search))["data"]["players"];
        // What was found is excluded from the next search, so each one has to bring others.
        for (const JsonValue& opponent : found.Items()) search.Entry("excluded").Append(opponent["id"]);
    }
    // More cities than the limit were offered in all; otherwise the count below would prove
    // nothing.
    EXPECT_GT(search["excluded"].Count(), MOST_HELD);
    Database database(folder / "data/players.db");
    auto held = database.Query("SELECT count(*) FROM attacks WHERE attacker = ? AND stage = 1", attacker->id);
    ASSERT_TRUE(held.Next());
    EXPECT_LE(held.Number(0), MOST_HELD);
}

// 250 cities with a long treaty stand beside the single open one. A search that looked at a
// limited number of cities before it checked their treaties could come back empty.
TEST_F(AttackTest, ASearchFindsWhoeverHasNoTreaty) {
    attacker->Save("users/" + attacker->id + "/batch", "model", "insert", "", Record(R"({"attribs":{"AGE":"3"}})"));
    PassTime(400);
    HavePlayedForLong();
    Database database(folder / "data/players.db");
    for (int city = 0; city < 250; ++city) {
        // Written straight into the database. The rating, the age and the two records are what
        // makes these cities candidates like the defender, apart from their treaty.
        database.Run("INSERT INTO players (name, created, last_sync, rating) VALUES ('x', 0, 0, 200)");
        const int64_t owner = database.LastId();
        database.Run(R"(INSERT INTO blobs VALUES (?, 'model', '{"attribs":{"AGE":"3"}}', 0))", owner);
        database.Run(R"(INSERT INTO blobs VALUES (?, 'playerStatusModel', '{"shield_end_time":2e9}', 0))", owner);
    }
    const JsonValue found = attacker->Ask("matchmaking", R"({"lowerStep":100,"upperStep":100,"excluded":[]})");
    EXPECT_EQ(found["data"]["players"][0]["id"].ToText(), defender->id);
}

TEST_F(AttackTest, NobodyAttacksAllies) {
    attacker->Save("users/" + attacker->id + "/batch", "model", "insert", "", Record(R"({"attribs":{"AGE":"3"}})"));
    PassTime(400);
    HavePlayedForLong();
    // Unlocks the city after each search, so that a refusal in the second call is due to the
    // alliance and not to the first offer.
    const auto isOffered = [&] {
        const JsonValue found = attacker->Ask("matchmaking", R"({"lowerStep":100,"upperStep":100,"excluded":[]})");
        attacker->Ask("matchmaking/unlock", R"({"players":[)" + defender->id + "]}");
        return found["data"]["players"][0]["id"].ToText() == defender->id;
    };
    EXPECT_TRUE(isOffered());
    Database database(folder / "data/players.db");
    database.Run("UPDATE players SET alliance = 5 WHERE id IN (?, ?)", attacker->id, defender->id);
    EXPECT_FALSE(isOffered());
    EXPECT_EQ(attacker->Ask("attack_request", R"({"target_id":)" + defender->id + "}")["status_code"].ToInt(),
              Status::DECLINED)
        << "no revenge either";
    // Keeping allies out of the search isn't enough, as a look can name the city directly.
    EXPECT_EQ(Step(*attacker, false), Status::DECLINED);
}

// The attacker controls the record, but the defender's game has to load it. Nested and oversized
// fields must be dropped or cut, and amounts held to what is possible, while the victory itself
// still counts.
TEST_F(AttackTest, AHostileRecordReachesTheDefenderAsAReadableOne) {
    StartFighting();
    JsonValue hostile = MakeAttackRecord(99), deep = "x";
    // Forty lists, one in the other, stand where the record has numbers, texts and lists of its
    // own.
    for (int level = 0; level < 40; ++level) deep = JsonValue::MakeList({deep});
    for (const char* key : {"goldStolen", "attackerName", "tacticsUsed", "starTypesEarned", "more"})
        hostile.Set(key, deep);
    hostile.Set("attackerAllianceName", std::string(100'000, 'a'));
    ReportStart(hostile);
    for (const char* impossible : {R"({"stars":99})", R"({"stars":5,"damage":9999})", R"({"stars":-1})",
                                   R"({"troopsDestroyed":3,"defenseReward":2147483647})", R"({"goldStolen":-5})"}) {
        // Starts from a valid record and replaces just the listed fields, so these are what the
        // refusal is about.
        JsonValue result = MakeAttackRecord(0);
        const JsonValue changes = Record(impossible);
        for (const auto& [key, value] : changes.Entries()) result.Set(key, value);
        EXPECT_EQ(ReportResult(result)["status_code"].ToInt(), Status::DECLINED) << impossible;
    }
    // The refused results haven't closed the battle, so this one with a possible number of stars
    // still counts: 200 + 30 = 230.
    hostile.Set("stars", 5);
    hostile.Set("foodStolen", INT32_MAX);
    hostile.Set("boost_storage_refund", 100);
    ReportResult(hostile);
    EXPECT_EQ(RatingOf(*attacker), 230);
    // The same number 77 is reported once more without a new raid, and neither the start nor the
    // result brings points.
    ReportStart(hostile);
    ReportResult(hostile);
    EXPECT_EQ(RatingOf(*attacker), 230) << "no second attack was granted";

    const JsonValue news = defender->Ask("users/" + defender->id + "/sync")["data"]["attacks"];
    ASSERT_EQ(news.Count(), 1);
    EXPECT_LT(ToJson(news).size(), 2000u);
    EXPECT_LT(news[0]["metadata"]["ahd"]["foodStolen"].ToInt(), 50'000) << "the defender gets a share of it back";
    EXPECT_EQ(news[0]["metadata"]["ahd"]["boost_storage_refund"].ToInt(), 85);
    // Lets the game's own loader read the record, since a small size alone doesn't show that it is
    // well formed.
    EXPECT_TRUE(game::AttackHistoryData().LoadObject2(news[0]));
}

// 400 troops with names of 450 characters are 180,000 characters, more than the record may have in
// the end. The result must still arrive with its star.
TEST_F(AttackTest, AnEndlessArmyMakesNoEndlessRecord) {
    constexpr int TROOPS = 400;
    StartFighting();
    ReportStart(MakeAttackRecord(0));
    const JsonValue troop = JsonValue::MakeMap({{"troopType", std::string(450, 'x')}});
    const JsonValue event = JsonValue::MakeMap({{"eventType", 3}, {"step", 4}, {"troop", troop}});
    const JsonValue action =
        JsonValue::MakeMap({{"type", "attackHistoryData"}, {"action", "update"}, {"key", "77"}, {"data", event}});
    // The parentheses make a list of 400 copies, so the events go out in one request.
    const JsonValue batch = JsonValue::MakeMap({{"actions", JsonValue::List(TROOPS, action)}});
    attacker->Ask("users/" + attacker->id + "/batch", ToJson(batch));
    ReportResult(MakeAttackRecord(1));
    const JsonValue news = defender->Ask("users/" + defender->id + "/sync")["data"]["attacks"];
    ASSERT_EQ(news.Count(), 1);
    EXPECT_EQ(news[0]["metadata"]["ahd"]["stars"].ToInt(), 1);
    EXPECT_LT(ToJson(news).size(), 100'000u);
}

// Names are shown to other players, so control characters in them become spaces. The two line
// breaks turn into two spaces, and the escape character into one.
TEST_F(AttackTest, OthersSeeANameInOneLine) {
    const JsonValue hostile =
        JsonValue::MakeMap({{"name64", game::Util::Base64Encode("A\n\nB")},
                            {"attribs", JsonValue::MakeMap({{"allianceName64", game::Util::Base64Encode("C\x1b")}})}});
    defender->Save("users/" + defender->id + "/batch", "model", "update", "", hostile);
    const JsonValue seen = FromJson(Read(*attacker, "cities/" + defender->id + "/model")["data"]["data"].ToText());
    EXPECT_EQ(game::Util::Base64Decode(seen["name64"].ToText()), "A  B");
    EXPECT_EQ(game::Util::Base64Decode(seen["attribs"]["allianceName64"].ToText()), "C ");

    // The game resolves escapes more than once.
    const JsonValue escaped = JsonValue::MakeMap({{"name64", game::Util::Base64Encode(R"(A\u005cu000aB)")}});
    defender->Save("users/" + defender->id + "/batch", "model", "update", "", escaped);
    Database database(folder / "data/players.db");
    auto rows = database.Query("SELECT name FROM players WHERE id = ?", defender->id);
    ASSERT_TRUE(rows.Next());
    EXPECT_EQ(game::Util::TotallyUnEscape(rows.Text(0)).find('\n'), std::string::npos);
}

// Earlier clients saved them as objects of the city, and attackers refuse a city that holds troops.
TEST_F(AttackTest, OthersGetACityWithoutItsTroopsAndCitizens) {
    for (const char* kind : {"soldier", "citizen"}) {
        JsonValue unit = MakeHouse(1, 0);
        unit.Set("entityId", kind);
        // The first letter gives each kind its own number, 125 and 109, clear of the house 3. The
        // saves have to succeed, or the count below would prove nothing.
        ASSERT_EQ(defender->Save("users/" + defender->id + "/batch", "genericObject", "insert",
                                 std::to_string(10 + kind[0]), unit),
                  Status::OK);
    }
    const std::string url =
        attacker->base + "v2/cities/" + defender->id + "/objects?user=" + attacker->id + "&token=" + attacker->token;
    // Parsed twice: the reply is JSON, and the objects in it are JSON in a text.
    const JsonValue objects = FromJson(FromJson(engine::Http::Fetch({.url = url}).body)["data"]["data"].ToText());
    EXPECT_EQ(objects.Count(), 1);
    EXPECT_EQ(objects["3"]["entityId"].ToText(), "house");
}

// The attacker wins without a connection, and is raided before the next login. The loot that hadn't been saved stays
// where it was: both cities are as the server knows them.
TEST_F(AttackTest, AVictoryCountsThoughTheWinnersCityIsRaidedMeanwhile) {
    // The attacker's city is saved with 50 gold and can itself be attacked. The server hears of 30
    // stolen gold before the connection is lost; the rest stands in the kept saves.
    const std::string own = "users/" + attacker->id, batch = own + "/batch";
    const JsonValue city =
        Record(R"({"name64":"Qm9i","attribs":{"AGE":"3"},"stats":{"GOLD":50},"lifetimeQuestStats":{}})");
    attacker->Save(batch, "model", "insert", "", city);
    attacker->Save(batch, "playerStatusModel", "insert", "", Record(R"({"shield_end_time":0})"));
    StartFighting();
    ReportStart(MakeAttackRecord(0));
    ReportEvent(R"({"eventType":3,"step":4,"troop":{"troopType":"soldier"}})");
    ReportEvent(R"({"eventType":0,"step":9,"goldStolen":30})");
    Database database(folder / "data/players.db");
    // Taken before the second raid, so it names the last save that both sides know.
    const std::string known = NewestSave(database, JsonValue(attacker->id).ToLong());

    const auto makeAction = [](const char* type, const char* key, JsonValue data) {
        return JsonValue::MakeMap({{"type", type}, {"action", "update"}, {"key", key}, {"data", std::move(data)}});
    };
    JsonValue richer = city, result = MakeAttackRecord(5);
    richer.Entry("stats").Set("GOLD", 999);
    result.Set("goldStolen", 400);
    // The first save holds a richer city, 370 more gold and a tactic, and the second the result
    // with five stars. The city can't be used any more once it has been raided, but the battle's
    // outcome can.
    const JsonValue::List saves = {
        MakeBatch(
            "a", own,
            {makeAction("model", "", JsonValue::MakeMap({{"blobData", ToJson(richer)}})),
             makeAction("attackHistoryData", "77", Record(R"({"eventType":0,"step":20,"goldStolen":370})")),
             makeAction("attackHistoryData", "77", Record(R"({"eventType":4,"step":21,"tactic":"heal","level":1})"))}),
        MakeSave("b", own + "/attacks", JsonValue::MakeMap({{"record", result}}))};

    // The other raid needs the same preparation as the first: an account that is no newcomer, and
    // an owner who has been away for 400 seconds.
    const OtherPlayer raider(*server, "raider");
    HavePlayedForLong();
    PassTime(400);
    for (const char* step : {"x", "battle_started", "battle_ended"}) {
        JsonValue status = JsonValue::MakeMap({{"attacker_id", raider.id}, {step, true}});
        // A std::string makes this compare the text; two plain literals would compare their
        // addresses.
        status.Set("is_actually_under_attack", step != std::string("x"));
        ASSERT_EQ(raider.Save("attacked/" + attacker->id + "/batch", "playerStatusModel", "update", "", status),
                  Status::OK);
    }
    // The same saves are sent twice, as if the first answer had been lost. The rating has to be
    // 230 after both, not 260, and the city keeps its 50 gold.
    for (const char* answer : {"lost", "received"}) {
        const JsonValue login = LogAttackerIn(known, saves);
        EXPECT_TRUE(login["saves_overtaken"].ToBool()) << answer;
        EXPECT_EQ(FromJson(login["blobs"]["model"].ToText())["stats"]["GOLD"].ToInt(), 50) << answer;
        EXPECT_EQ(RatingOf(*attacker), 230) << answer;
        OvertakeSaves(database, JsonValue(attacker->id).ToLong());  // by the next raid
    }
    defender = std::make_unique<OtherPlayer>(*server, "defender");
    const JsonValue news = defender->Ask("users/" + defender->id + "/sync")["data"]["attacks"];
    ASSERT_EQ(news.Count(), 1);
    const JsonValue& record = news[0]["metadata"]["ahd"];
    EXPECT_EQ(record["stars"].ToInt(), 5);
    // The 370 came with the overtaken saves and don't count as stolen, while the stars and the
    // tactic do.
    EXPECT_EQ(record["goldStolen"].ToInt(), 30);
    EXPECT_EQ(record["tacticsUsed"].Count(), 1);

    // Nothing is missing if all had arrived before the raid.
    database.Run("UPDATE newest_saves SET request = 'b' WHERE player = ?", attacker->id);
    OvertakeSaves(database, JsonValue(attacker->id).ToLong());
    EXPECT_FALSE(LogAttackerIn("a", saves).Has("saves_outdated"));
}

// The server knows of a look and nothing more. The start, the record and the result come with the
// next login, after another raid has overtaken the saves, and the victory still counts.
TEST_F(AttackTest, AVictoryCountsThoughTheConnectionWasLostBeforeItsStart) {
    HavePlayedForLong();
    PassTime(400);
    ASSERT_EQ(Step(*attacker, false), Status::OK);
    Database database(folder / "data/players.db");
    const int64_t player = JsonValue(attacker->id).ToLong();
    const std::string own = "users/" + attacker->id, known = NewestSave(database, player);
    JsonValue status = Record(R"({"is_actually_under_attack":true,"battle_started":true})");
    status.Set("attacker_id", player);
    JsonValue start = JsonValue::MakeMap({{"type", "attackHistoryData"}, {"action", "insert"}, {"key", "77"}});
    // Without a key or a replay of its own the start would be no different for this check; what
    // matters is the number 77, which links it to the result.
    start.Set("data", JsonValue::MakeMap({{"record", MakeAttackRecord(0)}, {"replayData", ""}}));
    const JsonValue mark = JsonValue::MakeMap({{"type", "playerStatusModel"},
                                               {"action", "update"},
                                               {"data", JsonValue::MakeMap({{"blobData", ToJson(status)}})}});
    OvertakeSaves(database, player);
    // The order is that of the battle: the mark that starts it, the record, the result. Each one
    // relies on the step before.
    LogAttackerIn(known, {MakeBatch("a", "attacked/" + defender->id, {mark}), MakeBatch("b", own, {start}),
                          MakeSave("c", own + "/attacks", JsonValue::MakeMap({{"record", MakeAttackRecord(5)}}))});
    EXPECT_EQ(RatingOf(*attacker), 230);
}

// A game that only runs saves that, too.
TEST_F(AttackTest, PlayersHearOnlyOfMissingStepsOfTheirOwn) {
    Database database(folder / "data/players.db");
    const int64_t player = JsonValue(attacker->id).ToLong();
    for (const char* type : {"playerStatusModel", "model"}) {
        const JsonValue action =
            JsonValue::MakeMap({{"type", type}, {"action", "update"}, {"data", Record(R"({"blobData":"{}"})")}});
        for (const bool isRaided : {true, false}) {
            // With "known" the game and the server agree, and OvertakeSaves then puts the raid
            // between them. The other name differs from what the login sends, as after a save from
            // elsewhere.
            SetNewestSave(database, player, isRaided ? "known" : "of another device");
            if (isRaided) OvertakeSaves(database, player);
            const JsonValue login = LogAttackerIn("known", {MakeBatch("a", "users/" + attacker->id, {action})});
            EXPECT_EQ(login.Has("saves_outdated"), type == std::string("model")) << type << isRaided;
        }
    }
}

}  // namespace
}  // namespace gameserver
