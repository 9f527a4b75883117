/*
 * Reads the leagues, their divisions and the rewards of each division from the XML configuration,
 * and finds them again by id. GetManyByXml builds the list from the top down, each level reading
 * its own children. Get searches the leagues held by the game configuration, and GetDivision
 * searches within one league.
 */
#include "social/leagues/LeagueConfig.h"

#include <algorithm>

#include "app/Main.h"
#include "config/bxml/BXmlNode.h"
#include "config/bxml/UtilBXml.h"
#include "config/tags/TagNames.h"
#include "content/gameconfig/FindConfig.h"
#include "content/gameconfig/GameConfig.h"
#include "content/texts/LocMgr.h"
#include "world/rules/UtilItemKeys.h"

namespace game {

LeagueRewardConfig LeagueRewardConfig::GetByXml(const BXmlNode& node) {
    LeagueRewardConfig reward;
    std::string name;
    // One key carries two values: the parser returns the level and writes the bare name into its
    // second argument.
    reward.level = Util::ParseInventoryKey(Util::BXmlString(node, "resourceKey", ""), name);
    // An unknown name doesn't stop the loading; the reward stays in the list with NULL_TAG as its
    // key.
    if (!TagNames::Find(name, reward.rewardKey)) reward.rewardKey = TagEnum::NULL_TAG;
    reward.minAge = Util::BXmlInt(node, "minAge", 0);
    reward.min = Util::BXmlInt(node, "min", 0);
    reward.max = Util::BXmlInt(node, "max", 0);
    return reward;
}

LeagueDivisionConfig LeagueDivisionConfig::GetByXml(const BXmlNode& node) {
    LeagueDivisionConfig division;
    division.id = Util::BXmlInt(node, "id", 0);
    division.displayNameID = Util::BXmlLocID(node, "displayName", "displayNameID", true);
    // The rating limits aren't read here, so they stay 0 until the server's values are filled in.
    division.rewards = ReadConfigs<LeagueRewardConfig>(node.FindChild("rewards").FindChildren("reward"));
    for (const BXmlNode& reward : node.FindChild("battleRewards").FindChildren("battleReward"))
        division.battleRewards.emplace_back(Util::BXmlTagEnumNoEdit(reward, "resourceKey"),
                                            Util::BXmlInt(reward, "amount", 0));
    return division;
}

std::string LeagueDivisionConfig::GetDisplayName() const {
    return LocMgr::Get(displayNameID);
}

LeagueConfig LeagueConfig::GetByXml(const BXmlNode& node) {
    LeagueConfig league;
    league.id = Util::BXmlInt(node, "id", 0);
    league.displayNameID = Util::BXmlLocID(node, "displayName", "displayNameID", true);
    // GetMinRating takes the first of these divisions as the lowest, so their order matters.
    league.divisions = ReadConfigs<LeagueDivisionConfig>(node.FindChildren("division"));
    return league;
}

std::vector<std::shared_ptr<LeagueConfig>> LeagueConfig::GetManyByXml(const BXmlNodeIterator& nodes) {
    std::vector<std::shared_ptr<LeagueConfig>> leagues;
    for (const BXmlNode& node : nodes) leagues.push_back(std::make_shared<LeagueConfig>(GetByXml(node)));
    return leagues;
}

const LeagueConfig* LeagueConfig::Get(int32_t id) {
    // The game configuration keeps ownership, so the pointer is good only while it holds the
    // league. If an id occurs twice, the first one wins.
    for (const auto& league : Main::gameConfig().leagues)
        if (league->id == id) return league.get();
    return nullptr;
}

const LeagueDivisionConfig* LeagueConfig::GetDivision(int32_t id) const {
    // The result points into the vector, so adding or removing divisions would make it invalid.
    const auto division = std::ranges::find(divisions, id, &LeagueDivisionConfig::id);
    return division == divisions.end() ? nullptr : &*division;
}

std::string LeagueConfig::GetDisplayName() const {
    return LocMgr::Get(displayNameID);
}

}  // namespace game
