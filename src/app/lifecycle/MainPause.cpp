/*
 * Carries the game through pause, resume, loss of focus and quit. Pausing and quitting both queue
 * and flush the player's changes and then drive the network for a short time, so that requests can
 * leave before the process freezes or ends. Resuming measures the length of the pause and either
 * restarts through SoftReset or lets the game go on. While the city is loading, a pause is passed
 * over and a resume is only noted in a flag.
 */
#include <chrono>
#include <cmath>
#include <utility>

#include "app/Main.h"
#include "app/MainContext.h"
#include "app/lifecycle/MainLogin.h"
#include "app/lifecycle/MainPause.h"
#include "app/lifecycle/MainStart.h"
#include "app/loading/LoadingGlobeWinController.h"
#include "app/loading/WinMgrLoading.h"
#include "app/saving/MainSaving.h"
#include "app/simulation/MainSimulation.h"
#include "battle/session/BattleMgr.h"
#include "battle/session/BattleOutcome.h"
#include "battle/session/MainBattle.h"
#include "config/settings/GlobalVars.h"
#include "config/settings/GlobalVarsBuiltIns.h"
#include "config/settings/ServerSettings.h"
#include "content/bundles/BundleMgr.h"
#include "content/texts/LocMgr.h"
#include "core/io/IOUtil.h"
#include "core/io/LocalData.h"
#include "core/log/DBG.h"
#include "engine/Math.h"
#include "engine/NativeAlert.h"
#include "engine/net/Http.h"
#include "liveops/offers/SplashManager.h"
#include "liveops/quests/windows/AchieveGoalsWinController.h"
#include "liveops/rails/RailsMgr.h"
#include "liveops/store/AdMgr.h"
#include "liveops/store/PurchaseMgr.h"
#include "player/session/Player.h"
#include "presentation/input/GameInputArbitrator.h"
#include "server/ServerHVMREST.h"
#include "services/analytics/Omniata.h"
#include "services/settings/LocalNotifManager.h"
#include "ui/manager/WinMgr.h"

