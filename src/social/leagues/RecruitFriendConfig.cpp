/*
 * Reads the recruiting rules from a config node. If both ages are absent they are 0, and
 * RewardLimit() gives 1, not 0.
 */
#include "social/leagues/RecruitFriendConfig.h"

#include "config/bxml/BXmlNode.h"
#include "config/bxml/UtilBXml.h"

namespace game {

RecruitFriendConfig::RecruitFriendConfig(const BXmlNode& node)
    : RecruitLimit(Util::BXmlInt(node, "maxFriend", 0)),
      RewardStartAge(Util::BXmlInt(node, "rewardStartAge", 0)),
      RewardEndAge(Util::BXmlInt(node, "rewardEndAge", 0)),
      RewardLootTableName(Util::BXmlString(node, "lootTable", "")),
      MinDays(Util::BXmlInt(node, "minDays", 0)) {}

}  // namespace game
