/*
 * Turns the alliance level and perk lists of the config into plain vectors and looks entries up by
 * level number. Each GetByXml keeps the order of the nodes, and the lookups search by the level
 * field, so a vector index is not a level. A perk holds text ids and asks LocMgr for the words at
 * each call.
 */
#include "social/alliance/AllianceLevelsConfig.h"

#include <algorithm>

#include "config/bxml/UtilBXml.h"
#include "config/tags/TagEnum.h"
#include "content/texts/LocMgr.h"

namespace game {

AllianceLevelsConfig AllianceLevelsConfig::GetByXml(const BXmlNode& node) {
    AllianceLevelsConfig config;
    for (const BXmlNode& level : node.FindChildren("allianceLevel"))
        config.levels.push_back({Util::BXmlInt(level, "level", 0), Util::BXmlInt(level, "xpNeeded", 0)});
    // Takes the last entry rather than the highest, so the nodes must be in ascending order:
    // levels 1, 2, 3 give 3, but 1, 3, 2 would give 2.
    if (!config.levels.empty()) config.maxLevel = config.levels.back().level;
    return config;
}

AllianceLevel AllianceLevelsConfig::GetLevel(int32_t level) const {
    const auto found = std::ranges::find(levels, level, &AllianceLevel::level);
    return found == levels.end() ? AllianceLevel() : *found;
}

AlliancePerksConfig AlliancePerksConfig::GetByXml(const BXmlNode& node) {
    AlliancePerksConfig config;
    for (const BXmlNode& perk : node.FindChildren("alliancePerk"))
        config.perks.push_back({.level = Util::BXmlInt(perk, "level", 0),
                                .effectKey = Util::BXmlTagEnumNoEdit(perk, "effectKey"),
                                .effectAmount = Util::BXmlInt(perk, "effectAmount", 0),
                                .displayNameID = Util::BXmlLocID(perk, "displayName", "displayNameID", true),
                                .descriptionID = Util::BXmlLocID(perk, "description", "descriptionID", true)});
    return config;
}

AlliancePerkConfig AlliancePerksConfig::GetAlliancePerk(int32_t level) const {
    // With two perks of the same level, the first one wins.
    const auto found = std::ranges::find(perks, level, &AlliancePerkConfig::level);
    return found == perks.end() ? AlliancePerkConfig() : *found;
}

std::string AlliancePerkConfig::GetDisplayName() const {
    return LocMgr::Get(displayNameID);
}

std::string AlliancePerkConfig::GetDescription() const {
    return LocMgr::Get(descriptionID);
}

}  // namespace game
