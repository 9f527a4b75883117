#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "config/tags/TagEnum.h"

namespace game {

struct InfoBarData;
struct ItemEffect;

// Items of the inventory. Ask CanClaimItem before the item is taken out of the inventory; ClaimItem trusts that check.
// The level is the one in the item's inventory key.
struct ItemUtil {
    static bool CanClaimItem(TagEnum key, int level);  // every one of its effects can take place now
    static void ClaimItem(TagEnum key, int level);
    static void ShowCannotClaimMessage(TagEnum key, int level);
    static void ShowClaimMessage(TagEnum key);
    // An army that the mercenary camp could hire joins it for free.
    static bool HasRandomMercenary();
    static std::string GiveRandomMercenary();  // its name; empty when none can come
    static bool CanClaimCoalition(TagEnum coalition);
    static void DescribeEffect(const ItemEffect& effect, int level, std::vector<InfoBarData>& rows);
};

}  // namespace game
