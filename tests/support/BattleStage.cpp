/*
 * Runs battles of the whole game inside a test process, without a renderer and on manual time. The
 * first stage starts the game and later ones reuse it, so the constructor resets pace, errors and
 * spells, and the destructor goes home. A test fills the map, Begin saves it and starts an attack
 * on it, inputs and steps drive the fight, and End records it. CompareWithReplay then plays the
 * recording and compares the traces of both runs.
 */
#include "support/BattleStage.h"

#include <fmt/format.h>
#include <unistd.h>

#include <filesystem>
#include <stdexcept>

#include "app/MainContext.h"
#include "app/loading/WinMgrLoading.h"
#include "app/simulation/MainSimulation.h"
#include "battle/army/TroopMgr.h"
#include "battle/session/MainBattle.h"
#include "battle/tactics/SpellConfig.h"
#include "battle/tactics/SpellMgr.h"
#include "core/io/UtilFiles.h"
#include "core/io/UtilJson.h"
#include "core/log/DBG.h"
#include "engine/App.h"
#include "engine/Clock.h"
#include "engine/Device.h"
#include "liveops/rails/RailsMgr.h"
#include "player/PlayerModel.h"
#include "presentation/input/GameInputArbitrator.h"
#include "services/devtools/ReplayTester.h"
#include "world/entity/EntityController.h"
#include "world/entity/TagQuery.h"

