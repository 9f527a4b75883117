#pragma once

#include "battle/combat/HealthBar.h"
#include "world/entity/EntityHelper.h"

namespace game {

class AmmoBarHelperConfig {};

// An entity that shows, during attacks, how much of its ammunition is left.
class AmmoBarHelper final : public EntityHelper {
  public:
    using EntityHelper::EntityHelper;

    void OnAddedToSimulation() override;
    void OnRemovedFromSimulation() override { Hide(); }
    void OnDeath() override { Hide(); }
    void UpdateAmmo(float percentage) const;
    void Show() const;
    void Hide() const { ammoBar.SetActive(false); }

  private:
    EntityBar ammoBar;
};

}  // namespace game
