/*
 * Carries the start from an answered connection check to a running game. RepeatInit closes the
 * ping step, gives developers a pause where that applies, and starts the remaining tasks, which
 * then poll flags in MainContext frame by frame. Once configs, assets and texts are in, the game
 * systems and the controller templates are set up, and the window manager follows the templates.
 * Login, purchasing and a populated world together release the simulation, and the simulation in
 * turn releases the chat.
 */
#include "app/Main.h"
#include "app/MainContext.h"
#include "app/lifecycle/MainLogin.h"
#include "app/lifecycle/MainStart.h"
#include "app/loading/MainSplash.h"
#include "app/loading/WinMgrLoading.h"
#include "config/settings/GlobalVars.h"
#include "config/settings/GlobalVarsBuiltIns.h"
#include "core/UtilPlatform.h"
#include "core/log/DBG.h"
#include "engine/App.h"
#include "engine/Device.h"
#include "engine/Task.h"
#include "engine/ui/TouchArea.h"
#include "liveops/store/PurchaseMgr.h"
#include "player/PlayerModel.h"
#include "player/session/Player.h"
#include "player/session/PlayerStatusModel.h"
#include "services/analytics/Omniata.h"
#include "services/analytics/events/LoadEvents.h"
#include "services/devtools/MainDeveloper.h"
#include "services/platform/NativeServices.h"
#include "social/chat/ChatMgr.h"
#include "ui/manager/WinMgr.h"

