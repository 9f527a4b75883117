// The cost of a battle: 200 units against a full city of the last age, without a renderer.
#include <fmt/format.h>
#include <time.h>

#include <algorithm>
#include <numeric>

#include "app/Main.h"
#include "battle/army/TroopConfig.h"
#include "services/devtools/ReplayTester.h"
#include "support/BattleStage.h"

namespace {

using game::TagEnum;
using tests::BattleStage;

constexpr int AGE = 16, UNITS = 200;
constexpr double LEAST_STEPS_A_SECOND = 5000, LONGEST_STEP_MS = 4, MOST_FOR_TWICE_THE_UNITS = 2.3;
constexpr TagEnum ARMY[] = {TagEnum::soldier,   TagEnum::archer,     TagEnum::soldier,      TagEnum::archer,
                            TagEnum::cavalry,   TagEnum::bazooka,    TagEnum::batteringram, TagEnum::rangedsiege,
                            TagEnum::heavytank, TagEnum::supplywagon};

// The processor's time, so that other programs don't count.
double Milliseconds() {
    timespec time{};
    ::clock_gettime(CLOCK_THREAD_CPUTIME_ID, &time);
    return static_cast<double>(time.tv_sec) * 1e3 + static_cast<double>(time.tv_nsec) / 1e6;
}

// Two units a step, from four sides in turn: faster than fingers can. A step is a whole frame with one fixed step.
std::vector<double> Fight(BattleStage& stage, const game::JsonValue& city, int units) {
    stage.map = city;
    stage.tray.Clear();
    if (!stage.Begin()) throw std::runtime_error("the city was refused");
    BattleStage::Step();  // the first one still belongs to the loading
    std::vector<double> steps;
    for (int dropped = 0; !game::BattleMgr::IsFinishingBattle();) {
        for (int i = 0; i < 2 * units / UNITS && dropped < units; ++i, ++dropped) {
            const TagEnum kind = ARMY[static_cast<size_t>(dropped) % std::size(ARMY)];
            const float along = static_cast<float>(dropped * 7 % 40 - 20), across = dropped / 10 % 2 ? 23.5f : -23.5f;
            BattleStage::Drop(kind, dropped / 20 % 2 ? engine::Vector3(along, across) : engine::Vector3(across, along),
                              game::TroopConfig::GetMaxLevel(kind));
        }
        const double start = Milliseconds();
        BattleStage::Step();
        steps.push_back(Milliseconds() - start);
    }
    return steps;
}

std::vector<double> TimeSteps(const game::JsonValue& city, int units) {
    BattleStage stage(AGE);
    game::ReplayTester::EnableTrace(false);
    return Fight(stage, city, units);
}

// The replay with many steps in each frame: nearly all of its time is the rules', not the pictures'.
double MeasureReplayStepsASecond(const game::JsonValue& city) {
    BattleStage stage(AGE);
    Fight(stage, city, UNITS);
    const game::RecordedBattle& battle = stage.End();
    game::ReplayTester::EnableTrace(false);
    double best = 1e9;
    for (int run = 0; run < 3; ++run) {
        if (!BattleStage::StartReplay(battle)) throw std::runtime_error("the replay was refused");
        const double start = Milliseconds();
        while (!game::BattleMgr::IsFinishingBattle()) {
            BattleStage::SetPace({.speed = 32});
            BattleStage::Step();
        }
        best = std::min(best, Milliseconds() - start);
    }
    const double stepsASecond = battle.trace.LastStep() / best * 1000;
    fmt::print("The replay of {} units, 32 steps a frame: {:.0f} steps a second, state hash {:016x}\n", UNITS,
               stepsASecond, battle.trace.Hash());
    return stepsASecond;
}

struct Cost {
    double meanMs = 0, longestMs = 0;
};

// The battle is the same each time, so each step counts with the best of its runs.
Cost Measure(const game::JsonValue& city, int units, int runs) {
    std::vector<double> steps = TimeSteps(city, units);
    for (int run = 1; run < runs; ++run)
        std::ranges::transform(steps, TimeSteps(city, units), steps.begin(),
                               [](double a, double b) { return std::min(a, b); });
    const double total = std::accumulate(steps.begin(), steps.end(), 0.0);
    const Cost cost{total / static_cast<double>(steps.size()), std::ranges::max(steps)};
    fmt::print("{} units: {} steps in {:.0f} ms, {:.0f} steps a second, the longest (step {}) {:.2f} ms\n", units,
               steps.size(), total, 1000 / cost.meanMs, std::ranges::max_element(steps) - steps.begin(),
               cost.longestMs);
    return cost;
}

}  // namespace

int main() {
    const game::JsonValue city = BattleStage::GenerateCities({{.age = AGE}}).front();
    if (std::getenv("BENCH_BRIEF")) return Measure(city, UNITS, 1).meanMs > 0 ? 0 : 1;

    const Cost usual = Measure(city, UNITS, 3), twice = Measure(city, 2 * UNITS, 3);
    const double growth = twice.meanMs / usual.meanMs;
    fmt::print("A step of twice the units costs {:.2f} times as much\n", growth);
    if (MeasureReplayStepsASecond(city) >= LEAST_STEPS_A_SECOND && usual.longestMs <= LONGEST_STEP_MS &&
        growth <= MOST_FOR_TWICE_THE_UNITS)
        return 0;
    fmt::print("Missed: at least {} steps a second, none over {} ms, at most {} times as much\n", LEAST_STEPS_A_SECOND,
               LONGEST_STEP_MS, MOST_FOR_TWICE_THE_UNITS);
    return 1;
}
