/*
 * Reads the reward and the messages of the daily alliance config and turns them into text for
 * display. Messages are kept as text ids and looked up when one is drawn.
 */
#include "social/alliance/DailyAllianceConfig.h"

#include "config/bxml/UtilBXml.h"
#include "content/texts/LocMgr.h"
#include "content/texts/MiscMessageMgr.h"
#include "core/random/UtilRandom.h"
#include "ui/toolkit/UIMarkup.h"

namespace game {

DailyAllianceConfig DailyAllianceConfig::MakeConfig(const BXmlNode& node) {
    DailyAllianceConfig config{.reward = Util::BXmlInt(node, "reward", 0)};
    for (const BXmlNode& message : node.FindChild("messages").FindChildren("message"))
        config.messages.push_back(Util::BXmlLocID(message, "value", "valueID", true));
    return config;
}

std::string DailyAllianceConfig::RandomMessage() const {
    // Without messages there is no index to draw, so the result is an empty text.
    if (messages.empty()) return {};
    return LocMgr::Get(messages[static_cast<size_t>(Util::RandomRange(0, static_cast<int32_t>(messages.size())))]);
}

std::string DailyAllianceConfig::BonusRewardDescription() const {
    // The icon's markup directly follows the number, and both fill one placeholder of the text.
    return MiscMessageMgr::GetWithLoc("alliance_upsell_bonus",
                                      std::to_string(reward) + std::string(UIMarkup::gemsIcon));
}

}  // namespace game
