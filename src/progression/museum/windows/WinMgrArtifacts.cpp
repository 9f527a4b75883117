/*
 * Opens the museum's windows and refreshes those that are showing. Most openings go through Open,
 * which shows the window and then hands it to a set-up with the caller's data. Presentations of
 * crafted and upgraded artifacts put off their refresh until the player has seen them, and for
 * upgrades also clear the player model's list of unseen ones. The refreshing functions check that
 * a window is active before they ask for it with Load::Never, so a refresh doesn't bring up a
 * window by itself.
 */
#include "progression/museum/windows/WinMgrArtifacts.h"

#include <algorithm>

#include "app/Main.h"
#include "player/PlayerModel.h"
#include "presentation/input/GameInputArbitrator.h"
#include "progression/museum/Artifact.h"
#include "progression/museum/windows/ArtifactInventoryWinController.h"
#include "progression/museum/windows/ArtifactModifierLevelUpWinController.h"
#include "progression/museum/windows/ArtifactRevealWin.h"
#include "progression/museum/windows/ArtifactSelectWinController.h"
#include "progression/museum/windows/ArtifactSwapWinController.h"
#include "progression/museum/windows/ArtifactWinController.h"
#include "progression/museum/windows/CraftArtifactWinController.h"
#include "progression/museum/windows/MuseumWinController.h"
#include "progression/museum/windows/UpgradeArtifactWinController.h"
#include "world/entity/EntityController.h"

