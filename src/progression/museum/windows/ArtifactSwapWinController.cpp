/*
 * Offers a newly chosen artifact a place in the museum by letting it replace one already on
 * display. Show keeps the newcomer and the callback, then fills one slot for each compatible
 * exhibit. A choice in a slot goes to ChooseArtifact, which sends the request and holds
 * ArtifactRequests::change until the reply arrives. Closing and choosing are both refused while
 * SayToWait returns true.
 */
#include "progression/museum/windows/ArtifactSwapWinController.h"

#include "app/Main.h"
#include "app/loading/WinMgrLoading.h"
#include "content/gameconfig/GameConfig.h"
#include "content/texts/MiscMessageMgr.h"
#include "player/PlayerModel.h"
#include "progression/museum/ArtifactRequests.h"
#include "progression/museum/MuseumExhibitionsConfig.h"
#include "progression/museum/MuseumUtils.h"
#include "progression/museum/windows/MuseumExhibitSlotController.h"
#include "progression/museum/windows/WinMgrArtifacts.h"
#include "ui/manager/WinMgrHiding.h"
#include "ui/manager/WindowTypes.h"
#include "world/entity/EntityController.h"
#include "world/entity/TagQuery.h"

namespace game {

void ArtifactSwapWinController::Init() {
    WindowController::Init();
    SetTitle(MiscMessageMgr::GetWithLoc("artifacts"));
    // Show copies this slot into the grid, so the pattern itself stays hidden.
    exhibitSlot->SetActive(false);
    buffsWin->Init();
}

void ArtifactSwapWinController::Close() {
    if (!ArtifactRequests::SayToWait()) WindowController::Close();
}

void ArtifactSwapWinController::Show(const ArtifactPtr& artifact, ArtifactCategory category, MuseumWing wing,
                                     std::function<void(const ArtifactPtr&)> onComplete) {
    m_selectedArtifact = artifact;
    m_onComplete = std::move(onComplete);
    newcomerCard->Show(artifact, [this, artifact] { ShowBuff(artifact); });
    curtain->SetSpriteName(wing == MuseumWing::PEACE ? "panel_dark" : "panel_blue");

    const auto museum = TagQuery::First(TagEnum::museum);
    const int32_t level = museum ? museum->GetLevel() : 0;
    const ServerModel& owner = Main::pm()->sm;
    const auto exhibited = MuseumUtils::GetActiveArtifactsInCompatibleExhibits(
        owner.GetActiveArtifacts(wing, ArtifactCategory::ALL, ArtifactRegion::ALL), owner.GetBonusArtifacts(),
        category);
    // The grid grows but never shrinks: with 5 slots from an earlier showing and a count of 3,
    // slots 3 and 4 are switched off below.
    const int32_t count = Main::gameConfig().museumExhibitionsConfig->GetNumCompatibleExhibits(category, wing, level);

    while (exhibitGrid->ChildCount() < count) engine::AddChild(*exhibitGrid, *exhibitSlot);
    // Numbers the filled exhibits within their own category. Artifacts placed in categories A, B,
    // A get 0, 0, 1, while an empty slot takes its grid position.
    SmallerDictionary<ArtifactCategory, int32_t> taken;
    for (int32_t i = 0; i < exhibitGrid->ChildCount(); ++i) {
        engine::SceneObject& object = *exhibitGrid->Child(i);
        object.SetActive(i < count);
        if (i >= count) continue;
        const ArtifactPtr current = std::cmp_less(i, exhibited.size()) ? exhibited[static_cast<size_t>(i)] : nullptr;
        // A compatible exhibit may belong to another category than the requested one, so a filled
        // slot looks up its own.
        const ArtifactCategory place =
            current ? MuseumUtils::GetExhibitCategoryForArtifact(*current, owner.GetBonusArtifacts()) : category;
        object.GetComponent<MuseumExhibitSlotController>()->ShowForSwap(
            current, {place, wing, current ? taken.GetOrAdd(place)++ : i, level}, artifact,
            [this](const ArtifactPtr& replaced, ArtifactCategory exhibit) { ChooseArtifact(replaced, exhibit); },
            [this](const ArtifactPtr& shown) { ShowBuff(shown); });
    }
    exhibitGrid->GetComponent<engine::Arrangement>()->Reposition();
    exhibitScroll->ResetPosition();
}

void ArtifactSwapWinController::ChooseArtifact(const ArtifactPtr& replaced, ArtifactCategory exhibitCategory) {
    if (ArtifactRequests::SayToWait()) return;
    ArtifactRequests::change.TryHold();
    WinMgr::ShowSavingAnimation();
    // The reply works on copies, as a later Show may have replaced both members by then.
    Main::pm()->sm.AssignArtifact(
        m_selectedArtifact, replaced, exhibitCategory,
        [artifact = m_selectedArtifact, onComplete = m_onComplete](bool success) {
            // Released before the result is looked at, so a refusal frees the lock too. The window
            // then stays open and onComplete does not run.
            ArtifactRequests::change.Release();
            WinMgr::HideSavingAnimation();
            WinMgr::RefreshMuseumWin(true);
            if (!success) return;
            WinMgr::HideArtifactSwapWin();
            if (onComplete) onComplete(artifact);
        },
        true);
}

REGISTER_WINDOW(ArtifactSwapWinController);

}  // namespace game
