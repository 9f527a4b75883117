#pragma once

#include "engine/Pending.h"

namespace game {

// The bar with what the player can do with the selected entity.
struct ActionWinController {
    PENDING("the action bar");
    static void SetOnMove(bool) {}
};

}  // namespace game
