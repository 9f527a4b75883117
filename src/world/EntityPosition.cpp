/*
 * Takes snapshots of where an entity stands, with or without its orientation. The isobody is used
 * unchecked, so callers need an entity that has one.
 */
#include "world/EntityPosition.h"

#include "presentation/IsoBody.h"
#include "world/EntityController.h"

namespace game {

EntityPosition EntityPosition::Create(const EntityController& entity) {
    const engine::Vector3 position = entity.isobody->position();
    return {entity.uniqueId(), position.x, position.y, position.z, entity.GetOrientation()};
}

EntityLocation EntityLocation::Get(const EntityController& entity) {
    const engine::Vector3 position = entity.isobody->position();
    return {entity.uniqueId(), position.x, position.y, position.z};
}

}  // namespace game
