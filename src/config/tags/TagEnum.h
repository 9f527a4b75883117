#pragma once

#include <cstddef>
#include <cstdint>
#include <string>
#include <string_view>

namespace game {

// The identifier of everything in the game's content: entity kinds, role tags, stats, resources, items, boosts, events.
// The tags are listed in data/tags.txt. A tag's name is its only outside form; values never leave the process.
// TagEnum::NULL_TAG, "NULL", is no tag. See config/tags/Tag.h for turning names into tags.
enum class TagEnum : uint16_t {
#include "config/TagEnumerators.inc"
};

inline constexpr size_t TAG_COUNT = 8706;

// The tag's name; the empty text for a value that is no tag.
const std::string& ToText(TagEnum tag);
// The tag of that name, else one whose name differs in letter case only. False when there is none.
bool FromText(std::string_view name, TagEnum& tag);

}  // namespace game
