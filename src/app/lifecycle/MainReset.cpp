#include <utility>

#include "app/Main.h"
#include "app/MainContext.h"
#include "app/lifecycle/MainLogin.h"
#include "app/lifecycle/MainPause.h"
#include "app/lifecycle/MainStart.h"
#include "app/loading/MainSplash.h"
#include "app/loading/RetryPopup.h"
#include "app/loading/WinMgrLoading.h"
#include "battle/campaign/CampaignMgr.h"
#include "battle/session/BattleOutcome.h"
#include "battle/session/MainBattle.h"
#include "config/settings/GlobalVars.h"
#include "content/gameconfig/GameConfig.h"
#include "core/ApplicationHooks.h"
#include "core/UtilConnection.h"
#include "core/flow/UtilWaits.h"
#include "core/io/LocalData.h"
#include "core/log/DBG.h"
#include "engine/Clock.h"
#include "engine/NativeAlert.h"
#include "liveops/quests/QuestMgr.h"
#include "liveops/rails/RailsMgr.h"
#include "liveops/store/AdMgr.h"
#include "liveops/store/PurchaseMgr.h"
#include "presentation/input/GameInputArbitrator.h"
#include "progression/collections/CoalitionData.h"
#include "server/ServerHVMREST.h"
#include "services/analytics/Analytics.h"
#include "services/analytics/events/LoadEvents.h"
#include "services/platform/DeepLinkHandler.h"
#include "social/chat/ChatMgr.h"
#include "social/leagues/LeagueMgr.h"
#include "ui/manager/WinMgr.h"
#include "ui/overlays/OffScreenNotifMgr.h"
#include "ui/popups/WinMgrPopups.h"
#include "world/entity/EntityController.h"

