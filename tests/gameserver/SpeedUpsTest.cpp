#include <gtest/gtest.h>

#include "gameserver/ServerFixture.h"

namespace gameserver {
namespace {

class SpeedUpsTest : public ServerTest {
  protected:
    SpeedUpsTest() {
        StopServer();
        StartServer(true);
        UseAddress(server->Address());
        engine::Clock::UseManualTime(1'000'000'000'000);
        LogIn("bystander");  // brings the server the time
        owner = std::make_unique<OtherPlayer>(*server, "owner");
        const JsonValue house = FromJson(R"({"entityId":"house","components":[{"componentType":"EntityController",
            "data":{"upgradeHelper":{"m_startTime":"900000"}}}]})");
        EXPECT_EQ(owner->Save(Batch(), "genericObject", "insert", "3", house), Status::OK);
    }
    std::string Batch() const { return "users/" + owner->id + "/batch"; }
    // Returns the job's new start, or -1 for a refusal.
    int64_t Use(const char* items) const {
        JsonValue action = FromJson(R"({"type":"consumable","action":"update","key":"",
            "data":{"action":"speed_up","targetType":"building","targetId":"3"}})");
        action.Entry("data").Set("consumables", FromJson(items));
        const JsonValue reply =
            owner->Ask(Batch(), ToJson(JsonValue::MakeMap({{"actions", JsonValue::MakeList({action})}})));
        return reply["data"]["results"][0]["data"]["archiveMessages"]["building!3"].ToLong(-1);
    }
    std::unique_ptr<OtherPlayer> owner;
};

TEST_F(SpeedUpsTest, OnlyItemsThatAreOwnedAndSuitTheJobShortenIt) {
    Database database(folder / "data/players.db");
    database.Run("INSERT INTO inventory VALUES (?, 'archive_speedup_library!1', 1, 0)", JsonValue(owner->id).ToLong());
    const std::pair<const char*, int64_t> uses[] = {
        {R"({"archive_speedup_building!1":2})", 899'400},
        {R"({"archive_speedup_building!1":4})", -1},
        {R"({"archive_speedup_building!1":1,"archive_speedup_library!1":1})", -1},
        {R"({"archive_speedup_building!1":4,"archive_speedup_video!1":1})", -1},
        {R"({"archive_speedup_building!1":3,"archive_speedup_video!1":1})", 897'600},
        {R"({"archive_speedup_video!1":3})", -1},
        {R"({"archive_speedup_video!1":2})", 895'800},
        {R"({"archive_speedup_video!1":1})", -1},
    };
    for (const auto& [items, start] : uses) EXPECT_EQ(Use(items), start) << items;
    engine::Clock::Advance(86'400);
    LogIn("bystander");
    EXPECT_EQ(Use(R"({"archive_speedup_video!1":1})"), 894'900);
}

}  // namespace
}  // namespace gameserver
