/*
 * Tests orders that bring in units over several steps of a battle, a queued mercenary marker and a
 * troop tactic. StepsOfEntry advances the battle and notes when units appear, and at the end each
 * test compares the fight with its replay.
 */
#include "battle/army/TroopMgr.h"
#include "battle/session/MainBattle.h"
#include "config/tags/Tag.h"
#include "fights/FightFixture.h"

namespace game {
namespace {

class ArmyMarkersTest : public FightTest {
  protected:
    ArmyMarkersTest() { Add(TagEnum::town_hall, {0, 0}, 3); }

    // The steps in which units of the kind appear, counted from the first of them.
    static std::vector<int> StepsOfEntry(TagEnum kind) {
        std::vector<int> steps;
        for (int step = 0; step < 60; ++step) {
            Step();
            // Notes at most one unit per step, so the result is exact only for units that enter
            // one at a time.
            if (Count(kind) > std::ssize(steps)) steps.push_back(step);
        }
        // Entries in steps 4, 7 and 10 become 0, 3 and 6, so a delay before the first unit doesn't
        // matter.
        const int first = steps.empty() ? 0 : steps.front();
        for (int& step : steps) step -= first;
        return steps;
    }
};

TEST_F(ArmyMarkersTest, MercenariesLeaveInEveryThirdStepAndAReplaySpendsNone) {
    constexpr TagEnum MERCENARY = TagEnum::merc_bronze_soldier;
    tray.Set(MERCENARY, 5);
    ASSERT_TRUE(Begin());
    Main::QueueArmyDrop(TagEnum::mercenary_army_marker, {-10, 0});
    EXPECT_EQ(StepsOfEntry(MERCENARY), (std::vector{0, 3, 6, 9, 12}));
    EXPECT_EQ(TroopMgr::GetSpentTroop(MERCENARY), 5);
    EXPECT_EQ(TroopMgr::GetTroopCount(MERCENARY), 0);
    EXPECT_EQ(CompareWithReplay(), "");
}

TEST_F(ArmyMarkersTest, ATroopTacticCallsItsWholeBand) {
    const TagEnum tactic = Tag::GetTagFromString("event_summon_soldier_army_level_1");
    GiveTactic(tactic);
    ASSERT_TRUE(Begin());
    Tap(tactic, {-10, 0});
    EXPECT_EQ(StepsOfEntry(TagEnum::archer).size(), 4u);
    // The 60 steps that were run for the archers also brought in the soldiers.
    EXPECT_EQ(Count(TagEnum::soldier), 8);
    EXPECT_EQ(CompareWithReplay(), "");
}

}  // namespace
}  // namespace game
