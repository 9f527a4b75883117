#pragma once

#include "engine/Ref.h"
#include "world/entity/EntityHelper.h"

namespace game {

class SpellMarkerHelper;

class DecoyTroopHelperConfig {};

// A decoy that a tactic's marker has placed. It reports its death to the marker.
class DecoyTroopHelper final : public EntityHelper {
  public:
    using EntityHelper::EntityHelper;

    void Reset() override { m_spell_marker = nullptr; }
    void SetSpellMarker(const SpellMarkerHelper& marker);
    void OnDeath() override;

  private:
    engine::Ref<EntityController> m_spell_marker;
};

}  // namespace game
