#pragma once

namespace game {

class EntityController;

namespace Util {

// Collects what a tap should collect from an entity, or says why there is nothing. True when it collected.
bool TryHarvestObject(EntityController& entity, bool messageOnNothingToCollect);

}  // namespace Util
}  // namespace game
