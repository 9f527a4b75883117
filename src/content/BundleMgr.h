#pragma once

#include <string>

#include "engine/Pending.h"

namespace game {

// Pictures that are downloaded after the game itself.
struct BundleMgr {
    PENDING("graphics bundles");
    static std::string CompressionName() { return "DXT"; }
    static std::string QualityName() { return "HD"; }
    static void Terminate() {}
};

}  // namespace game
