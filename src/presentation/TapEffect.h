#pragma once

#include "config/TagEnum.h"

namespace game {

class EntityController;

// The effect that answers a tap on an entity.
TagEnum TapEffectOf(const EntityController& entity);

}  // namespace game
