/*
 * Keeps the running game going with loops that never finish. Two of them work once per frame, on
 * the world, the HUD and restart requests, and the others wait for seconds between rounds while
 * they send saves, logs and analytics or watch how far the game lags behind the server. They talk
 * to the start-up tasks through flags in MainContext and GlobalVars, so they can be started before
 * there is a player and skip the work that isn't possible yet. ServerLag holds the measured delays
 * and decides which of them deserve a notice or an error.
 */
#include <algorithm>

#include "app/Main.h"
#include "app/MainContext.h"
#include "app/lifecycle/MainLogin.h"
#include "app/lifecycle/MainPause.h"
#include "app/lifecycle/MainStart.h"
#include "app/lifecycle/ServerLag.h"
#include "app/loading/WinMgrLoading.h"
#include "app/saving/MainSaving.h"
#include "app/simulation/MainSimulation.h"
#include "battle/session/BattleMgr.h"
#include "battle/session/MainBattle.h"
#include "config/settings/AnalyticsSettings.h"
#include "config/settings/GlobalVars.h"
#include "config/settings/GlobalVarsBuiltIns.h"
#include "config/settings/ServerSettings.h"
#include "core/log/DBG.h"
#include "core/log/UtilErrors.h"
#include "engine/Task.h"
#include "liveops/store/VipData.h"
#include "player/PlayerModel.h"
#include "server/ServerHVMREST.h"
#include "services/analytics/AdjustHandler.h"
#include "services/analytics/Omniata.h"
#include "ui/hud/MainHud.h"
#include "world/grid/WorldGrid.h"

