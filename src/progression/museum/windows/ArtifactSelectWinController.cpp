/*
 * Lets the player pick the artifact for one place in an exhibit, or empty that place. Show()
 * stores the place and builds the list, and the scroller calls FillCard() for the cells it
 * activates. Taps on cards change only m_selectedArtifact; the select button sends the choice
 * through ChooseArtifact(). A null entry stands for removal throughout, in the list, in the
 * selection and in the value passed to onComplete.
 */
#include "progression/museum/windows/ArtifactSelectWinController.h"

#include <algorithm>

#include "app/Main.h"
#include "app/loading/WinMgrLoading.h"
#include "content/texts/MiscMessageMgr.h"
#include "player/PlayerModel.h"
#include "progression/museum/ArtifactJob.h"
#include "progression/museum/ArtifactRequests.h"
#include "progression/museum/UtilArtifacts.h"
#include "progression/museum/windows/WinMgrArtifacts.h"
#include "ui/manager/WinMgrHiding.h"
#include "ui/manager/WindowTypes.h"
#include "ui/popups/GlobalMessage.h"
#include "ui/popups/WinMgrPopups.h"
#include "ui/toolkit/UtilButtons.h"
#include "ui/toolkit/UtilTaps.h"

namespace game {

void ArtifactSelectWinController::Init() {
    constexpr int BUFFERED_CELLS = 6;
    WindowController::Init();
    SetTitle(MiscMessageMgr::GetWithLoc("artifacts"));
    artifactSlot->SetActive(false);
    buffsWin->Init();
    Util::OnTap(&selectButton->Object(), "artifact_swap_select_click", [this] { OnSelect(); });
    // The index points into m_artifacts, so Show() replaces that list before it tells the scroller
    // the number of cells.
    infScroller.OnCellActivated = [this](int index, engine::SceneObject& cell) {
        FillCard(*cell.GetComponent<ArtifactCardController>(), m_artifacts[static_cast<size_t>(index)]);
    };
    infScroller.Init(*artifactGrid, *artifactSlot, BUFFERED_CELLS, 0, "artifactSelect");
}

void ArtifactSelectWinController::Close() {
    // The window stays open while a change is under way.
    if (!ArtifactRequests::SayToWait()) WindowController::Close();
}

void ArtifactSelectWinController::Show(const ArtifactPtr& artifact, ArtifactCategory exhibitCategory, MuseumWing wing,
                                       std::function<void(const ArtifactPtr&)> onComplete) {
    m_originalArtifact = artifact;
    m_exhibitCategory = exhibitCategory;
    m_museumWing = wing;
    m_onComplete = std::move(onComplete);
    m_artifacts = GetArtifacts();
    // If the place is occupied, the front entry is null, so removal is what is selected at first.
    // Otherwise it is the best artifact.
    m_selectedArtifact = m_artifacts.empty() ? nullptr : m_artifacts.front();
    m_artifacts.empty() ? Util::GrayOutButton(selectButton) : Util::GreenOutButton(selectButton);
    infScroller.SetNumTotalCells(static_cast<int>(m_artifacts.size()));
    infScroller.Update(true);

    std::vector<ArtifactPtr> news;
    // The null entry for removal has no id and is skipped.
    for (const ArtifactPtr& shown : m_artifacts)
        if (shown && std::ranges::count(Main::pm()->sm.GetUpgradedArtifacts(), shown->id) > 0) news.push_back(shown);
    if (!news.empty()) WinMgr::ShowUpgradeArtifactAnimWin(news, false);
}

std::vector<ArtifactPtr> ArtifactSelectWinController::GetArtifacts() const {
    std::vector<ArtifactPtr> artifacts =
        Main::pm()->sm.GetAssignableArtifacts(m_exhibitCategory, ArtifactRegion::ALL, m_museumWing);
    // Highest first, by quality and then by level. An artifact of quality 3 and level 5 with a
    // running upgrade counts as (4, 5): it comes before (4, 2) but after (4, 9). Equal ones keep
    // their order.
    std::ranges::stable_sort(artifacts, std::greater{}, [](const ArtifactPtr& artifact) {
        // Artifacts with a running upgrade are sorted by their next quality.
        return std::pair(static_cast<int32_t>(artifact->quality) + (artifact->IsUpgrading() ? 1 : 0),
                         artifact->Level());
    });
    // Inserted after sorting, because the sort reads through each pointer. Removal is offered only
    // if there is something to remove.
    if (m_originalArtifact) artifacts.insert(artifacts.begin(), nullptr);
    return artifacts;
}

void ArtifactSelectWinController::FillCard(ArtifactCardController& card, const ArtifactPtr& artifact) {
    if (!artifact) {
        card.ShowAsRemoval([this] { SetSelected(nullptr); });
    } else {
        card.Show(artifact, [this, artifact] {
            // A tap on an artifact with a running upgrade leads to finishing that upgrade and
            // leaves the selection as it is.
            artifact->IsUpgrading() ? ArtifactFinish::TryFinishUpgrade(artifact) : SetSelected(artifact);
        });
        card.SetInfo([this, artifact] { buffsWin->Show(*artifact); });
    }
    card.SetSelected(artifact == m_selectedArtifact);
}

void ArtifactSelectWinController::SetSelected(const ArtifactPtr& artifact) {
    // While a change is being saved, the highlighted card must stay the one that was sent.
    if (ArtifactRequests::change.IsHeld()) return;
    m_selectedArtifact = artifact;
    infScroller.Update(false);
}

void ArtifactSelectWinController::OnSelect() {
    if (m_artifacts.empty() || ArtifactRequests::SayToWait()) return;
    // In a list that is not empty, a null selection can come only from the removal entry, which
    // exists only with an original artifact. That is why the popup's text may use
    // m_originalArtifact.
    if (m_selectedArtifact) return ChooseArtifact();
    WinMgr::ShowYesNoPopup(
        MiscMessageMgr::GetWithLoc("museum_unassign_artifact_title"),
        MiscMessageMgr::GetWithLoc("museum_unassign_artifact_body", m_originalArtifact->GetDisplayName()),
        [this] { ChooseArtifact(); });
}

void ArtifactSelectWinController::ChooseArtifact() {
    // Asked again because this may run from the popup, and another change may have started while
    // it was open.
    if (ArtifactRequests::SayToWait()) return;
    const ArtifactPtr chosen = m_selectedArtifact;
    if (chosen) {
        // An upgrading artifact can get here although taps do not select it, since Show() selects
        // the front entry whatever its state. The upgrade is reported before the duplicate if both
        // apply.
        const char* refusal = chosen->IsUpgrading() ? "artifact_select_confirm_upgrading"
                              : Util::IsLegendaryDuplicate(*chosen, m_originalArtifact.get())
                                  ? "artifact_no_duplicates_equip"
                                  : nullptr;
        if (refusal) return GlobalMessage::Add(MiscMessageMgr::GetWithLoc(refusal, chosen->GetDisplayName()));
    }
    ArtifactRequests::change.TryHold();
    WinMgr::ShowSavingAnimation();
    // Captures copies and not the window, so the reply does not depend on the window's members.
    // The hold is released first, because Close() refuses while a change is held.
    const auto onReply = [chosen, onComplete = m_onComplete](bool success) {
        ArtifactRequests::change.Release();
        WinMgr::HideSavingAnimation();
        if (success) WinMgr::HideArtifactSelectWin();
        // After a removal, the artifact's own window is hidden too.
        if (success && !chosen) WinMgr::HideArtifactWin();
        if (onComplete) onComplete(chosen);
    };
    if (chosen)
        Main::pm()->sm.AssignArtifact(chosen, m_originalArtifact, m_exhibitCategory, onReply, true);
    else
        Main::pm()->sm.UnassignArtifact(m_originalArtifact, m_exhibitCategory, onReply);
}

REGISTER_WINDOW(ArtifactSelectWinController);

}  // namespace game
