/*
 * Knuth-Morris-Pratt search: after a mismatch the table tells how much of the needle is already
 * matched, so the search never goes back in the text. Empty and one-character needles are answered
 * before a table is made.
 */
#include "core/text/StringBuilderSearching.h"

#include <algorithm>

namespace game {

int32_t StringBuilderSearching::IndexOf(std::string_view builder, std::string_view needle) {
    if (needle.empty()) return 0;
    if (needle.size() == 1) {
        const size_t at = builder.find(needle[0]);
        return at == std::string_view::npos ? -1 : static_cast<int32_t>(at);
    }
    const std::vector<int32_t> table = KMPTable(needle);
    size_t start = 0, i = 0;
    while (start + i < builder.size()) {
        if (needle[i] == builder[start + i]) {
            if (++i == needle.size()) return static_cast<int32_t>(start);
            continue;
        }
        // For "aab" in "aaab" the table is -1, 0, 1: the mismatch at i = 2 moves start to 1 and i
        // to 1. At i = 0, the -1 moves start on by one.
        start += i - static_cast<size_t>(table[i]);
        i = static_cast<size_t>(std::max(table[i], 0));
    }
    return -1;
}

std::vector<int32_t> StringBuilderSearching::KMPTable(std::string_view needle) {
    std::vector<int32_t> table(std::max<size_t>(needle.size(), 2), 0);
    table[0] = -1;
    // Length of the needle's beginning that also ends just before pos.
    int32_t candidate = 0;
    for (size_t pos = 2; pos < needle.size();) {
        if (needle[pos - 1] == needle[static_cast<size_t>(candidate)])
            table[pos++] = ++candidate;
        else if (candidate > 0)
            candidate = table[static_cast<size_t>(candidate)];
        else
            table[pos++] = 0;
    }
    return table;
}

}  // namespace game
