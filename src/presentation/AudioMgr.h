#pragma once

#include "engine/Pending.h"

namespace game {

// Music and sounds of the game.
struct AudioMgr {
    PENDING("music and sounds");
    static void Initialize() {}
};

}  // namespace game
