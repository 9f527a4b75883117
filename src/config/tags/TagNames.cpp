/*
 * Translates between tags and names with two tables that are built once. An array indexed by the
 * tag's value gives the name, and an open-addressed hash table gives the value for a name. The
 * first call that needs them builds both, and Init does so early. FromText tries the exact lookup
 * first and compares all names without regard to case only when that fails.
 */
#include "config/tags/TagNames.h"

#include <array>

#include "core/collections/KeyComparer.h"
#include "core/io/RVGUtil.h"

namespace game {
namespace {

constexpr std::string_view TAG_NAMES[] = {
#include "config/TagNames.inc"
};
// The tables are indexed by tag value, so the generated names and enumerators must agree in
// number.
static_assert(std::size(TAG_NAMES) == TAG_COUNT);
static_assert(static_cast<size_t>(TagEnum::NUM_TAGS) == TAG_COUNT - 1);

struct TagNameTables {
    // Twice as many places as tags keep the chains short; a free place holds TAG_COUNT.
    static constexpr uint32_t PLACES = 32768;

    // Strings rather than views, because ToText hands out references to std::string.
    std::array<std::string, TAG_COUNT> names;
    std::array<uint16_t, PLACES> tags;

    TagNameTables() {
        // Has to come before the first PlaceOf, which stops probing at a free place.
        tags.fill(TAG_COUNT);
        for (uint16_t value = 0; value < TAG_COUNT; ++value) {
            names[value] = TAG_NAMES[value];
            tags[PlaceOf(TAG_NAMES[value])] = value;
        }
    }

    // Where the name stands, or where it would go.
    uint32_t PlaceOf(std::string_view name) const {
        // Collisions move on to the next place, and from 32767 back to 0. The search ends because
        // 8706 tags can't fill 32768 places.
        uint32_t place = HashText(name) % PLACES;
        while (tags[place] != TAG_COUNT && TAG_NAMES[tags[place]] != name) place = (place + 1) % PLACES;
        return place;
    }
};

// Never destroyed: log lines name tags until the very end.
const TagNameTables& GetTagNameTables() {
    static const TagNameTables& tables = *new TagNameTables;
    return tables;
}

}  // namespace

const std::string& ToText(TagEnum tag) {
    static const std::string& none = *new std::string;
    const auto value = static_cast<size_t>(tag);
    return value < TAG_COUNT ? GetTagNameTables().names[value] : none;
}

bool FromText(std::string_view name, TagEnum& tag) {
    if (TagNames::Find(name, tag)) return true;
    // Walks through every name, so a wrong spelling costs far more than an exact one. Among names
    // that differ in case only, the lowest value wins; without a match, tag stays untouched.
    for (uint16_t value = 0; value < TAG_COUNT; ++value) {
        if (!RVGUtil::EqualsIgnoringCase(TAG_NAMES[value], name)) continue;
        tag = TagEnum{value};
        return true;
    }
    return false;
}

void TagNames::Init() {
    GetTagNameTables();
}

bool TagNames::Find(std::string_view name, TagEnum& tag) {
    const TagNameTables& tables = GetTagNameTables();
    const uint16_t value = tables.tags[tables.PlaceOf(name)];
    if (value == TAG_COUNT) return false;
    tag = TagEnum{value};
    return true;
}

}  // namespace game
