#pragma once

#include "config/tags/TagEnum.h"

namespace game {

struct BXmlNode;

// Crown prices for finishing at once: remaining time, missing resources, missing blueprints. Callers add them up.
// Prices run along straight lines between fixed points; the configuration may set the crowns at these.
struct BuyoutCalculator {
    // freeUnderFive: a short rest of time is free, as far as the player's bonuses allow.
    static int ConvertTimeToGems(double seconds, bool freeUnderFive);
    static int ConvertResourcesToGems(int amount, TagEnum resource);
    static int ConvertBlueprintsToGems(int count);
    static int ConvertGemsToBaselineCostResources(TagEnum resource, int gems);

    static void SetTCosts(const BXmlNode& config);
    static void SetRCosts(const BXmlNode& config);
    static void ResetCosts();  // to those built in, for tests
};

}  // namespace game
