#include <fmt/format.h>

#include <algorithm>
#include <vector>

#include "fights/FightFixture.h"
#include "support/ArmyAttack.h"

namespace game {
namespace {

using tests::AttackManner;
using tests::AttackOutcome;

// The full army of an age. bench_Rivals has an ordinary one attack the rivals of all ages.
class FairnessTest : public FightTest, public ::testing::WithParamInterface<int> {
  protected:
    FairnessTest() : FightTest(GetParam()) {}

    // The middle one of three attacks, for a single battle turns on small things.
    AttackOutcome Attack(const JsonValue& city, const JsonValue& army, AttackManner manner = AttackManner::Massed) {
        std::vector<AttackOutcome> outcomes;
        for (const float side : {0.0f, 2.0f, 4.0f}) outcomes.push_back(tests::Attack(*this, city, army, side, manner));
        std::ranges::sort(outcomes, {},
                          [](const AttackOutcome& outcome) { return std::pair(outcome.stars, outcome.percent); });
        return outcomes[1];
    }
};

TEST_P(FairnessTest, AFullArmyBeatsTheWeakRivalButNotCarelesslyTheStrongOne) {
    const int age = GetParam();
    const JsonValue army = Generate("print_armies.py", {fmt::format("{},1,0", age)}).front();
    const JsonValue rival = tests::ReadRival(age, "strong");
    const AttackOutcome weak = Attack(tests::ReadRival(age, "weak"), army), strong = Attack(rival, army);
    EXPECT_EQ(BattleMgr::GetDefenderModel()->GetLevel(), rival["player"]["m_playerLevel"].ToInt())
        << "for the server's lists";
    const AttackOutcome careless = Attack(rival, army, AttackManner::Careless);
    fmt::print("age {:2}: weak {} stars {:3}% | strong {} stars {:3}% | strong, careless {} stars {:3}%\n", age,
               weak.stars, weak.percent, strong.stars, strong.percent, careless.stars, careless.percent);
    EXPECT_GE(weak.stars, 3);
    EXPECT_EQ(careless.stars, 0);
}

// The whole table takes a minute: --gtest_also_run_disabled_tests --gtest_filter=*AllAges*
INSTANTIATE_TEST_SUITE_P(SomeAges, FairnessTest, ::testing::Values(3, 9, 16));
INSTANTIATE_TEST_SUITE_P(DISABLED_AllAges, FairnessTest, ::testing::Range(3, 17));

}  // namespace
}  // namespace game
