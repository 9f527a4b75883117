#pragma once

#include "engine/Math.h"

namespace game {

class EntityController;
class TroopHelper;

// Picks targets for aircraft, which need no path. The unit's current target is never picked again. Each returns null
// when there is none.
class AirTroopTargetSelector {
  public:
    explicit AirTroopTargetSelector(const TroopHelper& troop) : troop(troop) {}

    EntityController* Search(bool useTransportTargetSelection, engine::Vector3 from) const {
        return useTransportTargetSelection ? PickTransportTarget(from) : PickTarget(from);
    }
    EntityController* PickTarget(engine::Vector3 from) const;           // the nearest; helicopters have preferences
    EntityController* PickTransportTarget(engine::Vector3 from) const;  // the entity at that very place
    EntityController* PickTargetDefensiveAirHover() const;              // the nearest attacker

  private:
    const TroopHelper& troop;
};

}  // namespace game
