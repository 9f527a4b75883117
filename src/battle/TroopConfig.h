#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <vector>

#include "config/TagEnum.h"
#include "content/LocID.h"
#include "core/SmallerDictionary.h"
#include "engine/Pending.h"

namespace game {

struct BXmlNode;
struct BXmlNodeIterator;
template <class TKey, class TValue>
class DeferredConfigDictionary;

// A level of a troop, as one nation has it or, with DEFAULT, every one without its own.
struct TroopLevelConfig {
    int32_t level = 0;
    int32_t displayLevel = 0;  // shown, and in the names of pictures
    TagEnum nation = TagEnum::DEFAULT;
    bool isTankGeneral = false;
    LocID displayNameID{};

    static TroopLevelConfig GetByXml(const BXmlNode& node);
};

// A sort of troop, as the configuration defines it. Where no nation is named, the player's counts.
struct TroopConfig {
    PENDING("army: the rest of a troop's definition: its strength, costs and times");
    TagEnum entityId{};
    TagEnum type{};      // general, mercenary, defender …
    TagEnum category{};  // type_infantry, type_air …
    int32_t maxLevel = 0;
    bool hasRangeRadiusGraphic = false;  // a circle shows how far it reaches
    SmallerDictionary<TagEnum, LocID> descriptionIDs;  // by nation
    std::vector<TroopLevelConfig> troopLevelConfigs;

    using Table = DeferredConfigDictionary<TagEnum, TroopConfig>;
    static std::shared_ptr<Table> GetManyByXml(const BXmlNodeIterator& nodes);
    static TroopConfig GetByXml(const BXmlNode& node);

    static std::shared_ptr<const TroopConfig> Get(TagEnum troop);  // null: no such troop
    static bool ValidateType(TagEnum troop);                       // whether there is one
    static TagEnum GetType(TagEnum troop);
    static TagEnum GetTroopCategory(TagEnum troop);
    static bool IsFactoryUnit(TagEnum troop);
    static int32_t GetMaxLevel(TagEnum troop);
    static int32_t GetUpgradeLevel(TagEnum troop);  // the player's, at least 1
    // A level above the highest counts as that one. The entry is gone with the configuration.
    static std::shared_ptr<const TroopLevelConfig> GetLevelConfig(TagEnum troop, TagEnum nation, int32_t level);
    static std::shared_ptr<const TroopLevelConfig> GetLevelConfig(TagEnum troop, int32_t level);
    static TagEnum GetNationConfigLookup(TagEnum troop, TagEnum nation, int32_t level);
    static bool HasNation(TagEnum troop, TagEnum nation, int32_t level);  // a definition of its own
    static bool IsTankGeneral(TagEnum troop, int32_t level);
    static std::string GetDisplayName(TagEnum troop);
    static std::string GetDisplayName(TagEnum troop, TagEnum nation, int32_t level);
    static std::string GetDescription(TagEnum troop);
};

}  // namespace game
