#pragma once

#include "engine/Math.h"
#include "engine/Pending.h"

namespace engine {
class SceneObject;
}

namespace game {

class EntityController;

namespace Util {

PENDING("the sprite \"range_radius\" on an entity's overlay");
inline engine::SceneObject* CreateRangeRadiusGraphic(EntityController&, engine::Color) {
    return nullptr;
}

}  // namespace Util

}  // namespace game
