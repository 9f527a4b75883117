/*
 * Decides after a change of health whether an entity needs a bar, and leaves the lending and
 * taking back to HealthBarMgr.
 */
#include "battle/combat/HealthBarHelper.h"

#include "battle/combat/HealthBarMgr.h"
#include "world/entity/EntityController.h"
#include "world/entity/HelperTypes.h"

namespace game {

void HealthBarHelper::UpdateHealth(float, bool) {
    const float health = ec.GetHealth();
    // A huntable entity keeps its bar at full health, but not at 0 or below.
    if (health <= 0 || (health >= ec.GetMaxHealth() && !ec.IsHuntable()))
        Hide();
    else
        HealthBarMgr::ShowHealthBar(ec);
}

void HealthBarHelper::Hide() const {
    HealthBarMgr::HideHealthBar(ec);
}

REGISTER_HELPER(HealthBarHelper, HealthBarHelperConfig);

}  // namespace game
