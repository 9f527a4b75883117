#pragma once

#include "config/TagEnum.h"
#include "engine/Pending.h"

namespace game {

class PlayerModel;

// Percent that a player's artifacts add to the own troops, and take from those of an attacker.
namespace Util {

PENDING("the museum: what its artifacts do to troops");
inline float GetArtifactHealthBonus(const PlayerModel*, TagEnum) {
    return 0;
}
inline float GetArtifactDamageBonus(const PlayerModel*, TagEnum) {
    return 0;
}
inline float GetArtifactHealthReduction(const PlayerModel*, TagEnum) {
    return 0;
}
inline float GetArtifactDamageReduction(const PlayerModel*, TagEnum) {
    return 0;
}

}  // namespace Util
}  // namespace game
