/*
 * Shows the configured donation amount of a building as one row of the info bar; the helper has no
 * state of its own, so nothing is reset or saved.
 */
#include "liveops/events/buildings/EventDonateBuildingHelper.h"

#include "config/bxml/UtilBXml.h"
#include "content/texts/MiscMessageMgr.h"
#include "ui/info/InfoBarData.h"
#include "world/entity/EntityConfig.h"
#include "world/entity/EntityController.h"
#include "world/entity/HelperTypes.h"

namespace game {

EventDonateBuildingHelperConfig::EventDonateBuildingHelperConfig(const BXmlNode& node)
    : amount(Util::BXmlInt(node, "amount", 0)) {}

// Read from the configuration at each call. A node without an amount counts as 0, and the row then
// says "+0".
int32_t EventDonateBuildingHelper::GetAmount() const {
    return ec.c->eventDonateBuildingHelperConfig->amount;
}

void EventDonateBuildingHelper::FillInfoBarDataList(std::vector<InfoBarData>& list, bool, bool) {
    list.push_back({.title = "+" + std::to_string(GetAmount()),
                    .subtitle = MiscMessageMgr::GetWithLoc("action_sub_donate_capacity"),
                    .spriteId = "icon_action_donate_capacity"});
}

REGISTER_HELPER(EventDonateBuildingHelper, EventDonateBuildingHelperConfig);

}  // namespace game
