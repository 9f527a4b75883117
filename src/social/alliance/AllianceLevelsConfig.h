#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "config/bxml/LocID.h"

namespace game {

struct BXmlNode;
enum class TagEnum : uint16_t;

struct AllianceLevel {
    int32_t level = 0;
    int32_t xpNeeded = 0;  // from the level before
};

struct AllianceLevelsConfig {
    std::vector<AllianceLevel> levels;
    int32_t maxLevel = 0;  // of the last entry

    static AllianceLevelsConfig GetByXml(const BXmlNode& node);
    AllianceLevel GetLevel(int32_t level) const;  // an empty one for a level that isn't there
};

// A bonus that every member gets once the alliance has reached a level.
struct AlliancePerkConfig {
    int32_t level = 0;
    TagEnum effectKey{};  // the stat that it raises
    int32_t effectAmount = 0;
    LocID displayNameID{}, descriptionID{};

    std::string GetDisplayName() const;
    std::string GetDescription() const;
};

struct AlliancePerksConfig {
    std::vector<AlliancePerkConfig> perks;

    static AlliancePerksConfig GetByXml(const BXmlNode& node);
    AlliancePerkConfig GetAlliancePerk(int32_t level) const;  // an empty one for a level without
};

}  // namespace game
