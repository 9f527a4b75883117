/*
 * Reads how a wonder is built and what powers it has from its node, once, in the constructor;
 * GetWonderBonus then serves the powers by kind.
 */
#include "progression/wonders/WonderHelperConfig.h"

#include <algorithm>

#include "config/bxml/UtilBXml.h"
#include "world/entity/HelperTypes.h"

namespace game {

WonderHelperConfig::WonderHelperConfig(const BXmlNode& node) {
    const BXmlNode construction = node.FindChild("constructionData");
    numCitizens = Util::BXmlInt(construction, "numCitizens", 0);
    // Falls back to numCitizens, which therefore has to be read first.
    overrideNumCitizens = Util::BXmlInt(construction, "overrideNumCitizens", numCitizens);
    timeScale = Util::BXmlFloat(construction, "timeScale", 1);
    contributionType = Util::BXmlTagEnumNoEdit(construction, "resourceKey");
    contributionAmount = Util::BXmlInt(construction, "resourceAmount", 0);
    originalContributionAmount = Util::BXmlInt(construction, "originalResourceAmount", contributionAmount);
    // Minutes become seconds. The value is read as a double, so 1.5 gives 90.
    workTime = static_cast<int64_t>(Util::BXmlDouble(construction, "time", 0) * 60);
    totalXp = Util::BXmlInt(construction, "xp", 0);
    // A missing, zero or negative count becomes 1.
    stages = std::max(Util::BXmlInt(construction, "stages", 0), 1);
    // Bonuses of the same type share one list in the order of their nodes, so code that takes
    // front() gets the first.
    for (const BXmlNode& bonus : node.FindChild("bonuses").FindChildren("bonus"))
        wonderBonuses.GetOrAdd(Util::BXmlTagEnumNoEdit(bonus, "bonusType")).push_back(WonderBonus::GetByXml(bonus));
    for (const BXmlNode& tag : node.FindChild("boostTags").FindChildren("tag"))
        boostTags.push_back(Util::BXmlTagEnumNoEdit(tag, "value"));
}

const WonderHelperConfig::Bonuses& WonderHelperConfig::GetWonderBonus(TagEnum kind) const {
    // One shared empty list, so that a reference can be returned for a kind the wonder lacks.
    static const Bonuses none;
    const Bonuses* bonuses = wonderBonuses.Find(kind);
    return bonuses ? *bonuses : none;
}

REGISTER_HELPER_CONFIG(WonderHelperConfig);

}  // namespace game
