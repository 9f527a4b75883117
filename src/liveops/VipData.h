#pragma once

#include "engine/Pending.h"

namespace game {

// The player's standing as a valued customer.
struct VipData {
    PENDING("the store for valued customers");
    static void Update() {}
};

}  // namespace game