// The device sends the game to the background, brings it back, takes its focus or ends it.
namespace game {
namespace {

constexpr double SECONDS_TO_SAVE_ON_QUIT = 2;

void SaveLocalData() {
    if (Main::Context().localData) Main::Context().localData->SaveIfQueued();
}

void Pause() {
    MainContext& main = Main::Context();
    // Logged as a multiple of 500, with halves going to the even step: 1250 becomes 1000.
    const int32_t response = engine::RoundHalfEven(ServerHVMREST::GetLastResponseTimeMilliseconds() / 500) * 500;
    DBG::Log("APP PAUSE\" response_time=\"{0}", DBG::WARN, DBG::Server, response);
    // OnApplicationResume measures the pause from this moment.
    main.pauseStartTime = Main::GetLocalTime();
    Main::DoMapEditorOnSleepRoutine();
    Omniata::Instance().Flush();
    Main::StopForPause();
    WinMgr::CancelPendingWindows();
    // This ends a placement, which can change the city, so it must come before the save.
    if (!RailsMgr::IsEnabled()) GameInputArbitrator::OnOpenWindow();
    Main::SaveBeforeLeaving();  // with what the end of a placement has changed
    Main::ProcessAddToSimulationQueue({}, 0);
    Main::LetRequestsLeave();  // the system may freeze the process right after this
    if (GlobalVars::isPossiblyIdle) Main::CloseAlertsOfStart();
    // Comes last, so that it also writes what the steps above have queued.
    SaveLocalData();
}

// An advertisement outweighs every reason below, even a pause longer than PauseTimeForReset.
bool MustRestartOnResume(double pauseStart) {
    if (AdMgr::InVideoAd) return false;  // the game continues after the advertisement
    // The absolute value also catches a clock that was set back: from 1000 to 400 counts as 600.
    return std::abs(Main::GetLocalTime() - pauseStart) > GlobalVars::PauseTimeForReset ||
           ServerHVMREST::GetSyncDelta() > GlobalVars::TIME_BEHIND_FOR_ERROR || GlobalVars::SoftResetImmediately ||
           GlobalVars::isPossiblyIdle || GlobalVars::isPossiblyAFK;
}

void GoOnPlaying() {
    GlobalVars::isWakingUp = false;
    Main::RestartChat();
    GameInputArbitrator::EnableInput();
}

void HideLoadingWindows() {
    // The loading windows are still needed while an attack or a match is being prepared or the
    // city isn't complete.
    if (GlobalVars::inStartPlayerAttack || GlobalVars::inFindingNextMatch || !GlobalVars::isWorldFinishedPopulating)
        return;
    if (WinMgr::IsLoadingWinActive()) WinMgr::SetLoadingWinActive(false);
    if (WinMgr::IsLoadingGlobeWinActive()) WinMgr::loadinGlobeWin()->EnterWorld({});
}

}  // namespace

void Main::QueueChanges() {
    if (!Context().isPlayerLoaded) return;
    // Must come before the flush, or the roads' changes would miss the queues.
    FinishDelayedRoadUpdate();  // it waits for the next fixed step
    FlushPersistenceQueues();
}

// Doesn't wait for the requests. Pause and quit call LetRequestsLeave afterwards, and a soft reset
// has its own wait.
void Main::SaveBeforeLeaving() {
    QueueChanges();
    ServerHVMREST::FlushAllBatches();
}

// Blocks the caller, so the loop itself has to drive the server's queue and the transfers. The
// steady clock keeps the limit right even if the device's time changes. An empty queue ends the
// wait at once.
void Main::LetRequestsLeave(double seconds) {
    const auto end = std::chrono::steady_clock::now() + std::chrono::duration<double>(seconds);
    while (ServerHVMREST::GetQueueSize() > 0 && std::chrono::steady_clock::now() < end) {
        ServerHVMREST::Update();
        engine::Http::Wait(0.005);
        engine::Http::Update();
    }
}

void Main::Driver::OnApplicationPause(bool paused) {
    GlobalVars::isPaused = paused;
    MainContext& main = Context();
    if (!main.initSimulationComplete) return;
    if (GlobalVars::isInWorldInitialization || !GlobalVars::isWorldFinishedPopulating) {
        // The pause before it may have come during loading too and recorded no start.
        // OnApplicationResume then finds 0 and counts no time.
        if (!paused) main.triggerApplicationResumeLogic = true;
        return;
    }
    AdMgr::Pause(paused);
    if (paused)
        Pause();
    else
        OnApplicationResume();
}

void Main::OnApplicationResume() {
    MainContext& main = Context();
    DBG::Log("APP AWAKE", DBG::WARN, DBG::Server);
    GlobalVars::isWakingUp = true;
    // Counts as input, so that the time in the background isn't taken for idling.
    GlobalVars::lastInputTime = GetLocalTime();
    // Without a recorded pause no time has passed. Clearing the value makes sure that no pause counts twice.
    double pauseStart = std::exchange(main.pauseStartTime, 0);
    if (pauseStart == 0) pauseStart = GetLocalTime();
    if (AchieveGoalsWinController* goals = WinMgr::achieveGoalsWin(Load::Never)) goals->questWin().AllowClose();
    if (main.initPurchasingComplete) PurchaseMgr::OnApplicationResume();
    // Without softResetOnResume the game goes on however long the pause was, and neither
    // heartbeats nor loading windows are touched.
    if (!main.softResetOnResume) return GoOnPlaying();
    if (MustRestartOnResume(pauseStart)) return SoftReset();
    GoOnPlaying();
    if (main.player && main.psm) StartHeartbeats();
    HideLoadingWindows();
}

void Main::Driver::OnApplicationFocus(bool focused) {
    if (!focused) SaveLocalData();
    if (Context().isStarted) LocalNotifManager::OnFocusChanged(focused);
}

// Clears isStarted at its end, so a second call does nothing. The order matters: first changes are
// queued and sent, then downloads end, and the server's connection closes last.
void Main::Driver::OnApplicationQuit() {
    if (!Context().isStarted) return;
    if (!GlobalVars::inPersistenceError) BattleSession::FinishUnseen();
    const bool isCityShown = GlobalVars::isWorldFinishedPopulating && !GlobalVars::isInWorldInitialization;
    if (isCityShown && !RailsMgr::IsEnabled()) GameInputArbitrator::OnOpenWindow();  // saves what was turned or moved
    SaveBeforeLeaving();
    // Has to be queued before LetRequestsLeave, which gives it and the saves 2 seconds together.
    if (IsInAttackState() && ShouldSaveInBattle()) SaveReplayAndAttackResult([](const auto&) {});
    LetRequestsLeave(SECONDS_TO_SAVE_ON_QUIT);
    DoMapEditorOnCloseRoutine();
    BattleMgr::Shutdown();
    // Downloads must end before the objects that they use. They are cancelled, so this is quick.
    SplashManager* const splashes[] = {&Context().promoSplashManager, &Context().eventSplashManager};
    // Everything is told to end before anything is waited for, so the downloads wind down side by
    // side.
    BundleMgr::Terminate();
    for (SplashManager* manager : splashes) manager->Terminate();
    BundleMgr::WaitForTermination();
    for (SplashManager* manager : splashes) manager->WaitForTermination();
    Omniata::Instance().Flush();
    AdMgr::Close();
    // Saves once more what the shutdown has queued, before CoreClose closes the profile.
    SaveLocalData();
    LocMgr::Close();
    GameInputArbitrator::EnableCameraDampening();
    CoreClose();
    ServerHVMREST::Close();
    Context().isStarted = false;
}

void Main::CoreClose() {
    DBG::Log("CoreClose");
    IOUtil::CloseLocalProfile();
    DBG::UnRegisterCallback();
}

}  // namespace game
