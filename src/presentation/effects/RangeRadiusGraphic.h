#pragma once

namespace engine {
class SceneObject;
}

namespace game {

class EntityController;

namespace Util {

// A circle on the ground around the entity, which shows how far it reaches. It comes hidden; the caller gives it its
// colour and size. Null while the entity has no overlay.
engine::SceneObject* AttachRangeRadiusToGameObject(EntityController& entity);
void RemoveRangeRadiusFromGameObject(EntityController& entity, engine::SceneObject* graphic);

}  // namespace Util

}  // namespace game
