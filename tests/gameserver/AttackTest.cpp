#include <gtest/gtest.h>

#include "gameserver/ServerFixture.h"

namespace gameserver {
namespace {

JsonValue Record(const char* text) {
    return FromJson(text);
}

JsonValue MakeHouse(int level, int food) {
    JsonValue data = JsonValue::MakeMap({{"statsHelper", JsonValue::MakeMap({{"level", level}, {"FOOD", food}})}});
    JsonValue component = JsonValue::MakeMap({{"componentType", "EntityController"}, {"data", std::move(data)}});
    return JsonValue::MakeMap({{"entityId", "house"}, {"components", JsonValue::MakeList({std::move(component)})}});
}

class AttackTest : public ServerTest {
  protected:
    AttackTest() {
        StopServer();
        StartServer(true);
        UseAddress(server->Address());
        engine::Clock::UseManualTime(1'000'000'000'000);
        LogIn("bystander");  // brings the server the time
        defender = std::make_unique<OtherPlayer>(*server, "defender");
        attacker = std::make_unique<OtherPlayer>(*server, "attacker");
        const std::string own = "users/" + defender->id + "/batch";
        const auto save = [&](const char* type, const char* key, const JsonValue& record) {
            EXPECT_EQ(defender->Save(own, type, "insert", key, record), Status::OK);
        };
        save("model", "",
             Record(
                 R"({"name64":"QW5u","stats":{"GOLD":500,"GEMS":90,"collectible_type1":6},"lifetimeQuestStats":{}})"));
        save("playerStatusModel", "", Record(R"({"attacker_id":-1,"last_time_played":5,"shield_end_time":7})"));
        save("genericObject", "3", MakeHouse(4, 100));
    }
    void PassTime(double seconds) {
        engine::Clock::Advance(seconds);
        LogIn("bystander");
    }
    int32_t Write(const OtherPlayer& who, const char* type, const char* key, const JsonValue& record,
                  const char* verb = "update") const {
        return who.Save("attacked/" + defender->id + "/batch", type, verb, key, record);
    }
    int32_t Step(const OtherPlayer& who, bool isFought, const char* mark = "x", double treatyEnd = 0) const {
        JsonValue status = Record(R"({"attacker_name64":"Qm9i","last_time_played":1})");
        status.Set("attacker_id", JsonValue(who.id).ToInt());
        status.Set("is_actually_under_attack", isFought);
        status.Set("shield_end_time", treatyEnd);
        status.Set(mark, true);
        return Write(who, "playerStatusModel", "", status);
    }
    int32_t RatingOf(const OtherPlayer& who) const {
        Database database(folder / "data/players.db");
        auto rows = database.Query("SELECT rating FROM players WHERE id = ?", who.id);
        return rows.Next() ? static_cast<int32_t>(rows.Number(0)) : -1;
    }
    JsonValue ReportVictory() const {
        JsonValue record =
            JsonValue::MakeMap({{"attacker", attacker->id}, {"attackee", defender->id}, {"starsWon", 2}});
        return attacker->Ask("users/" + attacker->id + "/attacks",
                             ToJson(JsonValue::MakeMap({{"record", std::move(record)}})));
    }

    std::unique_ptr<OtherPlayer> defender, attacker;
};

TEST_F(AttackTest, AnAttackerWritesOnlyWhatTheRunningAttackChanges) {
    const OtherPlayer third(*server, "third");
    const JsonValue looted = MakeHouse(4, 20),
                    loot = Record(R"({"stats":{"GOLD":100,"GEMS":0,"collectible_type1":2}})");
    EXPECT_EQ(Step(*attacker, false), Status::DECLINED) << "the defender is at play";
    PassTime(400);
    EXPECT_EQ(Write(*attacker, "genericObject", "3", looted), Status::DECLINED) << "no attack runs";
    EXPECT_EQ(Step(*attacker, true, "battle_started"), Status::DECLINED) << "nobody has looked at the city";

    const JsonValue offer = attacker->Ask("matchmaking", R"({"lowerStep":100,"upperStep":100})");
    EXPECT_EQ(offer["data"]["players"].Count(), 1);
    EXPECT_EQ(offer["data"]["players"][0]["name"].ToText(), "Ann");
    EXPECT_EQ(third.Ask("matchmaking", R"({"lowerStep":100,"upperStep":100})")["data"]["players"].Count(), 0);
    EXPECT_EQ(Step(third, false), Status::DECLINED) << "somebody else's prey";
    EXPECT_EQ(Step(*attacker, false, "x", 2e9), Status::OK);
    EXPECT_EQ(Step(third, false), Status::DECLINED);
    EXPECT_EQ(Write(*attacker, "genericObject", "3", looted), Status::DECLINED) << "only a look";
    EXPECT_EQ(Step(*attacker, true, "battle_started"), Status::OK);

    EXPECT_EQ(Write(*attacker, "genericObject", "3", looted), Status::OK);
    EXPECT_EQ(Write(*attacker, "model", "", loot), Status::OK);
    EXPECT_EQ(Write(third, "genericObject", "3", looted), Status::DECLINED);
    EXPECT_EQ(Write(*attacker, "genericObject", "3", MakeHouse(1, 20)), Status::DECLINED) << "another level";
    EXPECT_EQ(Write(*attacker, "genericObject", "4", looted), Status::DECLINED) << "no such object";
    EXPECT_EQ(Write(*attacker, "genericObject", "3", looted, "delete"), Status::DECLINED);
    EXPECT_EQ(Write(*attacker, "quest", "", loot), Status::DECLINED);

    const std::string login = R"({"playerId":-1,"uniqueDeviceId":"defender"})";
    EXPECT_TRUE(Post(defender->base + "login", login)["data"]["pendingattack"].ToBool());
    EXPECT_EQ(Step(*attacker, true, "x", 1'000'003'600), Status::OK) << "a treaty for the defender";
    EXPECT_EQ(Step(*attacker, true, "battle_ended"), Status::OK);
    const int32_t before = RatingOf(*attacker);
    EXPECT_EQ(ReportVictory()["data"]["ratingDelta"].ToInt(), 12);
    EXPECT_FALSE(ReportVictory()["data"].Has("ratingDelta")) << "it counts once";
    EXPECT_EQ(RatingOf(*attacker), before + 12);

    const JsonValue home = Post(defender->base + "login", login)["data"];
    EXPECT_FALSE(home.Has("pendingattack"));
    const JsonValue model = FromJson(home["blobs"]["model"].ToText());
    EXPECT_EQ(model["stats"]["GOLD"].ToInt(), 100);
    EXPECT_EQ(model["stats"]["GEMS"].ToInt(), 90);
    EXPECT_EQ(model["stats"]["collectible_type1"].ToInt(), 2);
    EXPECT_EQ(FromJson(home["blobs"]["objects"].ToText())["3"], looted);
    const JsonValue status = FromJson(home["blobs"]["playerStatusModel"].ToText());
    EXPECT_EQ(status["attacker_name64"].ToText(), "Qm9i");
    EXPECT_EQ(status["last_time_played"].ToInt(), 5);
    EXPECT_EQ(status["shield_end_time"].ToInt(), 1'000'003'600);
    EXPECT_EQ(Write(*attacker, "genericObject", "3", looted), Status::DECLINED) << "the defender is back";
}

}  // namespace
}  // namespace gameserver
