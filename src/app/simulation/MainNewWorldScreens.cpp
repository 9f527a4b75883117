#include "app/Main.h"
#include "app/MainContext.h"
#include "app/lifecycle/MainMemory.h"
#include "app/loading/LoadingGlobeWinController.h"
#include "app/loading/LoadingWinController.h"
#include "app/loading/MainContent.h"
#include "app/loading/WinMgrLoading.h"
#include "app/simulation/MainHome.h"
#include "battle/session/BattleMgr.h"
#include "battle/session/MainBattle.h"
#include "core/flow/UtilWaits.h"
#include "engine/SceneObject.h"
#include "social/alliance/windows/WinMgrAlliance.h"
#include "ui/manager/WinMgr.h"
#include "ui/manager/WinMgrOpenings.h"
#include "ui/toolkit/UtilCamera.h"

// How the loading screens give way to a world that is complete.
namespace game {
namespace {

constexpr float SECONDS_BEFORE_LIFTING = 0.1f, SECONDS_OF_TRAVEL = 1.5f;

void HideLoadingWin() {
    WinMgr::SetLoadingWinActive(false);
}

void EnterBattleOfPlayers() {
    HideLoadingWin();
    // Battles of a war begin without the globe. Only a shared replay shows it, because the game doesn't know that the
    // replay belongs to a war until it is loaded.
    if (BattleMgr::IsWorldWar() && !WinMgr::IsLoadingGlobeWinActive()) return Main::StartOffensiveMissileScan();
    if (auto* globe = WinMgr::loadinGlobeWin(Load::Never)) globe->EnterWorld({});
}

void EnterCampaignMap() {
    Util::DoEnterWorldZoomIn();
    HideLoadingWin();
    Main::StartOffensiveMissileScan();
}

void ZoomIntoCity() {
    Util::DoEnterWorldZoomIn();
    HideLoadingWin();
    WinMgr::SetLoadingGlobeWinActive(false);
    WinMgr::TryAllianceLevelUpWin();
}

void EnterCity(float secondsOfTravel) {
    LoadingWinController* window = WinMgr::loadingWin(Load::Never);
    LoadingGlobeWinController* globe = WinMgr::loadinGlobeWin(Load::Never);
    if (window && globe && !window->hiddenPanel->IsActiveSelf()) {  // the globe covers the screen
        window->ShowProgBar(false);
        return globe->OnAppEnterAnimation([] {
            HideLoadingWin();  // which brings the bar back for the next time
            WinMgr::TryAllianceLevelUpWin();
        });
    }
    // The frame in which the time is over shows the full bar, however long the one before it took.
    const auto zoomIn = [] { Util::WaitForNextFrame(&ZoomIntoCity); };
    secondsOfTravel > 0 ? Util::WaitSeconds(secondsOfTravel, zoomIn) : zoomIn();
}

}  // namespace

void Main::LiftLoadingScreens() {
    ReturnHeap();  // building a large world leaves as much free heap memory as the world uses
    // Otherwise the screens are lifted once the downloads are done.
    if (!Context().initAssetsComplete || ShouldPauseForBundleDownload()) return;
    if (IsInRealMultiplayerPlayerAttack() || IsInReplay() || IsInFriendlyBattle()) return EnterBattleOfPlayers();
    if (IsVisiting() && BattleMgr::IsWorldWar()) return Util::WaitForNextFrame(&HideLoadingWin);
    if (IsInSinglePlayerAttack()) return Util::WaitSeconds(SECONDS_OF_TRAVEL, &EnterCampaignMap);
    // The first world appears at once; later ones are travelled to.
    const float travel = Context().initializedWorld ? SECONDS_OF_TRAVEL : 0;
    Util::WaitSeconds(SECONDS_BEFORE_LIFTING, [travel] { EnterCity(travel); });
}

}  // namespace game
