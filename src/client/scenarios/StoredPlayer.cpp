/*
 * Makes a stored player before the game starts, and waits for the city once it runs.
 * PrepareStoredPlayer brings in kept graphics and runs the Python tool for the launch at hand. In
 * the first launch, "start" waits for the city, notes the player's id and asks for a restart;
 * "start-stored" only waits. KeepGraphics copies the graphics back for later players.
 */
#include "client/scenarios/StoredPlayer.h"

#include <spawn.h>
#include <sys/wait.h>
#include <unistd.h>

#include <filesystem>
#include <fstream>

#include "app/Main.h"
#include "app/MainContext.h"
#include "client/scenarios/Scenario.h"

namespace client {
namespace {

// Holds for each of the two waits in WaitForCity, so together they may take 240.
constexpr double MOST_START_SECONDS = 120;

// Blocks until the program ends. The words are taken by value because the arguments must be
// writable, and they must outlive the pointers to them.
bool RunProgram(Words words) {
    std::vector<char*> arguments;
    for (std::string& word : words) arguments.push_back(word.data());
    arguments.push_back(nullptr);
    pid_t process = 0;
    int status = 0;
    // Finds the program through PATH. The status is 0 only after a normal exit with code 0, so an
    // end by a signal counts as a failure, too.
    return ::posix_spawnp(&process, arguments[0], nullptr, nullptr, arguments.data(), environ) == 0 &&
           ::waitpid(process, &status, 0) == process && status == 0;
}

namespace fs = std::filesystem;

fs::path KeptGraphics(const Options& options) {
    return options.filesFolder + "/../graphics";
}
fs::path OwnGraphics(const Options& options) {
    return options.dataFolder + "/AssetBundles/Game";
}

// Copies to a temporary name first, because other scenarios may copy the same files at the same time.
void CopyGraphics(const fs::path& from, const fs::path& to) {
    // The calls that take this don't throw. A missing source folder gives an empty loop, and a
    // file that can't be copied is left out.
    std::error_code error;
    fs::create_directories(to, error);
    for (const fs::directory_entry& file : fs::directory_iterator(from, error)) {
        const fs::path target = to / file.path().filename();
        if (file.path().has_extension() || fs::exists(target, error)) continue;  // an extension: not complete yet
        // The process id keeps two scenarios from writing the same part. It also counts as an
        // extension: "map.4711" is passed over by other copies until the rename gives it its final
        // name.
        const fs::path part = target.string() + "." + std::to_string(::getpid());
        if (fs::copy_file(file.path(), part, error)) fs::rename(part, target, error);
    }
}

engine::Task WaitForCity(Scenario& scenario, Words) {
    co_await scenario.WaitFor({"window", "HudWin", "open"}, MOST_START_SECONDS);
    co_await scenario.WaitFor({"window", "LoadingWin", "closed"}, MOST_START_SECONDS);
    co_await Scenario::Wait(2);
}

engine::Task FoundStoredCity(Scenario& scenario, Words words) {
    co_await WaitForCity(scenario, words);
    // The stream is closed at the end of this statement, so the id is written before the stop.
    std::ofstream(scenario.GetOptions().dataFolder + "/player-id") << game::Main::GetUserId() << '\n';
    scenario.Stop(ScenarioEnd::Restart);
}

const Commands STORED_PLAYER_COMMANDS = {{"start ...", FoundStoredCity}, {"start-stored ...", WaitForCity}};

}  // namespace

std::optional<std::string> PrepareStoredPlayer(const ScenarioLine& first, const Options& options) {
    const std::string& command = first.words[0];
    // Any other first command needs no preparation, and an empty result means success.
    if (command != "start" && command != "start-stored") return std::nullopt;
    if (command == "start") CopyGraphics(KeptGraphics(options), OwnGraphics(options));
    // Most scenarios start with this, so Python keeps its compiled modules, whatever the environment says (-E), and
    // skips installed packages (-S).
    Words call{"python3",
               "-SE",
               "-X",
               "pycache_prefix=" + options.filesFolder + "/../python",
               "tools/cities/stored_player.py",
               command == "start" ? "map" : "server",
               options.dataFolder};
    if (!options.player.empty()) call.push_back("name=" + options.player);
    // The words after the command go to the tool as they are: "start a b" for a player Oak ends in
    // "name=Oak a b". "start-stored" has the same words, so both launches pass the same ones.
    call.insert(call.end(), first.words.begin() + 1, first.words.end());
    if (RunProgram(std::move(call))) return std::nullopt;
    return "line " + std::to_string(first.number) + ": the stored player could not be made";
}

void KeepGraphics(const Options& options) {
    CopyGraphics(OwnGraphics(options), KeptGraphics(options));
}

void SkipDownloadPrompts() {
    game::MainContext& main = game::Main::Context();
    main.havePromptedForOffRails = main.havePromptedForPreload = main.havePromptedForEvent = true;
}

}  // namespace client
