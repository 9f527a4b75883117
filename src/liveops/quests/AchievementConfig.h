#pragma once

#include <string>
#include <vector>

#include "config/bxml/LocID.h"
#include "config/tags/TagEnum.h"
#include "world/upgrades/DeltaConfig.h"

namespace game {

struct AchievementTierConfig {
    int32_t number = 0, amount = 0;
    LocID descriptionID{};  // a format: {0} is the amount
    std::vector<DeltaConfig> persistentPlayerDeltas;
    TagEnum alternateStat{};    // counted in place of the achievement's own stat
    std::string achievementId;  // at the device's game services

    static AchievementTierConfig GetByXml(const BXmlNode& node);
};

// A long-term goal on a lifetime stat; see docs/quests.md.
struct AchievementConfig {
    TagEnum name{};
    LocID displayNameID{};
    std::string count_type;
    TagEnum lifetimeStat{};
    // A streak counts the temporary stat, and banks it in the permanent one when it reaches a tier.
    bool isStreak = false;
    TagEnum streakTempCounter{}, streakPermanentCounter{};
    std::vector<AchievementTierConfig> tiers;  // at least one

    static AchievementConfig GetByXml(const BXmlNode& node);
    static std::vector<AchievementConfig> GetManyByXml(const BXmlNodeIterator& nodes);
};

}  // namespace game
