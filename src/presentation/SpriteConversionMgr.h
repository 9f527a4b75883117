#pragma once

#include "engine/Pending.h"

namespace game {

// Which picture stands for a sprite's name.
struct SpriteConversionMgr {
    PENDING("pictures by configured name");
    static void StaticInit() {}
};

}  // namespace game
