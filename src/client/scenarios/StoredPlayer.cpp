#include "client/scenarios/StoredPlayer.h"

#include <spawn.h>
#include <sys/wait.h>
#include <unistd.h>

#include <fstream>

#include "app/Main.h"
#include "app/MainContext.h"
#include "client/scenarios/Scenario.h"

namespace client {
namespace {

constexpr double MOST_START_SECONDS = 120;

bool RunProgram(Words words) {
    std::vector<char*> arguments;
    for (std::string& word : words) arguments.push_back(word.data());
    arguments.push_back(nullptr);
    pid_t process = 0;
    int status = 0;
    return ::posix_spawnp(&process, arguments[0], nullptr, nullptr, arguments.data(), environ) == 0 &&
           ::waitpid(process, &status, 0) == process && status == 0;
}

engine::Task WaitForCity(Scenario& scenario, Words) {
    co_await scenario.WaitFor({"window", "HudWin", "open"}, MOST_START_SECONDS);
    co_await scenario.WaitFor({"window", "LoadingWin", "closed"}, MOST_START_SECONDS);
    co_await Scenario::Wait(2);
}

engine::Task FoundStoredCity(Scenario& scenario, Words words) {
    co_await WaitForCity(scenario, words);
    std::ofstream(scenario.GetOptions().dataFolder + "/player-id") << game::Main::GetUserId() << '\n';
    scenario.Stop(ScenarioEnd::Restart);
}

const Commands STORED_PLAYER_COMMANDS = {{"start ...", FoundStoredCity}, {"start-stored ...", WaitForCity}};

}  // namespace

std::optional<std::string> PrepareStoredPlayer(const ScenarioLine& first, const Options& options) {
    const std::string& command = first.words[0];
    if (command != "start" && command != "start-stored") return std::nullopt;
    // Most scenarios start with this, so Python keeps its compiled modules and skips installed packages (-S).
    Words call{"python3",
               "-S",
               "-X",
               "pycache_prefix=" + options.filesFolder + "/../python",
               "tools/cities/stored_player.py",
               command == "start" ? "map" : "server",
               options.dataFolder};
    if (!options.player.empty()) call.push_back("name=" + options.player);
    call.insert(call.end(), first.words.begin() + 1, first.words.end());
    if (RunProgram(std::move(call))) return std::nullopt;
    return "line " + std::to_string(first.number) + ": the stored player could not be made";
}

void SkipDownloadPrompts() {
    game::MainContext& main = game::Main::Context();
    main.havePromptedForOffRails = main.havePromptedForPreload = main.havePromptedForEvent = true;
}

}  // namespace client
