#include <fmt/format.h>

#include <algorithm>
#include <charconv>
#include <cmath>
#include <fstream>

#include "client/Scenario.h"
#include "engine/InputState.h"

// Reads a script, and finds its mistakes before it plays.
namespace client {
namespace {

constexpr size_t ANY = 99, NONE = 99;
// A command's words after its name.
struct CommandForm {
    const char* name;
    size_t least, most;
    const char* usage;
    size_t firstNumber = NONE;  // from this word on there are only numbers
};
constexpr CommandForm COMMANDS[] = {
    {"tap", 1, 1, "tap NAME"},
    {"double-tap", 1, 1, "double-tap NAME"},
    {"hold", 2, 2, "hold NAME SECONDS", 2},
    {"drag", 4, 4, "drag X Y TO_X TO_Y", 1},
    {"pinch", 1, 1, "pinch FACTOR", 1},
    {"key", 1, 1, "key NAME"},
    {"type", 1, 1, "type TEXT"},
    {"wait", 1, 1, "wait SECONDS", 1},
    {"wait-for", 3, ANY, "wait-for CONDITION SECONDS"},
    {"expect", 2, ANY, "expect CONDITION"},
    {"shot", 1, 1, "shot FILE.png"},
    {"restart", 0, 1, "restart [SECONDS]", 1},
    {"kill", 0, 0, "kill"},
    {"pause", 0, 0, "pause"},
    {"resume", 0, 0, "resume"},
    {"spoil", 1, 1, "spoil FILE"},
    {"offline", 0, 0, "offline"},
    {"online", 0, 0, "online"},
    {"crash-server", 0, 0, "crash-server"},
    {"books", 0, 0, "books"},
    {"random", 2, 2, "random SEED SECONDS", 1},
};

std::vector<std::string> SplitWords(const std::string& text) {
    std::vector<std::string> words;
    for (size_t i = 0; i < text.size();) {
        if (text[i] == ' ' || text[i] == '\t') {
            ++i;
        } else if (text[i] == '#' && (i == 0 || text[i - 1] == ' ')) {
            break;
        } else if (text[i] == '"') {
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

std::optional<std::string> CheckCondition(const std::vector<std::string>& words) {
    const auto is = [&words](size_t i, std::initializer_list<const char*> choices) {
        return i < words.size() && std::find(choices.begin(), choices.end(), words[i]) != choices.end();
    };
    const bool comparison = words.size() == 4 && is(2, {"=", ">=", "<="}) && ScenarioLine::ToNumber(words[3]);
    if (is(0, {"window"}) && words.size() == 3 && is(2, {"open", "closed"})) return std::nullopt;
    if (is(0, {"text"}) && words.size() == 3) return std::nullopt;
    if (is(0, {"texts"}) && words.size() == 2 && is(1, {"fit"})) return std::nullopt;
    if (is(0, {"zoom"}) && words.size() == 3 && is(1, {">=", "<="}) && ScenarioLine::ToNumber(words[2]))
        return std::nullopt;
    if (is(0, {"entities", "total"}) && comparison) return std::nullopt;
    if (is(0, {"clock"}) && words.size() == 3 && is(1, {">="}) && ScenarioLine::ToNumber(words[2])) return std::nullopt;
    if (is(0, {"downloads"}) && words.size() == 2 && is(1, {"done"})) return std::nullopt;
    if (is(0, {"log"}) && words.size() == 3 && is(1, {"info", "warn", "error", "severe"}) && is(2, {"none"}))
        return std::nullopt;
    return "expected one of: window NAME open|closed, text NAME \"…\", entities KIND =|>=|<= N, total STAT =|>=|<= N, "
           "texts fit, zoom >=|<= SIZE, clock >= SECONDS, downloads done, log info|warn|error|severe none";
}

std::optional<std::string> CheckLine(const ScenarioLine& line) {
    const auto& words = line.words;
    const auto* form =
        std::find_if(std::begin(COMMANDS), std::end(COMMANDS), [&](const auto& c) { return words[0] == c.name; });
    if (form == std::end(COMMANDS)) return "there is no command \"" + words[0] + "\"";
    const size_t count = words.size() - 1;
    if (count < form->least || count > form->most) return std::string("expected: ") + form->usage;
    const std::string name = form->name;
    for (size_t i = form->firstNumber; i < words.size(); ++i) {
        if (!ScenarioLine::ToNumber(words[i])) return "\"" + words[i] + "\" isn't a number; expected: " + form->usage;
    }
    if (name == "key" && engine::KeyFromName(words[1]) == engine::Key::None)
        return "there is no key \"" + words[1] + "\"";
    if (name == "expect") return CheckCondition({words.begin() + 1, words.end()});
    if (name == "wait-for") {
        if (!ScenarioLine::ToNumber(words.back())) return std::string("expected: ") + form->usage;
        return CheckCondition({words.begin() + 1, words.end() - 1});
    }
    return std::nullopt;
}

}  // namespace

std::optional<double> ScenarioLine::ToNumber(const std::string& text) {
    double value = 0;
    const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), value);
    if (error != std::errc{} || end != text.data() + text.size() || !std::isfinite(value)) return std::nullopt;
    return value;
}

std::optional<std::string> Scenario::Read(const std::string& path, std::vector<ScenarioLine>& lines) {
    std::ifstream file(path);
    if (!file) return path + ": the script can't be read";
    int number = 0;
    for (std::string text; std::getline(file, text);) {
        ScenarioLine line{++number, text, SplitWords(text)};
        if (line.words.empty()) continue;
        if (const auto problem = CheckLine(line)) return fmt::format("{}:{}: {}", path, number, *problem);
        lines.push_back(std::move(line));
    }
    return std::nullopt;
}

}  // namespace client
