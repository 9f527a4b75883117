#pragma once

#include <cstdint>

#include "config/tags/TagEnum.h"

namespace game {

// Whether the armory can research a unit, for all windows that show units, and the way from them to its research.
struct ResearchUtils {
    // checkUnlocked: a troop that is still locked doesn't count.
    static bool IsResearchAvailableForUnit(TagEnum unit, bool checkForOpenSlots, bool checkUnlocked);
    static void OpenResearchWinForUnit(TagEnum unit);  // or a banner that says why not

    // A price can also be in items of the archive.
    static int32_t GetResearchCostTypeAmountHeld(TagEnum researchCostType);
    static bool CanAffordResearch(TagEnum researchCostType, int32_t costAmount) {
        return GetResearchCostTypeAmountHeld(researchCostType) >= costAmount;
    }

    // Two generals can't be unlocked by research. Empty for all others, and once they are unlocked.
    static const char* GetSpecialUnlockText(TagEnum unit);
    static TagEnum GetCoalitionForTroop(TagEnum troop);  // NULL_TAG: of none
};

}  // namespace game
