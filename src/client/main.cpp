/*
 * Starts the client in one of three ways: it plays a recorded battle, an ordinary game, or one
 * player's part of a script. The last two start the engine first, then set up the game through
 * StartGame, and stop the engine at the end. A script may take several runs of the program: the
 * exit code asks for the next one, while the next line and the clock are kept in the data folder.
 * With several players, the Party decides whose run may go on.
 */
#include <fmt/format.h>
#include <unistd.h>

#include <algorithm>
#include <csignal>
#include <fstream>

#include "app/Main.h"
#include "app/MainContext.h"
#include "client/CrashReport.h"
#include "client/LinkSocket.h"
#include "client/Options.h"
#include "client/ReplayRun.h"
#include "client/scenarios/Scenario.h"
#include "client/scenarios/ScenarioGame.h"
#include "client/scenarios/StoredPlayer.h"
#include "config/settings/GlobalVars.h"
#include "core/ApplicationHooks.h"
#include "core/UtilPlatform.h"
#include "core/io/JsonTrace.h"
#include "engine/App.h"
#include "engine/Clock.h"
#include "engine/Device.h"
#include "engine/SceneObject.h"
#include "engine/graphics/Renderer.h"
#include "liveops/events/EventSync.h"
#include "liveops/offers/OfferSync.h"
#include "liveops/rails/MainFirstTime.h"
#include "liveops/rails/RailsMgr.h"
#include "services/devtools/ReplayTester.h"
#include "services/platform/DeepLinkHandler.h"
#include "services/platform/GameReviewRatingMgr.h"
#include "services/platform/windows/TermsOfServiceWinController.h"
#include "social/alliance/DailyAllianceModel.h"
#include "ui/manager/WinMgr.h"
#include "ui/popups/NativeAlertView.h"

