/*
 * Answers without any downloading: each gate counts as ready at once, while AddRef turns down
 * every picture with false, and the two names are fixed texts.
 */
#pragma once

#include <string>
#include <string_view>

#include "app/MainTypes.h"
#include "engine/Pending.h"

namespace engine {
class SceneObject;
}

namespace game {

// Pictures that are downloaded after the game itself.
struct BundleMgr {
    PENDING("graphics bundles");
    static std::string CompressionName() { return "DXT"; }
    static std::string QualityName() { return "HD"; }
    static bool IsReady(DownloadGate) { return true; }
    static bool AddRef(std::string_view, engine::SceneObject&, bool) { return false; }
    static void Terminate() {}
};

}  // namespace game
