#pragma once

#include <cstdint>

#include "config/tags/TagEnum.h"
#include "engine/Pending.h"

namespace game {

class EntityController;

namespace Util {

PENDING("army: new troops");
inline EntityController* AddTroopToSimulation(EntityController&, TagEnum, bool, bool, const EntityController*) { return nullptr; }

}
}  // namespace game
