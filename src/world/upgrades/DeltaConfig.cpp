/*
 * Builds amount changes from code or XML attributes and works out their discount. The two XML
 * readers share one table of flags but differ in their defaults and in how they treat names.
 */
#include "world/upgrades/DeltaConfig.h"

#include <string_view>

#include "config/bxml/BXmlNode.h"
#include "config/bxml/UtilBXml.h"
#include "engine/Math.h"

namespace game {

namespace {

struct DeltaFlag {
    const char* attribute;
    bool DeltaConfig::*field;
};
// Both readers go through this table, so a new flag needs a single row here.
constexpr DeltaFlag DELTA_FLAGS[] = {
    {"isActivation", &DeltaConfig::isActivation}, {"isNegative", &DeltaConfig::isNegative},
    {"isPositive", &DeltaConfig::isPositive},     {"isPercent", &DeltaConfig::isPercent},
    {"isPerAge", &DeltaConfig::isPerAge},         {"isTime", &DeltaConfig::isTime},
    {"shouldShow", &DeltaConfig::shouldShow},     {"isTimeInMinutes", &DeltaConfig::isTimeInMinutes},
};

TagEnum ReadDeltaTag(std::string_view name) {
    return name.empty() ? TagEnum::NULL_TAG : Util::ParseTagEnum(name, TagEnum::NULL_TAG);
}

}  // namespace

int32_t DeltaConfig::GetAmountPercentDiscount() const {
    // Also covers a missing original price: with originalAmount 0 and an amount of 0 or more, no
    // division takes place.
    if (amount >= originalAmount) return 0;
    const float part = static_cast<float>(amount) / static_cast<float>(originalAmount);
    // Truncating the remaining share rounds the discount up: 2 instead of 3 leaves 66.67, cut to
    // 66, so 34 percent.
    return 100 - engine::RoundTowardZero(part * 100.0f);
}

DeltaConfig DeltaConfig::Get(TagEnum tag, int32_t amount) {
    DeltaConfig delta;
    delta.tag = tag;
    delta.amount = amount;
    return delta;
}

DeltaConfig DeltaConfig::GetFromXml(const BXmlNode& node) {
    DeltaConfig delta;
    for (const BXmlAttribute& attribute : node.Attributes()) {
        const std::string_view name = attribute.Name(), value = attribute.Value();
        if (name == "name") {
            // The marker may stand anywhere in the name, and the whole name, marker included, is
            // still parsed as the tag.
            delta.isMax = value.find("MAX_") != std::string_view::npos;
            delta.tag = ReadDeltaTag(value);
        } else if (name == "type") {
            delta.type = ReadDeltaTag(value);
        } else if (name == "amount") {
            delta.amount = Util::ParseInt(value, 0);
        } else if (name == "originalAmount") {
            delta.originalAmount = Util::ParseInt(value, 0);
        } else {
            // Attributes matching no flag are ignored. A flag that is absent keeps its default, so
            // shouldShow stays true.
            for (const DeltaFlag& flag : DELTA_FLAGS)
                if (name == flag.attribute) delta.*flag.field = Util::ParseBool(value, false);
        }
    }
    return delta;
}

DeltaConfig DeltaConfig::GetFromXmlNoMax(const BXmlNode& node) {
    DeltaConfig delta;
    delta.tag = Util::BXmlTagEnumNoEdit(node, "name");
    delta.type = Util::BXmlTagEnumNoEdit(node, "type");
    delta.amount = Util::BXmlInt(node, "amount", 0);
    // Falls back to the amount just read, so it must come after it; a missing original price then
    // equals the price and means no discount.
    delta.originalAmount = Util::BXmlInt(node, "originalAmount", delta.amount);
    delta.level = Util::BXmlInt(node, "level", 0);
    // Passes the current value as the default, which keeps shouldShow true when the attribute is
    // absent.
    for (const DeltaFlag& flag : DELTA_FLAGS)
        delta.*flag.field = Util::BXmlBool(node, flag.attribute, delta.*flag.field);
    return delta;
}

std::vector<DeltaConfig> DeltaConfig::GetManyByXml(const BXmlNodeIterator& nodes) {
    std::vector<DeltaConfig> deltas;
    for (const BXmlNode& node : nodes) deltas.push_back(GetFromXml(node));
    return deltas;
}

}  // namespace game
