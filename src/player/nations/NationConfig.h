#pragma once

#include <string>
#include <vector>

#include "config/tags/TagEnum.h"
#include "engine/Pending.h"
#include "world/upgrades/DeltaConfig.h"

namespace game {

struct BXmlNodeIterator;
class EntityController;

// A nation that players can belong to.
struct NationConfig {
    PENDING("nations: reading their definitions, what they add, and their buildings and citizens");
    TagEnum id{};
    std::string artprefix;  // of the pictures of its troops
    TagEnum uniqueUnit{}, uniqueDefender{};
    std::vector<DeltaConfig> nonPersistentPlayerDeltas;  // what belonging to it adds to stats

    static std::vector<NationConfig> GetManyByXml(const BXmlNodeIterator&) { return {}; }
    static const NationConfig* Get(TagEnum nation);  // null without a definition
    static std::string GetDisplayName(TagEnum nation) { return ToText(nation); }
    // The prefix of an entity's picture names; empty for the common ones.
    static std::string GetBuildingArtSetPrefix(const EntityController&) { return {}; }
    static std::string GetArtSetPrefix(const EntityController&) { return {}; }
    static std::string GetArtSetPrefix();  // of the home player's troops
    static TagEnum GetUniqueDefender(TagEnum nation);
    static int32_t GetNationPowerBonusAmount(TagEnum nation, TagEnum bonus);
};

}  // namespace game
