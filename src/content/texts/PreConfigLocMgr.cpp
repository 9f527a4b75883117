/*
 * Reads lines of a key, a comma and a text from a language's built-in asset. ReadPreConfigTexts
 * hands each pair to a callback, whose answer decides whether reading goes on. Load puts all pairs
 * into the shared table that TryGetValue searches, while LoadFromLanguage looks for one key and
 * leaves that table alone. Load adds to the table without clearing it, so keys that only an
 * earlier language had remain until Reset.
 */
#include "content/texts/PreConfigLocMgr.h"

#include <functional>

#include "content/texts/LocLines.h"
#include "core/collections/SmallerDictionary.h"
#include "core/log/DBG.h"
#include "engine/Assets.h"

namespace game {
namespace {

SmallerDictionary<std::string, std::string>& PreConfigTexts() {
    static SmallerDictionary<std::string, std::string> m_locs;
    return m_locs;
}

// The place of the only comma outside quotes; none when there are more, or none.
size_t FindOnlySeparator(std::string_view line) {
    size_t found = line.npos;
    bool isQuoted = false;
    // Each quote switches between inside and outside, so a doubled quote changes nothing. In
    // title,"Hi, you" the comma at 9 lies inside the quotes and is skipped, and the result is 5.
    for (size_t i = line.size(); i-- > 0;) {
        if (line[i] == '"') isQuoted = !isQuoted;
        if (line[i] != ',' || isQuoted) continue;
        if (found != line.npos) return line.npos;
        found = i;
    }
    return found;
}

// Calls for each text until the answer is false or a line is malformed. False when there is no such file.
bool ReadPreConfigTexts(std::string_view languageCode,
                        const std::function<bool(std::string_view key, std::string text)>& onText) {
    const auto content = engine::Assets::Load<std::string>("Loc/pre-" + std::string(languageCode));
    if (!content || content->empty()) return false;
    DBG::Log("Language pre config csv found!");
    LocLines lines(*content);
    int32_t number = 0;
    for (std::string_view line; lines.Next(line);) {
        if (line.empty()) continue;
        // Empty lines aren't counted, so the numbers in the log can be lower than those in an
        // editor.
        ++number;
        const size_t comma = FindOnlySeparator(line);
        if (comma == line.npos) {
            DBG::Log("Line {0} is an invalid format!.", DBG::ERROR, DBG::Localization, number);
            break;
        }
        const std::string_view quoted = line.substr(comma + 1);
        // Under three characters there is no room for a text between two quotes. This is only
        // logged; the callback still gets the line.
        if (quoted.size() < 3) DBG::Log("Line {0} is empty!.", DBG::INFO, DBG::Localization, number);
        if (!onText(line.substr(0, comma), ReadLocText(quoted, false))) break;
    }
    return true;
}

}  // namespace

void PreConfigLocMgr::Load(std::string_view languageCode) {
    ReadPreConfigTexts(languageCode, [](std::string_view key, std::string text) {
        PreConfigTexts().Set(std::string(key), std::move(text));
        return true;
    });
}

bool PreConfigLocMgr::TryGetValue(std::string_view key, std::string& text) {
    return PreConfigTexts().TryGetValue(std::string(key), text);
}

// Stops at the first line with the key. The result is empty if the asset or the key is missing, or
// if a malformed line comes before the key.
std::string PreConfigLocMgr::LoadFromLanguage(std::string_view key, std::string_view languageCode) {
    std::string found;
    ReadPreConfigTexts(languageCode, [&](std::string_view name, std::string text) {
        if (name != key) return true;
        found = std::move(text);
        return false;
    });
    return found;
}

void PreConfigLocMgr::Reset() {
    PreConfigTexts().Clear();
}

}  // namespace game
