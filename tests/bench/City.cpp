// The cost of a large city per fixed step, per frame and in memory: 1,500 things on the grid.
#include <benchmark/benchmark.h>
#include <fmt/format.h>
#include <unistd.h>

#include <cstdlib>
#include <ctime>
#include <filesystem>
#include <fstream>
#include <iterator>
#include <stdexcept>

#include "RunBenchmarks.h"
#include "app/Main.h"
#include "app/MainContext.h"
#include "app/lifecycle/MemoryMgr.h"
#include "app/saving/MainSaving.h"
#include "app/simulation/MainSimulation.h"
#include "core/io/UtilFiles.h"
#include "core/io/UtilJson.h"
#include "engine/App.h"
#include "engine/Camera.h"
#include "engine/Device.h"
#include "engine/SceneObject.h"
#include "engine/graphics/Renderer.h"
#include "engine/ui/Canvas.h"
#include "liveops/rails/RailsMgr.h"
#include "services/devtools/MainDeveloper.h"
#include "support/CountAllocations.h"
#include "support/Sanitizers.h"

namespace {

constexpr const char* CITY = "bench-city";
constexpr const char* LIVING_CITY = "bench-living-city";
constexpr double MOST_MEGABYTES = 300, MOST_MICROSECONDS = 300;
bool s_failed = false;

// Rows of houses and trees with roads between them.
void WriteCity() {
    std::string entities;
    int count = 0;
    const auto add = [&](const char* kind, float x, float y) {
        entities += fmt::format(
            R"({}{{"entityId":"{}","components":[null,{{"componentType":"I2","data":{{"positionX":{},"positionY":{},)"
            R"("positionZ":0}}}},{{"componentType":"EntityController","data":{{"statsHelper":{{"level":1}},"uniqueId":{}}}}}]}})",
            count ? "," : "", kind, x, y, count + 1);
        ++count;
    };
    add("town_hall", 0, 0);
    for (int y = -28; y < 28 && count < 1500; ++y) {
        for (int x = -28; x < 28 && count < 1500; ++x) {
            if (std::abs(x) < 4 && std::abs(y) < 4) continue;
            const bool startsHouse = (x + 28) % 5 == 1 && (y + 28) % 3 == 1;
            const bool isInHouse = ((x + 28) % 5 == 1 || (x + 28) % 5 == 2) && (y + 28) % 3 > 0;
            const float middle = 0.5f;
            if (startsHouse)
                add("house", static_cast<float>(x) + 1, static_cast<float>(y) + 1);
            else if (!isInHouse)
                add((y + 28) % 3 == 0 ? "road" : "tree", static_cast<float>(x) + middle,
                    static_cast<float>(y) + middle);
        }
    }
    game::Util::saveToFile(
        R"({"player":{"stats":{},"attribs":{"AGE":"1"},"ftueStats2":{},"objblob_ver":570},"achievements":{},)"
        R"("QuestMgr":{},"campaign":{},"entities":[)" +
            entities + "]}",
        CITY, "");
}

// A stored player's city, as scenarios begin with, and in it whatever moves, grows or waits to be found.
void WriteLivingCity() {
    const std::string folder = engine::Device::DataFolder();
    const std::string command =
        "python3 -B tools/cities/stored_player.py map '" + folder +
        "' age=9 fullness=1 stock=0.5 caravan=16 vault=1 archive=1 library=1 university=1 armory=1 GoldMine=1 "
        "GoldMineMedium=1 GoodyRuins=1 GoodyRuins2=1 GoodyChest=2 wild_camp_company=1 deer=4 rabbit=4 boar=2";
    if (std::system(command.c_str()) != 0) throw std::runtime_error("the city can't be generated: " + command);
    std::ifstream map(folder + "/Assets/Resources/startingmap.txt");
    game::Util::saveToFile(std::string(std::istreambuf_iterator(map), {}), LIVING_CITY, "");
}

template <class Condition>
void RunUntil(const Condition& isDone) {
    for (int i = 0; i < 5000 && !isDone(); ++i) engine::App::RunFrame();
}

void ReadCity(const char* city = CITY) {
    bool isLoaded = false;
    game::Main::LoadEntireGameStateByFile(
        city, false, [&](bool isGood) { isLoaded = isGood; }, "");
    RunUntil([&] { return isLoaded && game::Main::IsSimulationRunning(); });
}

std::filesystem::path DataFolder() {
    return std::filesystem::temp_directory_path() / ("citygame-city-" + std::to_string(::getpid()));
}

void LoadCity() {
    if (game::Main::GetInstance()) return;
    engine::AppOptions options;
    options.renderer.mode = engine::RenderMode::Offscreen;
    options.manualTime = options.drawsOnRequest = true;
    engine::App::Start(options);
    engine::Device::SetDataFolder(DataFolder());
    game::Main::OpenFiles(BUILD_DIR "/data");
    game::RailsMgr::skipAll = true;
    game::Main::Create({});
    RunUntil([] { return game::Main::IsSimulationRunning(); });
    WriteCity();
    ReadCity();
    // The pictures of what is seen take memory, too.
    engine::App::SaveNextPicture(BUILD_DIR "/large_city.png");
    for (int i = 0; i < 100; ++i) engine::App::RunFrame();
}

void ReportCity(benchmark::State& state) {
    state.counters["entities"] = static_cast<double>(game::Main::GetObjectsInSimulation().size());
    // With the whole of every library, however many other programs share it just now.
    const double megabytes = static_cast<double>(game::MemoryMgr::GetMemoryUsedByApplication()) / (1 << 20);
    state.counters["memory MB"] = megabytes;
    if (IS_SANITIZED || megabytes <= MOST_MEGABYTES) return;
    s_failed = true;
    state.SkipWithError("the city takes too much memory");
}

void FixedStep(benchmark::State& state) {
    LoadCity();
    for (auto _ : state) game::Main::GetInstance()->FixedUpdate();
    ReportCity(state);
}
BENCHMARK(FixedStep)->Unit(benchmark::kMicrosecond);

void Frame(benchmark::State& state) {
    LoadCity();
    for (auto _ : state) {
        game::Main::GetInstance()->Update(0.016f);
        game::Main::GetInstance()->LateUpdate(0.016f);
    }
    ReportCity(state);
}
BENCHMARK(Frame)->Unit(benchmark::kMicrosecond);

// With all that happens in it but drawing: steps, whatever moves, and the interface.
void WholeFrame(benchmark::State& state) {
    LoadCity();
    for (auto _ : state) engine::App::RunFrame();
    ReportCity(state);
}
BENCHMARK(WholeFrame)->Iterations(1000)->Unit(benchmark::kMicrosecond);

void DrawPicture(benchmark::State& state) {
    engine::Camera::RenderAll();
    engine::Canvas::DrawAll();
    engine::Renderer::Present();
    state.counters["batches"] = engine::Renderer::Stats().batches;
}

// Moves the camera to and fro across the city, by so many pixels of the screen for each picture.
void DrawMoving(benchmark::State& state, float pixels, bool isAlive) {
    constexpr int PICTURES_EACH_WAY = 50;
    LoadCity();
    const engine::Camera& camera = *engine::Camera::Main();
    const engine::Vector3 home = camera.Object().LocalPosition();
    const engine::Vector3 step = camera.ScreenToWorld({pixels, pixels / 2}) - camera.ScreenToWorld({});
    int picture = 0;
    for (auto _ : state) {
        if (isAlive) {
            state.PauseTiming();
            engine::App::RunFrame();
            state.ResumeTiming();
        }
        const int turn = ++picture % (2 * PICTURES_EACH_WAY);
        const int steps = turn < PICTURES_EACH_WAY ? turn : 2 * PICTURES_EACH_WAY - turn;
        camera.Object().SetLocalPosition(home + step * static_cast<float>(steps));
        DrawPicture(state);
    }
    camera.Object().SetLocalPosition(home);
    ReportCity(state);
}

// The player drags the city. Nothing else moves.
void Drawing(benchmark::State& state) {
    DrawMoving(state, 8, false);
}
BENCHMARK(Drawing)->UseRealTime()->MeasureProcessCPUTime()->Unit(benchmark::kMillisecond);

void DrawingAlive(benchmark::State& state) {
    DrawMoving(state, 8, true);
}
BENCHMARK(DrawingAlive)->UseRealTime()->MeasureProcessCPUTime()->Unit(benchmark::kMillisecond);

// Every pixel changes, as in a zoom.
void DrawingAll(benchmark::State& state) {
    DrawMoving(state, 8.5f, false);
}
BENCHMARK(DrawingAll)->UseRealTime()->MeasureProcessCPUTime()->Unit(benchmark::kMillisecond);

// Here only the parts of the city that move are drawn again.
void DrawingAtRest(benchmark::State& state) {
    LoadCity();
    for (auto _ : state) {
        state.PauseTiming();
        engine::App::RunFrame();
        state.ResumeTiming();
        DrawPicture(state);
    }
    ReportCity(state);
}
BENCHMARK(DrawingAtRest)->UseRealTime()->MeasureProcessCPUTime()->Unit(benchmark::kMillisecond);

void Save(benchmark::State& state) {
    LoadCity();
    size_t size = 0;
    for (auto _ : state)
        game::Main::GetSaveData([&](const game::JsonValue& city) { size = game::Util::JsonSerialize(city).size(); },
                                false);
    state.counters["KB"] = static_cast<double>(size) / 1024;
}
BENCHMARK(Save)->Unit(benchmark::kMillisecond);

// From the text to a city that runs, over several frames.
void Load(benchmark::State& state) {
    LoadCity();
    for (auto _ : state) ReadCity();
    ReportCity(state);
}
BENCHMARK(Load)->Iterations(10)->Unit(benchmark::kMillisecond);

// A step of a city of the ninth age in which everything lives. Who looks for a new way takes memory for it; a step in
// which nobody does must take none.
void LivingStep(benchmark::State& state) {
    LoadCity();
    WriteLivingCity();
    ReadCity(LIVING_CITY);
    for (int i = 0; i < 1000; ++i) engine::App::RunFrame();  // until all are on their ways
    int steps = 0, quiet = 0;
    const std::clock_t start = std::clock();
    for (auto _ : state) {
        const size_t before = allocationCount;
        game::Main::GetInstance()->FixedUpdate();
        ++steps;
        quiet += allocationCount == before;
    }
    const double microseconds = 1e6 * static_cast<double>(std::clock() - start) / CLOCKS_PER_SEC / steps;
    state.counters["quiet"] = static_cast<double>(quiet) / steps;
    ReportCity(state);
    const double most = (std::getenv("BENCH_BRIEF") ? 5 : 1) * MOST_MICROSECONDS;  // beside other tests it takes longer
    if (IS_SANITIZED || (quiet > 0 && microseconds < most)) return;
    s_failed = true;
    state.SkipWithError(quiet > 0 ? "a step takes too long" : "every step takes memory");
}
BENCHMARK(LivingStep)->Iterations(2000)->Unit(benchmark::kMicrosecond);

}  // namespace

int main(int count, char** arguments) {
    RunBenchmarks(count, arguments);
    std::filesystem::remove_all(DataFolder());
    return s_failed ? 1 : 0;
}
