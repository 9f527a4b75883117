#pragma once

#include <cstdint>
#include <string_view>
#include <vector>

namespace game {

// Search in a text that is being built, in time linear in its length.
struct StringBuilderSearching {
    static int32_t IndexOf(std::string_view builder, std::string_view needle);  // -1 when it doesn't occur
    static bool Contains(std::string_view builder, std::string_view needle) { return IndexOf(builder, needle) != -1; }
    // For each position of the needle (two characters or more): where to go on in it after a mismatch there.
    static std::vector<int32_t> KMPTable(std::string_view needle);
};

}  // namespace game
