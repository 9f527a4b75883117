/*
 * Shows a standing boost to the player. Selecting it can switch on a progress bar over the
 * building and light up the buildings it affects; unselecting undoes both. While the bar is
 * active, ticks offer it the remaining time, but it is redrawn only when the whole second changes,
 * which m_shownSeconds remembers. The info rows are built anew from the current amounts, limits
 * and time on each request.
 */
#include <algorithm>
#include <utility>

#include "battle/tactics/SpellConfig.h"
#include "config/settings/GlobalVars.h"
#include "config/tags/TagEnum.h"
#include "content/texts/MiscMessageMgr.h"
#include "engine/Math.h"
#include "ui/info/InfoBarData.h"
#include "ui/overlays/Overlay.h"
#include "ui/toolkit/UIMarkup.h"
#include "world/boosts/BoostEffectConfig.h"
#include "world/boosts/BoostHelper.h"
#include "world/boosts/BoostHelperConfig.h"
#include "world/boosts/BoostRows.h"
#include "world/boosts/UtilBoosts.h"
#include "world/entity/EntityController.h"

// The display of a boost: its time, the affected buildings, and its info rows.
namespace game {
namespace {

constexpr TagEnum BOOSTS_WITHOUT_HIGHLIGHT[] = {
    TagEnum::event_boost_goldenage,
    TagEnum::global_expiration_event_boost_goldenage,
    TagEnum::event_boost_winter_blessing,
    TagEnum::global_expiration_event_boost_winter_blessing,
};

bool HighlightsBuildings(const EntityController& boost) {
    return (boost.HasTag(TagEnum::boost) || boost.HasTag(TagEnum::player_boost)) &&
           std::ranges::none_of(BOOSTS_WITHOUT_HIGHLIGHT, [&](TagEnum tag) { return boost.HasTag(tag); });
}

}  // namespace

// Requiring a positive duration also keeps the division in UpdateProgressBar valid.
bool BoostHelper::HasProgressBar() const {
    return !ec.IsEventBuilding() && ec.entityId != TagEnum::event_boost_funky && ec.GetOverlayComponent() &&
           GetOriginalDuration() > 0;
}

void BoostHelper::ShowProgressBar() {
    if (!HasProgressBar()) return;
    Overlay& overlay = *ec.GetOverlayComponent();
    // Has to come before UpdateProgressBar, which does nothing while the bar is inactive.
    overlay.SetProgressBarActive(true);
    overlay.SetProgressBarWorkers(ec);
    overlay.SetProgressBarIcon("Time_194", "isSpriteSmall");
    // Forces a redraw even if the second is the same as when the bar was last shown.
    m_shownSeconds = -1;
    UpdateProgressBar();
}

void BoostHelper::UpdateProgressBar() {
    Overlay* overlay = ec.GetOverlayComponent();
    if (!overlay || !overlay->IsProgressBarActive() || !HasProgressBar()) return;
    const double left = GetBoostTimeRemaining();
    const auto seconds = engine::SaturatingCast<int32_t>(left);
    if (std::exchange(m_shownSeconds, seconds) == seconds) return;
    overlay->UpdateProgressBarText(UIMarkup::GetTimeString(left));
    // The share that is left, so the bar runs empty: 30 of 120 seconds give 0.25.
    overlay->UpdateProgressBarSlider(static_cast<float>(left / GetOriginalDuration()));
}

void BoostHelper::Select() {
    if (m_inSimulation && !GlobalVars::inMapEditorMode) ShowProgressBar();
    if (!HighlightsBuildings(ec)) return;
    for (const TagEnum tag : Config().boostTags) Util::ShowBuffEffectInRange(ec, tag);
}

void BoostHelper::Unselect() {
    // HasProgressBar has checked that there is an overlay, so it can be used directly.
    if (HasProgressBar()) ec.GetOverlayComponent()->SetProgressBarActive(false);
    for (const TagEnum tag : Config().boostTags) Util::HideBuffEffectInRange(tag);
}

// Amounts come from GetBoostAmount, not from the recorded m_added, so they follow the player's
// present bonuses.
void BoostHelper::FillInfoBarDataList(std::vector<InfoBarData>& list, bool, bool simple) {
    for (const BoostEffectConfig& effect : Config().GetEffects(level))
        if (auto row = BoostRows::OfEffect(Config(), effect, GetBoostAmount(effect.type))) list.push_back(*row);
    if (const int32_t limit = GetMaxDefenseUses(); limit > 0)
        list.push_back(BoostRows::OfUses("action_sub_defense_uses", m_defenseUses, limit));
    if (const int32_t limit = GetMaxAttackUses(); limit > 0)
        list.push_back(BoostRows::OfUses("action_sub_attack_uses", m_attackUses, limit));
    AddDurationRow(list, simple);
}

// The simple form shows the full length, the other one the time left. A boost that takes its time
// from the event building has no row in the simple form; in the other it says that it has expired
// instead of dropping the row.
void BoostHelper::AddDurationRow(std::vector<InfoBarData>& list, bool simple) const {
    const double seconds = simple ? GetOriginalDuration() : GetBoostTimeRemaining();
    if (!ec.ShouldGetDurationFromEventBuilding()) {
        if (seconds > 0) list.push_back(BoostRows::OfDuration("action_sub_duration", UIMarkup::GetTimeString(seconds)));
    } else if (!simple) {
        list.push_back(
            BoostRows::OfDuration("battle_time_remaining_label", seconds > 0 ? UIMarkup::GetTimeString(seconds)
                                                                             : MiscMessageMgr::GetWithLoc("expired")));
    }
}

}  // namespace game
