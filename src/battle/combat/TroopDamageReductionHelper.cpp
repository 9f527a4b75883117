/*
 * Lowers the damage an entity takes from the kinds of unit named in its configuration. The
 * configuration is read from a node with one percentage and a child for each kind, and the helper
 * looks the attacker's kind up in that list. The info window shows the same list and percentage.
 */
#include "battle/combat/TroopDamageReductionHelper.h"

#include <algorithm>

#include "battle/army/TroopConfig.h"
#include "config/bxml/UtilBXml.h"
#include "content/texts/MiscMessageMgr.h"
#include "ui/info/InfoBarData.h"
#include "world/entity/EntityConfig.h"
#include "world/entity/EntityController.h"
#include "world/entity/HelperTypes.h"

namespace game {

TroopDamageReductionConfig::TroopDamageReductionConfig(const BXmlNode& node)
    : percentReduction(Util::BXmlFloat(node, "percentReduction", 0)) {
    for (const BXmlNode& troop : node.FindChildren("troop"))
        troops.push_back(Util::BXmlTagEnum(troop, "tag", TagEnum::NULL_TAG));
}

const TroopDamageReductionConfig& TroopDamageReductionHelper::Config() const {
    // Relies on the entity's configuration having a troopDamageReductionConfig.
    return *ec.c->troopDamageReductionConfig;
}

float TroopDamageReductionHelper::GetPercentReduction(TagEnum attackerKind) const {
    // A kind that is listed twice still gets the percentage once, because the count is only
    // compared with zero.
    return std::ranges::count(Config().troops, attackerKind) > 0 ? Config().percentReduction : 0;
}

void TroopDamageReductionHelper::FillInfoBarDataList(std::vector<InfoBarData>& list, bool, bool) {
    list.push_back({.title = GetTroopListForInfoWin(),
                    .subtitle = MiscMessageMgr::GetWithLoc("action_sub_troop_reduction", Config().percentReduction),
                    .max = 1,
                    .current = 1,
                    .spriteId = "icon_troops_capacity"});
}

std::string TroopDamageReductionHelper::GetTroopListForInfoWin() const {
    std::string names;
    // Each name ends with a line break, the last one included.
    for (const TagEnum troop : Config().troops) names += TroopConfig::GetDisplayName(troop) + "\n";
    return names;
}

REGISTER_HELPER(TroopDamageReductionHelper, TroopDamageReductionConfig);

}  // namespace game
