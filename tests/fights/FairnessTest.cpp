#include <fmt/format.h>

#include <algorithm>
#include <fstream>
#include <sstream>

#include "battle/rules/UtilTroopDrop.h"
#include "config/tags/Tag.h"
#include "core/io/UtilJson.h"
#include "engine/Trig.h"
#include "fights/FightFixture.h"

namespace game {
namespace {

// The armies of an age, without generals, tactics or a second sortie, against that age's rivals: those that the server
// offers (data/opponents/rivals.json).
class FairnessTest : public FightTest, public ::testing::WithParamInterface<int> {
  protected:
    enum class Manner { Massed, Careless };
    struct Outcome {
        int stars, percent;
    };

    FairnessTest() : FightTest(GetParam()) {}

    static JsonValue ReadRival(const char* strength) {
        std::ifstream file(fmt::format("{}/data/rivals/age{}_{}.json", BUILD_DIR, GetParam(), strength));
        std::stringstream text;
        text << file.rdbuf();
        return Util::JsonDeserialize(text.str());
    }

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

class OrdinaryArmyTest : public FairnessTest {
  protected:
    // In attacks from all four sides, for a single battle turns on small things.
    double AverageStars(const char* rival, const JsonValue& army) {
        const JsonValue city = ReadRival(rival);
        int stars = 0;
        for (const float side : {0.0f, 1.57f, 3.14f, 4.71f})
            stars += AttackFrom(side, city, army, Manner::Massed).stars;
        return stars / 4.0;
    }
};

// The army of a city that is a level behind its age, and not full: newcomers make their first raids with one like it.
TEST_P(OrdinaryArmyTest, BeatsTheWeakRivalFightsWithTheMiddlingOneAndFindsTheStrongOneHard) {
    const JsonValue army = Generate("print_armies.py", {fmt::format("{},0.7,1", GetParam())}).front();
    const double weak = AverageStars("weak", army), middling = AverageStars("middling", army),
                 strong = AverageStars("strong", army);
    fmt::print("age {:2}: {:.1f} stars from the weak rival, {:.1f} from the middling one, {:.1f} from the strong one\n",
               GetParam(), weak, middling, strong);
    EXPECT_GE(weak, 3.5);
    EXPECT_GE(middling, 1);
    EXPECT_LT(middling, 5);
    EXPECT_LE(strong, 2);
}

TEST_P(FairnessTest, AFullArmyBeatsTheWeakRivalButNotCarelesslyTheStrongOne) {
    const int age = GetParam();
    const JsonValue army = Generate("print_armies.py", {fmt::format("{},1,0", age)}).front(),
                    rival = ReadRival("strong");
    const Outcome weak = Attack(ReadRival("weak"), army, Manner::Massed), strong = Attack(rival, army, Manner::Massed);
    EXPECT_EQ(BattleMgr::GetDefenderModel()->GetLevel(), rival["player"]["m_playerLevel"].ToInt())
        << "for the server's lists";
    const Outcome careless = Attack(rival, army, Manner::Careless);
    fmt::print("age {:2}: weak {} stars {:3}% | strong {} stars {:3}% | strong, careless {} stars {:3}%\n", age,
               weak.stars, weak.percent, strong.stars, strong.percent, careless.stars, careless.percent);
    EXPECT_GE(weak.stars, 3);
    EXPECT_EQ(careless.stars, 0);
}

INSTANTIATE_TEST_SUITE_P(AllAges, OrdinaryArmyTest, ::testing::Range(3, 17));
INSTANTIATE_TEST_SUITE_P(SomeAges, FairnessTest, ::testing::Values(3, 9, 16));

}  // namespace
}  // namespace game
