#include <signal.h>

#include <chrono>

#include "client/scenarios/Scenario.h"
#include "engine/App.h"
#include "engine/Clock.h"
#include "engine/Device.h"
#include "engine/Files.h"
#include "engine/Scene.h"
#include "engine/net/Http.h"

// The commands that act on the device, the network and the server.
namespace client {
namespace {

engine::Task SaveShot(Scenario& scenario, Words words) {
    engine::App::SaveNextPicture(scenario.GetOptions().FromCaller(words[1]));
    co_await engine::NextFrame();
    co_await engine::NextFrame();
}

engine::Task SetPaused(Scenario&, Words words) {
    const bool isPaused = words[0] == "pause";
    engine::Scene::NotifyPause(isPaused);
    engine::Scene::NotifyFocus(!isPaused);
    co_return;
}

// Most players don't end the game: it waits in the background, and no frame runs.
engine::Task PutAside(Scenario& scenario, Words words) {
    co_await SetPaused(scenario, {"pause"});
    engine::Clock::Advance(Number(words[1]));
    co_await SetPaused(scenario, {"resume"});
}

// Inverts a byte in the middle of the file.
engine::Task Spoil(Scenario& scenario, Words words) {
    const std::string path = engine::Device::DataFolder() + "/" + words[1];
    std::string bytes;
    if (!engine::ReadFile(path, bytes) || bytes.empty()) co_return scenario.Fail("there is no such file");
    bytes[bytes.size() / 2] = static_cast<char>(~bytes[bytes.size() / 2]);
    if (!engine::WriteFileAtomically(path, bytes)) scenario.Fail("the file can't be written");
}

void SignalServer(Scenario& scenario, int signal) {
    const int process = scenario.GetOptions().serverProcess;
    if (process <= 0 || ::kill(process, signal) != 0) scenario.Fail("there is no local server to control");
}

// In a script with several players, only this one loses the network.
engine::Task SetOnline(Scenario& scenario, Words words) {
    const bool isOnline = words[0] == "online";
    if (scenario.HasOtherPlayers()) co_return engine::Http::SetNetworkDown(!isOnline);
    SignalServer(scenario, isOnline ? SIGUSR2 : SIGUSR1);
    constexpr std::chrono::seconds PATIENCE(20);  // the server needs real time to notice
    const auto end = std::chrono::steady_clock::now() + PATIENCE;
    while (scenario.IsServerAnswering() != isOnline)
        if (std::chrono::steady_clock::now() > end) co_return scenario.Fail("the server doesn't notice it");
}

engine::Task CrashServer(Scenario& scenario, Words) {
    SignalServer(scenario, SIGKILL);
    scenario.ExpectServer();
    co_return;
}

const Commands DEVICE_COMMANDS = {
    {"shot FILE", SaveShot},       {"pause|resume", SetPaused},   {"spoil FILE", Spoil},
    {"offline|online", SetOnline}, {"crash-server", CrashServer}, {"away SECONDS", PutAside},
};

}  // namespace
}  // namespace client