// Background tasks that run until the program ends.
namespace game {

using engine::NextFrame;
using engine::Seconds;
using engine::Task;

namespace {

constexpr double GAME_BEHIND_CHECK_SECONDS = 5, SPLUNK_FLUSH_SECONDS = 3, MOST_FLUSH_SECONDS = 60;

void UpdateRestart() {
    if (!MainContext::restartFlag()) return;
    // Empties the queue before the login begins, so entities waiting from the old state don't
    // enter the new one.
    Main::EmptyAddToSimulationQueue();
    Main::SetRestartPhase(RestartPhase::LoggingIn);
    // Captures nothing, so it can run at once or be handed to GoBackHome and outlive this call.
    const auto login = [] {
        if (Main::Context().loadDevStartingMap)
            Main::Context().initTasks->StartTask(Main::InitAutoLoginDetect());  // there is no server to log in to
        else
            Main::SingleLogin();
    };
    if (Main::IsAtPeacefulHome())
        login();
    else
        Main::GoBackHome(login);
}

bool CanDetectGameBehind() {
    // After an error popup the detection rests until SharedInitOtherGameSystems clears the flag,
    // so one long delay doesn't raise a popup every five seconds.
    return Main::IsLoggedIn() && !GlobalVars::isWaitingForAttackToComplete && !GlobalVars::hasShownNetworkErrorPopup &&
           !GlobalVars::isPossiblyIdle && !GlobalVars::isPossiblyAFK &&
           !Main::Context().inAssetBundleDownloadingBufferTime && !GlobalVars::isInSoftReset();
}

}  // namespace

bool ServerLag::IsNoticeable() const {
    // Latency is in milliseconds and the rest in seconds. With a setting of 2 and a median of 3000
    // the threshold is 3, so a slow connection alone isn't reported as lag. The last test below
    // still caps this: beyond MAX_TIMEBEHIND_SEC the lag is noticeable however high the median is.
    const double threshold = std::max<double>(GlobalVars::TIME_BEHIND_FOR_NOTICE, medianLatency / 1000);
    return timeBehind >= threshold || queueSize > GlobalVars::QUEUE_DEPTH_WARNING_THRESHOLD ||
           timeBehind > GlobalVars::MAX_TIMEBEHIND_SEC;
}

bool ServerLag::IsError(bool isInBattle) const {
    // The limit in battle grows with latency but never exceeds the general one. A median of 2000,
    // a coefficient of 3 and an allowance of 5 give 2000 * 3 / 1000 + 5 = 11 seconds; with a
    // general limit of 10, it is 10.
    const double inBattle = std::min<double>(
        medianLatency * GlobalVars::AVG_LATENCY_COEFFICIENT / 1000 + GlobalVars::TIME_BEHIND_FOR_BATTLE_ERROR,
        GlobalVars::TIME_BEHIND_FOR_ERROR);
    return (isInBattle && timeBehind > inBattle) || timeBehind > GlobalVars::TIME_BEHIND_FOR_ERROR ||
           syncDelta > GlobalVars::TIME_BEHIND_FOR_ERROR;
}

// Waits as long as the last response took, if that is longer than the set interval. With an
// interval of 2, a response of 500 ms gives 2 seconds, one of 5000 ms gives 5, and one of 90000 ms
// is cut to 60.
double ServerLag::FlushInterval(double lastResponseMilliseconds) {
    const double interval = GlobalVars::FLUSH_TIME_SEC, last = lastResponseMilliseconds / 1000;
    return last > interval ? std::min(last, MOST_FLUSH_SECONDS) : interval;
}

Task Main::MiscTick() {
    MainContext& main = Context();
    for (;; co_await NextFrame()) {
        DBG::Update();
        World::Update();
        // Logging and the world are updated before this test and so run from the first frame; the
        // rest needs the window manager, a player model and the configs.
        if (!main.initWinMgrComplete || !main.pm || !main.initConfigsComplete) continue;
        if (GlobalVars::isWorldFinishedPopulating) {
            updateHud(main.pm.get());
            if (GlobalVars::vipStoreEnabled && IsOnHomeBlob()) VipData::Update();
        }
        if (getUnwarpedTime() > main.pm->GetDailyVideoResetTime()) GlobalVars::UpdateDailyVideoRewards = true;
    }
}

Task Main::RestartDetectionTick() {
    for (;; co_await NextFrame()) UpdateRestart();
}

Task Main::FlushPersistenceBatchTick() {
    const MainContext& main = Context();
    for (;;) {
        // Saves are queued up only from a loaded player in a finished home, so a state that is
        // half set up isn't written; the batches below are sent regardless.
        if (main.isPlayerLoaded && main.stuffNeedsHomeReady) FlushPersistenceQueues();
        // If the batches have already been flushed since the last round, this round leaves them
        // out; the reset below then makes the next one eligible again.
        if (!ServerHVMREST::HaveBatchesBeenFlushedThisTick()) ServerHVMREST::FlushAllBatches();
        ServerHVMREST::ResetBatchesFlushedThisTick();
        co_await Seconds(ServerLag::FlushInterval(ServerHVMREST::GetLastResponseTimeMilliseconds()));
    }
}

Task Main::GameBehindDetectionTick() {
    MainContext& main = Context();
    // Lives in the coroutine across the waits and remembers whether this task has shown the
    // animation, so it doesn't hide one that it didn't show.
    bool isShowingSaving = false;
    for (;; co_await Seconds(GAME_BEHIND_CHECK_SECONDS)) {
        if (main.inAssetBundleDownloadingBufferTime) {
            // Counts down in steps of the check interval: 12 seconds left become 7, 2 and -3, so
            // the grace period ends at the third check.
            main.assetBundleDownloadingBufferTimeLeft -= static_cast<float>(GAME_BEHIND_CHECK_SECONDS);
            main.inAssetBundleDownloadingBufferTime = main.assetBundleDownloadingBufferTimeLeft > 0;
        }
        if (!CanDetectGameBehind()) continue;
        const ServerLag lag{ServerHVMREST::GetCPUTimeBehind(), ServerHVMREST::GetQueueSize(),
                            ServerHVMREST::GetMedianLatency(), ServerHVMREST::GetSyncDelta()};
        if (lag.IsNoticeable())
            WinMgr::ShowSavingAnimation();
        else if (isShowingSaving)
            WinMgr::HideSavingAnimation();
        isShowingSaving = lag.IsNoticeable();
        // The error test comes after the notice, so the saving animation can already be showing
        // when the popup appears.
        if (!lag.IsError(BattleMgr::IsBattleRaging())) continue;
        Util::ShowNetworkErrorPopup(ServerHVMREST::GetErrorType(), ServerHVMREST::GetErrorLog());
        GlobalVars::hasShownNetworkErrorPopup = true;
    }
}

Task Main::FlushSplunkBatchTick() {
    for (;; co_await Seconds(SPLUNK_FLUSH_SECONDS)) DBG::ProcessSplunkBatch();
}

Task Main::FlushAnalyticsTick() {
    // The first round runs at once, and the interval is read again before each wait, so a changed
    // setting counts from the next round on.
    for (;; co_await Seconds(GlobalVars::ANALYTICS_FLUSH_TIME_SEC)) {
        Omniata::Instance().DispatchAnalyticsEvents(1);
        AdjustHandler::SendWaiting();
    }
}

}  // namespace game
