#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "config/tags/TagEnum.h"

namespace game {

struct BXmlNode;
struct BXmlNodeIterator;

// A kind of building that an event makes cheaper to build or to upgrade.
struct ShowMeItem {
    std::string key;
    TagEnum tag{};
    bool useAlternateResource = false;  // compares the price in the alternative resource
    std::vector<int32_t> levels;        // empty: all
    // Set by the event for the player's city.
    int32_t costAmount = 0;  // in crowns; the dearest is listed first
    int32_t curLevel = 0;    // the level after the purchase

    static ShowMeItem GetByXml(const BXmlNode& node);
    // Walls and gates that can be paid in another resource get a second entry for that price.
    static std::vector<ShowMeItem> GetManyByXml(const BXmlNodeIterator& nodes);
    static bool CanUseAlternateResource(TagEnum tag, int32_t level);

    bool CheckLevel(int32_t level) const;
    std::string GetDisplayName() const;
    TagEnum GetUpgradeType() const;  // the resource that it costs
};

}  // namespace game
