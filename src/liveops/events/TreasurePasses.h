#pragma once

#include <cstdint>

#include "engine/Pending.h"

namespace game {

namespace Util {

PENDING("passes of the crown dock");
inline int32_t GetNumUnpurchasedTreasurePasses() {
    return 0;
}

}  // namespace Util
}  // namespace game
