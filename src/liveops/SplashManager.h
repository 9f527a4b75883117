#pragma once

#include "engine/Pending.h"

namespace game {

// Pictures of promotions and events that are downloaded beside the game.
struct SplashManager {
    PENDING("pictures of promotions");
    static void Terminate() {}
    static void ChangePermission(bool) {}
};

}  // namespace game
