#pragma once

#include <cstdint>

#include "config/tags/TagEnum.h"
#include "engine/Pending.h"

namespace game {

// Recommends what to build next.
struct AdvisorModel {
    PENDING("the advisor");
    static void Reset() {}
    static bool DidInitialize() { return false; }
    static void MarkItemAsPurchased(TagEnum /*kind*/, int32_t /*level*/, bool /*isUpgrade*/) {}
};

}  // namespace game
