#pragma once

#include "config/tags/TagEnum.h"

namespace game {

class EntityController;

// The effect that answers a tap on an entity.
TagEnum TapEffectOf(const EntityController& entity);

}  // namespace game
