// From the command to a city that reacts: first what ./play does to know that everything is built, then the server's
// and the game's start, with an empty data folder and with what the first start left there. Tells the longest frame and
// the memory too. Fails where that is far from what a player would bear.
#include <benchmark/benchmark.h>
#include <fcntl.h>
#include <signal.h>
#include <sys/wait.h>
#include <unistd.h>

#include <algorithm>
#include <chrono>
#include <cstdio>
#include <cstdlib>
#include <filesystem>
#include <string>

#include "RunBenchmarks.h"
#include "app/Main.h"
#include "app/MainContext.h"
#include "app/lifecycle/MemoryMgr.h"
#include "app/loading/LoadingGlobeWinController.h"
#include "app/loading/LoadingWinController.h"
#include "app/loading/WinMgrLoading.h"
#include "engine/App.h"
#include "engine/Device.h"
#include "liveops/rails/MainFirstTime.h"
#include "liveops/rails/RailsMgr.h"
#include "services/platform/windows/TermsOfServiceWinController.h"
#include "support/Sanitizers.h"
#include "support/ServerProcess.h"

namespace {

using Clock = std::chrono::steady_clock;

// These hold on a machine that is busy with other things as well: they count the main thread's own work.
constexpr double MOST_WORK_SECONDS = 4, MOST_FRAME_WORK_SECONDS = 0.05, MOST_FRAME_WORK_SECONDS_IN_TESTS = 0.4,
                 MOST_MEGABYTES = 300;
constexpr int FEWEST_BAR_MOVES = 2;          // on a busy machine several steps end within one frame
constexpr unsigned SECONDS_TO_GIVE_UP = 60;  // the game waits for something, for an answer to a popup perhaps
bool s_failed = false;

double SecondsSince(Clock::time_point start) {
    return std::chrono::duration<double>(Clock::now() - start).count();
}

// This thread's CPU time: on a busy machine a frame also waits for a processor.
double WorkedSeconds() {
    timespec time{};
    ::clock_gettime(CLOCK_THREAD_CPUTIME_ID, &time);
    return static_cast<double>(time.tv_sec) + static_cast<double>(time.tv_nsec) * 1e-9;
}

struct Measured {
    double appears = 0;  // the loading picture begins to fade, and the city shows through
    double isSeen = 0;   // nothing of the loading picture is left
    double seconds = 0;  // it reacts
    double worked = 0, longestFrame = 0, longestWork = 0, megabytes = 0;
    float bar = 0;     // how far it came before it went
    int barMoves = 0;  // by so much that it is seen
};

void FollowBar(float value, Measured& result) {
    constexpr float SEEN = 0.01f;
    if (value >= result.bar + SEEN) ++result.barMoves;
    result.bar = value;
}

// How much of the loading picture is seen.
float LoadingPictureAlpha() {
    const game::LoadingGlobeWinController* globe = game::WinMgr::loadinGlobeWin(game::Load::Never);
    return game::WinMgr::IsLoadingGlobeWinActive() ? globe->game->FinalAlpha() : game::WinMgr::IsLoadingWinActive();
}

Measured PlayUntilTheCityReacts(const std::string& folder) {
    const auto start = Clock::now();
    const tests::ServerProcess server(folder + "/server");
    Measured result;
    engine::AppOptions options;
    options.renderer.mode = engine::RenderMode::Offscreen;
    engine::App::Start(options);
    engine::Device::SetDataFolder(folder + "/client");
    engine::Device::SetLocalServer(true);
    game::Main::OpenFiles(BUILD_DIR "/data");
    game::MainSettings settings;
    settings.mobileDebug = true;
    settings.serverAddress = server.Address();
    game::RailsMgr::skipAll = true;
    game::TermsOfServiceWinController::areAccepted = true;  // nobody is here to answer
    game::Main::asksForNotifications = false;
    game::Main::Create(settings);
    while (!game::Main::Context().initSimulationComplete || game::WinMgr::IsLoadingWinActive()) {
        const auto frame = Clock::now();
        const double worked = WorkedSeconds();
        engine::App::RunFrame();
        result.longestFrame = std::max(result.longestFrame, SecondsSince(frame));
        result.longestWork = std::max(result.longestWork, WorkedSeconds() - worked);
        if (game::WinMgr::IsLoadingWinActive()) FollowBar(game::WinMgr::loadingWin()->progressBar->Value(), result);
        const float alpha = game::Main::IsSimulationRunning() ? LoadingPictureAlpha() : 1;
        if (alpha < 1 && result.appears == 0) result.appears = SecondsSince(start);
        if (alpha == 0 && result.isSeen == 0) result.isSeen = SecondsSince(start);
        engine::App::WaitForNextFrame();
    }
    result.seconds = SecondsSince(start);
    result.worked = WorkedSeconds();
    // Pictures that are still on their way to the graphics side take their room twice.
    for (int i = 0; i < 60; ++i) engine::App::RunFrame();
    result.megabytes = static_cast<double>(game::MemoryMgr::GetMemoryUsedByApplication()) / (1 << 20);
    engine::App::Quit();
    engine::App::Stop();
    return result;
}

void Fail(benchmark::State& state, const char* problem) {
    s_failed = true;
    state.SkipWithError(problem);
}

// The figures stay in the report.
void Miss(const char* problem) {
    s_failed = true;
    std::fprintf(stderr, "Missed: %s\n", problem);
}

void CheckCosts(const Measured& result) {
    const bool isBrief = std::getenv("BENCH_BRIEF");  // beside other tests, where all work takes longer
    if (result.worked > (isBrief ? 3 : 1) * MOST_WORK_SECONDS) Miss("the start takes too long");
    const double mostInFrame = isBrief ? MOST_FRAME_WORK_SECONDS_IN_TESTS : MOST_FRAME_WORK_SECONDS;
    if (result.longestWork > mostInFrame) Miss("a frame takes too long");
    if (result.megabytes > MOST_MEGABYTES) Miss("the game takes too much memory");
}

// Each start in a process of its own: nothing is left in memory from the one before.
void Start(benchmark::State& state) {
    const std::string folder =
        std::filesystem::temp_directory_path() / ("citygame-start-" + std::to_string(::getpid()));
    if (state.range(0) == 0) std::filesystem::remove_all(folder);
    std::filesystem::create_directories(folder + "/server");
    Measured result;
    for (auto _ : state) {
        int output[2];
        // The server must not inherit it: after a crash of the game it would hold it open, and this would wait for
        // good.
        if (::pipe2(output, O_CLOEXEC) != 0) return Fail(state, "no pipe");
        const pid_t process = ::fork();
        if (process == 0) {
            ::alarm(SECONDS_TO_GIVE_UP);
            const Measured measured = PlayUntilTheCityReacts(folder);
            ::_exit(::write(output[1], &measured, sizeof measured) == sizeof measured ? 0 : 1);
        }
        ::close(output[1]);
        const bool hasStarted = ::read(output[0], &result, sizeof result) == sizeof result;
        ::close(output[0]);
        int status = 0;
        ::waitpid(process, &status, 0);
        if (!hasStarted) {
            std::filesystem::remove_all(folder);
            const bool gaveUp = WIFSIGNALED(status) && WTERMSIG(status) == SIGALRM;
            return Fail(state, gaveUp ? "the start never ends" : "the game crashed");
        }
        state.SetIterationTime(result.seconds);
    }
    state.counters["city appears ms"] = result.appears * 1000;
    state.counters["city seen ms"] = result.isSeen * 1000;
    state.counters["longest frame ms"] = result.longestFrame * 1000;
    state.counters["of it work ms"] = result.longestWork * 1000;
    state.counters["memory MB"] = result.megabytes;
    state.counters["bar %"] = result.bar * 100;
    state.counters["bar moves"] = result.barMoves;
    if (!IS_SANITIZED) CheckCosts(result);
    if (result.barMoves < FEWEST_BAR_MOVES) Miss("the loading bar hardly moves");
    if (result.bar < 0.99f) Miss("the loading bar doesn't reach its end");
    if (state.range(0) == 1) std::filesystem::remove_all(folder);
}

void KnowThatAllIsBuilt(benchmark::State& state) {
    for (auto _ : state)
        if (std::system("bash -c 'source \"$0\"/tools/setup.sh; game_is_ready build/development || true' " SOURCE_DIR))
            Fail(state, "the check doesn't run");
}

BENCHMARK(KnowThatAllIsBuilt)->UseRealTime()->Unit(benchmark::kMillisecond);
BENCHMARK(Start)->ArgName("cached")->Arg(0)->Arg(1)->Iterations(1)->UseManualTime()->Unit(benchmark::kMillisecond);

}  // namespace

int main(int count, char** arguments) {
    // As ./play starts the game. The C library reads it when a program begins.
    if (::setenv("GLIBC_TUNABLES", "glibc.malloc.hugetlb=1", 0) == 0 && !::getenv("BENCH_BEGUN")) {
        ::setenv("BENCH_BEGUN", "1", 1);
        ::execv("/proc/self/exe", arguments);
    }
    RunBenchmarks(count, arguments);
    return s_failed ? 1 : 0;
}
