/*
 * Copies an entity's id and its isobody's position into plain values, in one case with the
 * orientation too, so a record stays unchanged when the entity moves later.
 */
#include "world/entity/EntityPosition.h"

#include "presentation/display/IsoBody.h"
#include "world/entity/EntityController.h"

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
