#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "config/bxml/LocID.h"
#include "config/tags/TagEnum.h"

namespace game {

struct BXmlNode;
struct BXmlNodeIterator;
class PlayerModel;

// A treaty keeps attackers away for a while.
struct PeaceTreatyConfig {
    TagEnum id{};
    float length = 0;    // hours
    float cooldown = 0;  // seconds between two purchases
    TagEnum costKey{};
    int32_t costAmount = 0;
    LocID displayNameID{}, descriptionID{};

    static PeaceTreatyConfig GetByXml(const BXmlNode& node);
    static std::vector<PeaceTreatyConfig> GetManyByXml(const BXmlNodeIterator& nodes);
    static const PeaceTreatyConfig* Get(TagEnum id);  // of the configuration in use; null: none

    int32_t GetCostAmount() const { return costAmount; }
    std::string GetTreatyName() const;
    std::string GetDisplayName() const { return GetTreatyName(); }
    std::string GetTreatyDescription() const;
    double GetTreatyLength(const PlayerModel& player, bool useBonus) const;  // seconds
    // The home player's city is safe from now on. The caller saves what the treaty has cost and sends both together.
    void Begin(const PlayerModel& player) const;
};

}  // namespace game
