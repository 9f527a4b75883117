/*
 * Turns the nodes of settings into typed fields, with a ReadValue overload or a Read function for
 * each type of field. ReadValue takes a single value from the "value" attribute and has no way to
 * report a problem, only a fallback. The Read functions build lists, tables and maps from child
 * nodes and return a Fault: empty when all went well, otherwise a text that says what was
 * expected. Containers are built aside and moved into the field at the end, so a fault leaves the
 * field as it was. Tables by age, road level and stars take their size from GlobalVars, which must
 * therefore be set before they are read.
 */
#include "config/SettingReaders.h"

#include <fmt/format.h>

#include "config/BXmlNode.h"
#include "config/GlobalVars.h"
#include "config/GlobalVarsHooks.h"
#include "config/TagEnum.h"
#include "config/UtilBXml.h"

namespace game::setting {
namespace {

// Runs visit on each child of that name until one has a fault.
template <class Visit>
Fault ForEachSettingChild(const BXmlNode& node, const char* name, Visit visit) {
    // Later children are not visited after a fault, so whatever `visit` collected up to then is
    // incomplete.
    for (const BXmlNode child : node.FindChildren(name))
        if (Fault fault = visit(child); !fault.empty()) return fault;
    return {};
}

template <class T>
T SettingValue(const BXmlNode& node) {
    // The type picks the ReadValue overload, and T{} is the fallback, for example 0 for numbers.
    T value{};
    ReadValue(node, value, T{});
    return value;
}
// The result always holds a number, so in a table of optionals an entry of 0 differs from a slot
// that no entry named, which stays empty.
template <>
std::optional<int32_t> SettingValue(const BXmlNode& node) {
    return SettingValue<int32_t>(node);
}

template <class T>
Fault ReadSettingList(const BXmlNode& node, std::vector<T>& field) {
    std::vector<T> list;
    // The result can be ignored because this visitor has no faults. Without "config" children the
    // field becomes an empty list.
    ForEachSettingChild(node, "config", [&](const BXmlNode& config) {
        list.push_back(SettingValue<T>(config));
        return Fault();
    });
    field = std::move(list);
    return {};
}

Fault AppendTags(const BXmlNode& node, const char* child, const char* attribute, Tags& list) {
    return ForEachSettingChild(node, child, [&](const BXmlNode& entry) {
        // A tag that falls back to NULL_TAG still takes a place in the list, and repeated tags
        // stay.
        list.push_back(Util::BXmlTagEnum(entry, attribute, TagEnum::NULL_TAG));
        return Fault();
    });
}

Fault ReadTagList(const BXmlNode& node, const char* child, const char* attribute, Tags& field) {
    Tags list;
    AppendTags(node, child, attribute, list);
    field = std::move(list);
    return {};
}

// A table with a fixed number of slots, filled by the "config" children that name one.
struct TableShape {
    const char* index;  // the attribute that names the slot
    int32_t first;      // its value for slot 0
    int32_t size;
    bool skipsBeyond = false;  // entries beyond the end are left out instead of being a fault
};

template <class T>
Fault ReadSettingTable(const BXmlNode& node, const TableShape& shape, std::vector<T>& field) {
    std::vector<T> table(static_cast<size_t>(shape.size));
    Fault fault = ForEachSettingChild(node, "config", [&](const BXmlNode& config) {
        // Without the attribute the index is 0, which means slot 0 in a table that starts at 0 and
        // a fault in one that starts at 1.
        const int32_t index = Util::BXmlInt(config, shape.index, 0);
        // In 64 bits, because the lowest 32-bit index less 1 would overflow.
        const int64_t slot = int64_t{index} - shape.first;
        if (slot >= shape.size && shape.skipsBeyond) return Fault();
        if (slot < 0 || slot >= shape.size)
            return fmt::format("\"{}\" from {} to {} instead of {}", shape.index, shape.first,
                               shape.first + shape.size - 1, index);
        // A later entry for the same slot replaces the earlier one. Slots that no entry names keep
        // T{}.
        table[static_cast<size_t>(slot)] = SettingValue<T>(config);
        return Fault();
    });
    if (fault.empty()) field = std::move(table);
    return fault;
}

template <class T>
Fault ReadTableByAge(const BXmlNode& node, std::vector<T>& field) {
    constexpr int32_t MOST_AGES = 1000;
    // Checked before the table is made, since a negative number would turn into an enormous size.
    // With NUM_AGES at 0 the table is empty and entries from age 1 on are skipped.
    if (GlobalVars::NUM_AGES < 0 || GlobalVars::NUM_AGES > MOST_AGES)
        return fmt::format("NUM_AGES from 0 to {} instead of {}", MOST_AGES, GlobalVars::NUM_AGES);
    return ReadSettingTable(node, {"age", 1, GlobalVars::NUM_AGES, true}, field);
}

Fault ReadStars(const BXmlNode& node, int32_t ageDifference, Ints& field) {
    // One slot more than the most stars, because 0 stars has a slot too.
    Ints stars(static_cast<size_t>(GlobalVars::MAX_VICTORY_STARS) + 1);
    Fault fault = ForEachSettingChild(node, "ageDiff", [&](const BXmlNode& difference) {
        if (SettingValue<int32_t>(difference) != ageDifference) return Fault();
        // Replaces `stars` as a whole, so of several "ageDiff" children with the same value the
        // last one counts, and nothing is merged. If none matches, all slots stay 0.
        return ReadSettingTable(difference, {"star", 0, GlobalVars::MAX_VICTORY_STARS + 1, true}, stars);
    });
    if (fault.empty()) field = std::move(stars);
    return fault;
}

std::vector<std::string> SplitSetting(const std::string& text) {
    // Starts with one part, so there is always a first, even for an empty text. "3," gives "3" and
    // an empty part; blanks are kept.
    std::vector<std::string> parts(1);
    for (const char c : text) {
        if (c == ',')
            parts.emplace_back();
        else
            parts.back() += c;
    }
    return parts;
}

Fault ReadPartOfPair(const BXmlNode& node, size_t part, int32_t& field) {
    const std::string text = Util::BXmlString(node, "value", "");
    const std::vector<std::string> parts = SplitSetting(text);
    constexpr int32_t LOWEST = INT32_MIN;
    // Both parts are checked although one is used, so the low and the high field refuse the same
    // texts. A part is unreadable when each call gives back its own fallback: a real 0 is 0 both
    // times and a real INT32_MIN is INT32_MIN both times, so both pass. Parts after the second are
    // ignored.
    for (size_t i = 0; i < 2; ++i)
        if (i >= parts.size() || (Util::ParseInt(parts[i], 0) == 0 && Util::ParseInt(parts[i], LOWEST) == LOWEST))
            return fmt::format("two whole numbers \"low,high\" instead of \"{}\"", text);
    field = Util::ParseInt(parts[part], 0);
    return {};
}

template <class Map, class K, class V>
Fault AddOnce(Map& map, const K& key, V value, const std::string& name) {
    // The first entry stays in the map; `name` serves the message alone, as a key may have no text
    // of its own.
    if (map.ContainsKey(key)) return fmt::format("\"{}\" only once", name);
    map.Add(key, std::move(value));
    return {};
}

}  // namespace

// Callers pick one of these overloads by the type of the field.
void ReadValue(const BXmlNode& node, Int& field, Int fallback) { field = Util::BXmlInt(node, "value", fallback); }
void ReadValue(const BXmlNode& node, Long& field, Long fallback) { field = Util::BXmlLong(node, "value", fallback); }
void ReadValue(const BXmlNode& node, Float& field, Float fallback) { field = Util::BXmlFloat(node, "value", fallback); }
void ReadValue(const BXmlNode& node, Double& field, Double fallback) {
    field = Util::BXmlDouble(node, "value", fallback);
}
void ReadValue(const BXmlNode& node, Bool& field, Bool fallback) { field = Util::BXmlBool(node, "value", fallback); }
void ReadValue(const BXmlNode& node, Text& field, const Text& fallback) {
    field = Util::BXmlString(node, "value", fallback);
}
void ReadValue(const BXmlNode& node, Tag& field, Tag fallback) { field = Util::BXmlTagEnum(node, "value", fallback); }
void ReadValue(const BXmlNode& node, BinaryDataFormat& field, BinaryDataFormat fallback) {
    field = Util::BXmlEnum(node, "value", fallback);
}
void ReadValue(const BXmlNode& node, Hundredths& field, Hundredths fallback) {
    field = Util::BXmlFloat(node, "value", fallback);
}

Fault ReadPosition(const BXmlNode& node, Position& field) {
    const std::string text = Util::BXmlString(node, "value", "");
    const std::vector<std::string> parts = SplitSetting(text);
    // NaN marks a part that is missing or unreadable, and isfinite refuses it together with an
    // infinite number. Parts after the second are ignored.
    const float missing = std::numeric_limits<float>::quiet_NaN();
    const float x = Util::ParseFloat(parts[0], missing);
    const float y = parts.size() > 1 ? Util::ParseFloat(parts[1], missing) : missing;
    if (!std::isfinite(x) || !std::isfinite(y)) return fmt::format("two numbers \"x,y\" instead of \"{}\"", text);
    field = {x, y, 0};
    return {};
}
Fault ReadLowOfPair(const BXmlNode& node, LowOfPair& field) { return ReadPartOfPair(node, 0, field); }
Fault ReadHighOfPair(const BXmlNode& node, HighOfPair& field) { return ReadPartOfPair(node, 1, field); }

Fault ReadInts(const BXmlNode& node, Ints& field) { return ReadSettingList(node, field); }
Fault ReadDoubles(const BXmlNode& node, Doubles& field) { return ReadSettingList(node, field); }
// Takes the first "tags" child alone, while ReadPackageKeys gathers the tags of all "tags"
// children into one list.
Fault ReadTags(const BXmlNode& node, Tags& field) { return ReadTagList(node.FindChild("tags"), "tag", "name", field); }
Fault ReadTagsOfConfigs(const BXmlNode& node, Tags& field) { return ReadTagList(node, "config", "tag", field); }
Fault ReadTagsOfBuildings(const BXmlNode& node, Tags& field) { return ReadTagList(node, "building", "name", field); }

Fault ReadPackageKeys(const BXmlNode& node, PackageKeys& field) {
    Tags list;
    ForEachSettingChild(node, "tags", [&](const BXmlNode& group) { return AppendTags(group, "tag", "packageKey", list); });
    field = std::move(list);
    return {};
}

// The first to name a position gets it, and nobody gets two.
Fault ReadTagsByPosition(const BXmlNode& node, TagsByPosition& field) {
    const BXmlNode tags = node.FindChild("tags");
    // As many places as there are "tag" children, so with three of them idx runs from 0 to 2.
    // NULL_TAG marks a free place.
    Tags list(static_cast<size_t>(tags.FindChildren("tag").Count()), TagEnum::NULL_TAG);
    Fault fault = ForEachSettingChild(tags, "tag", [&](const BXmlNode& entry) {
        const TagEnum tag = Util::BXmlTagEnum(entry, "name", TagEnum::NULL_TAG);
        const int32_t position = Util::BXmlInt(entry, "idx", 0);
        // Comes before the check of idx, so a repeated tag is passed over whatever its idx. An
        // entry that reads as NULL_TAG is passed over too, as it finds a place still free. With A
        // at 1, B at 1 and A at 2, A gets place 1 and the other two places stay NULL_TAG.
        if (std::ranges::find(list, tag) != list.end()) return Fault();
        if (position < 0 || static_cast<size_t>(position) >= list.size())
            return fmt::format("\"idx\" from 0 to {} instead of {}", list.size() - 1, position);
        TagEnum& place = list[static_cast<size_t>(position)];
        if (place == TagEnum::NULL_TAG) place = tag;
        return Fault();
    });
    if (fault.empty()) field = std::move(list);
    return fault;
}

Fault ReadAmountsByTier(const BXmlNode& node, AmountsByTier& field) {
    AmountsByTier list;
    ForEachSettingChild(node, "config", [&](const BXmlNode& config) {
        // Pairs stay in the order of the file; a tier named twice appears twice.
        list.emplace_back(Util::BXmlInt(config, "tier", 0), SettingValue<int32_t>(config));
        return Fault();
    });
    field = std::move(list);
    return {};
}

Fault ReadAgeLevels(const BXmlNode& node, AgeLevels& field) {
    AgeLevels list;
    ForEachSettingChild(node, "config", [&](const BXmlNode& config) {
        list.emplace_back(Util::BXmlInt(config, "age", 0), Util::BXmlInt(config, "level", 0));
        return Fault();
    });
    field = std::move(list);
    return {};
}

Fault ReadRatingPromptDays(const BXmlNode& node, RatingPromptDays& field) {
    constexpr int32_t BUILT_IN[] = {14, 30, 322};
    Ints days;
    for (const std::string& part : SplitSetting(Util::BXmlString(node, "value", ""))) {
        const size_t position = days.size();
        // The first three parts fall back to the built-in number at their position, later ones to
        // INT32_MIN, which is then a fault. "7,x" gives 7 and 30, while an unreadable fourth part
        // is refused. The list is as long as the text has parts; it is not filled up to three.
        const int32_t fallback = position < std::size(BUILT_IN) ? BUILT_IN[position] : INT32_MIN;
        days.push_back(Util::ParseInt(part, fallback));
        if (days.back() == INT32_MIN) return fmt::format("a whole number of days instead of \"{}\"", part);
    }
    field = std::move(days);
    return {};
}

Fault ReadIntsByAge(const BXmlNode& node, IntsByAge& field) { return ReadTableByAge(node, field); }
Fault ReadFloatsByAge(const BXmlNode& node, FloatsByAge& field) { return ReadTableByAge(node, field); }
Fault ReadBonusByAge(const BXmlNode& node, BonusByAge& field) { return ReadTableByAge(node, field); }
Fault ReadIntsByRoadLevel(const BXmlNode& node, IntsByRoadLevel& field) {
    // Unlike the tables by age, a level above the last one is a fault here.
    return ReadSettingTable(node, {"level", 1, GlobalVars::NUM_ROAD_LEVELS}, field);
}
Fault ReadIntsByIndex(const BXmlNode& node, IntsByIndex& field) { return ReadSettingTable(node, {"i", 0, 5}, field); }
Fault ReadIntsByStars(const BXmlNode& node, IntsByStars& field) { return ReadSettingTable(node, {"i", 0, 6}, field); }
// These three differ only in the "ageDiff" they look for: -1, 0 and 1.
Fault ReadStarsAbove(const BXmlNode& node, StarsAbove& field) { return ReadStars(node, -1, field); }
Fault ReadStarsSame(const BXmlNode& node, StarsSame& field) { return ReadStars(node, 0, field); }
Fault ReadStarsBelow(const BXmlNode& node, StarsBelow& field) { return ReadStars(node, 1, field); }
Fault ReadFloatsByDelta(const BXmlNode& node, FloatsByDelta& field) {
    return ReadSettingTable(node, {"delta", 0, 6}, field);
}
Fault ReadFloatsByAgeGap(const BXmlNode& node, FloatsByAgeGap& field) {
    return ReadSettingTable(node, {"age", 0, 5}, field);
}

Fault ReadTagAmountsByAge(const BXmlNode& node, TagAmountsByAge& field) {
    TagAmountsByAge ages;
    Fault fault = ForEachSettingChild(node, "age", [&](const BXmlNode& ageNode) {
        // A new map for each age, so a tag has to be unique within its age and may come back in
        // another.
        SmallerDictionary<TagEnum, int32_t> amounts;
        Fault inner = ForEachSettingChild(ageNode, "delta", [&](const BXmlNode& delta) {
            const TagEnum tag = Util::BXmlTagEnum(delta, "name", TagEnum::NULL_TAG);
            return AddOnce(amounts, tag, Util::BXmlInt(delta, "amount", 0), Util::BXmlString(delta, "name", ""));
        });
        if (!inner.empty()) return inner;
        // The age is read after its amounts, so a fault among the amounts is reported before a
        // repeated age.
        const int32_t age = SettingValue<int32_t>(ageNode);
        return AddOnce(ages, age, std::move(amounts), fmt::format("age {}", age));
    });
    if (fault.empty()) field = std::move(ages);
    return fault;
}

Fault ReadTagSwitches(const BXmlNode& node, TagSwitches& field) {
    TagSwitches switches;
    Fault fault = ForEachSettingChild(node, "config", [&](const BXmlNode& config) {
        // Entries whose tag falls back to NULL_TAG share that one key, so a second such entry
        // counts as a repeat. The message shows the text as written.
        const TagEnum tag = Util::BXmlTagEnum(config, "tag", TagEnum::NULL_TAG);
        return AddOnce(switches, tag, Util::BXmlBool(config, "enabled", false), Util::BXmlString(config, "tag", ""));
    });
    if (fault.empty()) field = std::move(switches);
    return fault;
}

Fault ReadLanguageFonts(const BXmlNode& node, LanguageFonts& field) {
    LanguageFonts fonts;
    Fault fault = ForEachSettingChild(node, "language", [&](const BXmlNode& language) {
        // The name itself is the key, so two languages without a name clash as well.
        const std::string name = Util::BXmlString(language, "name", "");
        return AddOnce(fonts, name, Util::BXmlString(language, "font", ""), name);
    });
    if (fault.empty()) field = std::move(fonts);
    return fault;
}

Fault ReadSalePackages(const BXmlNode& node, SalePackages& field) {
    // This list is filled on the side while the packages are read. Emptying it first keeps a
    // second reading from adding the same tags again.
    GlobalVars::CrownPackages.clear();
    SalePackages packages;
    Fault fault = ForEachSettingChild(node, "salePackage", [&](const BXmlNode& package) {
        const std::string product = Util::BXmlString(package, "iap", "");
        const TagEnum tag = Util::BXmlTagEnumNoEdit(package, "tag");
        // Comes before the crown list is touched, so a repeated product adds nothing to it.
        if (Fault twice = AddOnce(packages, product, tag, product); !twice.empty()) return twice;
        if (Util::BXmlBool(package, "isCrownPackage", false)) GlobalVars::CrownPackages.push_back(tag);
        return Fault();
    });
    if (fault.empty()) field = std::move(packages);
    return fault;
}

Fault ReadWarSeasonButton(const BXmlNode& node, WarSeasonButton& field) {
    // The hooks do the whole reading and their result is taken as it is, so no fault is ever
    // reported from here.
    field = SettingsHooks().ReadWarSeasonButton(node);
    return {};
}
Fault ReadBundleReplacement(const BXmlNode& node, BundleReplacement& field) {
    field = SettingsHooks().ReadBundleReplacement(node);
    return {};
}

}  // namespace game::setting
