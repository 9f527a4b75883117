#include <fmt/format.h>

#include <algorithm>

#include "battle/rules/UtilTroopDrop.h"
#include "config/tags/Tag.h"
#include "engine/Trig.h"
#include "fights/FightFixture.h"

namespace game {
namespace {

// The full army of an age, without generals, tactics or a second sortie, against that age's rivals. The rivals'
// figures are those of data/opponents/rivals.json.
class FairnessTest : public FightTest, public ::testing::WithParamInterface<int> {
  protected:
    enum class Manner { Massed, Careless };
    struct Outcome {
        int stars, percent;
    };

    FairnessTest() : FightTest(GetParam()) {}

    // The free spot nearest to the city in this direction.
    static engine::Vector3 Outskirts(float angle) {
        const engine::Vector3 direction{engine::Cos(angle), engine::Sin(angle)};
        float distance = 40;
        while (Util::CanPlaceTroops(direction * distance) != Util::TroopDropResult::CanPlace && distance > 3)
            --distance;
        while (Util::CanPlaceTroops(direction * (distance - 1)) == Util::TroopDropResult::CanPlace) --distance;
        return direction * distance;
    }

    // Massed: all at once, along one side. Careless: one by one for 100 seconds, anywhere around.
    Outcome AttackFrom(float side, const JsonValue& city, const JsonValue& army, Manner manner) {
        map = city;
        EXPECT_TRUE(Begin());
        int units = 0, dropped = 0;
        for (const JsonValue& entry : army.Items()) units += entry[2].ToInt();
        for (const JsonValue& entry : army.Items())
            for (int i = 0; i < entry[2].ToInt() && !BattleMgr::IsFinishingBattle(); ++i, ++dropped) {
                const float angle = manner == Manner::Massed ? 0.1f * float(dropped % 11) : 2.4f * float(dropped);
                Drop(Tag::GetTagFromString(entry[0].ToText()), Outskirts(side + angle), entry[1].ToInt());
                if (manner == Manner::Careless) Run(100.0 / units);
            }
        RunUntil(BattleMgr::IsFinishingBattle, 181);
        return {BattleMgr::GetVictoryCount(), BattleMgr::GetDamagePercent()};
    }

    // The middle one of three attacks, for a single battle turns on small things.
    Outcome Attack(const JsonValue& city, const JsonValue& army, Manner manner) {
        std::vector<Outcome> outcomes;
        for (const float side : {0.0f, 2.0f, 4.0f}) outcomes.push_back(AttackFrom(side, city, army, manner));
        std::ranges::sort(outcomes, {},
                          [](const Outcome& outcome) { return std::pair(outcome.stars, outcome.percent); });
        return outcomes[1];
    }
};

TEST_P(FairnessTest, AFullArmyBeatsTheWeakRivalButNotCarelesslyTheStrongOne) {
    const int age = GetParam();
    const auto rivals = GenerateCities({{age, 0.4, 2, 1}, {age, 0.85, 0, 3}});
    const JsonValue army = Generate("print_armies.py", {std::to_string(age)}).front();
    const Outcome weak = Attack(rivals[0], army, Manner::Massed), strong = Attack(rivals[1], army, Manner::Massed);
    EXPECT_EQ(BattleMgr::GetDefenderModel()->GetLevel(), rivals[1]["playerLevel"].ToInt()) << "for the server's lists";
    const Outcome careless = Attack(rivals[1], army, Manner::Careless);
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
