/*
 * Reads the extra lines of an info window from a BXml component and keeps them as plain data. The
 * config builds one ExtraXmlLine for each "line" node, and the line turns its attributes into
 * numbers, enums and message ids, using the FromText name tables for the enums.
 */
#include "world/entity/ExtraXmlConfig.h"

#include "config/bxml/BXmlNode.h"
#include "config/bxml/UtilBXml.h"
#include "content/texts/MiscMessageMgr.h"
#include "core/io/RVGUtil.h"

namespace game {

// A new group needs its name in this table as well as its value in the enum, or the config cannot
// name it.
bool FromText(std::string_view name, ExtraXmlLine::EGroupType& value) {
    using enum ExtraXmlLine::EGroupType;
    static constexpr std::pair<std::string_view, ExtraXmlLine::EGroupType> NAMES[] = {
        {"dps", dps},
        {"duration", duration},
        {"health", health},
        {"deployed_units", deployed_units},
        {"range", range},
        {"cost", cost},
        {"space", space},
        {"training_time", training_time},
        {"aura", aura},
        {"air_unit", air_unit},
        {"attack_period", attack_period},
        {"war_cast_on_attack", war_cast_on_attack},
        {"bottom", bottom},
    };
    return RVGUtil::FindEnumName(NAMES, name, value);
}

bool FromText(std::string_view name, ExtraXmlLine::ESortingType& value) {
    static constexpr std::pair<std::string_view, ExtraXmlLine::ESortingType> NAMES[] = {
        {"before", ExtraXmlLine::ESortingType::before}, {"after", ExtraXmlLine::ESortingType::after}};
    return RVGUtil::FindEnumName(NAMES, name, value);
}

// The last argument of each read is its fallback: level 0, group dps, sorting before and empty
// ids.
ExtraXmlLine::ExtraXmlLine(const BXmlNode& node)
    : level(Util::BXmlInt(node, "level", 0)),
      groupType(RVGUtil::ParseEnumDefault(node.FindAttributeValue("group"), EGroupType::dps)),
      sortingType(RVGUtil::ParseEnumDefault(node.FindAttributeValue("sorting"), ESortingType::before)),
      titleMiscMessageId(Util::BXmlString(node, "titleMiscMessageId", "")),
      bodyMiscMessageId(Util::BXmlString(node, "bodyMiscMessageId", "")),
      iconId(Util::BXmlString(node, "icon", "")) {}

// Only the id is stored; the text is looked up at each call.
std::string ExtraXmlLine::GetTitle() const {
    return MiscMessageMgr::GetWithLoc(titleMiscMessageId);
}

std::string ExtraXmlLine::GetBody() const {
    return MiscMessageMgr::GetWithLoc(bodyMiscMessageId);
}

ExtraXmlConfig::ExtraXmlConfig(const BXmlNode& component) {
    for (const BXmlNode& line : component.FindChild("lines").FindChildren("line")) lines.emplace_back(line);
}

}  // namespace game
