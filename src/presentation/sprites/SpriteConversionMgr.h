#pragma once

#include <string>

#include "engine/ui/Atlas.h"

namespace engine {
class Image;
}

namespace game {

struct SpriteConfig;

// Lets windows show the sprites of the world: a frame as it is, a clip by its first frame. Each is looked up once. The
// widget shares the pictures, so they stay in memory for as long as it shows them.
struct SpriteConversionMgr {
    static void StaticInit() { ClearCache(); }
    static void ClearCache();

    // False, and the widget stays as it is, for what has no picture to show: an effect, or a name that leads nowhere.
    static bool GetUISprite(const std::string& imageId, engine::Image& destination);
    static bool GetUISprite(const SpriteConfig& config, engine::Image& destination);

    // Takes the path of an atlas or a unit, like Util::FindSprites. Returns null for an unknown path.
    static engine::AtlasPtr GetUIAtlas(const std::string& path);
    static void CopySprite(const engine::Image& source, engine::Image& destination);
};

}  // namespace game
