/*
 * Runs the window that starts an artifact's upgrade, either with waiting time or finished at once
 * for gems. A tap goes through the shared checks into one of the Try methods, which deal with
 * shortages and confirmation and end in TakeOffAndUpgrade. From there the server requests run in a
 * chain: take the artifact off its exhibit if it is in one, start the upgrade, then, where needed,
 * pay and put it back. ArtifactRequests::change is held while the chain waits for an answer, and
 * each answer has to release it before the next step can hold it again.
 */
#include "progression/museum/windows/UpgradeArtifactWinController.h"

#include <algorithm>

#include "app/Main.h"
#include "app/loading/WinMgrLoading.h"
#include "content/texts/MiscMessageMgr.h"
#include "core/text/NumericFormatter.h"
#include "liveops/rails/RailsMgr.h"
#include "player/PlayerModel.h"
#include "progression/museum/ArtifactJob.h"
#include "progression/museum/ArtifactRequests.h"
#include "progression/museum/MuseumUtils.h"
#include "progression/museum/windows/ArtifactPanels.h"
#include "progression/museum/windows/MuseumWinController.h"
#include "progression/museum/windows/WinMgrArtifacts.h"
#include "ui/manager/WinMgrHiding.h"
#include "ui/manager/WindowTypes.h"
#include "ui/popups/GlobalMessage.h"
#include "ui/popups/WinMgrPopups.h"
#include "ui/toolkit/UIMarkup.h"
#include "ui/toolkit/UtilButtons.h"
#include "ui/toolkit/UtilPriceTexts.h"
#include "ui/toolkit/UtilTaps.h"
#include "world/market/windows/WinMgrResources.h"
#include "world/rules/BuyoutCalculator.h"

