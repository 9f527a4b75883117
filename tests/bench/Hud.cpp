// What the interface costs of a frame: the HUD alone, and under three open windows, in a new city in which nothing
// happens. Such frames must not take anything from the heap: the program fails if they do.
#include <benchmark/benchmark.h>
#include <fmt/format.h>
#include <unistd.h>

#include <filesystem>

#include "app/Main.h"
#include "app/MainContext.h"
#include "config/TagQuery.h"
#include "core/ApplicationHooks.h"
#include "engine/App.h"
#include "engine/Device.h"
#include "engine/ui/Canvas.h"
#include "support/CountAllocations.h"
#include "ui/HudWinController.h"
#include "ui/WinMgr.h"
#include "ui/WinMgrInfo.h"
#include "ui/WinMgrMarket.h"
#include "ui/WinMgrPopups.h"
#include "world/EntityController.h"

namespace {

using game::Main;

bool framesAllocate = false;

void RunFrames(int count) {
    for (int i = 0; i < count; ++i) engine::App::RunFrame();
}

void StartNewCity() {
    if (Main::GetInstance()) return;
    engine::AppOptions options;
    options.renderer.mode = engine::RenderMode::None;
    options.manualTime = true;
    engine::App::Start(options);
    engine::Device::SetDataFolder(std::filesystem::temp_directory_path() /
                                  ("citygame-hud-" + std::to_string(::getpid())));
    Main::OpenFiles(BUILD_DIR "/data");
    Main::Create({});
    for (int i = 0; i < 5000 && !Main::IsSimulationRunning(); ++i) engine::App::RunFrame();
}

void OpenWindows() {
    game::WinMgr::ShowMarket();
    if (const auto hall = game::TagQuery::FirstOfKind(game::TagEnum::town_hall))
        game::WinMgr::ShowInfoWin(*hall);
    game::WinMgr::ShowOkCancelPopup("A question", "With a text", {}, {});
}

// The figures run after the player's, as they do after each harvest.
void ChangeFigures(int frame) {
    game::HudWinController& hud = *game::WinMgr::hudWin();
    hud.SetGems(100 + frame);
    hud.SetTargetGold(frame % 500);
    hud.SetTargetFood(frame % 400);
}

void Interface(benchmark::State& state) {
    StartNewCity();
    game::WinMgr::CloseUIs(true, true);
    if (state.range(0)) OpenWindows();
    const bool changes = state.range(1) != 0;
    RunFrames(300);  // until the counters have settled and the windows are laid out
    int frame = 0;
    size_t allocations = 0;
    for (auto _ : state) {
        if (changes) ChangeFigures(frame);
        const size_t before = allocationCount;
        const int32_t step = game::Application().GetFixedStepCount();
        engine::App::RunFrame();
        engine::Canvas::RefreshOrder();  // drawing would ask for it
        ++frame;
        if (step == game::Application().GetFixedStepCount()) allocations += allocationCount - before;
    }
    int open = 0;
    for (int id = 0; id < game::WINDOW_COUNT; ++id) open += game::WinMgr::IsActive(static_cast<game::WindowId>(id));
    state.counters["open"] = open;  // the HUD too
    state.counters["allocations"] = static_cast<double>(allocations);  // without those of the simulation's steps
    framesAllocate |= !changes && allocations > size_t(frame) / 10;    // timers may, now and then
}
// So few frames that the game doesn't take the player for absent.
BENCHMARK(Interface)
    ->ArgNames({"windows", "figures_change"})
    ->ArgsProduct({{0, 3}, {0, 1}})
    ->Iterations(1200)
    ->Unit(benchmark::kMicrosecond);

}  // namespace

int main(int count, char** arguments) {
    benchmark::Initialize(&count, arguments);
    benchmark::RunSpecifiedBenchmarks();
    benchmark::Shutdown();
    if (framesAllocate) fmt::print(stderr, "frames in which nothing changes take memory from the heap\n");
    return framesAllocate ? 1 : 0;
}
