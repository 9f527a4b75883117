#include "client/scenarios/Scenario.h"

#include <fmt/format.h>

#include <algorithm>
#include <array>
#include <chrono>
#include <thread>

#include "app/Main.h"
#include "client/CrashReport.h"
#include "client/scenarios/StoredPlayer.h"
#include "config/settings/GlobalVars.h"
#include "content/bundles/BundleMgr.h"
#include "engine/App.h"
#include "engine/Clock.h"
#include "engine/net/Http.h"
#include "server/ServerHVMREST.h"

namespace client {
namespace {

// Long waits pass in long frames, so that a day takes seconds. While the server owes an answer the frames are short:
// otherwise the server would seem slow, and the game would save less often.
constexpr double LONG_FRAME = 0.26;
// A look at the books takes longer than a frame. While nothing is tapped, one in so many frames is enough.
constexpr int QUIET_FRAMES = 8;

bool IsServerAsked() {
    return game::ServerHVMREST::GetQueueSize() > 0;
}

}  // namespace

Scenario::Scenario(const ScenarioScript& script, const Options& options, Party& party)
    : m_script(script),
      m_options(options),
      m_party(party),
      m_next(script.NextOf(options.player, static_cast<size_t>(options.fromLine))),
      m_isStoredPlayer(script.Has(options.player, "start", script.lines.size())) {}

void Scenario::Start() {
    m_start = engine::Clock::RealTime();
    if (HasRun("books")) OpenBooks();
    StartTask(Play());
}

void Scenario::OpenBooks() {
    if (!m_books) m_books.emplace().Load(BooksFile());
}

void Scenario::LateUpdate(float) {
    // A player who waits isn't idle, even if the server's answer sets the clock forward.
    game::GlobalVars::ForceDisableIdle = !m_isAway;
    if (!m_isAway) game::GlobalVars::lastInputTime = game::Main::GetLocalTime();
    if (m_isStoredPlayer) SkipDownloadPrompts();
    if (!m_books || !m_problem.empty()) return;
    const bool isQuiet = m_isIdle || engine::App::FrameSeconds() >= LONG_FRAME;
    m_framesUnseen = isQuiet ? (m_framesUnseen + 1) % QUIET_FRAMES : 0;
    if (m_framesUnseen != 0) return;
    if (const auto problem = m_books->Check()) {
        m_areBooksWrong = true;
        Fail("the books: " + *problem);
    }
}

bool Scenario::IsServerAnswering() const {
    return engine::Http::Fetch({.url = m_options.server + "/krb/ping", .timeout = 5}).IsOk();
}

// After a crash of the server, the game runs without it until it has started again, but for a few seconds at most,
// however busy the machine is.
void Scenario::AwaitServer() {
    constexpr double LONGEST_OUTAGE = 3;
    while (m_crash && !IsServerAnswering()) {
        std::this_thread::sleep_for(std::chrono::duration<double>(engine::App::FrameSeconds()));
        if (engine::Clock::RealTime() < *m_crash + LONGEST_OUTAGE) return;
    }
    m_crash.reset();
}

// An idle player follows the others' time.
void Scenario::RunFrame() {
    if (!m_party.WaitForTurn()) return Stop(ScenarioEnd::Failed);
    if (m_crash) AwaitServer();
    const double behind = static_cast<double>(m_party.Time() - engine::Clock::UtcMilliseconds()) / 1000;
    if (m_isIdle && behind >= LONG_FRAME && !IsServerAsked())
        engine::Clock::Advance(LONG_FRAME - engine::App::FrameSeconds());
    engine::App::RunFrame();
    m_party.SetTime(engine::Clock::UtcMilliseconds());
    if (!m_end) m_party.PassTurn();
}

// What a finger aims at or a script expects may need a moment: a window opens, an answer arrives.
engine::Task Scenario::RunLine(Words words) {
    static constexpr std::array PATIENT{"tap", "double-tap", "hold", "tap-cell", "hold-cell", "expect"};
    constexpr double PATIENCE = 3;
    const auto run = FindCommand(words)->run;
    const bool isPatient = std::ranges::count(PATIENT, words[0]) > 0;
    const double end = engine::Clock::RealTime() + PATIENCE;
    co_await run(*this, words);
    while (isPatient && !m_problem.empty() && !m_areBooksWrong && engine::Clock::RealTime() < end) {
        m_problem.clear();
        co_await engine::NextFrame();
        co_await run(*this, words);
    }
}

// A restarted game goes on once the city shows. A script that expects something else waits for it itself.
engine::Task Scenario::AwaitCity() {
    constexpr double LONGEST_LOADING = 60;
    const bool isRestart = m_options.fromLine > 0 && m_next < m_script.lines.size();
    if (!isRestart || m_script.lines[m_next].words[0] == "wait-for") co_return;
    co_await WaitFor({"window", "LoadingWin", "closed"}, LONGEST_LOADING);
    if (!m_areBooksWrong) m_problem.clear();  // the next line says what is wrong
}

engine::Task Scenario::Play() {
    co_await AwaitCity();
    while (!m_end) {
        m_script.TellNextLine(m_party, m_next);
        m_isIdle = true;
        while (!m_party.AreOthersPast(m_script.AfterOf(m_next))) co_await engine::NextFrame();
        m_isIdle = false;
        if (m_next == m_script.lines.size()) break;
        m_current = m_next;
        const ScenarioLine& line = m_script.lines[m_next];
        m_next = m_script.NextOf(m_options.player, m_next + 1);
        fmt::print("{:>4}  {}{}\n", line.number, line.player.empty() ? "" : "(" + line.player + ") ", line.text);
        std::fflush(stdout);
        SetScriptLine(line.number);
        co_await RunLine(line.words);
        if (m_problem.empty()) continue;
        fmt::print(stderr, "line {}: {}\n      {}\n", line.number, line.text, m_problem);
        Stop(ScenarioEnd::Failed);
    }
    if (m_books) m_books->Save(BooksFile());
    if (m_end) co_return;
    if (!m_problem.empty()) fmt::print(stderr, "after the last line of {}: {}\n", m_options.player, m_problem);
    Stop(m_problem.empty() ? ScenarioEnd::Passed : ScenarioEnd::Failed);
}

void Scenario::Stop(ScenarioEnd end, double secondsAway) {
    m_end = end;
    m_secondsAway = secondsAway;
}

void Scenario::ExpectServer() {
    m_crash = engine::Clock::RealTime();
}

void Scenario::StopAndRepeat(ScenarioEnd end, double secondsAway) {
    m_next = m_current;
    Stop(end, secondsAway);
}

double Scenario::Seconds() const {
    return engine::Clock::RealTime() - m_start;
}

engine::Task Scenario::Wait(double seconds) {
    constexpr double LAST_SECONDS = 1;
    const double end = engine::Clock::RealTime() + seconds;
    if (seconds > 2 * LAST_SECONDS) co_await Skip(seconds - LAST_SECONDS);
    co_await engine::RealSeconds(end - engine::Clock::RealTime());
}

engine::Task Scenario::Skip(double seconds) {
    const double end = engine::Clock::RealTime() + seconds;
    const double usual = engine::App::FrameSeconds();
    while (engine::Clock::IsManual() && engine::Clock::RealTime() < end) {
        engine::App::SetFrameSeconds(IsServerAsked() ? usual : LONG_FRAME);
        co_await engine::NextFrame();
    }
    engine::App::SetFrameSeconds(usual);
}

engine::Task Scenario::WaitFor(Words condition, double seconds) {
    const double end = engine::Clock::RealTime() + seconds;
    const auto ask = FindCondition(condition)->ask;
    const bool needsRealTime = game::BundleMgr::IsDownloading();  // it works no faster when the scenario's time flies
    Answer answer = ask(*this, condition);
    while (!answer.holds && engine::Clock::RealTime() < end) {
        if (needsRealTime) std::this_thread::sleep_for(std::chrono::milliseconds(2));
        co_await engine::NextFrame();
        answer = ask(*this, condition);
    }
    if (!answer.holds) Fail(answer.found + fmt::format(", still after {} seconds", seconds));
}

// clang-format off
static const Commands FLOW_COMMANDS = {
    {"wait SECONDS", [](Scenario&, Words words) { return Scenario::Wait(Number(words[1])); }},
    {"wait-for CONDITION WORD ...", [](Scenario& scenario, Words words) {
        return scenario.WaitFor({words.begin() + 1, words.end() - 1}, Number(words.back()));
    }},
    {"expect CONDITION ...", [](Scenario& scenario, Words words) -> engine::Task {
        words.erase(words.begin());
        const Answer answer = FindCondition(words)->ask(scenario, words);
        if (!answer.holds) scenario.Fail(answer.found);
        co_return;
    }},
    {"restart [SECONDS]", [](Scenario& scenario, Words words) -> engine::Task {
        co_return scenario.Stop(ScenarioEnd::Restart, words.size() > 1 ? Number(words[1]) : 0);
    }},
    {"kill", [](Scenario& scenario, Words) -> engine::Task { co_return scenario.Stop(ScenarioEnd::Kill); }},
    {"idle-time on|off", [](Scenario& scenario, Words words) -> engine::Task {
        co_return scenario.SetAway(words[1] == "on");
    }},
    {"books", [](Scenario& scenario, Words) -> engine::Task { co_return scenario.OpenBooks(); }},
};
// clang-format on

}  // namespace client
