#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <vector>

#include "config/bxml/LocID.h"
#include "engine/Math.h"
#include "world/upgrades/DeltaConfig.h"

// The single-player campaigns as the configuration defines them. Missing attributes take their defaults.
namespace game {

// A place on a campaign's map: a battle, or a way point that counts as conquered from the start.
struct CampaignDotConfig {
    int32_t id = 0;  // from 1 to the number of the campaign's dots
    std::string spriteName, mapFile;
    bool canAttack = false;
    LocID displayNameID{}, descriptionID{};
    engine::Vector3 position;
    std::vector<DeltaConfig> rewards;  // the loot before the first battle
    std::string completionMessage, postDescription;
    bool hasReward = false;
    TagEnum lifetimeStat{};  // counts victories here
    bool hasKhan = false;
    std::string ftue;  // the guided sequence that runs in its battle

    static CampaignDotConfig GetByXml(const BXmlNode& node);
    static std::vector<CampaignDotConfig> GetManyByXml(const BXmlNodeIterator& nodes);

    int32_t GetStarCount() const;  // in the current campaign
    bool HasMaxStars() const;
};

// Joins two dots, in both directions.
struct CampaignEdgeConfig {
    int32_t origin = 0, destination = 0;

    static CampaignEdgeConfig GetByXml(const BXmlNode& node);
    static std::vector<CampaignEdgeConfig> GetManyByXml(const BXmlNodeIterator& nodes);

    bool Touches(int32_t dotId) const { return origin == dotId || destination == dotId; }
};

struct CampaignConfig {
    TagEnum id{};
    LocID displayNameId{};
    std::vector<DeltaConfig> rewards;  // for winning all its stars
    std::vector<CampaignDotConfig> campaignDots;
    std::vector<CampaignEdgeConfig> campaignEdges;

    static CampaignConfig GetByXml(const BXmlNode& node);
    static std::vector<CampaignConfig> GetManyByXml(const BXmlNodeIterator& nodes);
    static std::shared_ptr<const CampaignConfig> GetCampaignConfig(TagEnum campaign);  // null: no such campaign

    const CampaignDotConfig* FindDot(int32_t dotId) const;
};

// A campaign's place in the series, and what opens it: an age, or else a dot of another campaign.
struct CampaignLevelConfig {
    TagEnum campaignId{};
    int32_t level = 0;
    TagEnum requiredCampaign{};
    int32_t requiredDot = 0;
    int32_t age = 0;

    static CampaignLevelConfig GetByXml(const BXmlNode& node);
    static std::vector<CampaignLevelConfig> GetManyByXml(const BXmlNodeIterator& nodes);
    static const CampaignLevelConfig* GetCampaignLevelConfig(TagEnum campaign);
    static const CampaignLevelConfig* GetCampaignLevelConfig(int32_t level);
};

}  // namespace game