namespace game::WinMgr {
namespace {

// Shows a window and hands it to the set-up. Without its template nothing opens.
template <class Window>
void Open(WindowId id, Window* window, const auto& setUp) {
    if (!window) return;
    GameInputArbitrator::OnOpenWindow();
    // The set-up runs on a window that is already shown, and before Open returns. That is why the
    // callers' lambdas may capture their arguments by reference and move the actions out of them.
    Show(id);
    setUp(*window);
}

// Without an artifact nothing opens. The context is set before the artifact, so it is in place
// when SetArtifact runs.
void OpenArtifact(const ArtifactPtr& artifact, int context, ArtifactCategory exhibitCategory) {
    if (!artifact) return;
    Open(WindowId::artifactWin, artifactWin(), [&](ArtifactWinController& window) {
        window.SetContext(context);
        window.SetArtifact(artifact, exhibitCategory);
    });
}

}  // namespace

// --- the museum

void ShowMuseumWin(EntityController& museum, MuseumWing wing, Action onComplete) {
    // Closes the other windows first, and does so even if the museum window turns out to be
    // unavailable. The read-only variant below leaves them open.
    CloseUIs();
    Open(WindowId::museumWin, museumWin(),
         [&](MuseumWinController& window) { window.Show(museum, wing, std::move(onComplete)); });
}

void ShowMuseumWinReadOnly(int32_t museumLevel, const ArtifactList& activeArtifacts,
                           const BonusArtifactIds& bonusArtifacts, const std::string& playerName) {
    Open(WindowId::museumWin, museumWin(), [&](MuseumWinController& window) {
        window.ShowReadOnly(museumLevel, activeArtifacts, bonusArtifacts, playerName);
    });
}

// --- one artifact

void ShowArtifactWin(const ArtifactPtr& artifact, bool infoOnly, bool /*fromMysteryBox*/, bool isReadOnly) {
    // Read-only outweighs info-only: with both flags set the context is CONTEXT_SPY_VIEW.
    OpenArtifact(artifact,
                 isReadOnly ? ArtifactWinController::CONTEXT_SPY_VIEW
                 : infoOnly ? ArtifactWinController::CONTEXT_INFO_ONLY
                            : ArtifactWinController::CONTEXT_INFO,
                 ArtifactCategory::ALL);
}

void ShowArtifactWinFromMuseum(const ArtifactPtr& artifact, ArtifactCategory exhibitCategory) {
    OpenArtifact(artifact, ArtifactWinController::CONTEXT_MUSEUM, exhibitCategory);
}

void ShowArtifactWinReadOnly(const ArtifactPtr& artifact) {
    // Checked here as well as in OpenArtifact, because the category is read from the artifact
    // before that call.
    if (artifact) OpenArtifact(artifact, ArtifactWinController::CONTEXT_SPY_VIEW, artifact->category);
}

void ShowArtifactInventoryWin() {
    Open(WindowId::artifactInventoryWin, artifactInventoryWin(),
         [](ArtifactInventoryWinController& window) { window.Show(); });
}

void ShowArtifactSelectWin(const ArtifactPtr& artifact, ArtifactCategory exhibitCategory, MuseumWing wing,
                           ArtifactAction onComplete) {
    Open(WindowId::artifactSelectWin, artifactSelectWin(), [&](ArtifactSelectWinController& window) {
        window.Show(artifact, exhibitCategory, wing, std::move(onComplete));
    });
}

void ShowArtifactSwapWin(const ArtifactPtr& artifact, ArtifactCategory category, MuseumWing wing,
                         ArtifactAction onComplete) {
    Open(WindowId::artifactSwapWin, artifactSwapWin(),
         [&](ArtifactSwapWinController& window) { window.Show(artifact, category, wing, std::move(onComplete)); });
}

void ShowUpgradeArtifactWin(const ArtifactPtr& artifact, Action onComplete) {
    // The artifact is passed on unchecked and must not be null, as the window reads it right away.
    Open(WindowId::upgradeArtifactWin, upgradeArtifactWin(),
         [&](UpgradeArtifactWinController& window) { window.Show(artifact, std::move(onComplete)); });
}

void ShowArtifactModLevelUpWin(const ArtifactPtr& artifact, int32_t index, ArtifactModifierSlotController* slot) {
    Open(WindowId::artifactModLevelUpWin, artifactModLevelUpWin(),
         [&](ArtifactModifierLevelUpWinController& window) { window.Show(artifact, index, slot); });
}

// --- the workshop

void ShowCraftArtifactWin(Action onClose) {
    Open(WindowId::craftArtifactWin, craftArtifactWin(),
         [&](CraftArtifactWinController& window) { window.Show(std::move(onClose)); });
}

bool IsCraftArtifactWinReady() {
    return craftArtifactWin(Load::Never) != nullptr;
}

void SetupCraftSlots() {
    // Without a loaded window there are no slots to set up, and none is loaded for it.
    if (auto* window = craftArtifactWin(Load::Never)) window->SetupCraftSlots(true);
}

// --- what has happened

void ShowCraftArtifactAnimWin(const ArtifactPtr& artifact, Action onComplete) {
    // A list of one, so single and multiple artifacts share the same presentation.
    ShowCraftArtifactAnimWin(ArtifactList{artifact}, std::move(onComplete));
}

void ShowCraftArtifactAnimWin(const ArtifactList& artifacts, Action onComplete) {
    Open(WindowId::craftArtifactAnimWin, craftArtifactAnimWin(),
         [&](CraftArtifactAnimWinController& window) { window.ShowMultiple(artifacts, std::move(onComplete)); });
}

void ShowCrafted(const ArtifactList& artifacts) {
    // The answer may arrive during a battle. The artifacts aren't presented then; they are in the museum.
    if (artifacts.empty() || !Main::IsAtPeacefulHome()) return RefreshArtifactWins();
    // The windows behind are refreshed when the presentation ends, not while it is running.
    ShowCraftArtifactAnimWin(artifacts, [] { RefreshArtifactWins(); });
}

void ShowArtifactModLevelUpAnimWin(const ArtifactPtr& artifact, int32_t index, Action onComplete) {
    Open(WindowId::artifactModLevelUpAnimWin, artifactModLevelUpAnimWin(),
         [&](ArtifactLevelUpAnimWinController& window) { window.Show(artifact, index, std::move(onComplete)); });
}

void ShowUpgradeArtifactAnimWin(const ArtifactPtr& artifact) {
    // With false, this one artifact is taken off the list of unseen upgrades and the others stay
    // on it for a later showing.
    ShowUpgradeArtifactAnimWin(ArtifactList{artifact}, false);
}

void ShowUpgradeArtifactAnimWin(const ArtifactList& artifacts, bool resetList) {
    // Checked before anything is shown: without a window or artifacts the callback doesn't run
    // either, so the upgrades remain marked as unseen.
    auto* window = upgradeArtifactAnimWin();
    if (!window || artifacts.empty()) return;
    Show(WindowId::upgradeArtifactAnimWin);
    // The list is captured by value because the callback runs after this function has returned.
    window->ShowMultiple(artifacts, [artifacts, resetList] {
        if (resetList)
            Main::pm()->sm.ResetUpgradedArtifacts();
        else
            Main::pm()->sm.RemoveSeenUpgradedArtifacts(artifacts);
        RefreshArtifactWins();
    });
}

// Goes through the owned artifacts and picks those whose id is on the list of upgraded ones, so an
// id without an owned artifact is passed over. With ids 7 and 9 on the list and just 7 owned, 7 is
// shown.
void ShowUnseenUpgrades() {
    if (!Main::pm() || !Main::IsAtPeacefulHome()) return;  // an answer may come during a battle
    ArtifactList unseen;
    for (const ArtifactPtr& artifact : Main::pm()->sm.GetOwnedArtifacts())
        if (std::ranges::count(Main::pm()->sm.GetUpgradedArtifacts(), artifact->id) > 0) unseen.push_back(artifact);
    if (unseen.empty()) return Main::pm()->sm.ResetUpgradedArtifacts();  // none of them is left
    // True clears the whole list afterwards, including ids that matched no owned artifact;
    // removing the seen ones alone would leave those behind.
    ShowUpgradeArtifactAnimWin(unseen, true);
}

// --- refreshing

void RefreshMuseumWin(bool refreshActiveArtifacts) {
    // The check has to come first, as the result of museumWin is used without a test for null.
    if (IsActive(WindowId::museumWin)) museumWin(Load::Never)->UpdateUI(refreshActiveArtifacts);
}

void RefreshArtifactWin() {
    if (IsArtifactWinActive()) artifactWin(Load::Never)->UpdateUI();
}

void RefreshArtifactInventoryWin() {
    if (!IsArtifactInventoryWinActive()) return;
    // The artifacts are updated before the rest of the window, so that UpdateUI works with the
    // current ones.
    artifactInventoryWin(Load::Never)->UpdateArtifacts(false);
    artifactInventoryWin(Load::Never)->UpdateUI();
}

// Safe to call with any of these windows closed, because each step checks its own window. The
// select, swap and upgrade windows aren't refreshed here.
void RefreshArtifactWins() {
    RefreshMuseumWin(true);
    RefreshArtifactWin();
    RefreshArtifactInventoryWin();
    if (IsCraftArtifactWinActive()) craftArtifactWin(Load::Never)->UpdateUI();
}

}  // namespace game::WinMgr
