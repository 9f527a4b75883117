#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "config/bxml/LocID.h"
#include "config/tags/TagEnum.h"

namespace game {

struct BXmlNode;

// The layout of the archive's window: its tabs, and in each the groups of consumables in their order.
class ConsumableInventoryConfig {
  public:
    struct GroupConfig {
        enum class Sorting : uint8_t { ALL, OWN, OWN_NOT_ELIGIBLE, ELIGIBLE, NOT_ELIGIBLE };

        Sorting SortingType = Sorting::ALL;
        std::vector<TagEnum> Types;  // what the player holds of other types counts as not held

        static GroupConfig GetByXml(const BXmlNode& node);
        bool Lists(bool isHeld, bool isUsable) const;
    };

    struct TabConfig {
        LocID titleID{};
        std::string Icon;
        TagEnum Category{};
        std::vector<GroupConfig> Groups;

        static TabConfig GetByXml(const BXmlNode& node);
        std::string Title() const;
    };

    explicit ConsumableInventoryConfig(const BXmlNode& node);

    std::vector<TabConfig> Tabs;
};

}  // namespace game
