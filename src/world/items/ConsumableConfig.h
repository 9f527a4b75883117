#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "config/bxml/LocID.h"
#include "config/tags/TagEnum.h"
#include "core/collections/SmallerDictionary.h"
#include "world/upgrades/UpgradeConfig.h"

namespace game {

struct BXmlNode;
class EntityConfig;
class EntityController;

// A sort of item of the archive: a speed-up, or a manual that raises a building or a troop by a level.
struct ConsumableConfig {
    static constexpr int32_t NOT_POSSIBLE = 99999;  // more than anybody holds

    TagEnum id{};
    std::vector<TagEnum> types;
    std::vector<TagEnum> includes, excludes;           // tags or kinds that it may be used on; no includes: all
    TagEnum category{};                                // speed_up or upgrade_manual
    SmallerDictionary<int32_t, int32_t> levelAmounts;  // seconds, of a speed-up
    SmallerDictionary<int32_t, std::string> levelSprites;
    std::vector<UpgradeManualCostConfig> costs;  // of a manual
    int32_t displayWeight = 0;                   // the heaviest come first
    std::string infoBarTitleId;
    LocID titleID{}, descriptionID{};  // "{0}" is the time that one takes off

    static ConsumableConfig GetByXml(const BXmlNode& node);
    static const ConsumableConfig* Get(TagEnum id);  // of the configuration in use; null: no such item

    // A level that isn't configured has the first level's amount.
    int32_t GetLevelAmount(int32_t level) const;
    std::string GetLevelSpriteName(int32_t level) const;
    std::string GetLevelDisplayName(int32_t level) const;
    std::string GetLevelDescription(int32_t level) const;

    int32_t GetCostForLevel(int32_t level) const;  // how many raise something to this level
    bool IsEntityIncluded(const EntityConfig& kind) const;
    bool IsEntityIncluded(const EntityController& entity) const;
    bool IsEntityIncluded(TagEnum kind) const;
};

}  // namespace game
