#pragma once

#include <cstdint>
#include <vector>

#include "engine/graphics/Texture.h"

namespace game {

// Pictures of the player's layouts, from above.
struct LayoutPictures {
    // Takes a picture of the layout that the city shows now. Returns null without a camera.
    static engine::TexturePtr Take(uint32_t hiddenLayer);
    // Takes pictures of all layouts for the city, or of all for wars. The city is restored before this returns, so that
    // no step or save sees the changes.
    static std::vector<engine::TexturePtr> TakeAll(bool isWorldWar, uint32_t hiddenLayer);
};

}  // namespace game
