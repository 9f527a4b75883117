#pragma once

#include <vector>

#include "config/tags/TagEnum.h"
#include "engine/Ref.h"

namespace game {

class EntityController;
class TroopHelper;

// A unit's aura: during a battle it pulses and heals, strengthens, locks down or suppresses what is near the unit.
// Its values are those of the unit's level.
class TroopAuraHelper {
  public:
    using Entities = std::vector<engine::Ref<EntityController>>;
    static constexpr float MIN_DELAY = 0.5f;  // seconds between pulses

    TroopAuraHelper(EntityController& entity, TroopHelper& troop) : m_ec(entity), m_troop(troop) {}

    void Reset() { m_elapsedTime = 0; }
    void OnAddedToSimulation() const;
    void SimTick();
    bool ShouldUseAura() const;
    float GetRadius() const;
    float GetBuffAmountPercentage() const;
    TagEnum GetAuraType() const;

  private:
    Entities FindTargets(float range) const;
    void DoEffect(EntityController& target) const;

    EntityController& m_ec;
    TroopHelper& m_troop;
    float m_elapsedTime = 0;  // seconds since the last pulse
};

}  // namespace game
