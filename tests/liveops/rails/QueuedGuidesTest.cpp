#include <gtest/gtest.h>

#include "app/MainFixture.h"

namespace game {
namespace {

class QueuedGuidesTest : public MainTest {};

// Otherwise it would begin behind the clouds, and speak in the opponent's city.
TEST_F(QueuedGuidesTest, AGuideWaitsUntilNoSearchLeavesTheCity) {
    StartAlone();
    RailsMgr::skipAll = false;
    GlobalVars::inFindingNextMatch = true;
    RailsMgr::GoOrQueue("defense_log");
    for (int i = 0; i < 3; ++i) Frame();
    EXPECT_EQ(RailsMgr::RailId(), "");
    GlobalVars::inFindingNextMatch = false;
    for (int i = 0; i < 3; ++i) Frame();
    EXPECT_EQ(RailsMgr::RailId(), "defense_log");
    RailsMgr::Reset();
    RailsMgr::skipAll = true;
}

}  // namespace
}  // namespace game
