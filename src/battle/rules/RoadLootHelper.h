#pragma once

#include <cstdint>

#include "world/entity/EntityHelper.h"

namespace game {

class RoadLootHelperConfig {};

// Holds the share of the roads' tolls that an attacker can steal, as if it lay in this building. Gold only.
class RoadLootHelper final : public EntityHelper {
  public:
    using EntityHelper::EntityHelper;

    void Reset() override { m_allTolls = m_initialLoot = m_lootAvailable = 0; }
    void InitLoot();
    int GetInitialBattleResourcesAvailable(TagEnum resource) const override;
    int GetAvailableBattleResources(TagEnum resource) const override;
    void StealResource(TagEnum resource, int amount) override;
    void ProcessLootTaken();  // takes what was stolen from the tolls

  private:
    int32_t m_allTolls = 0, m_initialLoot = 0, m_lootAvailable = 0;
};

}  // namespace game
