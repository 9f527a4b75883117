#pragma once

#include <memory>
#include <string>
#include <vector>

#include "config/bxml/LocID.h"
#include "config/tags/TagEnum.h"
#include "core/collections/SmallerDictionary.h"
#include "world/upgrades/DeltaConfig.h"

namespace game {

// "quest": the value names a quest that must be completed. "lifetimeStat": the value is STAT:amount.
struct QuestPrereqConfig {
    std::string type, value;
};

// The goal of a timed quest in one age.
struct QuestObjectiveConfig {
    int32_t age = 0, amount = 0;
};

// The definition of a standard or a timed quest; see docs/quests.md.
struct QuestConfig {
    using Map = SmallerDictionary<TagEnum, std::shared_ptr<const QuestConfig>>;

    TagEnum name{}, category{};
    LocID displayNameID{}, descriptionID{}, summaryID{}, failedID{};
    std::string quest_type;
    TagEnum lifetimeStatId{}, tag{}, difficulty{};
    int32_t age = 0, level = 0, amount = 0;
    int32_t availableTime = 0;  // seconds; 0: no limit
    bool requiresTroopSpace = false;
    std::vector<QuestPrereqConfig> prereqs;
    std::vector<QuestObjectiveConfig> objectives;
    std::vector<DeltaConfig> rewards;

    static QuestConfig GetByXml(const BXmlNode& node);
    static Map GetManyByXml(const BXmlNodeIterator& nodes);
    // Null when there is no such definition.
    static std::shared_ptr<const QuestConfig> GetStandard(TagEnum name);
    static std::shared_ptr<const QuestConfig> GetTimed(TagEnum name);

    int32_t GetTimedQuestObjectiveAmount() const;  // for the player's age
    std::string GetDisplayName() const;
    // Formats: {0} is the goal, {1} the level.
    std::string GetDescription() const;
    std::string GetSummary() const;
    std::string GetFailed() const;
};

}  // namespace game
