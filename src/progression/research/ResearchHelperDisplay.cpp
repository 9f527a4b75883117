/*
 * Draws running research as a progress bar on the building's overlay, shows a pick over the
 * building, and opens the window by action icon or double tap. ShowProgressBar activates the bar
 * and fills it once, then RenderTick refreshes it while the current state is researching. Other
 * activities can use the same bar, so updating and hiding first check that it still has the
 * research type. The pick is kept in m_guitarPick and is prepared by EnsureGuitarPick before
 * ShowFinishedPick makes it visible.
 */
#include <algorithm>
#include <cmath>

#include "app/Main.h"
#include "content/texts/MiscMessageMgr.h"
#include "core/text/NumericFormatter.h"
#include "player/PlayerModel.h"
#include "progression/research/ResearchHelper.h"
#include "ui/overlays/ActionIconData.h"
#include "ui/overlays/BubbleText.h"
#include "ui/overlays/GuitarPickController.h"
#include "ui/overlays/Overlay.h"
#include "ui/toolkit/UIMarkup.h"
#include "ui/toolkit/UtilWidgets.h"
#include "world/entity/EntityController.h"

// What is seen of research over its building, and the way to its window.
namespace game {

// Not for castles, as their progress bar is used for training generals.
void ResearchHelper::ShowProgressBar() {
    Overlay* overlay = ec.HasTag(TagEnum::castle) ? nullptr : ec.GetOverlayComponent();
    if (!overlay) return;
    // UpdateProgressBar returns early for a bar of another type, so the bar is activated as a
    // research bar before it is filled.
    overlay->SetProgressBarActive(true, TagEnum::progress_bar_research);
    overlay->SetProgressBarIcon(IconOf(Slot(IsCurrentSlotFirst())), m_traits.progressIconType);
    UpdateProgressBar();
}

void ResearchHelper::HideProgressBar() {
    Overlay* overlay = ec.GetOverlayComponent();
    if (overlay && overlay->GetProgressBarType() == TagEnum::progress_bar_research)
        overlay->SetProgressBarActive(false, TagEnum::progress_bar_research);
}

void ResearchHelper::RenderTick() {
    if (m_stateMachine.currentState == STATE_RESEARCHING) UpdateProgressBar();
}

void ResearchHelper::UpdateProgressBar() {
    Overlay* overlay = ec.GetOverlayComponent();
    const bool current = IsCurrentSlotFirst();
    const double total = GetResearchTime(current), left = GetResearchTimeLeft(current);
    // A total of 0 also ends here, which keeps the division below defined.
    if (!overlay || total <= 0 || overlay->GetProgressBarType() != TagEnum::progress_bar_research) return;
    // With 200 s in total and 50 s left the slider stands at 0.75; at 10 s overdue the sum gives
    // 1.05 and is capped at 1.
    overlay->UpdateProgressBarSlider(static_cast<float>(std::min(1 - left / total, 1.0)));
    overlay->UpdateProgressBarText(UIMarkup::GetTimeString(std::nearbyint(left)));
}

GuitarPickController* ResearchHelper::EnsureGuitarPick(GuitarPick::Icon icon) {
    // The old pick is hidden before it may be dropped, so one with another icon doesn't stay
    // visible over the building. HideGuitarPick leaves it alone if it belongs to another building
    // by now.
    if (m_guitarPick) HideGuitarPick(m_guitarPick->icon);
    if (m_guitarPick && (!m_guitarPick->IsOf(ec) || m_guitarPick->icon != icon)) m_guitarPick = nullptr;
    if (!m_guitarPick) m_guitarPick = Util::AttachGuitarpickToGameObject(ec, icon);
    return m_guitarPick.Get();
}

void ResearchHelper::HideGuitarPick(GuitarPick::Icon icon) {
    if (m_guitarPick && m_guitarPick->icon == icon && m_guitarPick->IsOf(ec))
        Util::DisableGameObject(&m_guitarPick->Object());
}

bool ResearchHelper::IsGuitarPickShown(GuitarPick::Icon icon) const {
    return m_guitarPick && m_guitarPick->icon == icon && m_guitarPick->IsOf(ec) &&
           m_guitarPick->Object().IsActiveSelf();
}

void ResearchHelper::ShowFinishedPick() {
    if (GuitarPickController* pick = EnsureGuitarPick(m_traits.pick)) Util::EnableGameObject(&pick->Object());
}

void ResearchHelper::Remind() {
    if (ec.GetLevel() < 1 || ec.IsUpgrading() || !m_reminder.IsDue()) return;
    // The reminder is advanced with false too, when research is running or nothing is worth a
    // reminder; the bubble depends on what Advance returns.
    if (m_reminder.Advance(!IsResearching() && HasReasonToRemind()))
        BubbleText::Fire(MiscMessageMgr::GetWithLoc("reminder_research"), ec, Reminder::YELLOW);
}

void ResearchHelper::AddExperience(int32_t xp) {
    if (xp > 0) ec.AddBubbleText(NumericFormatter::ToDelimitedString(xp) + std::string(UIMarkup::xpIcon));
}

bool ResearchHelper::CanOpen() const {
    return !ec.IsUpgrading() && ec.GetLevel() > 0 && !ec.HasTag(TagEnum::castle);
}

void ResearchHelper::FillActionIconDataList(std::vector<ActionIconData>& list) {
    if (!CanOpen()) return;
    list.push_back(ActionIconData::Make("action_research", m_traits.actionIcon));
    // The list may outlive the building, so the reference is tested before anything is called
    // through this.
    list.back().action = [this, self = engine::Ref(&ec)] {
        if (self) DoDoubleTapAction();
    };
}

void ResearchHelper::DoDoubleTapAction() {
    if (!CanOpen()) return;
    OpenWindow();
    RestartReminder();
}

}  // namespace game
