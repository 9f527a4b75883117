#pragma once

#include <cstdint>
#include <vector>

#include "engine/graphics/Texture.h"

namespace game {

// Pictures of the player's layouts, from above.
struct LayoutPictures {
    // Of the one that the city shows now. Null without a camera.
    static engine::TexturePtr Take(uint32_t hiddenLayer);
    // Of all for the city, or for wars. The city stands as before when this returns, so nothing steps or saves
    // meanwhile.
    static std::vector<engine::TexturePtr> TakeAll(bool isWorldWar, uint32_t hiddenLayer);
};

}  // namespace game
