/*
 * Starts, finishes, cancels, buys and speeds up skills at a test server's university and compares
 * its answers and the stored state. Change sends one such step and returns "ok" or the reason for
 * a refusal, while Read fetches what the server has stored. The steps of a test build on each
 * other: the level of the building, the skills learnt before and the driven clock decide what is
 * allowed next. Items go through the same batch path, but as consumable actions, so they are sent
 * with Act.
 */
#include <gmock/gmock.h>

#include "gameserver/ServerFixture.h"

namespace gameserver {
namespace {

class UniversityTest : public ServerTest {
  protected:
    UniversityTest() {
        DriveClock();
        owner = std::make_unique<OtherPlayer>(*server, "owner");
        Build(1);
    }
    // Saves the university under key 3 again, with the given level in place of the 1 in the text,
    // so a later call raises the same building.
    void Build(int level) const {
        JsonValue building = FromJson(R"({"entityId":"university","components":[{"componentType":"EntityController",
            "data":{"statsHelper":{"level":1}}}]})");
        (*building.Find("components")->AsList())[0].Entry("data").Set("statsHelper",
                                                                      JsonValue::MakeMap({{"level", level}}));
        EXPECT_EQ(owner->Save(Batch(), "genericObject", "update", "3", building), Status::OK);
    }
    std::string Batch() const { return "users/" + owner->id + "/batch"; }
    JsonValue Act(const char* type, const JsonValue& data) const {
        const JsonValue action = JsonValue::MakeMap({{"type", type}, {"action", "update"}, {"data", data}});
        return owner->Ask(
            Batch(), ToJson(JsonValue::MakeMap({{"actions", JsonValue::MakeList({action})}})))["data"]["results"][0];
    }
    // "ok", or why not.
    std::string Change(const char* change) const {
        const JsonValue result =
            Act("serverDataModel", JsonValue::MakeMap({{"subType", "university"}, {"university", FromJson(change)}}));
        return result["status_code"].ToInt() == Status::OK ? "ok" : result["error"].ToText();
    }
    JsonValue Read() const {
        const std::string url = owner->base + "v2/university/skills/" + owner->id + "?user=" + owner->id;
        const auto answer = engine::Http::Fetch({.url = url + "&token=" + owner->token});
        // The university is JSON kept as text within the JSON answer, so it is parsed twice.
        return FromJson(FromJson(answer.body)["data"]["university"].ToText());
    }
    int LevelOf(const char* skill) const { return Read()["researchedSkills"][skill]["level"].ToInt(); }
    void GiveSpeedUps(int count) const {
        Database(folder / "data/players.db")
            .Run("INSERT INTO inventory VALUES (?, ?, ?, 0)", JsonValue(owner->id).ToLong(),
                 "archive_speedup_generic!1", count);
    }
    std::unique_ptr<OtherPlayer> owner;
};

// Skill 101 takes 2000 s; 102 needs it, and a university of level 3.
TEST_F(UniversityTest, AMasterTeachesOneSkillAtATimeAndInItsOrder) {
    EXPECT_EQ(Change(R"({"action":"start","skills":{"102":0}})"), "the university's level is too low");
    Build(3);
    EXPECT_EQ(Change(R"({"action":"start","skills":{"102":0}})"), "another skill has to come first");
    // Paying for an instant finish doesn't lift the demand for a level.
    EXPECT_EQ(Change(R"({"action":"start","skills":{"109":0},"isInstantPurchase":"True"})"),
              "the university's level is too low");
    EXPECT_EQ(Change(R"({"action":"start","skills":{"7":0}})"), "nobody teaches that");
    // The start is far in the future, yet the skill is due 2000 s from now by the server's clock:
    // what the client claims doesn't count.
    EXPECT_EQ(Change(R"({"action":"start","skills":{"101":0},"startTimeMS":9999999999999999})"), "ok");
    EXPECT_EQ(Change(R"({"action":"start","skills":{"101":0}})"), "that master is busy");
    EXPECT_EQ(Change(R"({"action":"start","skills":{"201":0}})"), "ok") << "another master";
    EXPECT_EQ(Change(R"({"action":"finish","skills":{"101":0}})"), "it isn't due yet");
    PassTime(2001);
    EXPECT_EQ(Change(R"({"action":"finish","skills":{"101":0}})"), "ok");
    EXPECT_EQ(Change(R"({"action":"finish","skills":{"101":0}})"), "ok") << "changes nothing";
    EXPECT_EQ(LevelOf("101"), 1);
    EXPECT_EQ(Change(R"({"action":"start","skills":{"102":0}})"), "ok");
    // Cancelling takes a list of skills, where starting and finishing take an object.
    EXPECT_EQ(Change(R"({"action":"cancel","skills":[102]})"), "ok");
    // What is left is 201: nobody has finished it, and cancelling 102 didn't touch it.
    EXPECT_EQ(Read()["researchingSkills"].Count(), 1);
}

