/*
 * Shows one artifact and carries out what its owner may do with it: place, swap, remove, upgrade,
 * finish or break it. SetArtifact stores the artifact and draws it through UpdateUI, while
 * FixedUpdate keeps a running upgrade current. The context decides which controls appear, so it
 * has to be set before the artifact. Assigning, unassigning and cancelling hold
 * ArtifactRequests::change until the server replies, and their callbacks carry copies because
 * OnDisable clears the member.
 */
#include "progression/museum/windows/ArtifactWinController.h"

#include "app/Main.h"
#include "app/loading/WinMgrLoading.h"
#include "content/gameconfig/GameConfig.h"
#include "content/texts/MiscMessageMgr.h"
#include "core/text/NumericFormatter.h"
#include "engine/ui/Widgets.h"
#include "player/PlayerModel.h"
#include "progression/museum/ArtifactConfigs.h"
#include "progression/museum/ArtifactJob.h"
#include "progression/museum/ArtifactRequests.h"
#include "progression/museum/MuseumData.h"
#include "progression/museum/MuseumUtils.h"
#include "progression/museum/UtilArtifacts.h"
#include "progression/museum/windows/ArtifactBreakdown.h"
#include "progression/museum/windows/MuseumWinController.h"
#include "progression/museum/windows/WinMgrArtifacts.h"
#include "ui/manager/WinMgrHiding.h"
#include "ui/manager/WindowTypes.h"
#include "ui/popups/GlobalMessage.h"
#include "ui/popups/PopupWinController.h"
#include "ui/popups/WinMgrPopups.h"
#include "ui/toolkit/ExtensionsWidgets.h"
#include "ui/toolkit/UIMarkup.h"
#include "ui/toolkit/UtilButtons.h"
#include "ui/toolkit/UtilTaps.h"

