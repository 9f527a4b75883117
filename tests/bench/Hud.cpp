// The interface's cost per frame: the HUD alone, and under three open windows, in a new city that stands
// still. The program fails if a frame takes more than a millisecond, or if a frame or a fixed step takes from the heap
// while nothing changes.
#include <benchmark/benchmark.h>
#include <fmt/format.h>
#include <unistd.h>

#include <chrono>
#include <ctime>
#include <filesystem>

#include "RunBenchmarks.h"
#include "app/Main.h"
#include "app/MainContext.h"
#include "config/settings/AnalyticsSettings.h"
#include "core/ApplicationHooks.h"
#include "engine/App.h"
#include "engine/Device.h"
#include "engine/ui/Canvas.h"
#include "liveops/rails/RailsMgr.h"
#include "player/PlayerModel.h"
#include "presentation/input/GameInputArbitrator.h"
#include "support/CountAllocations.h"
#include "ui/hud/HudWinController.h"
#include "ui/info/WinMgrInfo.h"
#include "ui/manager/WinMgr.h"
#include "ui/popups/WinMgrPopups.h"
#include "world/entity/EntityController.h"
#include "world/entity/TagQuery.h"
#include "world/market/windows/WinMgrMarket.h"

namespace {

namespace Main = game::Main;

constexpr std::chrono::milliseconds FRAME_BUDGET{1};
bool framesAllocate = false, framesAreSlow = false;

void RunFrames(int count) {
    for (int i = 0; i < count; ++i) engine::App::RunFrame();
}

std::filesystem::path DataFolder() {
    return std::filesystem::temp_directory_path() / ("citygame-hud-" + std::to_string(::getpid()));
}

void StartNewCity() {
    if (Main::GetInstance()) return;
    engine::AppOptions options;
    options.renderer.mode = engine::RenderMode::None;
    options.manualTime = true;
    engine::App::Start(options);
    engine::Device::SetDataFolder(DataFolder());
    Main::OpenFiles(BUILD_DIR "/data");
    game::RailsMgr::skipAll = true;
    Main::Create({});
    for (int i = 0; i < 5000 && !Main::IsSimulationRunning(); ++i) engine::App::RunFrame();
    Main::pm()->EnableAllStoreNotifications();     // the market's badge counts in each frame
    Main::Context().entitiesInSimulation.clear();  // what citizens and farms cost is measured by bench_City
    for (int i = 0; i < 60 * game::GlobalVars::MAX_PRE_ENRICHMENT_WAIT_TIME; ++i)
        engine::App::RunFrame();  // the first report leaves
}

void OpenWindows() {
    game::WinMgr::ShowMarket();
    if (const auto hall = game::TagQuery::FirstOfKind(game::TagEnum::town_hall)) game::WinMgr::ShowInfoWin(*hall);
    game::WinMgr::ShowOkCancelPopup("A question", "With a text", {}, {});
}

// The figures run after the player's, as they do after each harvest.
void ChangeFigures(int frame) {
    game::HudWinController& hud = *game::WinMgr::hudWin();
    hud.SetGems(100 + frame);
    hud.SetTargetGold(frame % 500);
    hud.SetTargetFood(frame % 400);
}

struct Shown {
    game::TagEnum selected = game::TagEnum::NULL_TAG;
    bool hasWindows = false, figuresChange = false;
};

void Show(const Shown& shown) {
    StartNewCity();
    game::WinMgr::CloseUIs();
    game::GameInputArbitrator::DoUnselect(false);
    if (shown.selected != game::TagEnum::NULL_TAG)
        game::GameInputArbitrator::DoSelect(*game::TagQuery::FirstOfKind(shown.selected), false);
    if (shown.hasWindows) OpenWindows();
    RunFrames(300);  // until the counters have settled and the windows are laid out
}

int CountOpenWindows() {
    int open = 0;
    for (int id = 0; id < game::WINDOW_COUNT; ++id) open += game::WinMgr::IsActive(static_cast<game::WindowId>(id));
    return open - 1;  // the HUD
}

void Interface(benchmark::State& state, const Shown& shown) {
    Show(shown);
    int frames = 0, steps = 0;
    double inFrames = 0, inSteps = 0;  // allocations
    const std::clock_t start = std::clock();
    for (auto _ : state) {
        if (shown.figuresChange) ChangeFigures(frames);
        const size_t before = allocationCount;
        const int32_t step = game::Application().GetFixedStepCount();
        engine::App::RunFrame();
        engine::Canvas::RefreshOrder();  // drawing would ask for it
        const bool hasStepped = step != game::Application().GetFixedStepCount();
        (hasStepped ? inSteps : inFrames) += static_cast<double>(allocationCount - before);
        steps += hasStepped;
        ++frames;
    }
    const std::chrono::duration<double> time(static_cast<double>(std::clock() - start) / CLOCKS_PER_SEC);
    state.counters["windows"] = CountOpenWindows();
    state.counters["allocations_a_frame"] = inFrames / (frames - steps);
    state.counters["allocations_a_step"] = inSteps / steps;
    framesAllocate |= !shown.figuresChange && inFrames + inSteps > 0;
    framesAreSlow |= time / frames > FRAME_BUDGET;
}

// So few frames that the game doesn't take the player for absent.
void Briefly(benchmark::internal::Benchmark* run) {
    run->Iterations(1200)->Unit(benchmark::kMicrosecond);
}
BENCHMARK_CAPTURE(Interface, hud, Shown{})->Apply(Briefly);
BENCHMARK_CAPTURE(Interface, actions_of_town_hall, Shown{game::TagEnum::town_hall})->Apply(Briefly);
BENCHMARK_CAPTURE(Interface, actions_of_food_mine, Shown{game::TagEnum::food_mine})->Apply(Briefly);
BENCHMARK_CAPTURE(Interface, actions_of_house, Shown{game::TagEnum::house})->Apply(Briefly);
BENCHMARK_CAPTURE(Interface, actions_of_road, Shown{game::TagEnum::road})->Apply(Briefly);
BENCHMARK_CAPTURE(Interface, actions_of_fruit_tree, Shown{game::TagEnum::fruit_tree})->Apply(Briefly);
BENCHMARK_CAPTURE(Interface, three_windows, Shown{.hasWindows = true})->Apply(Briefly);
BENCHMARK_CAPTURE(Interface, figures_change, Shown{.hasWindows = true, .figuresChange = true})->Apply(Briefly);

}  // namespace

int main(int count, char** arguments) {
    RunBenchmarks(count, arguments);
    if (framesAllocate) fmt::print(stderr, "Missed: frames in which nothing changes take memory from the heap\n");
    if (framesAreSlow) fmt::print(stderr, "Missed: a frame takes more than {} ms\n", FRAME_BUDGET.count());
    std::filesystem::remove_all(DataFolder());
    return framesAllocate || framesAreSlow ? 1 : 0;
}
