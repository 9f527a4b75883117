/*
 * Reads the settings whose number of entries is set by the document: lists and dictionaries. Each
 * reader fills a local container from the child nodes and then moves it into the field, so old
 * contents are replaced, not extended. Dictionary readers pass their entries through AddOnce,
 * which turns a repeated key into a fault, and such a fault leaves the field as it was.
 * ReadSalePackages also refills a shared list in GlobalVars.
 */
#include <fmt/format.h>

#include <algorithm>

#include "config/bxml/UtilBXml.h"
#include "config/settings/AllSettings.h"
#include "config/settings/GlobalVars.h"
#include "config/settings/SettingReaders.h"
#include "config/tags/TagEnum.h"

namespace game::setting {
namespace {

// Works for element types that have a ReadValue overload. An entry without a usable "value" still
// takes its place with the type's default: 3, nothing, 5 gives {3, 0, 5}.
template <class T>
Fault ReadSettingList(const BXmlNode& node, std::vector<T>& field) {
    std::vector<T> list;
    ForEachSettingChild(node, "config", [&](const BXmlNode& config) {
        list.push_back(SettingValue<T>(config));
        // An empty fault keeps the walk going, so the result of ForEachSettingChild needs no check
        // here.
        return Fault();
    });
    field = std::move(list);
    return {};
}

// Appends without clearing the list, so that ReadPackageKeys can gather several groups into one.
// Entries that yield no tag are kept as NULL_TAG, and repeated tags are kept too.
Fault AppendTags(const BXmlNode& node, const char* child, const char* attribute, Tags& list) {
    return ForEachSettingChild(node, child, [&](const BXmlNode& entry) {
        list.push_back(Util::BXmlTagEnum(entry, attribute, TagEnum::NULL_TAG));
        return Fault();
    });
}

Fault ReadTagList(const BXmlNode& node, const char* child, const char* attribute, Tags& field) {
    Tags list;
    // The result can be dropped because the visitor in AppendTags reports no fault.
    AppendTags(node, child, attribute, list);
    field = std::move(list);
    return {};
}

// The name is passed separately from the key because the key may be an enum or a number, while the
// message should quote what the document says: a second GOLD gives "GOLD" only once.
template <class Map, class K, class V>
Fault AddOnce(Map& map, const K& key, V value, const std::string& name) {
    // Checked before adding, so the first value stays in the map. Tags that fall back to NULL_TAG
    // share one key, so a second one counts as a repeat even if its name differs.
    if (map.ContainsKey(key)) return fmt::format("\"{}\" only once", name);
    map.Add(key, std::move(value));
    return {};
}

}  // namespace

Fault ReadInts(const BXmlNode& node, Ints& field) {
    return ReadSettingList(node, field);
}
Fault ReadDoubles(const BXmlNode& node, Doubles& field) {
    return ReadSettingList(node, field);
}
// The entries sit one level deeper here, in a "tags" child, unlike those of the two readers below.
Fault ReadTags(const BXmlNode& node, Tags& field) {
    return ReadTagList(node.FindChild("tags"), "tag", "name", field);
}
Fault ReadTagsOfConfigs(const BXmlNode& node, Tags& field) {
    return ReadTagList(node, "config", "tag", field);
}
Fault ReadTagsOfBuildings(const BXmlNode& node, Tags& field) {
    return ReadTagList(node, "building", "name", field);
}

// Joins the keys of all "tags" groups into one list, in document order.
Fault ReadPackageKeys(const BXmlNode& node, PackageKeys& field) {
    Tags list;
    ForEachSettingChild(node, "tags",
                        [&](const BXmlNode& group) { return AppendTags(group, "tag", "packageKey", list); });
    field = std::move(list);
    return {};
}

// If several entries name a position, the first gets it. No tag gets two positions.
Fault ReadTagsByPosition(const BXmlNode& node, TagsByPosition& field) {
    const BXmlNode tags = node.FindChild("tags");
    // One slot for each entry, so valid positions run from 0 to the number of entries minus 1.
    // Slots that no entry claims stay NULL_TAG.
    Tags list(static_cast<size_t>(tags.FindChildren("tag").Count()), TagEnum::NULL_TAG);
    Fault fault = ForEachSettingChild(tags, "tag", [&](const BXmlNode& entry) {
        const TagEnum tag = Util::BXmlTagEnum(entry, "name", TagEnum::NULL_TAG);
        const int32_t position = Util::BXmlInt(entry, "idx", 0);
        // Skips tags that already have a slot, before their position is checked. It also skips
        // entries without a tag: earlier entries can't have filled all slots, so NULL_TAG is still
        // found in the list.
        if (std::ranges::find(list, tag) != list.end()) return Fault();
        // With three entries, "idx" 3 is a fault that names the range 0 to 2. The subtraction
        // can't wrap, since this code runs only when there is an entry.
        if (position < 0 || static_cast<size_t>(position) >= list.size())
            return fmt::format("\"idx\" from 0 to {} instead of {}", list.size() - 1, position);
        TagEnum& place = list[static_cast<size_t>(position)];
        // For A at 2, B at 0 and C at 2, the list becomes {B, NULL_TAG, A}: C finds its place
        // taken and is dropped.
        if (place == TagEnum::NULL_TAG) place = tag;
        return Fault();
    });
    if (fault.empty()) field = std::move(list);
    return fault;
}

// Pairs of tier and amount, neither sorted nor checked for repeated tiers. A missing "tier" counts
// as 0.
Fault ReadAmountsByTier(const BXmlNode& node, AmountsByTier& field) {
    AmountsByTier list;
    ForEachSettingChild(node, "config", [&](const BXmlNode& config) {
        list.emplace_back(Util::BXmlInt(config, "tier", 0), SettingValue<int32_t>(config));
        return Fault();
    });
    field = std::move(list);
    return {};
}

// Pairs of age and level. Unlike ReadAmountsByTier, the second number comes from an attribute of
// its own, not from "value".
Fault ReadAgeLevels(const BXmlNode& node, AgeLevels& field) {
    AgeLevels list;
    ForEachSettingChild(node, "config", [&](const BXmlNode& config) {
        list.emplace_back(Util::BXmlInt(config, "age", 0), Util::BXmlInt(config, "level", 0));
        return Fault();
    });
    field = std::move(list);
    return {};
}

// Two levels: the "value" of each "age" node is the outer key, and its "delta" children form the
// inner dictionary.
Fault ReadTagAmountsByAge(const BXmlNode& node, TagAmountsByAge& field) {
    TagAmountsByAge ages;
    Fault fault = ForEachSettingChild(node, "age", [&](const BXmlNode& ageNode) {
        // New for each age, so a tag may appear under several ages but only once within one.
        SmallerDictionary<TagEnum, int32_t> amounts;
        Fault inner = ForEachSettingChild(ageNode, "delta", [&](const BXmlNode& delta) {
            const TagEnum tag = Util::BXmlTagEnum(delta, "name", TagEnum::NULL_TAG);
            return AddOnce(amounts, tag, Util::BXmlInt(delta, "amount", 0), Util::BXmlString(delta, "name", ""));
        });
        // Passes the inner fault on, which also ends the outer walk before a half-read age is
        // added.
        if (!inner.empty()) return inner;
        const int32_t age = SettingValue<int32_t>(ageNode);
        return AddOnce(ages, age, std::move(amounts), fmt::format("age {}", age));
    });
    if (fault.empty()) field = std::move(ages);
    return fault;
}

// A tag listed without "enabled" is stored as off, which differs from a tag that isn't listed at
// all.
Fault ReadTagSwitches(const BXmlNode& node, TagSwitches& field) {
    TagSwitches switches;
    Fault fault = ForEachSettingChild(node, "config", [&](const BXmlNode& config) {
        const TagEnum tag = Util::BXmlTagEnum(config, "tag", TagEnum::NULL_TAG);
        return AddOnce(switches, tag, Util::BXmlBool(config, "enabled", false), Util::BXmlString(config, "tag", ""));
    });
    if (fault.empty()) field = std::move(switches);
    return fault;
}

// Entries without a name share the empty key, so a second one is a fault.
Fault ReadLanguageFonts(const BXmlNode& node, LanguageFonts& field) {
    LanguageFonts fonts;
    Fault fault = ForEachSettingChild(node, "language", [&](const BXmlNode& language) {
        const std::string name = Util::BXmlString(language, "name", "");
        return AddOnce(fonts, name, Util::BXmlString(language, "font", ""), name);
    });
    if (fault.empty()) field = std::move(fonts);
    return fault;
}

// Maps each product to its tag and lists the tags marked "isCrownPackage" in
// GlobalVars::CrownPackages.
Fault ReadSalePackages(const BXmlNode& node, SalePackages& field) {
    // Without this, each further load would append its crown packages to those of the load before.
    GlobalVars::CrownPackages.clear();
    SalePackages packages;
    Fault fault = ForEachSettingChild(node, "salePackage", [&](const BXmlNode& package) {
        const std::string product = Util::BXmlString(package, "iap", "");
        const TagEnum tag = Util::BXmlTagEnumNoEdit(package, "tag");
        // Comes before the crown check, so that a repeated product doesn't reach CrownPackages.
        if (Fault twice = AddOnce(packages, product, tag, product); !twice.empty()) return twice;
        if (Util::BXmlBool(package, "isCrownPackage", false)) GlobalVars::CrownPackages.push_back(tag);
        return Fault();
    });
    if (fault.empty()) field = std::move(packages);
    return fault;
}

}  // namespace game::setting
