#pragma once

#include "world/entity/EntityHelper.h"

namespace game {

class HealthBarHelperConfig {};

// An entity that shows a health bar while it is damaged.
class HealthBarHelper final : public EntityHelper {
  public:
    using EntityHelper::EntityHelper;

    void Reset() override { Hide(); }
    void OnRemovedFromSimulation() override { Hide(); }
    void OnDeath() override { Hide(); }
    void UpdateHealth(float delta, bool fireEffects) override;

  private:
    void Hide() const;
};

}  // namespace game
