#include <gtest/gtest.h>

#include "core/random/IndexableRandom.h"
#include "social/laws/LawsFixture.h"

namespace game {
namespace {

using enum AllianceLaw;

class LawConfigTest : public testing::Test {
  protected:
    const std::shared_ptr<const AllianceLawDataConfig> laws = ReadSampleLaws();
    const AllianceLawConfig& law = laws->GetLawConfig(EDUCATION_FOOD_BUDGET);
};

TEST_F(LawConfigTest, PointsOfAllLevelsAddUp) {
    struct {
        int64_t points;
        int32_t level, missing;
    } const cases[] = {{0, 0, 100}, {99, 0, 1}, {100, 1, 200}, {299, 1, 1}, {300, 2, 300}, {600, 3, 0}, {10000, 3, 0}};
    for (const auto& [points, level, missing] : cases) {
        EXPECT_EQ(law.GetLevelBasedOnTotalPoints(points), level) << points;
        EXPECT_EQ(law.GetPointsUntilNextLevel(points), missing) << points;
    }
    EXPECT_EQ(law.GetPointTotalForThisLevel(1), 200);
    EXPECT_EQ(law.GetPointTotalForThisLevel(3), -1);
    EXPECT_EQ(law.GetPointsContributedToLevel(350, 2), 50);
}

TEST_F(LawConfigTest, ALevelReplacesTheAmountsOfThoseBefore) {
    struct {
        int32_t level, food, temple, gold;
    } const cases[] = {{0, 0, 0, 0}, {1, 5, 10, 0}, {2, 8, 10, 0}, {3, 8, 10, 2}, {4, 0, 0, 0}};
    for (const auto& [level, food, temple, gold] : cases) {
        EXPECT_EQ(law.GetCumulativeEffectAmountAtLevel(TagEnum::food_budget_reduction, level), food) << level;
        EXPECT_EQ(law.GetCumulativeEffectAmountAtLevel(TagEnum::TEMPLE_DEFENSE, level), temple) << level;
        EXPECT_EQ(law.GetCumulativeEffectAmountAtLevel(TagEnum::gold_budget_reduction, level), gold) << level;
    }
}

TEST_F(LawConfigTest, ALawWithoutLevelsDoesNotExist) {
    EXPECT_TRUE(laws->GetLawConfig(EDUCATION_TIMETABLE).IsNull());
    EXPECT_EQ(laws->GetActiveLaws(), (std::vector{EDUCATION_FOOD_BUDGET, EDUCATION_GOLD_BUDGET, EDUCATION_OIL_BUDGET}));
    EXPECT_EQ(laws->GetBranchConfig(AllianceBranch::EDUCATION).Laws.size(), 3);
    EXPECT_TRUE(laws->GetBranchConfig(AllianceBranch::TREASURY).IsPreview());
    EXPECT_TRUE(laws->GetLawConfig(NONE).IsNull());
}

TEST_F(LawConfigTest, ThePriceFollowsTheDaysContributions) {
    constexpr int32_t IRON = 4;
    struct {
        int32_t count;
        AllianceLaw law;
        int32_t price;
        ResourceEnum resource;
    } const cases[] = {
        {0, EDUCATION_FOOD_BUDGET, 1250, ResourceEnum::FOOD}, {1, EDUCATION_GOLD_BUDGET, 1250, ResourceEnum::GOLD},
        {1, EDUCATION_OIL_BUDGET, 40, ResourceEnum::OIL},     {2, EDUCATION_FOOD_BUDGET, 2500, ResourceEnum::FOOD},
        {8, EDUCATION_FOOD_BUDGET, 2500, ResourceEnum::FOOD}, {9, EDUCATION_OIL_BUDGET, 25, ResourceEnum::GEMS},
        {500, EDUCATION_OIL_BUDGET, 25, ResourceEnum::GEMS},
    };
    for (const auto& [count, id, price, resource] : cases) {
        ResourceEnum paid{};
        EXPECT_EQ(laws->GetResearchCost(IRON, count, id, paid), price) << count;
        EXPECT_EQ(paid, resource) << count;
    }
    ResourceEnum paid{};
    EXPECT_EQ(AllianceLawDataConfig().GetResearchCost(IRON, 0, EDUCATION_FOOD_BUDGET, paid), -1);
    EXPECT_EQ(paid, ResourceEnum::NONE);
}

TEST_F(LawConfigTest, TheRollOfEachContributionFollowsFromTheSeed) {
    const ContributionMultiplierParliamentLevel& table = *laws->GetMultiplierLevel(1);
    IndexableRandom random(5489);
    int32_t index = 0, points = 0;
    for (const auto& [count, roll] : {std::pair{0, 12u}, {1, 2u}, {2, 34u}}) {
        EXPECT_EQ(random[count] % table.SumWeights, roll);
        points += table.Pick(roll, {}, index);
    }
    EXPECT_EQ(points, 3);
    EXPECT_EQ(laws->GetMultiplierLevel(0), nullptr);
    EXPECT_EQ(laws->GetMultiplierLevel(2), nullptr);
}

TEST_F(LawConfigTest, TechnologiesMoveChancesToTheLargeMultipliers) {
    const ContributionMultiplierParliamentLevel& table = *laws->GetMultiplierLevel(1);
    struct {
        uint32_t roll;
        int32_t plain, raised;
    } const cases[] = {{0, 1, 2},   {19, 1, 2},  {20, 1, 3},  {30, 1, 10},
                       {59, 1, 10}, {60, 2, 10}, {87, 3, 20}, {99, 20, 20}};
    for (const auto& [roll, plain, raised] : cases) {
        int32_t index = 0;
        EXPECT_EQ(table.Pick(roll, {}, index), plain) << roll;
        EXPECT_EQ(table.Pick(roll, table.GetModifiers(50, 20), index), raised) << roll;
    }
}

TEST_F(LawConfigTest, HelpCostsByWholeFiveMinutes) {
    const auto* food = laws->GetSpeedupAssistCostConfig(ResourceEnum::FOOD);
    const auto* oil = laws->GetSpeedupAssistCostConfig(ResourceEnum::OIL);
    EXPECT_EQ(food->GetCost(4, 299), 0);
    EXPECT_EQ(food->GetCost(4, 599), 240);
    EXPECT_EQ(oil->GetCost(9, 900), 30);
    EXPECT_EQ(laws->GetSpeedupAssistCostConfig(ResourceEnum::GEMS), nullptr);
}

}  // namespace
}  // namespace game
