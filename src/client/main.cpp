#include <fmt/format.h>
#include <unistd.h>

#include <algorithm>
#include <chrono>
#include <fstream>

#include "app/Main.h"
#include "app/MainContext.h"
#include "client/GameAnswers.h"
#include "client/Options.h"
#include "client/Scenario.h"
#include "config/settings/GlobalVars.h"
#include "core/ApplicationHooks.h"
#include "core/UtilPlatform.h"
#include "engine/App.h"
#include "engine/Clock.h"
#include "engine/Device.h"
#include "engine/SceneObject.h"
#include "ui/manager/WinMgr.h"

namespace client {
namespace {

// How ./play learns what a script wants next; the line to go on from is in the data folder.
constexpr int EXIT_RESTART = 64, EXIT_KILL = 65;

// A player reads what happened, and starts again from the popup. A script ends at once.
void QuitAfterError() {
    if (!game::WinMgr::IsActive(game::WindowId::confirmWin)) engine::App::Quit(1);
}

void StartGame(const Options& options) {
    if (!options.dataFolder.empty()) engine::Device::SetDataFolder(options.dataFolder);
    engine::Device::SetLocalServer(!options.server.empty());
    game::Main::OpenFiles(options.filesFolder);
    game::Util::SetDeveloperTools(options.developerTools);
    game::GlobalVars::isToggleDeleteOn = options.developerTools;
    game::MainSettings settings;
    settings.mobileDebug = !options.server.empty();  // without a server the game runs by itself
    settings.serverAddress = options.server;
    settings.configPublicKey = options.configKey;
    game::Main::Create(settings);
    if (options.script.empty()) game::Application().Quit = QuitAfterError;
}

// The time of a scenario runs ahead of the machine's. The next run goes on from there: for the player and the server no
// time may run backwards.
std::string ClockFile(const Options& options) {
    return options.dataFolder + "/clock";
}

int64_t ReadScenarioTime(const Options& options) {
    int64_t saved = 0;
    std::ifstream(ClockFile(options)) >> saved;
    const auto now = std::chrono::system_clock::now().time_since_epoch();
    return std::max<int64_t>(saved, std::chrono::duration_cast<std::chrono::milliseconds>(now).count());
}

void SaveScenarioTime(const Options& options, double secondsAway = 0) {
    const auto away = static_cast<int64_t>(secondsAway * 1000);
    std::ofstream(ClockFile(options)) << engine::Clock::UtcMilliseconds() + away << '\n';
}

int FinishScenario(const Scenario& scenario, const Options& options) {
    const ScenarioEnd end = *scenario.End();
    if (end == ScenarioEnd::Passed || end == ScenarioEnd::Failed) return end == ScenarioEnd::Passed ? 0 : 1;
    std::ofstream(options.dataFolder + "/next-line") << scenario.NextLine() << '\n';
    if (end == ScenarioEnd::Kill) {
        SaveScenarioTime(options);
        ::_exit(EXIT_KILL);  // as a crash would: nothing of the game is saved, nothing is closed
    }
    return EXIT_RESTART;
}

int Run(const Options& options) {
    std::vector<ScenarioLine> lines;
    if (!options.script.empty()) {
        if (const auto problem = Scenario::Read(options.script, lines)) {
            fmt::print(stderr, "{}\n", *problem);
            return 2;
        }
    }
    engine::AppOptions app;
    app.renderer = {options.headless ? engine::RenderMode::Offscreen : engine::RenderMode::Window,
                    options.width,
                    options.height,
                    "City",
                    false,
                    true};
    app.manualTime = app.drawsOnRequest = options.headless && !options.script.empty();
    if (app.manualTime) app.utcMilliseconds = ReadScenarioTime(options);
    engine::App::Start(app);
    const ScenarioGame game = AskGame(options);
    StartGame(options);

    int exitCode = 0;
    double secondsAway = 0;
    if (options.script.empty()) {
        exitCode = engine::App::Run();
    } else {
        auto* scenario = engine::SceneObject::Create("Scenario")
                             ->AddComponent<Scenario>(std::move(lines), static_cast<size_t>(options.fromLine), game);
        while (!scenario->End() && !engine::App::IsQuitting()) engine::App::RunFrame();
        secondsAway = scenario->SecondsAway();
        exitCode = scenario->End() ? FinishScenario(*scenario, options) : 1;
        if (!scenario->End()) fmt::print(stderr, "The game quit before the script had ended.\n");
    }
    engine::App::Quit(exitCode);
    if (app.manualTime) SaveScenarioTime(options, secondsAway);
    engine::App::Stop();
    return exitCode;
}

}  // namespace
}  // namespace client

int main(int count, char** arguments) {
    client::Options options;
    if (const auto problem = client::Options::Read(count, arguments, options)) {
        fmt::print(stderr, "{}\n\n{}", *problem, client::Options::Usage());
        return 2;
    }
    return client::Run(options);
}
