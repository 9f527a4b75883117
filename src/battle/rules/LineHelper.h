#pragma once

#include "engine/Pending.h"

namespace game {

// Follows straight lines over the grid.
struct LineHelper {
    PENDING("battles: lines over the grid");
    static void Reset() {}  // empties its pool
};

}  // namespace game
