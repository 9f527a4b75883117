// The work from the tap on "attack" to a full city on the screen, and from the result to home; and that battle after
// battle doesn't raise the memory.
#include <benchmark/benchmark.h>
#include <fmt/format.h>
#include <malloc.h>

#include <cstdlib>

#include "RunBenchmarks.h"
#include "support/BattleStage.h"

namespace {

using tests::BattleStage;

// Carries a refused city or a missed limit to main, which turns it into exit code 1.
bool s_failed = false;

void Fight() {
    BattleStage::Drop(game::TagEnum::soldier, {-20, 0}, 1, 20);
    BattleStage::Run(20);
}

void Refuse(benchmark::State& state) {
    s_failed = true;
    state.SkipWithError("the city was refused");
}

template <bool isWayHome>
void Travel(benchmark::State& state) {
    const auto age = static_cast<int>(state.range(0));
    // Set up before the loop, so making the stage and the city isn't measured.
    BattleStage stage(age);
    stage.map = BattleStage::GenerateCities({{.age = age}}).front();
    for (auto _ : state) {
        // The clock runs at the start of each round. On the way home it stands still until the
        // battle is over; on the way there it stops right after Begin. Either way it runs again
        // before the round ends.
        if (isWayHome) state.PauseTiming();
        if (!stage.Begin()) return Refuse(state);
        if (!isWayHome) state.PauseTiming();
        Fight();
        stage.End();
        if (isWayHome) state.ResumeTiming();
        BattleStage::GoHome();
        if (!isWayHome) state.ResumeTiming();
    }
}

void BattlesInARow(benchmark::State& state) {
    constexpr int AGE = 8, BATTLES_TO_FILL_POOLS = 5;
    constexpr double MOST_MEGABYTES_MORE = 2;
    BattleStage stage(AGE);
    stage.map = BattleStage::GenerateCities({{.age = AGE}}).front();
    const auto megabytesAfter = [&stage](int battles) {
        for (int i = 0; i < battles; ++i) {
            stage.Begin();
            Fight();
            stage.End();
            BattleStage::GoHome();
        }
        // Counts the bytes that malloc has handed out and not got back, so memory that was freed
        // but kept by the process is no growth.
        return static_cast<double>(::mallinfo2().uordblks) / 1e6;
    };
    // The first battles fill pools that stay filled, so the baseline is taken after them.
    const double before = megabytesAfter(BATTLES_TO_FILL_POOLS);
    // BENCH_BRIEF shortens the run by being set, whatever its value. Over 50 battles the limit of
    // 2 MB allows about 40 KB each.
    for (auto _ : state) state.counters["MB more"] = megabytesAfter(std::getenv("BENCH_BRIEF") ? 3 : 50) - before;
    if (state.counters["MB more"] <= MOST_MEGABYTES_MORE) return;
    s_failed = true;
    fmt::print(stderr, "Missed: battles may not take more than {} MB\n", MOST_MEGABYTES_MORE);
}

BENCHMARK(Travel<false>)
    ->Name("ToTheCity")
    ->ArgName("age")
    ->Arg(3)
    ->Arg(16)
    ->Iterations(3)
    ->Unit(benchmark::kMillisecond);
BENCHMARK(Travel<true>)->Name("Home")->ArgName("age")->Arg(16)->Iterations(3)->Unit(benchmark::kMillisecond);
// A single iteration, since the baseline is taken once and further rounds would add their growth
// to it.
BENCHMARK(BattlesInARow)->Iterations(1)->Unit(benchmark::kMillisecond);

}  // namespace

int main(int count, char** arguments) {
    RunBenchmarks(count, arguments);
    return s_failed ? 1 : 0;
}
