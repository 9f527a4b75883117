// What the interface costs of a frame: the HUD alone, and under three open windows, in a new city in which nothing
// happens. Such a frame must not take anything from the heap: the program fails if one does.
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
#include "support/CountAllocations.h"
#include "ui/WinMgr.h"
#include "ui/WinMgrInfo.h"
#include "ui/WinMgrMarket.h"
#include "ui/WinMgrPopups.h"
#include "world/EntityController.h"

namespace {

using game::Main;

bool someFrameAllocated = false;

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
    if (const auto hall = game::TagQuery::simulation->GetOneByEntityId(game::TagEnum::town_hall))
        game::WinMgr::ShowInfoWin(*hall);
    game::WinMgr::ShowOkCancelPopup("A question", "With a text", {}, {});
}

void Interface(benchmark::State& state) {
    StartNewCity();
    game::WinMgr::CloseUIs(true, true);
    if (state.range(0)) OpenWindows();
    RunFrames(300);  // until the counters have settled and the windows are laid out
    size_t frames = 0, allocations = 0;
    for (auto _ : state) {
        if (getenv("TRACE") && frames == 500) traceAllocations = true;
        const size_t before = allocationCount;
        const auto step = game::Application().GetFixedStepCount();
        engine::App::RunFrame();
        traceAllocations = false;
        if (step != game::Application().GetFixedStepCount()) continue;  // what a step of the simulation takes is its own
        ++frames;
        allocations += allocationCount - before;
    }
    state.counters["allocations a frame"] = static_cast<double>(allocations) / static_cast<double>(std::max<size_t>(frames, 1));
    someFrameAllocated |= allocations > 0;
}
BENCHMARK(Interface)->ArgName("windows")->Arg(0)->Arg(3)->Iterations(1200)->Unit(benchmark::kMicrosecond);

}  // namespace

int main(int count, char** arguments) {
    benchmark::Initialize(&count, arguments);
    benchmark::RunSpecifiedBenchmarks();
    benchmark::Shutdown();
    if (someFrameAllocated) fmt::print(stderr, "a frame in which nothing changes takes memory from the heap\n");
    return someFrameAllocated ? 1 : 0;
}
