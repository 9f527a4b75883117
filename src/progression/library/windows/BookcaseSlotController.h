#pragma once

#include <cstdint>

#include "engine/Pending.h"

namespace game {

// The place of a book in the library's window.
struct BookcaseSlotController {
    PENDING("research: the library's bookcases");
    enum class CapstoneResearchState : int32_t {
        LOCKED,
        UNLOCKED,
        RESEARCHING_FIRST_SLOT,
        RESEARCHING_SECOND_SLOT,
        RESEARCHED
    };
};

}  // namespace game
