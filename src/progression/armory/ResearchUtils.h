#pragma once

#include "config/tags/TagEnum.h"
#include "engine/Pending.h"

namespace game {

// The next level of a troop, a tactic, a general or a coalition.
struct ResearchUtils {
    PENDING("research: whether a unit can be researched now, and the way to its window");
    static bool IsResearchAvailableForUnit(TagEnum, bool /*checkForOpenSlots*/, bool /*checkUnlocked*/) {
        return false;
    }
    static void OpenResearchWinForUnit(TagEnum) {}
};

}  // namespace game