// Restarts the game inside the running process.
namespace game {
namespace {

constexpr float SECONDS_TO_SAVE = 10;

bool MayFollow(RestartPhase phase, RestartPhase next) {
    // The first login, and one that another restart has overtaken, aren't in the phase LoggingIn.
    if (next == RestartPhase::LoadingHome) return phase == RestartPhase::LoggingIn;
    return next != RestartPhase::None || phase != RestartPhase::LoginDue;  // a login that is due always comes
}

void ReportNoConnection() {
    ShowRetryPopup("error_connection_title", "error_connection_body", std::to_string(Main::GetUserId()),
                   [] { Main::SoftReset(); });
    Application().RecordErrorEvent("network_connection_error", "SoftReset", "No intenet on soft reset");
    if (!GlobalVars::inPersistenceError) Main::QueueChanges();
    GlobalVars::inPersistenceError = true;
    Main::SetRestartPhase(RestartPhase::None);
}

void FinishAtHome() {
    if (Main::IsAtPeacefulHome()) return Main::SoftResetHelper();
    Main::GoBackHome([] {
        Main::ResetSoftResetBools();
        Main::SoftResetHelper();
    });
}

bool HasServerEverything() {
    return ServerHVMREST::GetBaseURL().empty() || ServerHVMREST::GetQueueSize() == 0;
}

// Waits only a limited time for saves and for an attack's result, in case the server doesn't answer.
engine::Task RunSoftReset() {
    WinMgr::StartLoadingBarStep("awake_save_replay", 1);
    // After an error only earlier saves count. Saves that can't be sent now go with the login.
    const bool canSave = !GlobalVars::inPersistenceError;
    if (canSave) {
        BattleSession::FinishUnseen();
        Main::SaveBeforeLeaving();
    }
    // The server would settle an attack without a result by its events, which know of no bonuses.
    if (Main::IsInAttackState() && Main::ShouldSaveInBattle()) Main::SaveReplayAndAttackResult([](const auto&) {});
    if (canSave) co_await Util::WaitAtMost(SECONDS_TO_SAVE, &HasServerEverything);
    ServerHVMREST::ResetTransport();
    ServerHVMREST::ResetBatchesFlushedThisTick();
    Main::ResetSoftResetBools();
    Main::DestroyBubbleTexts();
    ChatMgr::HideUnseenNotification();
    FinishAtHome();
}

void BeginSoftReset() {
    // A restart is already running, unless it has failed and the player tries again.
    if (GlobalVars::isInSoftReset() && !GlobalVars::isInAssetBundleFailure && !GlobalVars::inPersistenceError) return;
    Main::SetRestartPhase(RestartPhase::Leaving);
    Main::StopLogin();  // else its city would load while the saves are awaited, and be saved half-built
    MainContext& main = Main::Context();
    main.softReset.Stop();
    main.softReset = main.initTasks->StartTask(RunSoftReset());
}

}  // namespace

void Main::SetRestartPhase(RestartPhase next) {
    static constexpr const char* NAMES[] = {"none", "leaving", "login due", "logging in", "loading home"};
    RestartPhase& phase = GlobalVars::restartPhase;
    if (next == phase || !MayFollow(phase, next)) return;
    DBG::Log("Restart: {0} -> {1}", NAMES[static_cast<size_t>(phase)], NAMES[static_cast<size_t>(next)]);
    phase = next;
}

void Main::AbandonLoading() {
    SetRestartPhase(RestartPhase::None);
    GlobalVars::isInWorldInitialization = GlobalVars::isLoadingPlayer = false;
}

void Main::CloseAtRestart(int alert) {
    Context().alertsUntilRestart.push_back(alert);
}

void Main::CloseAlertsOfStart() {
    for (const int alert : std::exchange(Context().alertsUntilRestart, {})) engine::NativeAlert::Dismiss(alert);
    Context().isMaintenanceViewDisplayed = GlobalVars::isInRequiresAppUpdate = false;
}

void Main::SoftReset(bool languageChange) {
    MainContext& main = Context();
    engine::Clock::SetTimeScale(1);  // a paused replay has stopped the waits, too
    if (main.localData) main.localData->SaveIfQueued();
    CloseAlertsOfStart();
    GlobalVars::isPossiblyIdle = GlobalVars::isPossiblyAFK = false;
    GlobalVars::firstConnectedLoginTime = 0;
    GlobalVars::lastInputTime = GetLocalTime();
    ForgetOffers();
    gameConfig().ClearOffers();
    ++main.softResetCounter;
    main.languageChange |= languageChange;  // also if this restart fails and the player tries again
    PlaySplashFromSoft();
    WinMgr::OnSoftReset();
    LeagueMgr::Reset();
    OffScreenNotifMgr::Reset();
    DeepLinkHandler::Reset();
    PurchaseMgr::OnSoftReset();
    CheckConnection([](bool isConnected) {
        if (isConnected)
            BeginSoftReset();
        else
            ReportNoConnection();
    });
    GlobalVars::isWaitingForAttackToComplete = false;
    main.promptingGates.reset();
}

void Main::SoftResetHelper() {
    MainContext& main = Context();
    WinMgr::FinishLoadingBarStep("awake_save_replay");
    WinMgr::HideAfkWin();
    for (const EntityRef& entity : std::exchange(main.onSoftResetCallbackList, {}))
        if (entity) entity->OnSoftReset();
    ResetUI();
    main.promptingGates.reset();  // a question that was asked meanwhile has closed without an answer
    StopEverything();
    Util::StopInternetConnectionCheck();
    Analytics::EndAllEvents();
    Analytics::GetEvent<LoginEvent>().LoginType("soft_reset");
    RailsMgr::Reset();
    CoalitionData::deviceOwnerRequestInFlight = false;
    GameInputArbitrator::EnableInput();
    SetRestartPhase(RestartPhase::LoginDue);
    GlobalVars::isWakingUp = GlobalVars::isPossiblyIdle = GlobalVars::isPossiblyAFK = false;
    GlobalVars::hasShownNetworkErrorPopup = false;
    ForgetOffers();
    QuestMgr::StartUpdates();
    main.lastLeagueSpriteName.clear();
}

void Main::ResetSoftResetBools() {
    MainContext& main = Context();
    GlobalVars::inPersistenceError = false;
    GlobalVars::isUnderAttack = GlobalVars::isWorldFinishedPopulating = false;
    GlobalVars::isInWorldInitialization = GlobalVars::isLoadingPlayer = GlobalVars::isInReplayInitialization = false;
    GlobalVars::useWorldWarLayout = GlobalVars::worldWarLoadingUI = false;
    StopLogin();  // else the city could load before the new configuration and texts, or from an older reply
    main.initAssetsComplete = main.initConfigsComplete = main.initLateAssetsComplete = main.initLocComplete = false;
    main.isPlayerLoaded = false;
    main.postFTUEAssetsRequired = true;
    AdMgr::InVideoAd = false;
    DeepLinkHandler::OnSoftResetComplete();
}

void Main::ResetUI() {
    DoMapEditorOnCloseRoutine();
    WinMgr::CloseUIsAndBattleScreen();
    WinMgr::HideSavingAnimation();
    GameInputArbitrator::DoUnselect(false);
    static_cast<MainHudCache&>(Context()) = {};  // the next refresh writes every label
}

void Main::ResetLeagueSprite() {
    Context().lastLeagueSpriteName.clear();
}

void Main::ResetCampaigns() {
    CampaignMgr::ResetCampaigns();
}

void Main::AddToSoftResetCallbackList(EntityController& entity) {
    Context().onSoftResetCallbackList.emplace_back(&entity);
}

}  // namespace game
