/*
 * Runs small named scripts, the errands, in turn within a scenario, and remembers in the data
 * folder how often each was tried and done. The "errands" command reads the list and the record,
 * then runs the errand that has waited longest, as many times as it was told. The record is saved
 * after each one, so that a later command or a restarted game goes on with the others. A condition
 * reads the same record to count what has been done.
 */
#include "client/scenarios/CityErrands.h"

#include <fmt/format.h>
#include <fmt/ranges.h>

#include <algorithm>
#include <fstream>

#include "client/scenarios/CityHabits.h"
#include "client/scenarios/ScenarioGame.h"
#include "config/tags/Tag.h"
#include "world/entity/EntityController.h"
#include "world/upgrades/UpgradeHelper.h"

namespace client {
namespace {

// Each line holds name, last turn, tries and times done, parted by spaces, so a name must not
// contain one.
std::string RecordFile(const Scenario& scenario) {
    return scenario.GetOptions().dataFolder + "/errands";
}

// "try" runs a line that may fail, such as one that closes a warning that only sometimes appears.
engine::Task TryCommand(Scenario& scenario, Words words) {
    return Try(scenario, {words.begin() + 1, words.end()});
}

// Known as a command only to give a clear message when an errand stands in the main script.
engine::Task RefuseErrand(Scenario& scenario, Words) {
    co_return scenario.Fail("errands are listed in a file of their own");
}

engine::Task RunErrands(Scenario& scenario, Words words) {
    co_await CloseWindows(scenario);
    Errands errands(scenario, words[1]);
    co_await errands.Run(static_cast<int>(Number(words[2])));
}

Answer CountErrands(const Scenario& scenario, const Words& words) {
    std::ifstream record(RecordFile(scenario));
    std::vector<std::string> missing;
    std::string name;
    int number = 0;
    // Stops at the first line that does not have all four values; without a record nothing is
    // counted. An errand done several times still counts once.
    for (int turn = 0, tries = 0, done = 0; record >> name >> turn >> tries >> done;) {
        number += done > 0;
        if (done == 0) missing.push_back(fmt::format("{} (tried {} times)", name, tries));
    }
    Answer answer = Compare(number, words[2], words[3]);
    answer.found += fmt::format("; never done: {}", fmt::join(missing, ", "));
    return answer;
}

const Commands ERRAND_COMMANDS = {
    {"errand NAME [KIND]", RefuseErrand},
    {"errands FILE N", RunErrands},
    {"try COMMAND ...", TryCommand},
};
const Conditions ERRAND_CONDITIONS = {{"errands done =|>=|<= N", CountErrands}};

}  // namespace

Errands::Errands(Scenario& scenario, const std::string& file) : m_scenario(scenario) {
    ScenarioScript script;
    if (const auto problem = script.Read(scenario.GetOptions().FromCaller(file))) scenario.Fail(*problem);
    for (const ScenarioLine& line : script.lines) {
        // Lines up to the next "errand" belong to the one before. Those ahead of the first errand
        // are dropped.
        if (line.words[0] == "errand") {
            auto& errand = m_errands.emplace_back(Errand{.name = line.words[1]});
            if (line.words.size() > 2) errand.needs = game::Tag::GetTagFromString(line.words[2]);
        } else if (!m_errands.empty()) {
            m_errands.back().lines.push_back(line);
        }
    }
    std::ifstream record(RecordFile(scenario));
    Errand last;
    while (record >> last.name >> last.lastTurn >> last.tries >> last.done) {
        // Counts on from the highest turn on record, even that of an errand no longer listed, so
        // that new turns are later than all old ones.
        m_turn = std::max(m_turn, last.lastTurn);
        const auto errand = std::ranges::find(m_errands, last.name, &Errand::name);
        if (errand == m_errands.end()) continue;
        errand->lastTurn = last.lastTurn;
        errand->tries = last.tries;
        errand->done = last.done;
    }
}

void Errands::Save() const {
    // Opening the stream empties the file, so the whole list is written each time.
    std::ofstream record(RecordFile(m_scenario));
    for (const Errand& one : m_errands)
        record << fmt::format("{} {} {} {}\n", one.name, one.lastTurn, one.tries, one.done);
}

bool Errands::IsPossible(const Errand& errand) {
    if (errand.needs == game::TagEnum::NULL_TAG) return true;
    const game::EntityController* entity = FindEntity(game::Tag::GetStringFromTag(errand.needs));
    if (!entity) return false;
    const auto* levels = entity->Get<game::UpgradeHelper>();
    // A building under construction or being upgraded cannot serve an errand. One without levels
    // only has to exist.
    return !levels || (levels->GetLevel() > 0 && !levels->IsUpgrading());
}

engine::Task Errands::Run(int count) {
    for (int i = 0; i < count && m_scenario.Problem().empty(); ++i) {
        Errand* next = nullptr;
        // The lowest last turn wins, and among equals the first in the file: with turns 4, 2 and 2
        // the second errand is chosen. One that is not possible now keeps its turn and is asked
        // again next time.
        for (Errand& errand : m_errands)
            if ((!next || errand.lastTurn < next->lastTurn) && IsPossible(errand)) next = &errand;
        if (!next) co_return;
        co_await Run(*next);
    }
}

engine::Task Errands::Run(Errand& errand) {
    // Marked before it is run, so that an errand that fails also goes to the back and does not
    // block the others.
    errand.lastTurn = ++m_turn;
    ++errand.tries;
    std::string reason;
    co_await CloseWindows(m_scenario);
    if (errand.needs != game::TagEnum::NULL_TAG)
        co_await Try(m_scenario, {"look-at", game::Tag::GetStringFromTag(errand.needs)}, &reason);
    for (const ScenarioLine& line : errand.lines) {
        co_await Try(m_scenario, line.words, &reason);
        // One failed line ends the errand, as the next ones build on it. This does not fail the
        // scenario; a problem of the scenario itself also ends the loop in Run.
        if (!reason.empty() || !m_scenario.Problem().empty()) break;
        co_await Scenario::Skip(0.7);
    }
    errand.done += reason.empty() && m_scenario.Problem().empty();
    fmt::print("      errand {}: {}\n", errand.name, reason.empty() ? "done" : reason);
    // Output still in the buffer would be lost if the scenario later ends the process through
    // _exit.
    std::fflush(stdout);
    Save();
    co_await CloseWindows(m_scenario);
}

}  // namespace client
