/*
 * Tests two calculations behind the war windows: where the chest stands between the sides, and
 * which numbers of participants allow a war. Both are static functions, so no window is opened.
 */
#include <gtest/gtest.h>

#include "social/war/WorldWarConfig.h"
#include "social/war/windows/WorldWarChestHudController.h"
#include "social/war/windows/WorldWarChooseParticipantsWinController.h"

namespace game {
namespace {

// By stars, then by destruction, then by time.
TEST(WarWindowsTest, TheChestLiesNearerToTheSideThatLeads) {
    WorldWarConfig config;
    config.warChestMoveTickAmount = 0.05f;
    config.warChestStarsPerMoveTick = 1;
    config.warChestDestructPerMoveTick = 5;
    config.warChestBattleTimePerMoveTick = 60;
    const auto place = [&](WorldWarChestHudController::Score own, WorldWarChestHudController::Score enemy) {
        return WorldWarChestHudController::PlaceOf(own, enemy, config);
    };
    EXPECT_FLOAT_EQ(place({}, {}), 0.5f);
    // Two stars ahead are two ticks of 0.05 towards the own side: 0.5 - 0.1 = 0.4. The enemy's
    // greater destruction doesn't matter once the stars differ.
    EXPECT_FLOAT_EQ(place({.stars = 3, .destruction = 10}, {.stars = 1, .destruction = 90}), 0.4f);
    // 99 ticks would lead far past the end, so the place is held at 1.
    EXPECT_FLOAT_EQ(place({.stars = 1}, {.stars = 100}), 1);
    // 20 behind at 5 for each tick makes 4 ticks: 0.5 + 0.2.
    EXPECT_FLOAT_EQ(place({.destruction = 40}, {.destruction = 60}), 0.7f);
    // The shorter time leads: 180 at 60 for each tick makes 3 ticks, 0.5 - 0.15.
    EXPECT_FLOAT_EQ(place({.battleTime = 120}, {.battleTime = 300}), 0.35f);
    // A step of zero must leave the chest in the middle and not be divided by.
    config.warChestStarsPerMoveTick = 0;
    EXPECT_FLOAT_EQ(place({.stars = 1}, {}), 0.5f);
}

TEST(WarWindowsTest, SomeNumbersOfParticipantsMakeAWar) {
    using Window = WorldWarChooseParticipantsWinController;
    const std::vector<int32_t> sizes = {1, 2, 3, 5, 10, 15, 25, 50};
    struct Case {
        int32_t count, lower, upper;
        bool isReady;
    };
    // A count that is itself a size is its own lower bound, and the upper one is the next size.
    // Beyond either end of the list both bounds are the nearest size.
    for (const auto& [count, lower, upper, isReady] : {Case{0, 1, 1, false},
                                                       {1, 1, 2, true},
                                                       {4, 3, 5, false},
                                                       {5, 5, 10, true},
                                                       {12, 10, 15, false},
                                                       {50, 50, 50, true}}) {
        SCOPED_TRACE(count);
        EXPECT_EQ(Window::GetLowerCombatantThreshold(sizes, count), lower);
        EXPECT_EQ(Window::GetUpperCombatantThreshold(sizes, count), upper);
        EXPECT_EQ(Window::IsReady(sizes, count), isReady);
    }
    EXPECT_FALSE(Window::IsReady({}, 3));
}

}  // namespace
}  // namespace game
