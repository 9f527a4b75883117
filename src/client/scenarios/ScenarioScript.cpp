/*
 * Turns a script into lines that name their player, their words and the lines they wait for, and
 * refuses it at the first line that fits no form. SplitWords cuts a line, ScriptReader handles the
 * players and the marks before a command, and CheckCommand compares the rest with the registered
 * forms. FindCommand and FindCondition use the same search, so a form decides both what is
 * accepted and what is found to run. The other methods of ScenarioScript look lines up by player
 * and index.
 */
#include "client/scenarios/ScenarioScript.h"

#include <fmt/format.h>
#include <fmt/ranges.h>

#include <algorithm>
#include <charconv>
#include <cmath>
#include <fstream>

#include "client/scenarios/Party.h"

namespace client {
namespace {

using Problem = std::optional<std::string>;

// The capitals that demand a number; others accept any word.
constexpr std::string_view NUMBER_WORDS[] = {"N", "X", "Y", "TO_X", "TO_Y", "SECONDS", "FACTOR", "SEED", "SIZE"};

Words SplitWords(const std::string& text) {
    Words words;
    for (size_t i = 0; i < text.size();) {
        if (text[i] == ' ' || text[i] == '\t') {
            ++i;
        } else if (text[i] == '#' && (i == 0 || text[i - 1] == ' ')) {
            // A comment starts only at the line's beginning or after a space, so "a#b" stays one
            // word.
            break;
        } else if (text[i] == '"') {
            // Quotes keep spaces and may hold nothing. Without a closing quote the word runs to
            // the end of the line.
            const size_t end = std::min(text.find('"', i + 1), text.size());
            words.push_back(text.substr(i + 1, end - i - 1));
            i = end + 1;
        } else {
            const size_t end = std::min(text.find_first_of(" \t", i), text.size());
            words.push_back(text.substr(i, end - i));
            i = end;
        }
    }
    return words;
}

std::optional<double> ToNumber(const std::string& text) {
    double value = 0;
    const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), value);
    // The whole word must be a finite number, so "2s", "inf" and an empty word are refused.
    if (error != std::errc{} || end != text.data() + text.size() || !std::isfinite(value)) return std::nullopt;
    return value;
}

bool MatchesWord(std::string form, const std::string& word) {
    if (form.starts_with('[')) form = form.substr(1, form.size() - 2);
    if (std::ranges::count(NUMBER_WORDS, form) > 0) return ToNumber(word).has_value();
    if (std::isupper(static_cast<unsigned char>(form[0]))) return true;
    // Bars around both sides allow whole alternatives only: ">=" is sought as "|>=|" in
    // "|=|>=|<=|", and ">" isn't found. A word with a bar of its own is refused, as "=|>=" would
    // otherwise match across two alternatives.
    return word.find('|') == word.npos && ('|' + form + '|').find('|' + word + '|') != form.npos;
}

bool Matches(const char* form, const Words& words) {
    const Words parts = SplitWords(form);
    for (size_t i = 0; i < parts.size(); ++i) {
        // Comes before the length check, so "start ..." also matches "start" alone.
        if (parts[i] == "...") return true;
        // Only the first part without a word is looked at, so optional parts must come last.
        // "random 7 60" ends at "[NAME]" and matches.
        if (i == words.size()) return parts[i].starts_with('[');
        if (!MatchesWord(parts[i], words[i])) return false;
    }
    return words.size() == parts.size();
}

template <class Table>
auto* FindRow(const Words& words) {
    // The first matching row wins; null means that there is none.
    const auto found = std::ranges::find_if(Table::Rows(), [&](const auto& row) { return Matches(row.form, words); });
    return found == Table::Rows().end() ? nullptr : &*found;
}

// Lists the forms that begin as the words do, or all forms if there is none.
template <class Table>
Problem CheckForm(const Words& words) {
    if (FindRow<Table>(words)) return std::nullopt;
    std::vector<std::string_view> all, similar;
    for (const auto& row : Table::Rows()) {
        all.emplace_back(row.form);
        if (!words.empty() && MatchesWord(SplitWords(row.form)[0], words[0])) similar.emplace_back(row.form);
    }
    return fmt::format("expected: {}", fmt::join(similar.empty() ? all : similar, ", or "));
}

Problem CheckCommand(const Words& words) {
    if (const Problem problem = CheckForm<Commands>(words)) return problem;
    // What follows "try" must be a full command itself, so it goes through the same checks.
    if (words[0] == "try") return CheckCommand({words.begin() + 1, words.end()});
    if (words[0] == "expect") return CheckForm<Conditions>({words.begin() + 1, words.end()});
    if (words[0] != "wait-for") return std::nullopt;
    // The last word is the time and those between are the condition: "wait-for crews >= 2 30"
    // checks "crews >= 2" and the number 30.
    if (!ToNumber(words.back())) return "expected: wait-for CONDITION SECONDS";
    return CheckForm<Conditions>({words.begin() + 1, words.end() - 1});
}

