// How an ordinary army of each age fares against the rivals that players of that age meet: the weak one falls, with the
// middling one there is a fight, and the strong one is hard. In stars, the average of attacks from all four sides.
#include <fmt/format.h>

#include <cstdlib>
#include <vector>

#include "RunBenchmarks.h"
#include "support/ArmyAttack.h"

namespace {

struct Rival {
    const char* strength;
    double leastStars, mostStars;
};
constexpr Rival RIVALS[] = {{"weak", 3.5, 5}, {"middling", 1, 4.75}, {"strong", 0, 2}};

// An ordinary city is a level behind its age, and not full: newcomers make their first raids with an army like its own.
game::JsonValue OrdinaryArmy(int age) {
    return tests::BattleStage::Generate("print_armies.py", {fmt::format("{},0.7,1", age)}).front();
}

double AverageStars(tests::BattleStage& stage, const game::JsonValue& city, const game::JsonValue& army) {
    int stars = 0;
    for (const float side : {0.0f, 1.57f, 3.14f, 4.71f}) stars += tests::Attack(stage, city, army, side).stars;
    return stars / 4.0;
}

}  // namespace

int main() {
    constexpr int FIRST_AGE = 3, LAST_AGE = 16;
    std::vector<int> ages;
    for (int age = FIRST_AGE; age <= LAST_AGE; ++age)
        if (!std::getenv("BENCH_BRIEF") || age % 4 == FIRST_AGE) ages.push_back(age);
    bool isFair = true;
    fmt::print("age");
    for (const Rival& rival : RIVALS) fmt::print("{:>10}", rival.strength);
    for (const int age : ages) {
        tests::BattleStage stage(age);
        HideInfoLines();
        const game::JsonValue army = OrdinaryArmy(age);
        fmt::print("\n{:3}", age);
        for (const Rival& rival : RIVALS) {
            const double stars = AverageStars(stage, tests::ReadRival(age, rival.strength), army);
            const bool isRight = stars >= rival.leastStars && stars <= rival.mostStars;
            fmt::print("{:10.1f}{}", stars, isRight ? "" : "!");
            isFair &= isRight;
        }
    }
    fmt::print("\n");
    if (!isFair) fmt::print(stderr, "Missed: an army of its age finds a rival too hard or too easy (!)\n");
    return isFair ? 0 : 1;
}
