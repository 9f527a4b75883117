#pragma once

#include "config/TagEnum.h"
#include "engine/Pending.h"

namespace engine {
class SceneObject;
}

namespace game {

class EntityController;
class PlayerModel;

// Makes entities, and pools those that are dismissed.
struct EntityFactory {
    PENDING("the entity factory");
    // With the pictures, or without. Null for a kind without a definition.
    static EntityController* CreateEntityByConfig(TagEnum, PlayerModel*, bool) { return nullptr; }
    static void Dismiss(EntityController&) {}
    static void DismissSprite(engine::SceneObject&) {}
};

}  // namespace game
