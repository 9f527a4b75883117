#pragma once

#include "config/tags/TagEnum.h"

namespace game {

// Items of the inventory: whether all that one does can happen now, and doing it.
struct ItemUtil {
    static bool CanClaimItem(TagEnum key, int level);
    static void ClaimItem(TagEnum key, int level);

  private:
    static bool CanClaimUpgradeBuilding(TagEnum kind, int level);
    static void ClaimUpgradeBuilding(TagEnum kind, int level);
};

}  // namespace game
