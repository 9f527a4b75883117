/*
 * Computes cooldowns shortened by technologies and draws their progress on a building's overlay;
 * it keeps no state, so callers pass in the times.
 */
#include "progression/wonders/PowerCooldown.h"

#include <algorithm>
#include <cmath>

#include "progression/wonders/UtilWonders.h"
#include "ui/overlays/Overlay.h"
#include "ui/toolkit/UIMarkup.h"
#include "world/entity/EntityController.h"

namespace game {

// The percentage comes off first, then the hours. With 864000 seconds, a 10 percent cut and 12
// hours, 777600 - 43200 = 734400 remain. Nothing stops the result from reaching zero or less.
double PowerCooldown::WithTechnologies(const EntityController& ec, double cooldown, TagEnum hoursStat) {
    constexpr double SECONDS_PER_HOUR = 3600;
    const double left = cooldown * (100 - ec.OwnerTotal(TagEnum::TECH_LEADER_WONDER_COOLDOWN)) / 100;
    return Util::IsPreAtomicAgeWonder(ec.entityId) ? left - ec.OwnerTotal(hoursStat) * SECONDS_PER_HOUR : left;
}

void PowerCooldown::ShowBar(const EntityController& ec, bool isShown) {
    if (Overlay* overlay = ec.GetOverlayComponent())
        overlay->SetProgressBarActive(isShown, TagEnum::progress_bar_cooldown);
}

void PowerCooldown::UpdateBar(const EntityController& ec, double elapsed, double cooldown, bool emptiesItself) {
    Overlay* overlay = ec.GetOverlayComponent();
    // A cooldown of zero or less would make the division below meaningless.
    if (!overlay || !overlay->IsProgressBarActive() || cooldown <= 0) return;
    // The cap keeps the bar from overfilling. After 1800 of 7200 seconds it stands at 0.25, or at
    // 0.75 if it empties itself.
    const auto done = static_cast<float>(std::min(elapsed, cooldown) / cooldown);
    overlay->UpdateProgressBarSlider(emptiesItself ? 1 - done : done);
    overlay->UpdateProgressBarText(UIMarkup::GetRoundedTimeString(cooldown - elapsed));
}

}  // namespace game