namespace game {
namespace {

// Takes the pointer by value, as hiding the window resets its member.
void CloseAndShowInMuseum(ArtifactPtr artifact, bool refresh) {
    WinMgr::HideArtifactWin();
    WinMgr::HideArtifactInventoryWin();
    // Callers pass true after an exhibit has changed and false when the artifact is merely to be
    // looked at.
    WinMgr::RefreshMuseumWin(refresh);
    // Scrolling is skipped unless the museum window is already active; Load::Never keeps this from
    // bringing it in.
    if (auto* museum = WinMgr::IsActive(WindowId::museumWin) ? WinMgr::museumWin(Load::Never) : nullptr)
        museum->AutoScroll(artifact);
}

// What the player gets back now; half of it once the first seconds are over.
std::string DescribeRefund(const Artifact& artifact) {
    const bool isFull = artifact.IsFullRefund();
    const auto costs = artifact.GetUpgradeCosts();
    const auto amount = [&](size_t i) {
        return NumericFormatter::ToDelimitedString(costs[i].second / (isFull ? 1 : 2));
    };
    const auto icon = [&](size_t i) { return UIMarkup::GetResourceTextIcon(costs[i].first); };
    // Has to precede the calls below, which read the first and last cost.
    if (costs.empty()) return {};
    if (costs.size() == 1)
        return MiscMessageMgr::GetWithLoc(
            isFull ? "artifact_upgrade_cancel_refund_full_single" : "artifact_upgrade_cancel_refund_half_single",
            amount(0), icon(0));
    // The text has room for two costs, so the middle ones are packed into the first icon. With
    // costs of 100, 40 and 6 at full refund, the message gets 100, then the first icon followed by
    // ", 40" and its icon, then 6 and the last icon. With two costs the loop does not run.
    std::string firstIcon = icon(0);  // and what stands between the first and the last
    for (size_t i = 1; i + 1 < costs.size(); ++i) firstIcon += ", " + amount(i) + " " + icon(i);
    return MiscMessageMgr::GetWithLoc(
        isFull ? "artifact_upgrade_cancel_refund_full_double" : "artifact_upgrade_cancel_refund_half_double", amount(0),
        firstIcon, amount(costs.size() - 1), icon(costs.size() - 1));
}

}  // namespace

void ArtifactWinController::Init() {
    WindowController::Init();
    // The handlers read m_artifact when tapped, so setting them once serves whichever artifact is
    // shown later.
    Util::OnTap(&upgradeButton->Object(), "artifact_info_win_upgrade_click", [this] { OnUpgrade(); });
    Util::OnTap(cancelButton, "artifact_info_win_cancel_upgrade_click", [this] { OnCancelUpgrade(); });
    Util::OnTap(finishButton, "artifact_info_win_finish_upgrade_click",
                [this] { ArtifactFinish::TryFinishUpgrade(m_artifact, [] { WinMgr::RefreshArtifactWin(); }); });
    Util::OnTap(&breakButton->Object(), "artifact_info_win_break_click",
                [this] { ArtifactBreakdown::TryBreakArtifact(m_artifact, [] { WinMgr::HideArtifactWin(); }); });
    Util::OnTap(&contextButton->Object(), "artifact_info_win_context_click", [this] { OnContext(); });
}

void ArtifactWinController::Close() {
    if (!ArtifactRequests::SayToWait()) WindowController::Close();
}

void ArtifactWinController::OnDisable() {
    WindowController::OnDisable();
    // From here until the next SetArtifact, UpdateUI and FixedUpdate return at once.
    m_artifact = nullptr;
}

// The artifact must not be null. IsOwn reads the context, so SetContext has to be called first, or
// the buttons and modifier slots follow the previous one.
void ArtifactWinController::SetArtifact(const ArtifactPtr& artifact, ArtifactCategory exhibitCategory) {
    m_artifact = artifact;
    m_exhibitCategory = exhibitCategory;
    backSprite->SetSpriteName(artifact->isPeace ? "panel_dark" : "panel_blue");
    ownerButtons->SetActive(IsOwn());
    // Slots without a modifier are hidden: an artifact with two modifiers uses slots 0 and 1.
    for (size_t i = 0; i < modifierSlots.size(); ++i) {
        modifierSlots[i]->Object().SetActive(i < artifact->modifiers.size());
        if (i < artifact->modifiers.size())
            modifierSlots[i]->Init(artifact, static_cast<int32_t>(i), {.canLevelUp = IsOwn(), .canReroll = IsOwn()});
    }
    UpdateUI();
}

void ArtifactWinController::UpdateUI() {
    // A refresh may arrive after OnDisable has dropped the artifact.
    if (!m_artifact) return;
    const auto& display = *Main::gameConfig().artifactDisplayConfig;
    busySign->SetActive(m_artifact->IsSpeedUpInFlight());
    SetTitle(m_artifact->GetTitle());
    flavorLabel->SetText(m_artifact->GetDescription());
    levelLabel->SetText(std::to_string(m_artifact->Level()) + "/" + std::to_string(m_artifact->MaxLevel()));
    categoryLabel->SetText(m_artifact->GetCategoryName());
    Extensions::SetUISpriteNameUsingXmlId(categorySprite, display.GetCategorySpriteName(m_artifact->category));
    picture->Show(*m_artifact);
    ShowArtifactStars(stars, static_cast<int>(m_artifact->quality));
    for (const auto& slot : modifierSlots) slot->UpdateUI();
    breakLabel->SetText(ArtifactBreakdown::GetButtonText(MuseumData::GetBreakdownPayout(*m_artifact)));
    // An artifact on display or in the middle of an upgrade has to be taken out or finished before
    // it can be broken.
    const bool canBreak = !Main::pm()->sm.IsArtifactActive(*m_artifact) && !m_artifact->IsUpgrading();
    canBreak ? Util::BlueOutButton(breakButton) : Util::GrayOutButton(breakButton);
    UpdateUpgrade();
    UpdateContextButton();
}

// Needs a non-null artifact; both callers have checked that. Below top quality either the upgrade
// button or the finish panel is visible, depending on whether an upgrade runs.
void ArtifactWinController::UpdateUpgrade() {
    const bool isUpgrading = m_artifact->IsUpgrading();
    upgradeButton->Object().SetActive(!isUpgrading && !m_artifact->IsArtifactMaxQuality());
    fullyUpgradedLabel->SetActive(m_artifact->IsArtifactMaxQuality());
    finishUpgradePanel->SetActive(isUpgrading);
    if (!isUpgrading) return;
    // The end may pass before the upgrade is finished, so 3 seconds overdue is shown as 0.
    const double left = std::max(m_artifact->GetRemainingUpgradeTimeSeconds(), 0.0);
    upgradingLabel->SetText(MiscMessageMgr::GetWithLoc("artifact_upgrade_label", UIMarkup::GetTimeString(left)));
    finishCostLabel->SetText(ArtifactFinish::GetPriceText(*m_artifact));
}

void ArtifactWinController::FixedUpdate() {
    // Previews and spied exhibits are left alone, as their upgrades are not this player's to
    // finish.
    if (!m_artifact || !IsOwn() || !m_artifact->IsUpgrading()) return;
    // A speed-up in flight or a held change postpones the finish. The test is repeated on later
    // ticks, so it goes through once they are over.
    if (m_artifact->GetRemainingUpgradeTimeSeconds() <= 0 && !m_artifact->IsSpeedUpInFlight() &&
        !ArtifactRequests::change.IsHeld())
        m_artifact->FinishUpgrade(false, {});
    UpdateUpgrade();
}

// --- its place in the museum

void ArtifactWinController::UpdateContextButton() {
    const auto& server = Main::pm()->sm;
    std::string reason, label;
    // Fills reason as well. The branches below may still lift or impose the lock.
    bool isLocked = m_artifact->IsArtifactAssignLocked(reason);
    if (server.IsArtifactActive(*m_artifact)) {
        const bool isInExhibit = m_context == CONTEXT_MUSEUM;
        // OnContext makes the same query, and the two must stay alike, or the button would
        // announce a swap and then unassign.
        const bool hasOthers =
            !server.GetAssignableArtifacts(m_exhibitCategory, ArtifactRegion::ALL, m_artifact->Wing()).empty();
        // The lock matters where the artifact could be moved; from the collection the button
        // merely leads to the museum.
        isLocked = isLocked && isInExhibit;
        label = !isInExhibit ? "museum_view" : hasOthers ? "artifact_swap" : "museum_unassign_button";
    } else if (IsOwn() && !m_artifact->IsUpgrading()) {
        int32_t exhibits = 0, level = 0;
        const bool isOpen =
            MuseumUtils::HasOpenExhibitsForArtifact(m_artifact->category, m_artifact->Wing(), exhibits, level);
        label = isOpen ? "artifact_assign" : "artifact_swap";
        // With no exhibit for this category there is nothing to assign or swap, so the requirement
        // names the level that the call above has filled in.
        if (exhibits == 0) {
            const auto& display = *Main::gameConfig().artifactDisplayConfig;
            isLocked = true;
            reason = MiscMessageMgr::GetWithLoc("artifact_assign_upgrade_museum", level,
                                                display.GetCategoryDisplayName(m_artifact->category));
        }
    } else {
        // The label stays empty here, which hides both the button and the requirement.
        isLocked = false;
    }
    // The button and the requirement exclude each other: "artifact_swap" with a lock shows the
    // reason, without one it shows the button.
    contextButton->Object().SetActive(!label.empty() && !isLocked);
    requirementLabel->Object().SetActive(!label.empty() && isLocked);
    requirementLabel->SetText(reason);
    contextLabel->SetText(label.empty() ? "" : MiscMessageMgr::GetWithLoc(label));
}

// Decides afresh from the current state instead of from the label. In its exhibit the artifact is
// swapped or removed, on display elsewhere it is shown in the museum, and otherwise it is assigned
// or offered for a swap.
void ArtifactWinController::OnContext() {
    if (ArtifactRequests::SayToWait()) return;
    const bool isActive = Main::pm()->sm.IsArtifactActive(*m_artifact);
    if (isActive && m_context == CONTEXT_MUSEUM) {
        if (Main::pm()->sm.GetAssignableArtifacts(m_exhibitCategory, ArtifactRegion::ALL, m_artifact->Wing()).empty())
            return Unassign();
        // The callback also runs after a refusal, so it closes and refreshes without assuming that
        // anything changed.
        return WinMgr::ShowArtifactSelectWin(m_artifact, m_exhibitCategory, m_artifact->Wing(), [](const ArtifactPtr&) {
            WinMgr::HideArtifactWin();
            WinMgr::RefreshMuseumWin(true);
        });
    }
    if (isActive) return CloseAndShowInMuseum(m_artifact, false);
    const ArtifactCategory open = MuseumUtils::FindFirstOpenCompatibleExhibit(*m_artifact);
    // MAX_VALUE stands for no open exhibit. A legendary duplicate goes to the swap window even
    // when an exhibit is open.
    if (open != ArtifactCategory::MAX_VALUE && !Util::IsLegendaryDuplicate(*m_artifact, nullptr)) return Assign(open);
    WinMgr::ShowArtifactSwapWin(m_artifact, m_artifact->category, m_artifact->Wing(),
                                [](const ArtifactPtr& artifact) { CloseAndShowInMuseum(artifact, true); });
}

void ArtifactWinController::Assign(ArtifactCategory exhibitCategory) {
    WinMgr::ShowSavingAnimation();
    ArtifactRequests::change.TryHold();
    // A null second argument means that no artifact is replaced. The copy in the callback outlives
    // the clearing of m_artifact when the window is disabled.
    Main::pm()->sm.AssignArtifact(
        m_artifact, nullptr, exhibitCategory,
        [artifact = m_artifact](bool success) {
            // Comes first for success and failure alike; a change left held would keep FixedUpdate
            // from finishing upgrades.
            ArtifactRequests::change.Release();
            WinMgr::HideSavingAnimation();
            if (success) return CloseAndShowInMuseum(artifact, true);
            WinMgr::RefreshArtifactWins();
        },
        true);
}

void ArtifactWinController::Unassign() {
    WinMgr::ShowSavingAnimation();
    ArtifactRequests::change.TryHold();
    Main::pm()->sm.UnassignArtifact(m_artifact, m_exhibitCategory, [](bool success) {
        ArtifactRequests::change.Release();
        WinMgr::HideSavingAnimation();
        if (success) WinMgr::HideArtifactWin();
        // Runs after a refusal as well, so open windows return to the state the server kept.
        WinMgr::RefreshArtifactWins();
    });
}

// --- its quality

void ArtifactWinController::OnUpgrade() {
    // The locked check shows its own message, so nothing is added for it here.
    if (m_artifact->ShowArtifactIsUpgradeLockedMessage() || ArtifactRequests::SayToWait()) return;
    const char* refusal = m_artifact->IsArtifactMaxQuality() ? "artifact_max_quality_warning"
                          : m_artifact->IsSpeedUpInFlight()  ? "speed_up_item_wait"
                                                             : nullptr;
    if (refusal) return GlobalMessage::Add(MiscMessageMgr::GetWithLoc(refusal));
    // The upgrade window may outlast this one, hence the reference that is tested before use.
    WinMgr::ShowUpgradeArtifactWin(m_artifact, [self = engine::Ref(this)] {
        if (!self) return;
        // Set before the refresh, so an artifact opened from its exhibit now gets the button that
        // leads to the museum instead of swap or unassign.
        self->SetContext(CONTEXT_INFO);
        WinMgr::RefreshArtifactWins();
    });
}

void ArtifactWinController::OnCancelUpgrade() {
    if (ArtifactRequests::SayToWait() || !m_artifact->IsUpgrading()) return;
    if (m_artifact->IsSpeedUpInFlight()) return GlobalMessage::Add(MiscMessageMgr::GetWithLoc("speed_up_item_wait"));
    // The body is rebuilt while the popup is open, because the refund can drop from full to half
    // before the player answers.
    WinMgr::ShowYesNoPopup(
        MiscMessageMgr::GetWithLoc("popup_cancel"), DescribeRefund(*m_artifact),
        static_cast<float>(m_artifact->GetRemainingUpgradeTimeSeconds() - 1),
        [artifact = m_artifact](PopupWinController& popup) { popup.bodyLabel->SetText(DescribeRefund(*artifact)); },
        [artifact = m_artifact] {
            // Asked again, as the upgrade may have ended or another request begun while the popup
            // was open.
            if (!artifact->IsUpgrading() || ArtifactRequests::SayToWait()) return;
            ArtifactRequests::change.TryHold();
            // The result is not needed: either way the lock is released and the windows are
            // redrawn from the current state.
            Main::pm()->sm.CancelUpgradeArtifactQuality(artifact, [](bool) {
                ArtifactRequests::change.Release();
                WinMgr::RefreshArtifactWins();
            });
        });
}

REGISTER_WINDOW(ArtifactWinController);

}  // namespace game
