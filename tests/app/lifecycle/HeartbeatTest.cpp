#include <gmock/gmock.h>

#include "app/MainFixture.h"
#include "engine/Task.h"
#include "player/session/Player.h"
#include "player/session/PlayerStatusModel.h"

namespace game {
namespace {

// Each world that is loaded and each return to the game starts it again.
TEST_F(MainTest, OnlyOneHeartbeatRuns) {
    StartAlone();
    for (int i = 0; i < 4; ++i) Frame();  // the loading window goes
    Player& player = *Main::Context().player;
    const auto status = std::make_shared<PlayerStatusModel>();
    status->playerId.id = 5;
    player.SetPlayerStatusModel(status);
    player.StartPlayerStatusModelHeartbeat();
    EXPECT_EQ(status->lastTimePlayed, Main::getUnwarpedTime()) << "the first beat comes at once";
    Frame();
    const size_t tasks = engine::Tasks::Count();
    player.StartPlayerStatusModelHeartbeat();
    Frame();
    EXPECT_EQ(engine::Tasks::Count(), tasks);

    status->lastTimePlayed = 0;
    engine::Clock::Advance(Main::ACTIVE_HEARTBEAT_TIME - 1);
    Frame();
    EXPECT_EQ(status->lastTimePlayed, 0);
    engine::Clock::Advance(2);
    Frame();
    EXPECT_NE(status->lastTimePlayed, 0);
}

}  // namespace
}  // namespace game
