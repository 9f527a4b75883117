#pragma once

#include "config/tags/TagEnum.h"

namespace game {

class EntityController;

// Where the layout editor found an entity, so that it can put it back.
struct EntityPosition {
    int uniqueId = -1;
    float x = 0, y = 0, z = 0;
    TagEnum rotation{};  // none: not to be restored

    static EntityPosition Create(const EntityController& entity);
};

struct EntityLocation {
    int uniqueId = -1;
    float posX = 0, posY = 0, posZ = 0;

    static EntityLocation Get(const EntityController& entity);
};

// An entity that comes with another one, and where it stands from there.
struct EntityPlacementConfig {
    TagEnum type{};
    float xOffset = 0, yOffset = 0, zOffset = 0;
};

}  // namespace game
