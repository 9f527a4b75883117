#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "config/bxml/LocID.h"
#include "config/tags/TagEnum.h"
#include "world/upgrades/DeltaConfig.h"

namespace game {

struct BXmlNode;
struct BXmlNodeIterator;
class EntityController;

// A nation that players can belong to. Who hasn't chosen one has DEFAULT, which is defined too, and adds nothing.
struct NationConfig {
    static constexpr int32_t FIRST_AGE = 4;  // in which players have a nation

    TagEnum id{};
    LocID displayNameID{}, unitBonusDescID{}, shortDescID{}, descriptionID{};
    std::string artprefix, buildingartprefix;  // of the pictures of its troops and buildings; empty: the common ones
    TagEnum uniqueUnit{}, uniqueDefender{};
    std::vector<DeltaConfig> nonPersistentPlayerDeltas;  // what belonging to it adds to stats
    DeltaConfig bonusTroops;                             // the tag is their kind

    static NationConfig GetByXml(const BXmlNode& node);
    static std::vector<NationConfig> GetManyByXml(const BXmlNodeIterator& nodes);
    static const NationConfig* Get(TagEnum nation);  // null without a definition

    static std::string GetDisplayName(TagEnum nation);
    std::string GetShortDesc() const;
    std::string GetDescription() const;
    std::string GetUnitBonusDesc() const;

    // The prefix of an entity's picture names; empty for the common ones. From the fourth age on those of players
    // without a nation have one too.
    static std::string GetArtSetPrefix(const EntityController& entity);
    static std::string GetArtSetPrefix();  // of the home player's troops
    static std::string GetBuildingArtSetPrefix(const EntityController& entity);
    static std::string GetBuildingArtSetPrefix(bool nextAge = false);  // of the home player's buildings
    // A building's display state as its nation draws it, if there is such a picture.
    static std::string GetStateName(const EntityController& building, const std::string& state);

    static TagEnum GetUniqueDefender(TagEnum nation);
    static int32_t GetNationPowerBonusAmount(TagEnum nation, TagEnum bonus);
};

}  // namespace game
