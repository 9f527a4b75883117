#pragma once

#include <memory>
#include <string>
#include <utility>
#include <vector>

#include "config/bxml/LocID.h"
#include "config/tags/TagEnum.h"
#include "core/collections/SmallerDictionary.h"
#include "world/upgrades/DeltaConfig.h"

namespace game {

// One level of a technology of the library. The first is called like the technology, "ep_farming_a", the others
// "ep_farming_a_02" and so on. The first letter says whether it is economic, defensive or military.
struct TechConfig {
    struct Requirement {
        std::string type;  // TECH, LEVEL or BUILDING
        std::string value;
    };

    std::string id;
    std::string displayName;
    LocID displayNameID{}, descriptionID{}, flavorTextID{};
    int32_t time = 0;  // minutes
    std::vector<Requirement> requirements;
    std::vector<DeltaConfig> costDeltas;           // only the first counts
    std::vector<DeltaConfig> nonPersistentDeltas;  // what it adds to the player's stats
    TagEnum troopType{};                           // that its description names
    TagEnum decoyType{};
    bool validateMarbleBags = false;  // finishing it updates the marble bags of trade goods
    bool isCapstone = false;          // crowns a bookcase

    using Table = SmallerDictionary<std::string, std::shared_ptr<const TechConfig>>;
    static Table GetManyByXml(const BXmlNodeIterator& nodes);
    static TechConfig GetByXml(const BXmlNode& node);
    // Of the configuration in use. For an id that it lacks Get fails.
    static const TechConfig& Get(const std::string& id);
    static const TechConfig* TryGet(const std::string& id);

    static const char* GetIcon() { return "techFrameDisc"; }
    std::string GetDisplayName() const;
    std::string GetDescription() const;
    std::string GetFlavorText() const;
    std::string GetFormattedDescriptionText() const;
    // {0} becomes the second amount, {1} the troop's name.
    static std::string FormatDescription(const std::string& description, const std::vector<DeltaConfig>& deltas,
                                         TagEnum troopType);

    int GetAmount(TagEnum tag) const;  // that it adds to this stat
    int32_t GetXP() const;
    std::string GetXPText() const;

    // --- for the home player. Asking for the price of one that has none fails.
    // In seconds. Uses the artifacts' current bonus, or for running research the one at its start.
    double GetTime(bool forceArtifactDiscount) const;
    std::pair<TagEnum, float> GetDiscount() const;         // the resource, and percent
    std::pair<TagEnum, int32_t> GetCostWithBonus() const;  // the resource, and its amount
};

}  // namespace game
