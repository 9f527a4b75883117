#pragma once

#include "engine/Pending.h"

namespace game {

class EntityController;

// The bar with what the player can do with the selected entity.
struct ActionWinController {
    PENDING("the action bar");
    static void SetOnMove(bool) {}
    static void SetEntity(EntityController&) {}  // shows what can be done with it
    static void HideActionWin() {}
};

}  // namespace game
