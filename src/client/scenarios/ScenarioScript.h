#pragma once

#include <optional>
#include <string>
#include <vector>

#include "core/collections/Registry.h"
#include "engine/Task.h"

// The language of scenarios (docs/scenarios.md). A feature adds commands and conditions by a table in a source file of
// its own in this folder.
//
// A form such as "hold NAME SECONDS" is both the help text and the grammar. A word in capitals matches any word, or any
// number if it is N, X, Y, SECONDS or the like. "a|b" matches one of these words. "[WORD]" may be missing at the end,
// and "..." matches all further words.
namespace client {

class Party;
class Scenario;
using Words = std::vector<std::string>;

struct Command {
    const char* form;
    engine::Task (*run)(Scenario& scenario, Words words);  // words[0] is the command's name
};
using Commands = game::Registry<Command>;

struct Answer {
    bool holds = false;
    std::string found;  // reported when the condition doesn't hold
};
struct Condition {
    const char* form;
    Answer (*ask)(const Scenario& scenario, const Words& words);
};
using Conditions = game::Registry<Condition>;

// Null when the words match no form.
const Command* FindCommand(const Words& words);
const Condition* FindCondition(const Words& words);

// The value of a word that a form has matched as a number.
double Number(const std::string& word);
// Compares by "=", ">=" or "<=".
Answer Compare(double found, const std::string& sign, const std::string& wanted);

struct ScenarioLine {
    int number = 0;  // in the file
    std::string text;
    Words words;
    std::string player;  // empty in a script for one player
    size_t after = 0;    // it starts once all lines before this index are done
};

struct ScenarioScript {
    Words players;  // empty in a script for one player
    std::vector<ScenarioLine> lines;

    // Returns what is wrong, and where, when the script can't be read.
    std::optional<std::string> Read(const std::string& path);
    // The index of the player's first line from `from` on; the number of lines when there is none.
    size_t NextOf(const std::string& player, size_t from) const;
    // All lines before this index are done when the line begins. After the last line a player stays until the others
    // are done, too.
    size_t AfterOf(size_t line) const { return line < lines.size() ? lines[line].after : lines.size(); }
    void TellNextLine(Party& party, size_t line) const;
    // Whether the player has this command before the index `end`.
    bool Has(const std::string& player, const std::string& command, size_t end) const;
};

}  // namespace client