TEST_F(UniversityTest, CrownsAndItemsEndWhatRuns) {
    // More than are used, so the refusal further down can't come from an empty stock.
    GiveSpeedUps(9);
    Build(3);
    Change(R"({"action":"start","skills":{"201":0}})");
    const JsonValue use = FromJson(R"({"action":"speed_up","targetType":"university","targetId":"201",
                                       "consumables":{"archive_speedup_generic!1":1}})");
    const double start = Act("consumable", use)["data"]["archiveMessages"]["university!201"].ToDouble();
    // The answer to an item gives the start in seconds, the stored research in milliseconds. Both
    // have to name the same moment.
    EXPECT_EQ(Read()["researchingSkills"][0]["startTimeMS"].ToLong(), static_cast<int64_t>(start * 1000));
    // The skill is running, so this purchase finishes it and gives level 1. The same request below
    // finds it idle and buys level 2.
    EXPECT_EQ(Change(R"({"action":"start","skills":{"201":0},"isInstantPurchase":"True"})"), "ok");
    EXPECT_EQ(LevelOf("201"), 1);
    EXPECT_EQ(Act("consumable", use)["error"].ToText(), "nothing to speed up");
    EXPECT_EQ(Change(R"({"action":"start","skills":{"201":0},"isInstantPurchase":"True"})"), "ok") << "the next level";
    EXPECT_EQ(LevelOf("201"), 2);
}

// Seconds before its end an item ends a research for both sides. What comes too late costs and gives nothing.
TEST_F(UniversityTest, WhatAnItemHasEndedIsNeitherSoldNorTakenBack) {
    constexpr int DURATION = 2000, ITEM = 300, LEFT = 3;
    GiveSpeedUps(1);
    EXPECT_EQ(Change(R"({"action":"start","skills":{"101":0},"startTimeMS":9999999999999999})"), "ok");
    const double begun = Read()["researchingSkills"][0]["startTimeMS"].ToDouble() / 1000;
    // Passes 1697 s of 2000. The item's 300 s make 1997, which leaves 3 s to go.
    PassTime(DURATION - ITEM - LEFT);
    const double start = Act("consumable", FromJson(R"({"action":"speed_up","targetType":"university","targetId":"101",
        "consumables":{"archive_speedup_generic!1":1}})"))["data"]["archiveMessages"]["university!101"]
                             .ToDouble();
    // The start moved by more than 303 s, so with the 1697 s passed the 2000 s are over: the item
    // covered the last seconds, too.
    EXPECT_LT(start, begun - ITEM - LEFT);
    // Names level 1 as the one to buy, and that is learnt by now. In the test above a purchase
    // without levels got the next one instead.
    EXPECT_EQ(Change(R"({"action":"start","skills":{"101":0},"isInstantPurchase":"True","levels":{"101":1}})"),
              "learnt already");
    EXPECT_EQ(Change(R"({"action":"cancel","skills":[101]})"), "it doesn't run");
    // Still level 1: the late purchase added nothing, and the late cancelling took nothing away.
    EXPECT_EQ(LevelOf("101"), 1);
}

}  // namespace
}  // namespace gameserver
