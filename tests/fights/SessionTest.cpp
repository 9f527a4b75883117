#include "app/simulation/MainSimulation.h"
#include "battle/army/TroopMgr.h"
#include "battle/session/MainBattle.h"
#include "fights/FightFixture.h"

namespace game {
namespace {

class SessionTest : public FightTest {
  protected:
    SessionTest() { Add(TagEnum::town_hall, {0, 0}, 3); }
    static bool IsOver() { return BattleMgr::IsFinishingBattle(); }
};

TEST_F(SessionTest, SoldiersRazeACityAndTheReplayAgrees) {
    Add(TagEnum::food_storage, {6, 0}, 5, R"({"statsHelper":{"FOOD":10000}})");
    Add(TagEnum::house, {0, 6});
    for (const float y : {-0.5f, 0.5f}) Add(TagEnum::wall, {-5.5f, y});
    ASSERT_TRUE(Begin());
    EXPECT_EQ(BattleMgr::GetResource(TagEnum::FOOD), 1600);
    Drop(TagEnum::soldier, {-10, 0}, 2, 20);
    ASSERT_TRUE(RunUntil(IsOver));
    EXPECT_EQ(BattleMgr::GetDamagePercent(), 100);
    EXPECT_EQ(BattleMgr::GetVictoryCount(), 5);
    EXPECT_EQ(Main::pm()->GetFoodLooted(), 1600);
    EXPECT_EQ(CompareWithReplay(), "");
    EXPECT_EQ(BattleMgr::GetVictoryCount(), 5);
}

TEST_F(SessionTest, TheCountdownStartsABattleAndTheClockEndsIt) {
    ASSERT_TRUE(Begin());
    BattleMgr::isSearching = true;
    Tap(TagEnum::soldier, {0, 0});
    Run(29);
    EXPECT_FALSE(BattleMgr::IsBattleRaging()) << "a tap in the zone starts nothing";
    EXPECT_EQ(TroopMgr::GetTroopCount(TagEnum::soldier), 1);
    Run(1.3);
    EXPECT_TRUE(BattleMgr::IsBattleRaging());
    ASSERT_TRUE(RunUntil(IsOver));
    EXPECT_NEAR(BattleMgr::GetBattleTimer(), 180, 0.3);
}

}  // namespace
}  // namespace game
