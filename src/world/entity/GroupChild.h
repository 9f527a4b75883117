#pragma once

#include <string>

#include "engine/Ref.h"

namespace game {

class EntityController;

// An entity's place in a multi-part group: a gate's wings, a bastion's walls.
struct GroupChild {
    engine::Ref<EntityController> parent;
    bool isChild = false;
    std::string groupId;
};

}  // namespace game
