#pragma once

#include "config/TagEnum.h"
#include "engine/Pending.h"

namespace game {

class EntityController;
class PlayerModel;

// What the artifacts in a player's museum do to a kind, in percent. The entity may be null.
namespace Util {

PENDING("the museum: what its artifacts add and take");
inline float GetArtifactHealthBonus(const PlayerModel&, TagEnum, const EntityController*) {
    return 0;
}
inline float GetArtifactHealthReduction(const PlayerModel&, TagEnum, const EntityController*) {
    return 0;
}

}  // namespace Util
}  // namespace game
