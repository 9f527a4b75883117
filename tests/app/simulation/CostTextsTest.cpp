/*
 * Checks the question that asks the player to confirm an instant finish, as
 * Util::GetInstantBuyoutConfirmText builds it from a dictionary of costs.
 */
#include "app/MainFixture.h"
#include "world/rules/UtilCosts.h"

namespace game {
namespace {

struct CostTextsTest : MainTest {};

TEST_F(CostTextsTest, TheQuestionBeforeFinishingNamesEachCostOnce) {
    StartAlone();
    const auto question = [](int gold, int food, int crowns, bool withZero) {
        SmallerDictionary<TagEnum, int> costs;
        costs.Add(TagEnum::GOLD, gold);
        costs.Add(TagEnum::FOOD, food);
        costs.Add(TagEnum::GEMS, crowns);
        return Util::GetInstantBuyoutConfirmText(costs, withZero);
    };
    EXPECT_EQ(question(1500, 20, 9, false), "Finish at once for 1,500[coin] 20[food] and 9[crown]?");
    // With withZero a cost of 0 crowns is still named, while 0 gold is left out.
    EXPECT_EQ(question(0, 20, 0, true), "Finish at once for 20[food] and 0[crown]?");
    EXPECT_EQ(question(1500, 20, 0, false), "Finish at once for 1,500[coin] and 20[food]?");
}

}  // namespace
}  // namespace game