namespace tests {
namespace {

using namespace game;

constexpr const char* STAGED_MAP = "staged-battle";
constexpr int32_t ATTACKER_ID = 7;

// The limit on frames keeps a condition that never comes true from hanging the tests. The
// condition is asked before each frame, so one that already holds runs none, and once more at the
// end for the result.
bool RunFramesUntil(const std::function<bool()>& isDone) {
    constexpr int MOST_FRAMES = 200'000;
    for (int frame = 0; frame < MOST_FRAMES && !isDone(); ++frame) engine::App::RunFrame();
    return isDone();
}

// The process id keeps test processes that run side by side out of each other's saves.
std::filesystem::path StageFolder() {
    return std::filesystem::temp_directory_path() / ("citygame-stage-" + std::to_string(::getpid()));
}

void StartGame() {
    if (Main::GetInstance()) return;
    engine::AppOptions options;
    options.renderer.mode = engine::RenderMode::None;
    options.manualTime = true;
    options.utcMilliseconds = 1'800'000'000'000;
    engine::App::Start(options);
    engine::Device::SetDataFolder(StageFolder());
    // The game's errors are collected for the tests to inspect; lesser messages are dropped.
    DBG::SetConsole([](DBG::LogSeverity severity, const std::string& text) {
        const bool isHaste = text.find("HIGH GC DENSITY") != text.npos;  // tests change worlds within a few steps
        if (severity >= DBG::ERROR && !isHaste) BattleStage::Errors().push_back(text);
    });
    Main::OpenFiles(BUILD_DIR "/data");
    RailsMgr::skipAll = true;
    Main::Create({});
    // The city runs before the loading screens are gone, but lifting them later would disturb the first test.
    const auto isStarted = [] {
        return Main::IsSimulationRunning() && !WinMgr::IsLoadingWinActive() && !WinMgr::IsLoadingGlobeWinActive();
    };
    const bool hasStarted = RunFramesUntil(isStarted);
    // Registered after the start, to run before the game's static state is gone: closing windows need it.
    std::atexit([] {
        engine::App::Stop();
        std::filesystem::remove_all(StageFolder());
    });
    // Checked only now, so that the exit handler is already registered and also cleans up after a
    // failed start.
    if (!hasStarted) throw std::runtime_error("the game didn't start");
    Main::pm()->id({ATTACKER_ID, "Attacker"});
}

}  // namespace

BattleStage::BattleStage(int age) {
    StartGame();
    SetPace({});
    // Cleared after the start, so that a stage doesn't answer for messages from the start or from
    // an earlier stage.
    Errors().clear();
    ReplayTester::EnableTrace(true);
    Main::pm()->attribs.Set(PlayerModel::ATTRIB_AGE, std::to_string(age));
    Main::pm()->ResetSpells();
    map = Util::JsonDeserialize(
        fmt::format(R"({{"player":{{"stats":{{}},"attribs":{{"AGE":"{}"}},"objblob_ver":570}},"entities":[]}})", age));
}

BattleStage::~BattleStage() {
    GoHome();
}

// The script's path is relative, so the process must run in the folder that contains tools.
std::vector<JsonValue> BattleStage::Generate(const std::string& script, const std::vector<std::string>& arguments) {
    std::string command = "python3 -B tools/cities/" + script;
    for (const std::string& argument : arguments) command += " " + argument;
    FILE* output = ::popen(command.c_str(), "r");
    std::vector<JsonValue> lines;
    // getline allocates this buffer and enlarges it when needed. One free after the loop is
    // enough, even if nothing was read.
    char* line = nullptr;
    size_t capacity = 0;
    while (output && ::getline(&line, &capacity, output) > 0) lines.push_back(Util::JsonDeserialize(line));
    std::free(line);
    // A missing or surplus line counts as a failure too, because callers match results to
    // arguments by position.
    if (!output || ::pclose(output) != 0 || lines.size() != arguments.size())
        throw std::runtime_error(script + " failed");
    return lines;
}

std::vector<JsonValue> BattleStage::GenerateCities(const std::vector<CityPlan>& plans) {
    std::vector<std::string> arguments;
    for (const CityPlan& plan : plans)
        arguments.push_back(fmt::format("{},{},{},{}", plan.age, plan.fullness, plan.lag, plan.seed));
    return Generate("print_cities.py", arguments);
}

// The level given here overrides one in `saves`, while other entries of statsHelper stay.
void BattleStage::Add(TagEnum kind, engine::Vector3 place, int level, const std::string& saves) {
    JsonValue data = Util::JsonDeserialize(saves);
    if (!data.Has("statsHelper")) data.Set("statsHelper", JsonValue::MakeMap());
    data.Entry("statsHelper").Set("level", level);
    // Ids follow the number of entities already on the map: 20000 for the first on an empty map,
    // then 20001.
    data.Set("uniqueId", 20'000 + map["entities"].Count());
    const JsonValue body = JsonValue::MakeMap({{"positionX", place.x}, {"positionY", place.y}, {"positionZ", 0}});
    map.Entry("entities")
        .Append(JsonValue::MakeMap(
            {{"entityId", ToText(kind)},
             {"components",
              JsonValue::MakeList({JsonValue::MakeMap({{"componentType", "I2"}, {"data", body}}),
                                   JsonValue::MakeMap({{"componentType", "EntityController"}, {"data", data}})})}}));
}

// Count and level replace what the player had. The missile stat is added only while its total is
// 0, so repeated calls don't pile it up.
void BattleStage::GiveTactic(TagEnum tactic, int count, int level) {
    Main::pm()->GetSpellInventory().Set(tactic, count);
    Main::pm()->SetSpellLevel(tactic, level);
    // At home a building gives these.
    if (tactic == TagEnum::offensive_missile && Main::pm()->GetTotalStat(TagEnum::NUM_MISSILES) == 0)
        Main::pm()->SimAdd(TagEnum::NUM_MISSILES, 3);
}

bool BattleStage::Begin(int32_t seed) {
    GoHome();
    // Without this, End would return the recording of the previous battle.
    m_recorded.reset();
    // The digests are part of the map, so they have to be added before it is written.
    Util::AddMapDigests(map);
    Util::saveToFile(Util::JsonSerialize(map), STAGED_MAP, "");
    Main::StartFakeMultiplayerAttack(STAGED_MAP, seed);
    RunFramesUntil(&Main::IsSimulationRunning);
    // A running simulation doesn't prove that the map was accepted, since the home city runs one
    // too.
    if (!Main::IsInAttackState()) return false;
    TroopMgr::GatherTroopsPredefined(tray, trayLevels, false);
    return true;
}

// The engine takes the length of a frame, not the rate: the default of 1 / 0.13 frames per second
// gives 0.13 seconds.
void BattleStage::SetPace(Pace pace) {
    engine::App::SetFrameSeconds(1 / pace.framesPerSecond);
    engine::Clock::SetTimeScale(pace.speed);
}

// Summoning bypasses the tray, so the start of the attack is reported here. That happens even with
// a count of 0.
void BattleStage::Drop(TagEnum kind, engine::Vector3 place, int level, int count) {
    for (int i = 0; i < count; ++i)
        GameInputArbitrator::SummonTroop(TroopModel(kind, level, Main::pm()->GetNation(), 1), place);
    BattleMgr::SetPlayerStartAttack();
}

// Exactly one of the two selections is set and the other is emptied, so a choice from an earlier
// tap can't take part in this one.
void BattleStage::Tap(TagEnum troopOrTactic, engine::Vector3 place) {
    const bool isTactic = SpellConfig::Get(troopOrTactic) != nullptr;
    SpellMgr::ActiveSpell(isTactic ? troopOrTactic : TagEnum::NULL_TAG);
    TroopMgr::SetActiveTroopType(isTactic ? TagEnum::NULL_TAG : troopOrTactic);
    GameInputArbitrator::DoBattleAction(place);
}

// Counts fixed updates, not frames. If a frame holds several updates, this may end a little past
// the target.
void BattleStage::Step(int steps) {
    const int32_t last = Main::GetFixedUpdateCount() + steps;
    RunFramesUntil([last] { return Main::GetFixedUpdateCount() >= last; });
}

// Rounded up, so that a part of an update still runs a whole one.
void BattleStage::Run(double seconds) {
    Step(static_cast<int>(std::ceil(seconds / Main::FIXED_UPDATE_TIME)));
}

// The condition is asked before each step, and again at the end so that success in the very last
// step counts.
bool BattleStage::RunUntil(const std::function<bool()>& isDone, double mostSeconds) {
    for (double seconds = 0; seconds < mostSeconds && !isDone(); seconds += Main::FIXED_UPDATE_TIME) Step();
    return isDone();
}

EntityController* BattleStage::Find(TagEnum kind, int index) {
    // The index goes down only at a match, because && stops at the first false test: index 1 skips
    // one match and returns the second.
    for (const Main::EntityRef& entity : Main::GetObjectsInSimulation())
        if (entity && entity->InSimulation && entity->entityId == kind && index-- == 0) return entity.Get();
    return nullptr;
}

int BattleStage::Count(TagEnum tag) {
    return TagQuery::All(tag).Count();
}

// The first call ends the battle and keeps the recording; later calls return the same one. The
// reference holds until the next Begin or the end of the stage.
const RecordedBattle& BattleStage::End() {
    if (m_recorded) return *m_recorded;
    BattleMgr::FinishBattle(true);
    return m_recorded.emplace(RecordedBattle::OfCurrentBattle());
}

bool BattleStage::StartReplay(const RecordedBattle& battle) {
    GoHome();
    Main::Context().storagesChanged = false;  // without a server, loot is never saved
    Main::StartReplay(battle.MakeReplay(), nullptr);
    RunFramesUntil(&Main::IsSimulationRunning);
    return Main::IsInReplay();
}

std::string BattleStage::CompareWithReplay(Pace pace) {
    // End comes first, as the recording must be taken before the replay replaces the live battle.
    if (!StartReplay(End())) return "the replay didn't start";
    RunFramesUntil([pace] {
        SetPace(pace);  // in every frame, because the replay's window sets speeds of its own
        return BattleMgr::IsFinishingBattle() || !Main::IsInReplay();
    });
    SetPace({});
    // End returns the kept recording here, so the live trace is compared with the one that the
    // replay has just left in ReplayTester.
    return End().trace.FindDifference(*ReplayTester::Trace());
}

void BattleStage::GoHome() {
    if (Main::IsAtPeacefulHome()) return;
    bool isHome = false;
    Main::GoHomeFromBattle([&isHome] { isHome = true; });
    // The destructor calls this, where an exception would end the program anyway. Aborting also
    // keeps the callback from outliving the local flag that it refers to.
    if (!RunFramesUntil([&isHome] { return isHome; })) std::abort();
}

std::vector<std::string>& BattleStage::Errors() {
    // Never deleted, so that errors logged while the process shuts down still have a place to go.
    static auto* errors = new std::vector<std::string>;
    return *errors;
}

}  // namespace tests
