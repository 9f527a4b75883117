/*
 * Runs a recorded battle through the game's own loop and compares the trace of this run with the
 * recorded one. PlayRecordedBattle starts the engine, opens the files and creates the game, in
 * this order, and PlayAndCompare does the rest. It first lets frames run until the simulation
 * does, since only then is the replay started.
 */
#include "client/ReplayRun.h"

#include <fmt/format.h>

#include <fstream>
#include <iterator>

#include "app/MainContext.h"
#include "battle/replay/RecordedBattle.h"
#include "battle/session/BattleMgr.h"
#include "battle/session/MainBattle.h"
#include "engine/App.h"
#include "engine/Device.h"
#include "services/devtools/ReplayTester.h"

namespace client {
namespace {

using namespace game;

// Gives up after a million frames or when the app quits, so that a battle that hangs still comes
// to an end. Asking once more at the end tells success from giving up.
template <class Condition>
bool RunFramesUntil(const Condition& isDone) {
    constexpr int MOST_FRAMES = 1'000'000;
    for (int frame = 0; frame < MOST_FRAMES && !isDone() && !engine::App::IsQuitting(); ++frame) engine::App::RunFrame();
    return isDone();
}

int RefuseReplay(const std::string& file, const char* why) {
    fmt::print(stderr, "{}: {}\n", file, why);
    return 2;
}

int PlayAndCompare(const std::string& file) {
    if (!RunFramesUntil(&Main::IsSimulationRunning)) return RefuseReplay(file, "the game didn't start");
    std::ifstream stream(file, std::ios::binary);
    if (!stream) return RefuseReplay(file, "there is no such file");
    const auto battle = RecordedBattle::FromText({std::istreambuf_iterator<char>(stream), {}});
    const std::shared_ptr<Replay> replay = battle ? battle->MakeReplay() : nullptr;
    if (!replay) return RefuseReplay(file, "this is no recorded battle");

    // Switched on before the replay starts, or the trace could miss the first steps.
    ReplayTester::EnableTrace(true);
    Main::StartReplay(replay, nullptr);
    RunFramesUntil([] { return !Main::IsInReplay() || BattleMgr::IsFinishingBattle(); });
    // The frames also stop when the replay is left early or the limit is reached. Such a trace is
    // incomplete, so it isn't compared.
    if (!BattleMgr::IsFinishingBattle()) return RefuseReplay(file, "the battle can't be played to its end");

    const BattleTrace& trace = *ReplayTester::Trace();
    fmt::print("{} steps, {} stars, {}% damage, state hash {:016x}\n", trace.LastStep(), BattleMgr::GetVictoryCount(),
               BattleMgr::GetDamagePercent(), trace.Hash());
    const std::string difference = battle->trace.FindDifference(trace);
    if (difference.empty()) return 0;
    fmt::print("The replay differs from the live battle: {}\n", difference);
    return 1;
}

}  // namespace

int PlayRecordedBattle(const Options& options) {
    engine::AppOptions app;
    app.renderer.mode = engine::RenderMode::None;
    app.manualTime = true;
    // One fixed step of game time passes in each frame, however long the frame takes to compute.
    app.frameSeconds = Main::FIXED_UPDATE_TIME;
    engine::App::Start(app);
    if (!options.dataFolder.empty()) engine::Device::SetDataFolder(options.dataFolder);
    Main::OpenFiles(options.filesFolder);
    Main::Create({});
    const int exitCode = PlayAndCompare(options.replay);
    engine::App::Stop();
    return exitCode;
}

}  // namespace client
