/*
 * Checks that the gold in a chest grows with the player's age, by saving an age and then asking
 * the server for the loot table that goes with it.
 */
#include <gtest/gtest.h>

#include "gameserver/ServerFixture.h"

namespace gameserver {
namespace {

class LootTest : public ServerTest {
  protected:
    // The age is saved first, as the table request itself doesn't mention it. Without an entry for
    // gold the result is 0.
    static int32_t GoldInChest(const OtherPlayer& player, int age) {
        const JsonValue model = JsonValue::MakeMap({{"attribs", JsonValue::MakeMap({{"AGE", std::to_string(age)}})}});
        EXPECT_EQ(player.Save("users/" + player.id + "/batch", "model", "update", "", model), Status::OK);
        const JsonValue table = player.Ask("lootTable", R"({"lootTable":"gold"})")["data"];
        for (const JsonValue& item : table["possible"].Items())
            if (item["tag"].ToText() == "GOLD") return item["quantity"].ToInt();
        return 0;
    }
};

TEST_F(LootTest, ChestsHoldMoreGoldInLaterAges) {
    const OtherPlayer ada(*server, "ada");
    const int32_t early = GoldInChest(ada, 3), middle = GoldInChest(ada, 9), last = GoldInChest(ada, 16);
    EXPECT_EQ(early, 25000);
    // From 25000 this asks for more than 50000, and the next line then for more than 500000.
    EXPECT_GT(middle, 2 * early);
    EXPECT_GT(last, 10 * middle);
}

}  // namespace
}  // namespace gameserver
