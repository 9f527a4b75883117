// The cost of the player queries that every hit makes, and of a save.
#include <benchmark/benchmark.h>

#include "app/Main.h"
#include "config/settings/GuideSettings.h"
#include "core/io/UtilJson.h"
#include "core/log/DBG.h"
#include "player/PlayerModel.h"

namespace game {
namespace {

constexpr int32_t STATS = 600, MILESTONES = 100;

// Spreads the keys out: 1000, 1007 and so on, up to 5193 for the last of 600. That stays below the
// milestones, which start at 8000.
TagEnum StatAt(int32_t i) {
    return static_cast<TagEnum>(1000 + i * 7);
}

// A player late in the game.
std::unique_ptr<PlayerModel> MakePlayer() {
    DBG::SetConsole([](DBG::LogSeverity, const std::string&) {});  // loading wants to save, but no game runs
    // The list is global and each benchmark calls MakePlayer again, so without this the milestones
    // would pile up.
    GlobalVars::FtueStats.clear();
    for (int32_t i = 0; i < MILESTONES; ++i) GlobalVars::FtueStats.push_back(static_cast<TagEnum>(8000 + i));
    auto player = std::make_unique<PlayerModel>();
    player->LoadData(JsonValue::MakeMap({{"stats", JsonValue::MakeMap()}, {"attribs", JsonValue::MakeMap()}}));
    for (int32_t i = 0; i < STATS; ++i) player->m_stats.Set(StatAt(i), i + 1);
    return player;
}

void TotalStat(benchmark::State& state) {
    const auto player = MakePlayer();
    int32_t i = 0;
    for (auto _ : state) {
        // DoNotOptimize keeps the compiler from dropping a lookup whose result nobody uses.
        benchmark::DoNotOptimize(player->GetTotalStat(StatAt(i)));
        // Walks through the stored keys in a circle, so the time is an average over them.
        i = (i + 1) % STATS;
    }
}
BENCHMARK(TotalStat);

void SavePlayer(benchmark::State& state) {
    const auto player = MakePlayer();
    for (auto _ : state) benchmark::DoNotOptimize(Util::JsonSerialize(player->GetSaveData()));
}
BENCHMARK(SavePlayer)->Unit(benchmark::kMicrosecond);

void LoadPlayer(benchmark::State& state) {
    const auto player = MakePlayer();
    // Made once, outside the loop. Parsing the text happens inside, so it counts towards the
    // loading time.
    const std::string saved = Util::JsonSerialize(player->GetSaveData());
    for (auto _ : state) player->LoadData(Util::JsonDeserialize(saved));
}
BENCHMARK(LoadPlayer)->Unit(benchmark::kMicrosecond);

}  // namespace
}  // namespace game

BENCHMARK_MAIN();
