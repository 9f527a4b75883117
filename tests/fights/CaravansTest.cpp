/*
 * Checks how a caravan behaves in a battle: it leaves part of its gold behind as a pile that can
 * be looted, can't be attacked itself and flees to the town hall. The first test deals exact
 * damage to the pile and follows the gold, the second lets soldiers find the piles on their own
 * and compares the result with the replay.
 */
#include "battle/session/BattleState.h"
#include "fights/FightFixture.h"
#include "presentation/display/IsoBody.h"
#include "world/entity/TagQuery.h"

namespace game {
namespace {

class CaravansTest : public FightTest {
  protected:
    CaravansTest() { Add(TagEnum::town_hall, {0, 0}, 3); }
};

TEST_F(CaravansTest, TheGoldStaysBehindAndWhatIsTakenIsMissing) {
    // Half of the stored 202 is at stake, so 101 is offered.
    Add(TagEnum::caravan, {10, 0}, 8, R"({"harvestHelper":{"m_storedResources":202}})");
    ASSERT_TRUE(Begin());
    const int offered = BattleMgr::GetResource(TagEnum::GOLD);
    EXPECT_EQ(offered, 101);
    BattleMgr::SignalBattleStart(BattleMgr::BattleStartReason::Timer);
    Run(0.3);
    const Main::EntityRef pile = Find(TagEnum::caravan_loot), caravan = Find(TagEnum::caravan);
    ASSERT_TRUE(pile);
    EXPECT_EQ(BattleMgr::GetResource(TagEnum::GOLD), offered);
    EXPECT_FALSE(caravan->CanBeAttacked());
    // The pile already lies there, so a second call must not drop another one.
    EXPECT_EQ(caravan->DropLoot(), nullptr);

    pile->ApplyAttackDamage(pile->GetMaxHealth() / 2, Main::pm());
    // Half the pile's health yields half of 101, which is 50.5 and counts as 51.
    EXPECT_EQ(Main::pm()->GetGoldLooted(), 51);
    EXPECT_EQ(caravan->GetGoldAvailableInGenerator(), 202 - 51);
    // This blow exceeds the health that is left, yet the loot stops at 101.
    pile->ApplyAttackDamage(pile->GetMaxHealth(), Main::pm());
    EXPECT_TRUE(pile->IsDead());
    EXPECT_EQ(Main::pm()->GetGoldLooted(), offered);
    EXPECT_GT(BattleMgr::GetDamagePercent(), 0);

    Run(30);
    EXPECT_LT(caravan->isobody->position().Length(), 5) << "it hides in the town hall";
}

TEST_F(CaravansTest, SoldiersFindThePileAndTheReplayAgrees) {
    for (float x = 4; x < 12; ++x) Add(TagEnum::road, {x, 0});
    for (const float x : {5.0f, 9.0f})
        Add(TagEnum::caravan, {x, 0}, 8, R"({"harvestHelper":{"m_storedResources":500}})");
    ASSERT_TRUE(Begin());
    Drop(TagEnum::soldier, {-16, 0}, 5, 20);
    ASSERT_TRUE(RunUntil([] { return BattleMgr::IsFinishingBattle(); }));
    EXPECT_EQ(BattleMgr::GetDamagePercent(), 100);
    // Half of 500 from each of the two caravans.
    EXPECT_EQ(Main::pm()->GetGoldLooted(), 500);
    EXPECT_EQ(CompareWithReplay(), "");
}

}  // namespace
}  // namespace game
