#pragma once

#include "engine/Math.h"

namespace engine {
class SceneObject;
}

namespace game {

class EntityController;

namespace Util {

// A circle on the ground around the entity, which shows how far it reaches. The caller gives it its size. Null while
// the entity has no overlay.
engine::SceneObject* CreateRangeRadiusGraphic(EntityController& entity, engine::Color color);

}  // namespace Util

}  // namespace game
