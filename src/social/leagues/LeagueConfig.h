#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <utility>
#include <vector>

#include "config/bxml/LocID.h"
#include "config/tags/TagEnum.h"

namespace game {

struct BXmlNode;
struct BXmlNodeIterator;

// The rewards that the league boat may bring in a division.
struct LeagueRewardConfig {
    TagEnum rewardKey{};
    int32_t level = 1;
    int32_t minAge = 0;
    int32_t min = 0, max = 0;

    static LeagueRewardConfig GetByXml(const BXmlNode& node);
};

struct LeagueDivisionConfig {
    int32_t id = 0;
    LocID displayNameID{};
    std::vector<LeagueRewardConfig> rewards;
    int32_t minRating = 0, maxRating = 0;  // from the server; maxRating is where the next division begins
    std::vector<std::pair<TagEnum, int32_t>> battleRewards;  // for each battle won

    static LeagueDivisionConfig GetByXml(const BXmlNode& node);
    std::string GetDisplayName() const;
};

// Players with a high rating belong to a league, and to one of its three divisions.
struct LeagueConfig {
    int32_t id = 0;
    LocID displayNameID{};
    std::vector<LeagueDivisionConfig> divisions;

    static LeagueConfig GetByXml(const BXmlNode& node);
    static std::vector<std::shared_ptr<LeagueConfig>> GetManyByXml(const BXmlNodeIterator& nodes);
    static const LeagueConfig* Get(int32_t id);  // null: none
    const LeagueDivisionConfig* GetDivision(int32_t id) const;
    std::string GetDisplayName() const;
    int32_t GetMinRating() const { return divisions.empty() ? 0 : divisions.front().minRating; }
};

}  // namespace game