namespace game {
namespace {

// Stands for "was in no exhibit" on the way from TakeOffAndUpgrade to PutBack, which then has
// nothing to do.
constexpr ArtifactCategory NOT_EXHIBITED = ArtifactCategory::MAX_VALUE;

// Returns the first material in the order of the costs that falls short, or NULL_TAG if none does.
// Having exactly the amount is enough: 5 owned for a cost of 5 isn't missing.
TagEnum FindMissingMaterial(const Artifact& artifact) {
    for (const auto& [material, amount] : artifact.GetUpgradeCosts())
        if (Main::pm()->sm.GetCurrency(material) < amount) return material;
    return TagEnum::NULL_TAG;
}

// What it takes besides time, in red where the player lacks it.
std::string FormatMaterials(const Artifact& artifact) {
    std::string materials;
    // The space goes before each entry but the first, so the text neither begins nor ends with
    // one.
    for (const auto& [material, amount] : artifact.GetUpgradeCosts())
        materials +=
            (materials.empty() ? "" : " ") + Util::FormatPrice(amount, material, Main::pm()->sm.GetCurrency(material));
    return materials;
}

// Returns the artifact to the exhibit that it was in before the upgrade.
void PutBack(const ArtifactPtr& artifact, ArtifactCategory exhibitCategory) {
    if (exhibitCategory == NOT_EXHIBITED) return;
    // Held again here because End has released the hold of the upgrade itself. The callback
    // releases it whether or not the artifact could be put back.
    ArtifactRequests::change.TryHold();
    Main::pm()->sm.AssignArtifact(
        artifact, nullptr, exhibitCategory,
        [artifact](bool success) {
            ArtifactRequests::change.Release();
            WinMgr::RefreshArtifactWins();
            // The player may have closed the museum while the request was running, so the window
            // is asked for only if it is active.
            if (success && WinMgr::IsActive(WindowId::museumWin)) WinMgr::museumWin(Load::Never)->AutoScroll(artifact);
        },
        true);
}

}  // namespace

void UpgradeArtifactWinController::Init() {
    WindowController::Init();
    SetTitle(MiscMessageMgr::GetWithLoc("artifact_upgrade_to"));
    upgradeUnlocksLabel->SetText(MiscMessageMgr::GetWithLoc("artifact_upgrade_unlocks"));
    resourceSlot->SetActive(false);
    // Both buttons share these checks, made at the tap and not in Init, because the artifact is
    // set later and changes with each Show. The locked message comes first; if it appears, the
    // request check isn't made.
    const auto onTap = [this](engine::Button* button, const char* history,
                              void (UpgradeArtifactWinController::*action)()) {
        Util::OnTap(&button->Object(), history, [this, action] {
            if (!m_artifact->ShowArtifactIsUpgradeLockedMessage() && !ArtifactRequests::SayToWait()) (this->*action)();
        });
    };
    onTap(upgradeButton, "upgrade_artifact_win_upgrade_click", &UpgradeArtifactWinController::TryUpgrade);
    onTap(instantButton, "upgrade_artifact_win_instant_click", &UpgradeArtifactWinController::TryInstantUpgrade);
}

// Stays open while a request is pending, because the callbacks of the requests still use this
// window and its fields.
void UpgradeArtifactWinController::Close() {
    if (!ArtifactRequests::SayToWait()) WindowController::Close();
}

// The artifact must not be null: UpdateUI reads it at once, which is also why the fields are set
// first.
void UpgradeArtifactWinController::Show(const ArtifactPtr& artifact, std::function<void()> onComplete) {
    m_artifact = artifact;
    m_onComplete = std::move(onComplete);
    UpdateUI();
    // The last step of the guide raises this stat.
    if (RailsMgr::RailId().empty() && Main::pm()->GetTotalStat(TagEnum::STAT_FTUE_ARTIFACT_UPGRADE) < 1)
        RailsMgr::Go("Artifact_Upgrade");
}

int32_t UpgradeArtifactWinController::GetInstantPrice() const {
    return BuyoutCalculator::ConvertTimeToGems(m_artifact->GetUpgradeTimeSeconds(), true);
}

void UpgradeArtifactWinController::UpdateUI() {
    artifactLabel->SetText(m_artifact->GetDisplayName());
    picture->Show(*m_artifact, 1);
    ShowArtifactStars(stars, static_cast<int>(m_artifact->quality) + 1);
    // The number of slots is fixed by the window, that of modifiers by the artifact. With 4 slots
    // and 2 modifiers, slots 0 and 1 are filled while 2 and 3 are hidden and not initialized.
    for (size_t i = 0; i < modifierSlots.size(); ++i) {
        modifierSlots[i]->Object().SetActive(i < m_artifact->modifiers.size());
        if (i < m_artifact->modifiers.size())
            modifierSlots[i]->Init(m_artifact, static_cast<int32_t>(i), {.showNextQuality = true});
    }
    // Works on a copy, so the gems entry put in front with amount 0 is for display alone. The
    // checks and the price texts read the artifact's own costs, without that entry.
    ArtifactPanels::Costs shown = m_artifact->GetUpgradeCosts();
    shown.insert(shown.begin(), {TagEnum::GEMS, 0});
    ArtifactPanels::ShowCosts(*resourceGrid, *resourceSlot, shown);
    const std::string materials = FormatMaterials(*m_artifact);
    upgradeButtonLabel->SetText(materials);
    upgradeTimeLabel->SetText(std::string(UIMarkup::timeIcon) +
                              UIMarkup::GetTimeString(m_artifact->GetUpgradeTimeSeconds()));
    instantTimeLabel->SetText(std::string(UIMarkup::timeIcon) + MiscMessageMgr::GetWithLoc("upgrade_instant_label"));
    // Gems are compared with the player's balance here, and the materials have been compared in
    // FormatMaterials, so each part of the price gets its own colour.
    instantButtonLabel->SetText(
        Util::FormatPrice(GetInstantPrice(), TagEnum::GEMS, Main::pm()->GetTotalStat(TagEnum::GEMS)) + " " + materials);
    // Grayed for a missing material, not for missing gems. TryInstantUpgrade deals with both cases
    // itself and doesn't rely on the look of the button.
    FindMissingMaterial(*m_artifact) == TagEnum::NULL_TAG ? Util::AquaOutButton(instantButton)
                                                          : Util::GrayOutButton(instantButton);
}

// True means that an offer was opened and the caller must stop. One material is offered at a time:
// if two are short, the second comes up at the next tap after the first has been covered.
bool UpgradeArtifactWinController::OffersMissingMaterial() const {
    const TagEnum missing = FindMissingMaterial(*m_artifact);
    if (missing == TagEnum::NULL_TAG) return false;
    ArtifactPanels::OfferMuseumChest(missing, [] {
        // The window may be gone when the offer ends, so it is looked up again instead of being
        // captured.
        if (WinMgr::IsActive(WindowId::upgradeArtifactWin)) WinMgr::upgradeArtifactWin(Load::Never)->UpdateUI();
    });
    return true;
}

void UpgradeArtifactWinController::TryUpgrade() {
    if (OffersMissingMaterial()) return;
    // The guided sequence has said already that it leaves the exhibition.
    if (!Main::pm()->sm.IsArtifactActive(*m_artifact) ||
        Main::pm()->GetTotalStat(TagEnum::STAT_FTUE_ARTIFACT_UPGRADE) < 1)
        return TakeOffAndUpgrade(false);
    // Reached by an exhibited artifact once the guided upgrade is done. The player has to agree,
    // since the upgrade takes the artifact out of its exhibit.
    WinMgr::ShowYesNoPopup(MiscMessageMgr::GetWithLoc("museum_upgrade_button"),
                           MiscMessageMgr::GetWithLoc("artifact_upgrade_display_warn_body"),
                           [this] { TakeOffAndUpgrade(false); });
}

// Nothing is paid here. Gems are checked before materials, so a player who lacks both is told
// about the gems first.
void UpgradeArtifactWinController::TryInstantUpgrade() {
    if (m_artifact->IsSpeedUpInFlight()) return GlobalMessage::Add(MiscMessageMgr::GetWithLoc("speed_up_item_wait"));
    const int32_t price = GetInstantPrice();
    if (Main::pm()->GetTotalStat(TagEnum::GEMS) < price) return WinMgr::NotEnoughCrowns();
    if (OffersMissingMaterial()) return;
    WinMgr::ShowYesNoPopup(MiscMessageMgr::GetWithLoc("artifact_instant_upgrade_title"),
                           MiscMessageMgr::GetWithLoc("artifact_instant_upgrade_body", m_artifact->GetDisplayName(),
                                                      NumericFormatter::ToDelimitedString(price), UIMarkup::gemsIcon,
                                                      FormatMaterials(*m_artifact)),
                           [this] { TakeOffAndUpgrade(true); });
}

// --- one request after the other

void UpgradeArtifactWinController::TakeOffAndUpgrade(bool instantly) {
    // Asked again because a popup may have been open since the tap, during which the artifact may
    // have been locked or another request begun.
    if (m_artifact->ShowArtifactIsUpgradeLockedMessage() || ArtifactRequests::SayToWait()) return;
    // One hold covers both taking off and starting the upgrade; End releases it on every outcome.
    ArtifactRequests::change.TryHold();
    WinMgr::ShowSavingAnimation();
    ServerModel& owner = Main::pm()->sm;
    if (!owner.IsArtifactActive(*m_artifact)) return StartUpgrade(instantly, NOT_EXHIBITED);
    // Looked up before the request, while the artifact is still in the exhibit, and handed along
    // so that PutBack knows where it belongs.
    const ArtifactCategory exhibit = MuseumUtils::GetExhibitCategoryForArtifact(*m_artifact, owner.GetBonusArtifacts());
    owner.UnassignArtifact(m_artifact, exhibit, [this, instantly, exhibit](bool success) {
        // The artifact hasn't left its exhibit in this case, so there is nothing to put back.
        if (!success) return End(false);
        WinMgr::RefreshMuseumWin(true);
        StartUpgrade(instantly, exhibit);
    });
}

// The callback keeps its own pointer to the artifact. End runs the completion action, which may
// show this window with another one and so change m_artifact.
void UpgradeArtifactWinController::StartUpgrade(bool instantly, ArtifactCategory exhibitCategory) {
    Main::pm()->sm.StartUpgradeArtifactQuality(
        m_artifact, [this, artifact = m_artifact, instantly, exhibitCategory](bool success) {
            // Must come before putBack, which takes the hold that End releases.
            End(success);
            const auto putBack = [artifact, exhibitCategory] { PutBack(artifact, exhibitCategory); };
            if (!success) return putBack();
            // An instant upgrade is paid once it has started, and putBack is passed on to follow
            // it. After a timed start nothing is put back here, so the artifact stays off its
            // exhibit.
            if (instantly) ArtifactFinish::PayAndFinish(artifact, false, putBack);
        });
}

void UpgradeArtifactWinController::End(bool success) {
    // Released before the window is hidden, since Close refuses to act while a request is pending.
    ArtifactRequests::change.Release();
    WinMgr::HideSavingAnimation();
    if (!success) {
        GlobalMessage::Add(MiscMessageMgr::GetWithLoc("museum_upgrade_failed"));
        // After a failure the window stays open and the completion action isn't run.
        return WinMgr::RefreshArtifactWins();
    }
    // Copied because the action may call Show again, which would replace m_onComplete while it is
    // still running.
    const auto onComplete = m_onComplete;
    WinMgr::HideUpgradeArtifactWin();
    if (onComplete) onComplete();
}

REGISTER_WINDOW(UpgradeArtifactWinController);

}  // namespace game
