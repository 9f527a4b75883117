#pragma once

#include "engine/Ref.h"
#include "world/entity/EntityHelper.h"

namespace game {

class CaravanLootHelperConfig {};  // a marker

// The gold that a caravan left behind in a battle. What attackers take from it is missing in the caravan's generator.
class CaravanLootHelper final : public EntityHelper {
  public:
    static constexpr const char* STATE_DESTROYED = "destroyed";

    using EntityHelper::EntityHelper;

    void Reset() override;
    void InitLoot(EntityController* caravan);
    void OnAddedToSimulation() override;

    float GetHealth() const override { return static_cast<float>(m_health); }
    float GetMaxHealth() const override { return static_cast<float>(m_maxHealth); }
    bool IsDead() const override { return m_dead; }
    void SetMaxHealth(int amount) override { m_maxHealth = amount; }
    void UpdateHealth(float delta, bool fireEffects) override;
    void OnDeath() override;

    int GetInitialBattleResourcesAvailable(TagEnum type) const override;
    int GetAvailableBattleResources(TagEnum type) const override;
    void StealResource(TagEnum type, int amount) override;

  private:
    engine::Ref<EntityController> m_caravan;
    int m_maxHealth = 1, m_health = 1;
    int m_initialLoot = 0, m_fillPercent = 0;
    bool m_dead = false;
};

}  // namespace game
