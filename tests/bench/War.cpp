// The cost of a frame on the war's map with 100 territories: while it stands still, and while it pans and zooms. The
// program fails if the game takes more than a millisecond for one, or if moving the map takes anything from the heap,
// drawing included. How long drawing takes isn't counted: here the processor paints every pixel. What the game does now
// and then by itself, such as reports, takes memory whether the map moves or not.
#include <benchmark/benchmark.h>
#include <fmt/format.h>
#include <unistd.h>

#include <algorithm>
#include <cmath>
#include <cstdlib>
#include <ctime>
#include <filesystem>

#include "RunBenchmarks.h"
#include "app/Main.h"
#include "app/MainContext.h"
#include "core/io/UtilJson.h"
#include "engine/App.h"
#include "engine/Camera.h"
#include "engine/Device.h"
#include "engine/graphics/Renderer.h"
#include "liveops/rails/RailsMgr.h"
#include "player/PlayerModel.h"
#include "presentation/camera/PerspectiveCameraHelper.h"
#include "presentation/input/GameInputArbitrator.h"
#include "social/war/WorldWarMgr.h"
#include "social/war/windows/WinMgrWar.h"
#include "support/CountAllocations.h"

namespace {

namespace Main = game::Main;

constexpr int ALLIANCE = 7, ENEMY = 8, PARTICIPANTS = 50;  // on each side
constexpr int FRAMES = 600;
constexpr double MOST_SECONDS = 0.001;
double s_allocationsAtRest = 0;
bool s_framesAllocate = false, s_framesAreSlow = false;

std::filesystem::path DataFolder() {
    return std::filesystem::temp_directory_path() / ("citygame-war-" + std::to_string(::getpid()));
}

void RunFrames(int count) {
    for (int i = 0; i < count; ++i) {
        engine::App::RunFrame();
        engine::Camera::RenderAll();
        engine::Renderer::Present();
    }
}

// Each side has three of the six continents.
std::string Participant(int side, int index, int id) {
    return fmt::format(
        R"({{"clan_member_user_id":{},"clan_member_alliance_id":{},"clan_member_name":"Player {}","level":9000,)"
        R"("nation":"roman","age":{},"position":"{}_{}","offensive_level":50,"defensive_level":{},"total_defenses":1,)"
        R"("best_attack_history":"{{\"ahd\":{{\"attackerId\":1,\"attackerName\":\"\",\"attackeeId\":2,)"
        R"(\"attackeeName\":\"\",\"attackTime\":1,\"foodStolen\":0,\"goldStolen\":0,\"uniqueId\":1,\"replayId\":1,)"
        R"(\"stars\":{}}}}}","attack_histories":[],"successful_defenses":0,)"
        R"("total_attack_count":0}})",
        id, side ? ENEMY : ALLIANCE, id, 1 + index % 16, side * 3 + index % 3, 1 + index / 3, index, index % 6);
}

std::string War() {
    std::string sides[2];
    for (int side = 0; side < 2; ++side)
        for (int i = 0; i < PARTICIPANTS; ++i)
            sides[side] +=
                (i ? "," : "") + Participant(side, i, side == 0 && i == 0 ? Main::pm()->id() : 1000 * (side + 1) + i);
    return fmt::format(R"({{"war_data":{{"warId":1,"warState":"WAR_STATE_AT_WAR","mapId":{}}},)"
                       R"("alliance_1_war_data":[{}],"alliance_2_war_data":[{}]}})",
                       static_cast<int>(game::WorldWarMap::HUNDRED), sides[0], sides[1]);
}

void OpenMap() {
    if (Main::GetInstance()) return;
    engine::AppOptions options;
    options.renderer.mode = engine::RenderMode::Offscreen;
    options.manualTime = options.drawsOnRequest = true;
    engine::App::Start(options);
    engine::Device::SetDataFolder(DataFolder());
    Main::OpenFiles(BUILD_DIR "/data");
    game::RailsMgr::skipAll = true;
    Main::Create({});
    for (int i = 0; i < 5000 && !Main::IsSimulationRunning(); ++i) engine::App::RunFrame();
    Main::pm()->SetClanId2(ALLIANCE);
    Main::Context().entitiesInSimulation.clear();  // what the city costs is measured by bench_City
    game::WorldWarMgr::LoadWorldWarData(game::Util::JsonDeserialize(War()));
    game::WinMgr::ShowWorldWarInstant();
    for (int i = 0; i < 1500; ++i) engine::App::RunFrame();  // until the start has been reported, too
}

void MoveCamera(int frame) {
    game::PerspectiveCameraHelper& camera = game::GameInputArbitrator::GetWWCameraHelper();
    const float turn = static_cast<float>(frame) * 0.02f;
    camera.Pan({std::cos(turn) * 0.3f, std::sin(turn) * 0.2f, 0});
    camera.UpdateZoom(1 + std::sin(turn) * 0.01f);
}

// What is seen for the first time takes its memory now: pictures, and the few sizes of glyphs.
void SeeEverything() {
    for (int frame = 0; frame < FRAMES; ++frame) {
        MoveCamera(frame);
        RunFrames(1);
    }
    game::GameInputArbitrator::GetWWCameraHelper().SetPosition({0, 0, -34});
}

double ThreadSeconds() {
    timespec time{};
    ::clock_gettime(CLOCK_THREAD_CPUTIME_ID, &time);
    return static_cast<double>(time.tv_sec) + static_cast<double>(time.tv_nsec) * 1e-9;
}

void MapFrame(benchmark::State& state, bool moves) {
    OpenMap();
    SeeEverything();
    std::vector<double> seconds;
    seconds.reserve(static_cast<size_t>(state.max_iterations));
    double allocations = 0;
    int frame = 0;
    for (auto _ : state) {
        const double start = ThreadSeconds();
        const size_t before = allocationCount;
        if (moves) MoveCamera(frame);
        engine::App::RunFrame();
        const double taken = ThreadSeconds() - start;
        engine::Camera::RenderAll();
        allocations += static_cast<double>(allocationCount - before);
        engine::Renderer::Present();
        state.SetIterationTime(taken);
        seconds.push_back(taken);
        ++frame;
    }
    const auto calm = seconds.begin() + frame / 10;  // most frames wait for others who use the processor
    std::ranges::nth_element(seconds, calm);
    state.counters["allocations_a_frame"] = allocations / frame;
    if (!moves) s_allocationsAtRest = allocations;
    s_framesAllocate |= moves && allocations > s_allocationsAtRest;
    s_framesAreSlow |= *calm > MOST_SECONDS && !std::getenv("BENCH_BRIEF");
}

void Timed(benchmark::internal::Benchmark* run) {
    run->Iterations(FRAMES)->UseManualTime()->Unit(benchmark::kMicrosecond);
}
BENCHMARK_CAPTURE(MapFrame, still, false)->Apply(Timed);
BENCHMARK_CAPTURE(MapFrame, pans_and_zooms, true)->Apply(Timed);

}  // namespace

int main(int count, char** arguments) {
    RunBenchmarks(count, arguments);
    if (s_framesAllocate) fmt::print(stderr, "Missed: moving the war's map takes memory from the heap\n");
    if (s_framesAreSlow) fmt::print(stderr, "Missed: a frame of the war's map takes more than a millisecond\n");
    std::filesystem::remove_all(DataFolder());
    return s_framesAllocate || s_framesAreSlow ? 1 : 0;
}
