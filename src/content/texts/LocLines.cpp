/*
 * Walks through a text line by line without copying it, and turns a quoted text of such a file
 * into the one to show.
 */
#include "content/texts/LocLines.h"

#include <algorithm>

namespace game {

bool LocLines::Next(std::string_view& line) {
    if (m_left.empty()) return false;
    const size_t end = std::min(m_left.find_first_of("\r\n"), m_left.size());
    line = m_left.substr(0, end);
    m_left.remove_prefix(end);
    // Takes "\r\n" as one ending, or it would yield an empty line between. A last line without an
    // ending leaves nothing to skip.
    m_left.remove_prefix(m_left.starts_with("\r\n") ? 2 : m_left.empty() ? 0 : 1);
    ++m_number;
    return true;
}

std::string ReadLocText(std::string_view quoted, bool hasEscapedQuotes) {
    if (quoted.size() < 3) return {};
    std::string text(quoted.substr(1, quoted.size() - 2));
    const auto replace = [&text](std::string_view from, std::string_view to) {
        for (size_t at = 0; (at = text.find(from, at)) != text.npos; at += to.size()) text.replace(at, from.size(), to);
    };
    replace("\\n", "\n");
    if (hasEscapedQuotes) replace("\\\"", "\"");
    replace("\\u00A0", "\u00A0");
    return text;
}

}  // namespace game
