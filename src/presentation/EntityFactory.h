#pragma once

#include "engine/Pending.h"

namespace game {

class EntityController;

// Makes entities, and pools those that are dismissed.
struct EntityFactory {
    PENDING("the entity factory");
    static void Dismiss(EntityController&) {}
};

}  // namespace game
