#pragma once

namespace game {

class EntityController;

// The factor on the damage that an entity takes: 1 unless it is weakened. The attacker's research adds to it.
float WeakenedDamageFactor(const EntityController& target);

}  // namespace game
