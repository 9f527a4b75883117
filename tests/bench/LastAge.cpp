// A city of the last age in real time, with pictures: the longest frame when each window opens for the first time, the
// memory that the city and a battle against another such city take, and how much of a core the city needs while nobody
// touches it, beside what it would need without resting pictures.
#include <benchmark/benchmark.h>
#include <fmt/format.h>
#include <malloc.h>
#include <unistd.h>

#include <algorithm>
#include <chrono>
#include <cstdlib>
#include <ctime>
#include <filesystem>
#include <stdexcept>
#include <thread>

#include "RunBenchmarks.h"
#include "app/Main.h"
#include "app/MainContext.h"
#include "app/lifecycle/MemoryMgr.h"
#include "engine/App.h"
#include "engine/Device.h"
#include "engine/Scene.h"
#include "liveops/rails/RailsMgr.h"
#include "services/devtools/MainDeveloper.h"
#include "services/devtools/ReplayTester.h"
#include "services/settings/windows/WinMgrSettings.h"
#include "support/BattleStage.h"
#include "support/Sanitizers.h"
#include "ui/manager/WinMgr.h"
#include "ui/manager/WindowTypes.h"
#include "world/market/windows/WinMgrMarket.h"

namespace {

using tests::BattleStage;

constexpr int AGE = 16;
constexpr double MOST_FRAME_MS = 50, MOST_MEGABYTES = 350, MOST_OF_A_CORE = 34;
// Once and quickly, to see that it works: other tests run beside it, so its figures say nothing.
const bool IS_BRIEF = std::getenv("BENCH_BRIEF");
bool s_failed = false;

constexpr const char* WINDOW_NAMES[] = {
#define WINDOW(accessor, file, Controller, flags) #accessor,
#define PLAIN_WINDOW(accessor, file, flags) #accessor,
#include "ui/manager/Windows.inc"
};

// This thread's CPU time: on a busy machine a frame also waits for a processor.
double WorkedMilliseconds() {
    timespec time{};
    ::clock_gettime(CLOCK_THREAD_CPUTIME_ID, &time);
    return static_cast<double>(time.tv_sec) * 1e3 + static_cast<double>(time.tv_nsec) / 1e6;
}

// As a display with 60 pictures a second would have it. Returns the longest frame's work.
double RunFrames(int count) {
    constexpr std::chrono::microseconds SHOWN(16667);
    double longest = 0;
    for (int i = 0; i < count; ++i) {
        const auto start = std::chrono::steady_clock::now();
        const double before = WorkedMilliseconds();
        engine::App::RunFrame();
        longest = std::max(longest, WorkedMilliseconds() - before);
        if (!IS_BRIEF) std::this_thread::sleep_until(start + SHOWN);
    }
    return longest;
}

template <class Condition>
void RunUntil(const Condition& isDone) {
    constexpr std::chrono::seconds LONGEST(60);
    const auto end = std::chrono::steady_clock::now() + LONGEST;
    while (!isDone()) {
        if (std::chrono::steady_clock::now() > end) throw std::runtime_error("the city doesn't appear");
        RunFrames(1);
    }
}

void LoadCity() {
    if (game::Main::GetInstance()) return;
    const std::string folder =
        std::filesystem::temp_directory_path() / ("citygame-last-age-" + std::to_string(::getpid()));
    engine::AppOptions options;
    options.renderer.mode = engine::RenderMode::Offscreen;
    engine::App::Start(options);
    engine::Device::SetDataFolder(folder);
    game::Main::OpenFiles(BUILD_DIR "/data");
    game::RailsMgr::skipAll = true;
    game::Main::Create({});
    RunUntil(&game::Main::IsSimulationRunning);
    const std::string command = fmt::format(
        "python3 -B tools/cities/stored_player.py map '{}' age={} fullness=1 stock=0.5 vault=1 archive=1 library=1 "
        "university=1 armory=1",
        folder, AGE);
    if (std::system(command.c_str()) != 0) throw std::runtime_error("the city can't be generated: " + command);
    bool isLoaded = false;
    game::Main::LoadEntireGameStateByFile(
        "startingmap", false, [&](bool isGood) { isLoaded = isGood; }, "");
    RunUntil([&] { return isLoaded && game::Main::IsSimulationRunning(); });
    RunFrames(120);
    std::filesystem::remove_all(folder);
}

void Check(const char* what, double value, double most) {
    if (IS_SANITIZED || IS_BRIEF || value <= most) return;
    s_failed = true;
    fmt::print(stderr, "Missed: {} is {:.0f}, allowed are {:.0f}\n", what, value, most);
}

void ReportMemory(benchmark::State& state) {
    const double megabytes = static_cast<double>(game::MemoryMgr::GetMemoryUsedByApplication()) / (1 << 20);
    state.counters["memory MB"] = megabytes;
    Check("the memory in MB", megabytes, MOST_MEGABYTES);
}

void City(benchmark::State& state) {
    LoadCity();
    for (auto _ : state) RunFrames(1);
    ReportMemory(state);
}

// In percent of a core, with all threads that draw.
double ProcessorShare(bool picturesRest) {
    const double SECONDS = IS_BRIEF ? 0.1 : 10;
    const auto seconds = [](clockid_t clock) {
        timespec time{};
        ::clock_gettime(clock, &time);
        return static_cast<double>(time.tv_sec) + static_cast<double>(time.tv_nsec) / 1e9;
    };
    engine::Scene::AddHook(engine::Stage::Late, "resting", [=] { engine::App::LetPicturesRest(picturesRest); });
    const double start = seconds(CLOCK_MONOTONIC), worked = seconds(CLOCK_PROCESS_CPUTIME_ID);
    while (seconds(CLOCK_MONOTONIC) < start + SECONDS) {
        engine::App::RunFrame();
        engine::App::WaitForNextFrame();
    }
    engine::Scene::RemoveHook("resting");
    return 100 * (seconds(CLOCK_PROCESS_CPUTIME_ID) - worked) / (seconds(CLOCK_MONOTONIC) - start);
}

void IdleCity(benchmark::State& state) {
    LoadCity();
    double share = 0;
    for (auto _ : state) {
        state.counters["% of a core without rest"] = ProcessorShare(false);
        share = ProcessorShare(true);
    }
    state.counters["% of a core"] = share;
    Check("the idle city's share of a core in %", share, MOST_OF_A_CORE);
}

// As the button does where the window needs more than to be shown.
void Open(game::WindowId id) {
    if (id == game::WindowId::settingsWin) return game::WinMgr::ShowSettingsWin();
    if (id == game::WindowId::marketWin) return game::WinMgr::ShowMarket();
    game::WinMgr::Show(id);
}

// The tap that opens a window is handled within a frame, so its work counts with that frame's.
double OpenForTheFirstTime(game::WindowId id) {
    const double before = WorkedMilliseconds();
    Open(id);
    const double opening = WorkedMilliseconds() - before + RunFrames(1);
    return std::max(opening, RunFrames(IS_BRIEF ? 1 : 5));
}

void WindowsOpen(benchmark::State& state) {
    LoadCity();
    double longest = 0;
    for (auto _ : state) {
        for (int i = 0; i < game::WINDOW_COUNT; ++i) {
            const auto id = static_cast<game::WindowId>(i);
            if (!game::WindowTypes::Get(id).take || game::WinMgr::IsActive(id)) continue;
            const double milliseconds = OpenForTheFirstTime(id);
            if (milliseconds > MOST_FRAME_MS / 2)
                fmt::print("{}: a frame of {:.0f} ms\n", WINDOW_NAMES[i], milliseconds);
            longest = std::max(longest, milliseconds);
            game::WinMgr::Hide(id);
            RunFrames(2);
        }
    }
    state.counters["longest frame ms"] = longest;
    Check("the longest frame in ms", longest, MOST_FRAME_MS);
}

void Battle(benchmark::State& state) {
    constexpr int UNITS = 200;
    constexpr game::TagEnum ARMY[] = {game::TagEnum::soldier,      game::TagEnum::archer,      game::TagEnum::cavalry,
                                      game::TagEnum::batteringram, game::TagEnum::rangedsiege, game::TagEnum::heavytank,
                                      game::TagEnum::supplywagon};
    LoadCity();
    BattleStage stage(AGE);
    stage.map = BattleStage::GenerateCities({{.age = AGE}}).front();
    double longest = 0;
    for (auto _ : state) {
        if (!stage.Begin()) throw std::runtime_error("the city was refused");
        // Free what only the stage needed, so that it doesn't count as the game's memory.
        game::ReplayTester::EnableTrace(false);
        stage.map = {};
        ::malloc_trim(0);
        for (int i = 0; i < UNITS; ++i) {
            const float along = static_cast<float>(i * 7 % 40 - 20), across = i / 10 % 2 ? 23.5f : -23.5f;
            BattleStage::Drop(ARMY[static_cast<size_t>(i) % std::size(ARMY)],
                              i / 20 % 2 ? engine::Vector3(along, across) : engine::Vector3(across, along), 10);
        }
        longest = RunFrames(IS_BRIEF ? 60 : 900);
    }
    state.counters["longest frame ms"] = longest;
    Check("the longest frame of the battle in ms", longest, MOST_FRAME_MS);
    ReportMemory(state);
}

BENCHMARK(City)->Iterations(300)->Unit(benchmark::kMillisecond);
BENCHMARK(IdleCity)->Iterations(1)->Unit(benchmark::kMillisecond);
BENCHMARK(Battle)->Iterations(1)->Unit(benchmark::kMillisecond);
// Last: what has been opened stays in memory until it runs short.
BENCHMARK(WindowsOpen)->Iterations(1)->Unit(benchmark::kMillisecond);

}  // namespace

int main(int count, char** arguments) {
    RunBenchmarks(count, arguments);
    return s_failed ? 1 : 0;
}