// Handles the lines that say who plays, and turns the others into the script's lines.
class ScriptReader {
  public:
    explicit ScriptReader(ScenarioScript& script) : m_script(script) {}

    Problem Read(ScenarioLine line) {
        // Refers to the copy in `line`, so the changes below reach the stored line but not the
        // caller's. There must be at least one word.
        Words& words = line.words;
        if (words[0] == "players") return ReadPlayers(words);
        if (words[0] == "as") return words.size() == 2 ? CheckPlayer(m_current = words[1]) : "expected: as PLAYER";
        const bool isTogether = words[0] == "&" && !m_script.lines.empty();
        if (isTogether) words.erase(words.begin());
        line.player = m_current;
        // "NAME:" holds for this line only and leaves m_current alone. It comes after "&", as in
        // "& NAME: command".
        if (!words.empty() && words[0].ends_with(':')) {
            line.player = words[0].substr(0, words[0].size() - 1);
            words.erase(words.begin());
            if (const Problem problem = CheckPlayer(line.player)) return problem;
        }
        if (const Problem problem = CheckCommand(words)) return problem;
        line.after = isTogether ? m_script.lines.back().after : m_script.lines.size();
        if (words[0] != "start") return Add(line);
        if (m_script.NextOf(line.player, 0) < m_script.lines.size()) return "start must be the player's first line";
        Add(line);
        // The second copy differs only in its first word, so it keeps the arguments, the player
        // and the same `after` as "start".
        words[0] = "start-stored";
        return Add(line);
    }

  private:
    Problem Add(const ScenarioLine& line) {
        m_script.lines.push_back(line);
        return std::nullopt;
    }
    Problem ReadPlayers(const Words& words) {
        // The count includes the word "players" itself, so 3 words mean two names, the fewest
        // allowed.
        if (!m_script.lines.empty() || words.size() < 3 || words.size() > Party::MOST_PLAYERS + 1)
            return fmt::format("expected: players NAME NAME..., as the first line, with at most {} names",
                               Party::MOST_PLAYERS);
        m_script.players.assign(words.begin() + 1, words.end());
        // Until a line says "as", the first player named has the lines.
        m_current = words[1];
        return std::nullopt;
    }
    Problem CheckPlayer(const std::string& name) const {
        // Without a line "players" the list is empty, so "as" and "NAME:" are refused.
        if (std::ranges::count(m_script.players, name) > 0) return std::nullopt;
        return "\"" + name + "\" isn't named by the line \"players\"";
    }

    ScenarioScript& m_script;
    std::string m_current;
};

}  // namespace

const Command* FindCommand(const Words& words) {
    return FindRow<Commands>(words);
}

const Condition* FindCondition(const Words& words) {
    return FindRow<Conditions>(words);
}

double Number(const std::string& word) {
    return ToNumber(word).value_or(0);
}

Answer Compare(double found, const std::string& sign, const std::string& wanted) {
    const double limit = Number(wanted);
    // Any sign but these two means exact equality.
    return {sign == ">="   ? found >= limit
            : sign == "<=" ? found <= limit
                           : found == limit,
            fmt::format("found {}", found)};
}

Problem ScenarioScript::Read(const std::string& path) {
    std::ifstream file(path);
    if (!file) return path + ": the script can't be read";
    ScriptReader reader(*this);
    int number = 0;
    for (std::string text; std::getline(file, text);) {
        // Empty lines and comments are counted as well, so the number in a message is the one in
        // the file.
        const ScenarioLine line{++number, text, SplitWords(text)};
        if (line.words.empty()) continue;
        if (const Problem problem = reader.Read(line)) return fmt::format("{}:{}: {}", path, number, *problem);
    }
    return std::nullopt;
}

size_t ScenarioScript::NextOf(const std::string& player, size_t from) const {
    while (from < lines.size() && lines[from].player != player) ++from;
    return from;
}

void ScenarioScript::TellNextLine(Party& party, size_t line) const {
    party.SetNextLine(line, AfterOf(line), line < lines.size());
}

bool ScenarioScript::Has(const std::string& player, const std::string& command, size_t end) const {
    // Only the first word is compared, so a command behind "try" isn't found. `end` may exceed the
    // number of lines.
    for (size_t i = NextOf(player, 0); i < std::min(end, lines.size()); i = NextOf(player, i + 1))
        if (lines[i].words[0] == command) return true;
    return false;
}

}  // namespace client
