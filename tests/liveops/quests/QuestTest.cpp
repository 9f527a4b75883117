/*
 * Checks that a quest measures progress from where its lifetime stat stood at the start, even if
 * that stat is already INT32_MAX.
 */
#include "liveops/quests/Quest.h"

#include <cstdint>

#include "config/tags/Tag.h"
#include "liveops/quests/QuestMgr.h"
#include "world/CityFixture.h"

namespace game {
namespace {

using QuestTest = SampleCityTest;

// After years of raids the count of stolen gold stands at the highest number.
TEST_F(QuestTest, AGoalBeginsAtNothingAlsoAboveTheHighestCount) {
    Main::pm()->SetLifetimeQuestStat(TagEnum::gold_stolen, INT32_MAX);
    Quest quest(QuestConfig::GetStandard(Tag::GetTagFromString("quest_loot")));
    quest.PopulateStartingAmounts();
    quest.Update();
    EXPECT_EQ(quest.GetCurrentAmount(), 0);
    EXPECT_EQ(quest.GetTotalAmount(), quest.config->amount);
    // One short of the goal must not complete it. With a goal of 10 this adds 9, and the next call
    // adds 10 more, which passes it.
    QuestMgr::AddLifetimeStat(TagEnum::gold_stolen, quest.config->amount - 1);
    quest.Update();
    EXPECT_FALSE(quest.IsComplete());
    QuestMgr::AddLifetimeStat(TagEnum::gold_stolen, quest.config->amount);
    quest.Update();
    EXPECT_TRUE(quest.IsComplete());
}

}  // namespace
}  // namespace game
