#pragma once

#include "engine/Pending.h"

namespace game {

// Effects that reach over an area.
struct AoeManager {
    PENDING("battles: area effects");
    static void Reset() {}
};

}  // namespace game
