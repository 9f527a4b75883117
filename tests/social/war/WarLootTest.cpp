#include "core/io/UtilJson.h"
#include "server/ServerRequests.h"
#include "social/war/WarLootDelivery.h"
#include "world/HomeFixture.h"

namespace game {
namespace {

struct WarLootTest : HomeTest {
    const JsonValue deliveries = Util::JsonDeserialize(R"([{"war":3,"loot":{"GOLD":700,"FOOD":50}}])");

    WarLootTest() {
        pm.LoadData(Util::JsonDeserialize(R"({"stats":{},"attribs":{},"id":5})"));
        Main::Context().isPlayerLoaded = true;
    }
    ~WarLootTest() override { ServerRequests::DropOwnBatch(); }

    void Sync(bool isFirst = false) const {
        WarLootDelivery::TakeFromSync(deliveries, isFirst);
        Pass(0.2);
    }
    static size_t CountWaiting(PlayerBlobType type, const char* verb) {
        return ServerRequests::WithdrawFromBatch(5, type, verb).size();
    }
};

// The save of the building and the word that it has the loot leave together: a crash keeps both, or neither.
TEST_F(WarLootTest, ComesOnceAndIsAddedToWhatThePostHolds) {
    Sync(true);
    EXPECT_EQ(CountWaiting(PlayerBlobType::WarLootClaim, "store"), 0u) << "there is no post";

    EntityController& post = Build(TagEnum::command_post);
    post.GetMaxStats().Set(TagEnum::GOLD, 1000);
    post.GetMaxStats().Set(TagEnum::FOOD, 1000);
    post.SetResource(TagEnum::GOLD, 400);
    Pass(0.2);
    EXPECT_EQ(post.GetResourceAvailable(TagEnum::GOLD), 1000);
    EXPECT_EQ(post.GetResourceAvailable(TagEnum::FOOD), 50);
    EXPECT_EQ(CountWaiting(PlayerBlobType::GenericObject, "update"), 1u);
    EXPECT_EQ(CountWaiting(PlayerBlobType::WarLootClaim, "store"), 1u);

    post.SetResource(TagEnum::FOOD, 0);  // collected while the next sync was under way
    Sync();
    EXPECT_EQ(post.GetResourceAvailable(TagEnum::FOOD), 0);
    EXPECT_EQ(CountWaiting(PlayerBlobType::WarLootClaim, "store"), 0u);

    // Loot that still waits after a login was never saved.
    Sync(true);
    EXPECT_EQ(post.GetResourceAvailable(TagEnum::FOOD), 50);
    EXPECT_EQ(CountWaiting(PlayerBlobType::WarLootClaim, "store"), 1u);
}

}  // namespace
}  // namespace game