namespace client {
namespace {

// These exit codes tell ./play what the script wants next. The line to go on from is in the data folder.
constexpr int EXIT_RESTART = 64, EXIT_KILL = 65;

// A player reads what happened, and starts again from the popup. A script ends at once.
void QuitAfterError() {
    if (!game::WinMgr::IsActive(game::WindowId::confirmWin)) engine::App::Quit(1);
}

// Both callers have started the engine by now. Folders, files and switches are set before
// Main::Create, so that the game finds them in place when it is made.
void StartGame(const Options& options) {
    if (!options.dataFolder.empty()) engine::Device::SetDataFolder(options.dataFolder);
    engine::Device::SetLocalServer(!options.server.empty());
    game::Main::OpenFiles(options.filesFolder);
    game::NativeAlertView::Install();
    game::Util::SetDeveloperTools(options.developerTools);
    game::ReplayTester::EnableTrace(options.developerTools);
    game::GlobalVars::isToggleDeleteOn = options.developerTools;
    game::MainSettings settings;
    settings.mobileDebug = !options.server.empty();  // without a server the game runs by itself
    settings.serverAddress = options.server;
    settings.configPublicKey = options.configKey;
    game::Main::Create(settings);
    // Only a game without a script gets this hook; a script keeps the one that is already there.
    if (options.script.empty()) game::Application().Quit = QuitAfterError;
    engine::SceneObject::Create("Links")->AddComponent<LinkSocket>(engine::Device::DataFolder());
    // A run that goes on from a later line does not open the link a second time.
    if (!options.link.empty() && options.fromLine == 0) game::DeepLinkHandler::Open(options.link);
}

// A scenario always begins at the same time, so that no run meets another day's events. The next run with the same data
// goes on from where the last one ended: for the player and the server no time may run backwards.
// tests/scenarios/stored.py knows this time, too.
constexpr int64_t SCENARIO_START = 1'798'372'800'000;  // Sunday, 27 December 2026, noon

std::string ClockFile(const Options& options) {
    return options.dataFolder + "/clock";
}

int64_t ReadScenarioTime(const Options& options) {
    int64_t saved = 0;
    // If the file is missing or does not begin with a number, the reading fails and the scenario's
    // fixed start is used.
    return std::ifstream(ClockFile(options)) >> saved ? saved : SCENARIO_START;
}

void SaveScenarioTime(const Options& options, Party& party, double secondsAway) {
    // The time away is in seconds and the clock in milliseconds: 90.5 seconds add 90500. File and
    // party get the same number, so that the next run and the other players agree on it.
    const int64_t returns = engine::Clock::UtcMilliseconds() + static_cast<int64_t>(secondsAway * 1000);
    std::ofstream(ClockFile(options)) << returns << '\n';
    party.SetReturn(returns);
}

// Without pictures the game starts faster.
bool SavesPictures(const ScenarioScript& script) {
    return std::ranges::any_of(script.lines, [](const ScenarioLine& line) {
        // The word counts anywhere in a line, so that "try shot" is found too. Errands are listed
        // in a file of their own, where this search cannot see their pictures, so the command
        // alone is enough. Each line needs at least one word.
        return std::ranges::count(line.words, "shot") > 0 || line.words[0] == "errands" ||
               line.words[0] == "play-until-age";
    });
}

engine::AppOptions AppOptionsOf(const Options& options) {
    engine::AppOptions app;
    app.renderer = {options.headless ? engine::RenderMode::Offscreen : engine::RenderMode::Window,
                    options.width,
                    options.height,
                    "City",
                    false,
                    true};
    // Time stands under the program's control only if there is both a script and no window.
    // PlayLines looks at the same flag to decide whether the clock has to be saved.
    app.manualTime = app.drawsOnRequest = options.headless && !options.script.empty();
    return app;
}

int Play(const Options& options) {
    // Once the link has been handed over there is nothing left to do, so this ends before the
    // engine is started.
    if (!options.link.empty() && LinkSocket::HandOver(options.dataFolder, options.link)) return 0;
    engine::App::Start(AppOptionsOf(options));
    // A window was asked for but there is no renderer, so the game is not started at all. A
    // headless run is not held to this.
    if (!options.headless && engine::Renderer::Mode() == engine::RenderMode::None) {  // which has been reported
        engine::App::Stop();
        return 1;
    }
    StartGame(options);
    const int exitCode = engine::App::Run();
    engine::App::Stop();
    return exitCode;
}

// The same code as for wrong options in main. It is below EXIT_RESTART, so PlayScript counts it as
// a failure of the whole party.
int ReportProblem(const std::string& problem) {
    fmt::print(stderr, "{}\n", problem);
    return 2;
}

int ExitCodeOf(ScenarioEnd end) {
    switch (end) {
        case ScenarioEnd::Passed:
            return 0;
        case ScenarioEnd::Failed:
            return 1;
        case ScenarioEnd::Restart:
            return EXIT_RESTART;
        case ScenarioEnd::Kill:
            return EXIT_KILL;
    }
    // Reached only by a value outside the enumeration, which then counts as failed.
    return 1;
}

// A stored player's city is founded without the tutorial, whatever the script says.
bool SeesGuides(const ScenarioScript& script, const Options& options) {
    // If no line is left for this player the result is the number of lines, so it has to be
    // compared before it is used as an index.
    const size_t first = script.NextOf(options.player, static_cast<size_t>(options.fromLine));
    const bool isFounding = first < script.lines.size() && script.lines[first].words[0] == "start";
    return !isFounding && script.Has(options.player, "guides", script.lines.size());
}

// Plays from one start of the game to its end.
int PlayLines(const ScenarioScript& script, const Options& options, Party& party) {
    engine::AppOptions app = AppOptionsOf(options);
    app.hasPictures = !options.headless || SavesPictures(script);
    // The engine takes its first time from these options, so the party's start has to be in them
    // before App::Start.
    app.utcMilliseconds = party.StartTime();
    party.SetTime(app.utcMilliseconds);
    engine::App::Start(app);
    // These switches have to be set before StartGame makes the game. What the script does not
    // mention stays out of its way: guides are skipped, terms count as accepted, and offers,
    // events and the other questions are off.
    game::RailsMgr::skipAll = !SeesGuides(script, options);
    game::TermsOfServiceWinController::areAccepted = !script.Has(options.player, "terms", script.lines.size());
    game::GameReviewRatingMgr::isAsking = script.Has(options.player, "reviews", script.lines.size());
    game::OfferSync::isTakingPart = script.Has(options.player, "offers", script.lines.size());
    game::EventSync::isTakingPart = script.Has(options.player, "events", script.lines.size());
    game::Main::asksForNotifications = script.Has(options.player, "permissions", script.lines.size());
    game::DailyAllianceModel::isInviting = script.Has(options.player, "invitations", script.lines.size());
    // Begun before StartGame, so that what is exchanged during the start is recorded as well.
    if (!options.exchangesFile.empty()) game::JsonTrace::Start(options.exchangesFile);
    StartGame(options);
    auto* scenario = engine::SceneObject::Create("Scenario")->AddComponent<Scenario>(script, options, party);
    while (!scenario->End() && !engine::App::IsQuitting()) scenario->RunFrame();
    if (!scenario->End()) fmt::print(stderr, "The game quit before the script had ended.\n");
    // If the game quit by itself there is no end to read, and the run counts as failed.
    const int exitCode = ExitCodeOf(scenario->End().value_or(ScenarioEnd::Failed));
    std::ofstream(options.dataFolder + "/next-line") << scenario->NextLine() << '\n';
    game::JsonTrace::Stop();
    // After a kill neither Quit nor Stop is called, as both would close the game in an orderly
    // way.
    if (exitCode != EXIT_KILL) engine::App::Quit(exitCode);
    if (app.manualTime) SaveScenarioTime(options, party, scenario->SecondsAway());
    // Copied now because the scenario belongs to a scene object of the engine, and is not touched
    // any more once the engine has stopped.
    const size_t next = scenario->NextLine();
    if (exitCode != EXIT_KILL) engine::App::Stop();
    if (script.Has(options.player, "start", script.lines.size())) KeepGraphics(options);
    // The turn is passed last, when the clock has been saved and the next line told, so that the
    // next player does not start from old values.
    script.TellNextLine(party, next);
    party.Leave();
    party.PassTurn();
    // Comes after the turn has been passed, or the other players would go on waiting. The files
    // written above are already closed, as each stream ended with its own statement.
    if (exitCode == EXIT_KILL) ::_exit(EXIT_KILL);  // as a crash would: nothing is saved, nothing is closed
    return exitCode;
}

// Among several players the game starts only when this one's turn has come.
int PlayTurn(const ScenarioScript& script, const Options& options, Party& party) {
    const size_t first = script.NextOf(options.player, static_cast<size_t>(options.fromLine));
    // Return time and next line are told before waiting, since the other players' runs may depend
    // on them while this one stands still.
    party.SetReturn(ReadScenarioTime(options));
    script.TellNextLine(party, first);
    // With no line left, a player among others is done. A single player's game is still started,
    // for a script may have no lines to play.
    if (first == script.lines.size()) return party.IsShared() ? 0 : PlayLines(script, options, party);
    if (!party.WaitForTurn()) return 0;  // the client that has failed reports why
    // Has to happen before the game starts. The index is valid here, as the case without a line
    // has returned above.
    if (const auto problem = PrepareStoredPlayer(script.lines[first], options)) return ReportProblem(*problem);
    return PlayLines(script, options, party);
}

int PlayScript(const Options& options) {
    ScenarioScript script;
    if (const auto problem = script.Read(options.script)) return ReportProblem(*problem);
    // A script that names no players finds nothing in an empty list, so the seat is 0 and the
    // party has one place. If it does name some, this player must be among them, with a party file
    // and without a window.
    const auto seat = std::ranges::find(script.players, options.player);
    if (!script.players.empty() && (seat == script.players.end() || options.partyFile.empty() || !options.headless))
        return ReportProblem("A script with several players is run by ./play --headless.");
    Party party(options.partyFile, std::max<size_t>(1, script.players.size()),
                static_cast<size_t>(seat - script.players.begin()));
    const int exitCode = PlayTurn(script, options, party);
    // Restart and kill, 64 and 65, are wishes of the script and no failures. Codes such as 1 and 2
    // tell the others to stop waiting.
    if (exitCode != 0 && exitCode < EXIT_RESTART) party.Fail();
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
    client::ReportCrashes();
    // The handler does nothing but raise another signal, which POSIX allows inside a handler.
    // Hanging up thus takes the same way out as being terminated.
    std::signal(SIGHUP, [](int) { std::raise(SIGTERM); });  // whoever closes the terminal loses nothing either
    client::WatchConsole(options.developerTools);
    // A replay goes first: if a script is given as well, it is not played.
    if (!options.replay.empty()) return client::PlayRecordedBattle(options);
    return options.script.empty() ? client::Play(options) : client::PlayScript(options);
}
