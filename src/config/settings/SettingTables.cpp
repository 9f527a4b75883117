/*
 * Reads settings stored as tables with one slot per age, level, star count or other index. Each
 * reader describes its table by a TableShape and leaves the work to ReadSettingTable, which places
 * every "config" entry by its index attribute. Sizes come from constants here or from GlobalVars
 * at the time of the call, so those must be set before the tables are read.
 */
#include <fmt/format.h>

#include "config/bxml/UtilBXml.h"
#include "config/settings/AllSettings.h"
#include "config/settings/GlobalVars.h"
#include "config/settings/GlobalVarsBuiltIns.h"
#include "config/settings/SettingReaders.h"

namespace game::setting {
namespace {

// A table with a fixed number of slots, filled by the "config" children that name one.
struct TableShape {
    // Also quoted in the fault message.
    const char* index;  // the attribute that names the slot
    // For first 1, index 3 goes to slot 2.
    int32_t first;      // its value for slot 0
    int32_t size;
    bool skipsBeyond = false;  // entries beyond the end are left out instead of being a fault
};

// Slots that no entry names keep the type's default, and if two entries name a slot, the last one
// wins. The field is replaced as a whole, and only without a fault.
template <class T>
Fault ReadSettingTable(const BXmlNode& node, const TableShape& shape, std::vector<T>& field) {
    std::vector<T> table(static_cast<size_t>(shape.size));
    Fault fault = ForEachSettingChild(node, "config", [&](const BXmlNode& config) {
        // A missing index reads as 0. That is slot 0 in a table that starts at 0, but a fault in
        // one that starts at 1.
        const int32_t index = Util::BXmlInt(config, shape.index, 0);
        // Computed in 64 bits because subtracting from the lowest int32_t would overflow.
        const int64_t slot = int64_t{index} - shape.first;
        // Only the upper end is lenient. With first 1 and size 5, index 6 is skipped, but index 0
        // is still a fault.
        if (slot >= shape.size && shape.skipsBeyond) return Fault();
        if (slot < 0 || slot >= shape.size)
            return fmt::format("\"{}\" from {} to {} instead of {}", shape.index, shape.first,
                               shape.first + shape.size - 1, index);
        table[static_cast<size_t>(slot)] = SettingValue<T>(config);
        return Fault();
    });
    if (fault.empty()) field = std::move(table);
    return fault;
}

// NUM_AGES becomes the size of an allocation, so it is checked first: a negative count would turn
// into a huge size_t.
template <class T>
Fault ReadTableByAge(const BXmlNode& node, std::vector<T>& field) {
    constexpr int32_t MOST_AGES = 1000;
    if (GlobalVars::NUM_AGES < 0 || GlobalVars::NUM_AGES > MOST_AGES)
        return fmt::format("NUM_AGES from 0 to {} instead of {}", MOST_AGES, GlobalVars::NUM_AGES);
    return ReadSettingTable(node, {"age", 1, GlobalVars::NUM_AGES, true}, field);
}

// Reads the table inside the "ageDiff" node whose "value" equals ageDifference. Without such a
// node all slots are 0, and if several match, the last one replaces the whole table.
Fault ReadStars(const BXmlNode& node, int32_t ageDifference, Ints& field) {
    // One slot more than the maximum, because zero stars has a slot too: a maximum of 5 needs six.
    Ints stars(static_cast<size_t>(GlobalVars::MAX_VICTORY_STARS) + 1);
    Fault fault = ForEachSettingChild(node, "ageDiff", [&](const BXmlNode& difference) {
        if (SettingValue<int32_t>(difference) != ageDifference) return Fault();
        return ReadSettingTable(difference, {"star", 0, GlobalVars::MAX_VICTORY_STARS + 1, true}, stars);
    });
    if (fault.empty()) field = std::move(stars);
    return fault;
}

}  // namespace

Fault ReadIntsByAge(const BXmlNode& node, IntsByAge& field) {
    return ReadTableByAge(node, field);
}
Fault ReadFloatsByAge(const BXmlNode& node, FloatsByAge& field) {
    return ReadTableByAge(node, field);
}
// An age without an entry stays nullopt, while an entry without a "value" gives 0.
Fault ReadBonusByAge(const BXmlNode& node, BonusByAge& field) {
    return ReadTableByAge(node, field);
}
// Not lenient like the tables by age: a level beyond NUM_ROAD_LEVELS is a fault.
Fault ReadIntsByRoadLevel(const BXmlNode& node, IntsByRoadLevel& field) {
    return ReadSettingTable(node, {"level", 1, GlobalVars::NUM_ROAD_LEVELS}, field);
}
Fault ReadIntsByIndex(const BXmlNode& node, IntsByIndex& field) {
    return ReadSettingTable(node, {"i", 0, 5}, field);
}
Fault ReadIntsByStars(const BXmlNode& node, IntsByStars& field) {
    return ReadSettingTable(node, {"i", 0, 6}, field);
}
// The three star readers can share one node, since each picks its own "ageDiff": -1, 0 or 1.
Fault ReadStarsAbove(const BXmlNode& node, StarsAbove& field) {
    return ReadStars(node, -1, field);
}
Fault ReadStarsSame(const BXmlNode& node, StarsSame& field) {
    return ReadStars(node, 0, field);
}
Fault ReadStarsBelow(const BXmlNode& node, StarsBelow& field) {
    return ReadStars(node, 1, field);
}
Fault ReadFloatsByDelta(const BXmlNode& node, FloatsByDelta& field) {
    return ReadSettingTable(node, {"delta", 0, 6}, field);
}
// "age" counts from 0 here, not from 1 as in ReadTableByAge, and 5 is already a fault.
Fault ReadFloatsByAgeGap(const BXmlNode& node, FloatsByAgeGap& field) {
    return ReadSettingTable(node, {"age", 0, 5}, field);
}

}  // namespace game::setting
