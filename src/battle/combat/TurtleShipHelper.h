#pragma once

#include "engine/Ref.h"
#include "world/entity/EntityHelper.h"

namespace game {

class PlayerModel;
struct SpellConfig;

class TurtleShipHelperConfig {};

// The armoured ship lies off the map and fires its general's tactic. It leaves when the general is gone.
class TurtleShipHelper final : public EntityHelper {
  public:
    static constexpr TagEnum GENERAL = TagEnum::general_kavrel;

    using EntityHelper::EntityHelper;

    // Returns the existing ship if there is one; null if the data defines none.
    static EntityController* Summon(PlayerModel& owner);

    void OnAddedToSimulation() override;
    void SimTick() override;
    void PerformSpellAttack(const SpellConfig& spell, int level, engine::Vector3 location,
                            const PlayerModel* casterModel);

  private:
    engine::Ref<EntityController> m_general;
    bool m_isLeaving = false;
};

}  // namespace game
