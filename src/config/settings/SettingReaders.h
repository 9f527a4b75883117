#pragma once

#include <string>

#include "config/bxml/BXmlNode.h"
#include "config/settings/SettingForms.h"

// How the settings of each type and form are read from their node of the configuration.
namespace game::setting {

// Returns the problem with a required value; empty when there is none.
using Fault = std::string;

// The "value" attribute. Missing or malformed, it gives the fallback.
void ReadValue(const BXmlNode& node, Int& field, Int fallback);
void ReadValue(const BXmlNode& node, Long& field, Long fallback);
void ReadValue(const BXmlNode& node, Float& field, Float fallback);
void ReadValue(const BXmlNode& node, Double& field, Double fallback);
void ReadValue(const BXmlNode& node, Bool& field, Bool fallback);
void ReadValue(const BXmlNode& node, Text& field, const Text& fallback);
void ReadValue(const BXmlNode& node, Tag& field, Tag fallback);
void ReadValue(const BXmlNode& node, BinaryDataFormat& field, BinaryDataFormat fallback);
void ReadValue(const BXmlNode& node, Hundredths& field, Hundredths fallback);

// Whole nodes. A field changes only when its node holds no fault.
Fault ReadPosition(const BXmlNode& node, Position& field);
Fault ReadLowOfPair(const BXmlNode& node, LowOfPair& field);
Fault ReadHighOfPair(const BXmlNode& node, HighOfPair& field);
Fault ReadInts(const BXmlNode& node, Ints& field);
Fault ReadDoubles(const BXmlNode& node, Doubles& field);
Fault ReadTags(const BXmlNode& node, Tags& field);
Fault ReadTagsOfConfigs(const BXmlNode& node, TagsOfConfigs& field);
Fault ReadTagsOfBuildings(const BXmlNode& node, TagsOfBuildings& field);
Fault ReadPackageKeys(const BXmlNode& node, PackageKeys& field);
Fault ReadTagsByPosition(const BXmlNode& node, TagsByPosition& field);
Fault ReadAmountsByTier(const BXmlNode& node, AmountsByTier& field);
Fault ReadAgeLevels(const BXmlNode& node, AgeLevels& field);
Fault ReadRatingPromptDays(const BXmlNode& node, RatingPromptDays& field);
Fault ReadIntsByAge(const BXmlNode& node, IntsByAge& field);
Fault ReadFloatsByAge(const BXmlNode& node, FloatsByAge& field);
Fault ReadBonusByAge(const BXmlNode& node, BonusByAge& field);
Fault ReadIntsByRoadLevel(const BXmlNode& node, IntsByRoadLevel& field);
Fault ReadIntsByIndex(const BXmlNode& node, IntsByIndex& field);
Fault ReadIntsByStars(const BXmlNode& node, IntsByStars& field);
Fault ReadStarsAbove(const BXmlNode& node, StarsAbove& field);
Fault ReadStarsSame(const BXmlNode& node, StarsSame& field);
Fault ReadStarsBelow(const BXmlNode& node, StarsBelow& field);
Fault ReadFloatsByDelta(const BXmlNode& node, FloatsByDelta& field);
Fault ReadFloatsByAgeGap(const BXmlNode& node, FloatsByAgeGap& field);
Fault ReadTagAmountsByAge(const BXmlNode& node, TagAmountsByAge& field);
Fault ReadTagSwitches(const BXmlNode& node, TagSwitches& field);
Fault ReadLanguageFonts(const BXmlNode& node, LanguageFonts& field);
Fault ReadSalePackages(const BXmlNode& node, SalePackages& field);
Fault ReadWarSeasonButton(const BXmlNode& node, WarSeasonButton& field);
Fault ReadBundleReplacement(const BXmlNode& node, BundleReplacement& field);

// Runs visit on each child of that name until one has a fault.
template <class Visit>
Fault ForEachSettingChild(const BXmlNode& node, const char* name, Visit visit) {
    for (const BXmlNode child : node.FindChildren(name))
        if (Fault fault = visit(child); !fault.empty()) return fault;
    return {};
}

// Returns the "value" of a node, or the type's default without one.
template <class T>
T SettingValue(const BXmlNode& node) {
    T value{};
    ReadValue(node, value, T{});
    return value;
}
template <>
inline std::optional<int32_t> SettingValue(const BXmlNode& node) {
    return SettingValue<int32_t>(node);
}

}  // namespace game::setting
