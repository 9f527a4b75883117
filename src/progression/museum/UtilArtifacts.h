#pragma once

#include "config/tags/TagEnum.h"
#include "engine/Pending.h"

namespace game {

class EntityController;
class PlayerModel;

// Percent that the artifacts in a player's museum add to a kind of the player's own, or take from one of the enemy's.
// Without a player that is nothing.
namespace Util {

PENDING("the museum: what its artifacts add and take");
inline float GetArtifactHealthBonus(const PlayerModel*, TagEnum, const EntityController* = nullptr) {
    return 0;
}
inline float GetArtifactHealthReduction(const PlayerModel*, TagEnum, const EntityController* = nullptr) {
    return 0;
}
inline float GetArtifactDamageBonus(const PlayerModel*, TagEnum) {
    return 0;
}
inline float GetArtifactDamageReduction(const PlayerModel*, TagEnum) {
    return 0;
}

inline int GetActiveModifierMaxLevel(TagEnum /*modifier*/) {  // among those that are exhibited
    return 0;
}

}  // namespace Util
}  // namespace game
