/*
 * Keeps one icon over a building and tracks whether it is still this building's. The other methods
 * ask Get() first, so a remembered icon that no longer passes IsOf() counts as none and is neither
 * hidden nor reused. Hiding only deactivates the icon, which lets a later Show() of the same kind
 * wake it again.
 */
#include "liveops/events/buildings/GiftPick.h"

#include "engine/SceneObject.h"
#include "progression/wonders/PowerCooldown.h"
#include "ui/overlays/GuitarPickController.h"
#include "ui/overlays/Overlay.h"
#include "world/entity/EntityController.h"

namespace game {

GuitarPickController* GiftPick::Get() const {
    return m_pick && m_pick->IsOf(m_building) ? m_pick.Get() : nullptr;
}

bool GiftPick::IsShown() const {
    const GuitarPickController* pick = Get();
    return pick && pick->Object().IsActiveSelf();
}

GuitarPickController* GiftPick::Show(GuitarPick::Icon icon, bool isEnabled) {
    GuitarPickController* pick = Get();
    const bool isNew = !pick || pick->icon != icon;
    if (isNew) {
        // Must run before m_pick is overwritten below, since Hide() finds the old icon through it.
        Hide();
        pick = m_building.GetOverlayComponent() ? Util::AttachGuitarpickToGameObject(m_building, icon) : nullptr;
        m_pick = pick;
    }
    if (!pick) return nullptr;
    pick->Object().SetActive(true);
    isEnabled ? pick->ShowEnabledBackground() : pick->ShowDisabledBackground();
    return isNew ? pick : nullptr;
}

void GiftPick::Hide() {
    if (GuitarPickController* pick = Get()) pick->Object().SetActive(false);
}

void ShowGiftBar(EntityController& building, bool isShown) {
    PowerCooldown::ShowBar(building, isShown);
    Overlay* overlay = building.GetOverlayComponent();
    if (overlay && isShown) overlay->SetProgressBarIcon("Time_194", "isSpriteSmall");
}

}  // namespace game