// The start-up tasks that run once the server has answered. The tasks wait for each other by the flags of MainFlags.
namespace game {

using engine::NextFrame;
using engine::Seconds;
using engine::Task;
using engine::Until;

namespace {

constexpr double SCREEN_TIMEOUT_SECONDS = 30, HOME_READY_CHECK_SECONDS = 0.25;

// The common gate of the game systems, the controller templates and the window manager: all three
// kinds of content must be in.
bool HasContent() {
    const MainContext& main = Main::Context();
    return main.initConfigsComplete && main.initAssetsComplete && main.initLocComplete;
}

void LetLoadingWindowsCatchTaps(bool catches) {
    for (const WindowId id : {WindowId::loadingWin, WindowId::loadinGlobeWin}) {
        // A window that doesn't exist, or has no touch area, is passed over.
        engine::SceneObject* window = WinMgr::GetWindow(id);
        if (auto* area = window ? window->GetComponent<engine::TouchArea>() : nullptr) area->SetEnabled(catches);
    }
}

// A developer's chance to stop the start and log in from the terminal.
Task WaitForDebugInterrupt() {
    MainContext& main = Main::Context();
    LetLoadingWindowsCatchTaps(false);
    main.isInDebugInterrupt = true;
    WinMgr::SetLoadingTip("Debug interrupt window");
    // An interruption has to set hasBeenDebugInterrupted before these seconds are over, because
    // the flag is looked at just once afterwards. If it is set, the start then waits without a
    // time limit until the terminal command is done.
    co_await Seconds(GlobalVars::DEBUG_INTERRUPT_WINDOW_TIME);
    main.isInDebugInterrupt = false;
    if (main.hasBeenDebugInterrupted)
        while (main.isWaitingTerminalCommand) co_await NextFrame();
    WinMgr::SetLoadingTip({});
    LetLoadingWindowsCatchTaps(true);
}

// The counterpart of SetKeepScreenOn(true) in SharedInitOtherGameSystems: the device may dim its
// screen again 30 seconds after this task starts.
Task GiveScreenTimeoutBack() {
    co_await Seconds(SCREEN_TIMEOUT_SECONDS);
    engine::Device::SetKeepScreenOn(false);
}

bool CanSimulate() {
    const MainContext& main = Main::Context();
    // An interrupted start counts as logged in, because InitAutoLoginDetect then ends at once
    // without setting its own flag and the simulation would wait for it endlessly.
    const bool isLoggedIn = main.hasBeenDebugInterrupted || main.initAutoLoginDetectComplete || main.devLoginMode;
    return GlobalVars::isWorldFinishedPopulating && main.initPurchasingComplete && isLoggedIn;
}

bool CanChat() {
    const MainContext& main = Main::Context();
    return Main::IsLoggedIn() && main.initSimulationComplete && !MainContext::isRestarting() &&
           Main::IsAtPeacefulHome() && GlobalVars::isWorldFinishedPopulating;
}

}  // namespace

// Needs StartRepeatInit to have opened the "ping" step, and InitCore to have made initTasks.
Task Main::RepeatInit() {
    NativeServices::StartTrackingNotifications();
    WinMgr::FinishLoadingBarStep("ping");
    WinMgr::StartLoadingBarStep("debugInterrupt", LOADING_ESTIMATE_DEBUG_INTERRUPT);
    // Developer tools are required in any case; beyond that it takes a real mobile device or the
    // setting that forces the pause.
    if (Util::HasDeveloperTools() && (Util::IsReallyMobileDevice() || GlobalVars::shouldAlwaysShowDebugInterrupt))
        co_await WaitForDebugInterrupt();
    WinMgr::FinishLoadingBarStep("debugInterrupt");
    ChangeTileset("default");  // its picture loads in the background during the start

    // Their order is the one in which they run within a frame.
    engine::Component* runner = Context().initTasks.Get();
    runner->StartTask(InitChat());
    runner->StartTask(InitOtherGameSystemsOnApplicationStart());
    // Comes before InitWinMgr because it clears controllerTemplatesReady, on which that task
    // waits.
    runner->StartTask(InitWinControllerTemplates());
    runner->StartTask(InitAutoLoginDetect());
    runner->StartTask(InitWinMgr());
    runner->StartTask(InitSimulation());
    runner->StartTask(InitPurchasing());
    runner->StartTask(MiscTick());
    runner->StartTask(RestartDetectionTick());
    runner->StartTask(FlushPersistenceBatchTick());
    runner->StartTask(GameBehindDetectionTick());
    runner->StartTask(FlushSplunkBatchTick());
    runner->StartTask(FlushAnalyticsTick());
}

// Never ends: after the chat has started, the task idles until RestartChat clears the flag, and
// then starts it again.
Task Main::InitChat() {
    MainContext& main = Context();
    for (;; co_await NextFrame()) {
        // The continue still passes through the co_await of the loop's head, so each skipped round
        // gives up a frame. A clan id of -1 means there is no chat to start yet.
        if (main.initChatComplete || !main.pm || main.pm->GetClanId2() == -1) continue;
        while (!CanChat()) co_await NextFrame();
        ChatMgr::StartChatUpdates();
        main.initChatComplete = true;
    }
}

Task Main::InitOtherGameSystemsOnApplicationStart() {
    MainContext& main = Context();
    main.initOtherGameSystemsRunning = true;
    while (!HasContent()) co_await NextFrame();
    WinMgr::StartLoadingBarStep("initOtherSystems", LOADING_ESTIMATE_INIT_OTHER);
    // Creation comes first, as the shared set-up resets objects that are made here.
    CreateOtherGameSystems();
    SharedInitOtherGameSystems();
    main.initOtherGameSystemsRunning = false;
    WinMgr::FinishLoadingBarStep("initOtherSystems");
}

Task Main::InitOtherGameSystemsOnSoftReset() {
    MainContext& main = Context();
    // SharedInitOtherGameSystems lowers this flag, so it stays up for the whole wait and the
    // set-up.
    main.initOtherGameSystemsOnSoftResetRunning = true;
    while (!HasContent()) co_await NextFrame();
    SharedInitOtherGameSystems();
}

Task Main::InitWinControllerTemplates() {
    MainContext& main = Context();
    main.controllerTemplatesReady = false;
    main.initWinControllerTemplatesRunning = true;
    while (!HasContent()) co_await NextFrame();
    WinMgr::StartLoadingBarStep("initWinController", LOADING_ESTIMATE_WIN_CONTROLLER);
    WinMgr::PrepareHud();
    main.initWinControllerTemplatesRunning = false;
    // Raised after the HUD is prepared, since InitWinMgr may go on as soon as it sees the flag.
    main.controllerTemplatesReady = true;
    WinMgr::FinishLoadingBarStep("initWinController");
}

Task Main::InitWinMgr() {
    MainContext& main = Context();
    main.initWinMgrComplete = false;
    main.initWinMgrRunning = true;
    while (!HasContent() || !main.controllerTemplatesReady) co_await NextFrame();
    WinMgr::Init();
    main.initWinMgrRunning = false;
    // From here on MiscTick may update the HUD, provided the player model and the configs are
    // there too.
    main.initWinMgrComplete = true;
}

// Takes one of three ways: it leaves the login to the terminal, starts a login with the server, or
// acts out a login and loads the development map from a file. UpdateRestart starts it again for
// that last case.
Task Main::InitAutoLoginDetect() {
    MainContext& main = Context();
    if (main.hasBeenDebugInterrupted) co_return;  // the developer logs in from the terminal
    Analytics::GetEvent<LoadStepEvent>().PassStep("1_InitLogin");
    InitAdjust();
    if (!main.loadDevStartingMap) {
        SingleLogin();
        // Set as soon as SingleLogin returns, without waiting here for a result; CanSimulate also
        // waits for the world to be populated.
        main.initAutoLoginDetectComplete = true;
        co_return;
    }
    if (!Util::IsShipBuild())
        DBG::Log("[InitAutoLoginDetect] loadDevStartingMap is true, calling SingleLoginCallback with null data.");
    WinMgr::StartLoadingBarStep("login", LOADING_ESTIMATE_LOGIN_TIME);
    // Goes through the same callback with status 200, the HTTP code for success, and no data, so
    // the steps after a login happen here as well.
    SingleLoginCallback(200, nullptr);
    // Waits at least once, 0.25 seconds, even if the home is ready already; the map must not be
    // loaded before the managers are set up.
    do co_await Seconds(HOME_READY_CHECK_SECONDS);
    while (!main.stuffNeedsHomeReady);
    ChangeTileset("default");  // a change of the language has taken it away
    LoadEntireGameStateByFile("devStartingMap");
    main.psm = std::make_shared<PlayerStatusModel>();
    if (main.player) main.player->SetPlayerStatusModel(main.psm);
    main.devLoginMode = true;
    main.initAutoLoginDetectComplete = true;
}

Task Main::InitSimulation() {
    MainContext& main = Context();
    while (!main.initSimulationComplete && !CanSimulate()) co_await NextFrame();
    // The wait above ends for two reasons, and this sorts out the one where the simulation was
    // already marked complete, so that the steps below don't run twice.
    if (main.initSimulationComplete) co_return;
    engine::App::SetFramesPerSecond(GlobalVars::ApplicationTargetFramerate());
    ResetScreenTimeout();
    main.initSimulationComplete = true;
    GlobalVars::lastInputTime = GetLocalTime();  // idle time counts from here
    WinMgr::Hide(WindowId::marketWin);
    auto& loading = Analytics::GetEvent<LoadStepEvent>();
    loading.PassStep("5_FinishedLoading");
    loading.FinishLoading();
    Omniata::Instance().LoadAnalyticsEventsFromDisk();
}

Task Main::InitPurchasing() {
    // The third callback opens the purchasing gate in CanSimulate, so the simulation can't start
    // until it has been called.
    PurchaseMgr::Init(&Main::OnPurchasingInitSuccess, &Main::OnPurchasingInitFailure,
                      [] { Context().initPurchasingComplete = true; });
    // Makes this function a coroutine; without any co_await in the body it would be an ordinary
    // function that returns no Task.
    co_await NextFrame();
}

void Main::OnPurchasingInitSuccess() {}
void Main::OnPurchasingInitFailure() {}

void Main::ResetScreenTimeout() {
    // Runs on Main's component, not on initTasks, so the countdown ends along with the other tasks
    // of Main.
    if (engine::Device::KeepsScreenOn() && GetInstance()) GetInstance()->StartTask(GiveScreenTimeoutBack());
}

// Doesn't start the chat itself: InitChat sees the cleared flag, waits until chatting is possible
// and starts the updates.
void Main::RestartChat() {
    Context().initChatComplete = false;
    WinMgr::Hide(WindowId::chatWin);
}

}  // namespace game
