/*
 * Puts an ammunition bar over an entity during attacks, full at the start and hidden once the
 * ammunition runs out or the entity leaves.
 */
#include "battle/combat/AmmoBarHelper.h"

#include "app/Main.h"
#include "ui/overlays/Overlay.h"
#include "ui/overlays/OverlayTemplates.h"
#include "world/entity/EntityController.h"
#include "world/entity/HelperTypes.h"

namespace game {

void AmmoBarHelper::OnAddedToSimulation() {
    if (!Main::IsInAttackState() || !ec.GetOverlayComponent()) return;
    // The bar is made once and kept; a later entry into the simulation attaches the same one
    // again.
    if (!ammoBar.Object()) ammoBar = EntityBar(MakeOverlay("ammoBar"));
    ec.GetOverlayComponent()->addOverlayTopAnchorAmmo(ammoBar.Object());
    Show();
}

void AmmoBarHelper::Show() const {
    constexpr engine::Color GREEN{0, 1, 0, 1};
    ammoBar.SetActive(true);
    ammoBar.SetColor(GREEN);
    ammoBar.SetFill(1);
}

void AmmoBarHelper::UpdateAmmo(float percentage) const {
    ammoBar.SetFill(percentage);
    if (percentage <= 0) Hide();
}

REGISTER_HELPER(AmmoBarHelper, AmmoBarHelperConfig);

}  // namespace game
