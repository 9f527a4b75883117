/*
 * Reads campaigns, their dots and edges, and the series that orders the campaigns, and finds them
 * again in the game configuration. Reading goes from the outside in: a campaign's GetByXml reads
 * its rewards, dots and edges, and the GetManyByXml functions share one template. The lookups scan
 * a list and return the first match, or null if there is none. Progress isn't stored in these
 * records, so a dot asks CampaignMgr for its stars.
 */
#include "battle/campaign/CampaignConfig.h"

#include "app/Main.h"
#include "battle/campaign/CampaignMgr.h"
#include "config/bxml/BXmlNode.h"
#include "config/bxml/UtilBXml.h"
#include "content/gameconfig/GameConfig.h"

namespace game {
namespace {

// Works for a type that has a static GetByXml taking a node. The result keeps the order of the
// nodes, and no nodes give an empty vector.
template <class Config>
std::vector<Config> ReadCampaignNodes(const BXmlNodeIterator& nodes) {
    std::vector<Config> configs;
    for (const BXmlNode node : nodes) configs.push_back(Config::GetByXml(node));
    return configs;
}

std::vector<DeltaConfig> ReadCampaignRewards(const BXmlNode& list) {
    std::vector<DeltaConfig> rewards;
    for (const BXmlNode node : list.FindChildren("resource")) rewards.push_back(DeltaConfig::GetFromXmlNoMax(node));
    return rewards;
}

}  // namespace

CampaignDotConfig CampaignDotConfig::GetByXml(const BXmlNode& node) {
    CampaignDotConfig dot;
    dot.id = Util::BXmlInt(node, "id", 0);
    dot.spriteName = Util::BXmlString(node, "spriteName", "");
    dot.mapFile = Util::BXmlString(node, "mapFile", "");
    dot.canAttack = Util::BXmlBool(node, "canAttack", false);
    dot.displayNameID = Util::BXmlLocID(node, "displayName", "displayNameID", true);
    dot.descriptionID = Util::BXmlLocID(node, "description", "descriptionID", true);
    const BXmlNode position = node.FindChild("position");
    dot.position = {Util::BXmlFloat(position, "x", 0), Util::BXmlFloat(position, "y", 0)};
    dot.completionMessage = Util::BXmlString(node, "completionMessage", "");
    dot.postDescription = Util::BXmlString(node, "postDescription", "");
    dot.ftue = Util::BXmlString(node, "ftue", "");
    dot.lifetimeStat = Util::BXmlTagEnumNoEdit(node, "lifetimeStat");
    dot.hasKhan = Util::BXmlBool(node, "hasKhan", false);
    dot.rewards = ReadCampaignRewards(node.FindChild("rewards"));
    // Derived from the rewards just read, not from an attribute of its own, so it must come after
    // them.
    dot.hasReward = !dot.rewards.empty();
    return dot;
}

std::vector<CampaignDotConfig> CampaignDotConfig::GetManyByXml(const BXmlNodeIterator& nodes) {
    return ReadCampaignNodes<CampaignDotConfig>(nodes);
}

// A dot doesn't know its campaign, and ids are only unique within one. Asked of dot 3 of another
// campaign, this returns the stars of dot 3 in the current one.
int32_t CampaignDotConfig::GetStarCount() const {
    return CampaignMgr::GetStars(CampaignMgr::GetCurrentCampaign(), id);
}

bool CampaignDotConfig::HasMaxStars() const {
    return GetStarCount() >= CampaignMgr::STARS_PER_MAP;
}

CampaignEdgeConfig CampaignEdgeConfig::GetByXml(const BXmlNode& node) {
    // The values are positional, origin before destination. A missing end becomes 0, an id that
    // CampaignMgr::IsConquered always rejects.
    return {Util::BXmlInt(node, "origin", 0), Util::BXmlInt(node, "destination", 0)};
}

std::vector<CampaignEdgeConfig> CampaignEdgeConfig::GetManyByXml(const BXmlNodeIterator& nodes) {
    return ReadCampaignNodes<CampaignEdgeConfig>(nodes);
}

CampaignConfig CampaignConfig::GetByXml(const BXmlNode& node) {
    return {
        .id = Util::BXmlTagEnumNoEdit(node, "id"),
        .displayNameId = Util::BXmlLocID(node, "displayName", "displayNameID", true),
        .rewards = ReadCampaignRewards(node.FindChild("campaignRewards")),
        .campaignDots = CampaignDotConfig::GetManyByXml(node.FindChild("dots").FindChildren("dot")),
        .campaignEdges = CampaignEdgeConfig::GetManyByXml(node.FindChild("edges").FindChildren("edge")),
    };
}

std::vector<CampaignConfig> CampaignConfig::GetManyByXml(const BXmlNodeIterator& nodes) {
    return ReadCampaignNodes<CampaignConfig>(nodes);
}

// Returns shared ownership, so a holder such as CampaignMgr can keep using the campaign
// independently of the list it was found in.
std::shared_ptr<const CampaignConfig> CampaignConfig::GetCampaignConfig(TagEnum campaign) {
    for (const auto& config : Main::gameConfig().campaigns)
        if (config->id == campaign) return config;
    return nullptr;
}

// Searches by id and doesn't assume that dots are stored in id order. The pointer leads into
// campaignDots, so it is valid only while this config exists and the vector is unchanged.
const CampaignDotConfig* CampaignConfig::FindDot(int32_t dotId) const {
    const auto found = std::ranges::find(campaignDots, dotId, &CampaignDotConfig::id);
    return found == campaignDots.end() ? nullptr : &*found;
}

// An absent age stays 0, which CampaignMgr::CanAccess takes as a sign to look at the required
// campaign and dot instead.
CampaignLevelConfig CampaignLevelConfig::GetByXml(const BXmlNode& node) {
    return {
        .campaignId = Util::BXmlTagEnumNoEdit(node, "id"),
        .level = Util::BXmlInt(node, "level", 0),
        .requiredCampaign = Util::BXmlTagEnumNoEdit(node, "reqCampaign"),
        .requiredDot = Util::BXmlInt(node, "reqDot", 0),
        .age = Util::BXmlInt(node, "age", 0),
    };
}

std::vector<CampaignLevelConfig> CampaignLevelConfig::GetManyByXml(const BXmlNodeIterator& nodes) {
    return ReadCampaignNodes<CampaignLevelConfig>(nodes);
}

// The pointer is not an owning one: it is valid only as long as the game configuration keeps the
// entry.
const CampaignLevelConfig* CampaignLevelConfig::GetCampaignLevelConfig(TagEnum campaign) {
    for (const auto& config : Main::gameConfig().campaignLevels)
        if (config->campaignId == campaign) return config.get();
    return nullptr;
}

// Compares the level field and not the position in the list, so entries can stand in any order. If
// two share a level, the first is used.
const CampaignLevelConfig* CampaignLevelConfig::GetCampaignLevelConfig(int32_t level) {
    for (const auto& config : Main::gameConfig().campaignLevels)
        if (config->level == level) return config.get();
    return nullptr;
}

}  // namespace game
