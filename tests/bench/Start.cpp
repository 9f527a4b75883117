// From the program's start to a city that reacts, with the local game server: first with an empty data folder, then
// with what the first start left there. Tells the longest frame and the memory too.
#include <benchmark/benchmark.h>
#include <signal.h>
#include <sys/wait.h>
#include <unistd.h>

#include <algorithm>
#include <chrono>
#include <filesystem>
#include <string>

#include "app/Main.h"
#include "app/MainContext.h"
#include "app/MemoryMgr.h"
#include "engine/App.h"
#include "engine/Device.h"

namespace {

using Seconds = std::chrono::duration<double>;

class LocalServer {
  public:
    explicit LocalServer(const std::string& data) {
        int output[2];
        if (::pipe(output) != 0) return;
        m_process = ::fork();
        if (m_process == 0) {
            ::dup2(output[1], STDOUT_FILENO);
            ::execl(BUILD_DIR "/tools/gameserver/gameserver", "gameserver", "--port", "0", "--data", data.c_str(),
                    "--files", BUILD_DIR "/data", nullptr);
            ::_exit(1);
        }
        ::close(output[1]);
        std::string line;
        for (char c; ::read(output[0], &c, 1) == 1 && c != '\n';) line += c;
        m_address = "http://127.0.0.1:" + line.substr(line.rfind(' ') + 1);
    }
    ~LocalServer() {
        ::kill(m_process, SIGTERM);
        ::waitpid(m_process, nullptr, 0);
    }
    const std::string& Address() const { return m_address; }

  private:
    pid_t m_process = 0;
    std::string m_address;
};

void Start(benchmark::State& state) {
    const std::string folder =
        std::filesystem::temp_directory_path() / ("citygame-start-" + std::to_string(::getpid()));
    if (state.range(0) == 0) std::filesystem::remove_all(folder);
    std::filesystem::create_directories(folder + "/server");
    const LocalServer server(folder + "/server");
    double longest = 0;
    for (auto _ : state) {
        engine::AppOptions options;
        options.renderer.mode = engine::RenderMode::Offscreen;
        engine::App::Start(options);
        engine::Device::SetDataFolder(folder + "/client");
        engine::Device::SetLocalServer(true);
        game::Main::OpenFiles(BUILD_DIR "/data");
        game::MainSettings settings;
        settings.mobileDebug = true;
        settings.serverAddress = server.Address();
        game::Main::Create(settings);
        while (!game::Main::Context().initSimulationComplete) {
            const auto frame = std::chrono::steady_clock::now();
            engine::App::RunFrame();
            longest = std::max(longest, Seconds(std::chrono::steady_clock::now() - frame).count());
        }
    }
    state.counters["longest frame ms"] = longest * 1000;
    state.counters["memory MB"] = static_cast<double>(game::MemoryMgr::GetAppMemory()) / (1 << 20);
    engine::App::Quit();
    engine::App::Stop();
    game::Main::ResetContext();
}
BENCHMARK(Start)->ArgName("cached")->Arg(0)->Arg(1)->Iterations(1)->UseRealTime()->Unit(benchmark::kMillisecond);

}  // namespace

BENCHMARK_MAIN();
