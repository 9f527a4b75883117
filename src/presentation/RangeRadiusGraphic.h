#pragma once

#include "engine/Math.h"

namespace engine {
class SceneObject;
}

namespace game {

class EntityController;

// A circle on the ground around an entity: how far it reaches. Inactive; its colour tells the kind of range, and its
// radius at full size is Main::RANGE_RADIUS_GRAPHIC cells.
namespace Util {

engine::SceneObject* AttachRangeRadiusToGameObject(EntityController& entity);
void RemoveRangeRadiusFromGameObject(const EntityController& entity, engine::SceneObject* graphic);
engine::SceneObject* CreateRangeRadiusGraphic(EntityController& entity, engine::Color color);

}  // namespace Util

}  // namespace game
