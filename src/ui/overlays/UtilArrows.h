#pragma once

#include "engine/Ref.h"

namespace engine {
class SceneObject;
}

namespace game {

class EntityController;

// Arrows with which guided sequences point at something.
namespace Util {

void FadeInArrow(engine::SceneObject* arrow);
void FadeOutArrow(engine::SceneObject* arrow);
void FtueArrowBounce(engine::SceneObject& object);  // up and down without end
// Above an entity, as long as that is in view. The caller has to destroy it.
engine::SceneObject* BounceArrowOnObject(EntityController& entity);

}  // namespace Util
}  // namespace game
