/*
 * Ends a session or a world in order, so that the next one starts from known values. SoftReset
 * clears what belongs to the moment and checks the connection; BeginSoftReset then starts the
 * RunSoftReset task, which saves, waits for a limited time, goes home and ends in SoftResetHelper,
 * whose restart flag leads to the login. ResetForNewWorldLoad clears just the world, while
 * ResetForChanges and ResetEverything renew windows and managers. The flags isInSoftReset and
 * inPersistenceError decide whether a restart may begin and whether it saves first.
 */
#include <utility>

#include "app/Main.h"
#include "app/MainContext.h"
#include "app/RetryPopup.h"
#include "battle/AoeManager.h"
#include "battle/BattleMgr.h"
#include "battle/CampaignMgr.h"
#include "battle/FloodSearchManager.h"
#include "battle/HealthBarMgr.h"
#include "battle/NoTroopsZoneManager.h"
#include "battle/SpellMgr.h"
#include "battle/TroopMgr.h"
#include "config/GlobalVars.h"
#include "config/TagQuery.h"
#include "content/GameConfig.h"
#include "core/ApplicationHooks.h"
#include "core/DBG.h"
#include "core/LocalData.h"
#include "core/UtilConnection.h"
#include "core/UtilErrors.h"
#include "core/UtilMemory.h"
#include "core/UtilRandom.h"
#include "core/UtilWaits.h"
#include "engine/NativeAlert.h"
#include "engine/Pending.h"
#include "liveops/AdMgr.h"
#include "liveops/SpecialDealMgr.h"
#include "player/PlayerModel.h"
#include "presentation/EntityFactory.h"
#include "presentation/GameInputArbitrator.h"
#include "presentation/ParticleEffectsMgr.h"
#include "progression/QuestMgr.h"
#include "progression/RailsMgr.h"
#include "server/ServerHVMREST.h"
#include "services/Analytics.h"
#include "services/DeepLinkHandler.h"
#include "social/ChatMgr.h"
#include "social/LeagueMgr.h"
#include "social/WorldWarMgr.h"
#include "ui/GameObjectPool.h"
#include "ui/OffScreenNotifMgr.h"
#include "ui/WinMgr.h"
#include "ui/WinMgrLoading.h"
#include "ui/WinMgrPopups.h"
#include "world/CitizenManager.h"
#include "world/EntityController.h"
#include "world/RoadMgr.h"
#include "world/WorldGrid.h"

// Restarts the game inside the running process, and clears one world before another is built.
namespace game {
namespace {

// Limits each of the two waits in RunSoftReset on its own, so together they can take about 20
// seconds.
constexpr float SECONDS_TO_SAVE = 10;

void ReportNoConnection() {
    ShowRetryPopup("error_connection_title", "error_connection_body", std::to_string(Main::GetUserId()),
                   [] { Main::SoftReset(); });
    Application().RecordErrorEvent("network_connection_error", "SoftReset", "No intenet on soft reset");
    // Queued at the first failure only: the flag set next keeps repeated retries from doing it
    // again. The same flag makes the next RunSoftReset skip its save.
    if (!GlobalVars::inPersistenceError) Main::QueueChanges();
    GlobalVars::inPersistenceError = true;
    GlobalVars::isInSoftReset = false;
}

// A world loaded on the way home sets flags such as isWorldFinishedPopulating again, so they are
// cleared a second time before the helper runs. At home already, the first clearing in
// RunSoftReset is enough.
void FinishAtHome() {
    if (Main::IsAtPeacefulHome()) return Main::SoftResetHelper();
    Main::GoBackHome([] {
        Main::ResetSoftResetBools();
        Main::SoftResetHelper();
    });
}

// Without a server address there is nobody to send to, so the wait ends at once instead of running
// its full time.
bool HasServerEverything() {
    return ServerHVMREST::GetBaseURL().empty() || ServerHVMREST::GetQueueSize() == 0;
}

// Neither saves nor the result of an attack may hold the restart up when the server falls silent.
engine::Task RunSoftReset(bool languageChange) {
    // After an error only what was saved before it counts. What can't leave now goes with the login.
    if (!GlobalVars::inPersistenceError) {
        // The save fills the queue first and the wait watches it run empty. The other way round,
        // the queue could look empty before the save had put anything in.
        Main::SaveBeforeLeaving();
        co_await Util::WaitAtMost(SECONDS_TO_SAVE, &HasServerEverything);
    }
    // Left until the wait is over, since the saves above leave through the server connection.
    ServerHVMREST::ResetTransport();
    ServerHVMREST::ResetBatchesFlushedThisTick();
    // Clears inPersistenceError, so it must stay below the test that reads it.
    Main::ResetSoftResetBools();
    Main::DestroyBubbleTexts();
    ChatMgr::HideUnseenNotification();
    Main::Context().m_languageChange = languageChange;
    WinMgr::StartLoadingBarStep("awake_save_replay", 1);
    // Shared between this task and the callback: if the wait times out, the task moves on and may
    // be gone when the answer comes, and the callback still needs a place to write to.
    const auto isSaved = std::make_shared<bool>(false);
    Main::SaveReplayAndAttackResult([isSaved](const auto&) { *isSaved = true; });
    co_await Util::WaitAtMost(SECONDS_TO_SAVE, [isSaved] { return *isSaved; });
    FinishAtHome();
}

void BeginSoftReset(bool languageChange) {
    // One runs already, unless it has failed and the player tries again.
    if (GlobalVars::isInSoftReset && !GlobalVars::isInAssetBundleFailure && !GlobalVars::inPersistenceError) return;
    GlobalVars::isInSoftReset = true;
    MainContext& main = Main::Context();
    // The former task may still be waiting after a failed restart. It is stopped first, so that
    // two restarts don't run side by side.
    main.softReset.Stop();
    main.softReset = main.initTasks->StartTask(RunSoftReset(languageChange));
}

// Loops over a copy because entities leave the simulation on the way. A queued update is sent
// before the entity is dismissed, while its state can still be read.
void DismissAllEntities(MainContext& main) {
    for (const Main::EntityRef& entity : Main::GetSimEntitiesCopy()) {
        if (!entity) continue;
        Main::RemoveFromSimulation(entity.Get());
        HealthBarMgr::Hide(*entity);
        Main::SendQueuedUpdate(*entity);
        EntityFactory::DismissObject(*entity);
    }
    main.m_entitiesToRemove.clear();
    main.m_entitiesInSimulation.clear();
    // InitPlayer puts replaced models here. They are let go last, when the entities of their world
    // have been dismissed.
    main.formerPlayers.clear();
}

}  // namespace

void Main::SoftReset(bool languageChange) {
    MainContext& main = Context();
    // There is no local data until CreateOtherGameSystems has run, and a restart may come earlier.
    if (main.localData) main.localData->SaveIfQueued();
    if (const auto* alert = engine::NativeAlert::Current()) engine::NativeAlert::Dismiss(alert->id);
    GlobalVars::isPossiblyIdle = GlobalVars::isPossiblyAFK = false;
    GlobalVars::firstConnectedLoginTime = 0;
    GlobalVars::lastInputTime = GetLocalTime();
    GlobalVars::SpeedUpInFlight = GlobalVars::ManualsInFlight = 0;
    GlobalVars::requestingInventoryUpdate = false;
    ForgetOffers();
    PENDING("museum: the open window of its artifacts starts anew");
    gameConfig().ClearOffers();
    ++main.SoftResetCounter;
    PlaySplashFromSoft();
    WinMgr::OnSoftReset();
    LeagueMgr::Reset();
    OffScreenNotifMgr::Reset();
    DeepLinkHandler::Reset();
    // With loadDevStartingMap the answer comes inside this call, otherwise it may come later. The
    // lines below can therefore run before or after the restart has begun, and must not depend on
    // either.
    CheckConnection([languageChange](bool isConnected) {
        if (isConnected)
            BeginSoftReset(languageChange);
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
    // The list is emptied before the loop, so an entity that registers again in its OnSoftReset is
    // kept for the next restart and doesn't disturb this one. Entities that are gone by now are
    // skipped.
    for (const EntityRef& entity : std::exchange(main.m_onSoftResetCallbackList, {}))
        if (entity) entity->OnSoftReset();
    ResetUI();
    StopEverything();
    Util::StopInternetConnectionCheck();
    Analytics::EndAllEvents();
    Analytics::SetLoginType("soft_reset");
    RailsMgr::Reset();
    GameInputArbitrator::EnableInput();
    main.m_restartFlag = true;  // the restart tick logs in
    main.m_isRestarting = false;
    GlobalVars::isResetting = true;
    GlobalVars::isWakingUp = GlobalVars::isPossiblyIdle = GlobalVars::isPossiblyAFK = false;
    GlobalVars::hasShownNetworkErrorPopup = false;
    ForgetOffers();
    QuestMgr::StartUpdates();
    main.m_lastLeagueSpriteName.clear();
}

// Plain assignments, so it can run twice in one restart, as it does when FinishAtHome has to go
// home first.
void Main::ResetSoftResetBools() {
    MainContext& main = Context();
    GlobalVars::inPersistenceError = false;
    GlobalVars::isUnderAttack = GlobalVars::isWorldFinishedPopulating = GlobalVars::isInBattleCompletion = false;
    GlobalVars::isInWorldInitialization = GlobalVars::isLoadingPlayer = GlobalVars::isInReplayInitialization = false;
    GlobalVars::useWorldWarLayout = false;
    // While initAssetsComplete is down, LiftLoadingScreens leaves the loading screens up.
    main.initAssetsComplete = main.initConfigsComplete = main.initLateAssetsComplete = main.initLocComplete = false;
    main.m_isPlayerLoaded = false;
    main.PostFTUEAssetsRequired = true;
    AdMgr::InVideoAd = false;
    DeepLinkHandler::OnSoftResetComplete();
}

void Main::ResetUI() {
    DoMapEditorOnCloseRoutine();
    WinMgr::CloseUIs(true, true);
    WinMgr::HideSavingAnimation();
    GameInputArbitrator::DoUnselect(false);
    // Assigns just the cache part of the context; its other members keep their values.
    static_cast<MainHudCache&>(Context()) = {};  // the next refresh writes every label
}

void Main::ResetLeagueSprite() {
    Context().m_lastLeagueSpriteName.clear();
}

void Main::ResetCampaigns() {
    CampaignMgr::ResetCampaigns();
}

// Duplicates aren't filtered: an entity added twice gets OnSoftReset twice. SoftResetHelper calls
// the list, while ResetEverything drops it without calling.
void Main::AddToSoftResetCallbackList(EntityController& entity) {
    Context().m_onSoftResetCallbackList.emplace_back(&entity);
}

// Clears what belongs to one world and leaves player, windows and managers standing. Road updates
// and harvests that are still open are finished first, as they need the entities that go further
// down.
void Main::ResetForNewWorldLoad() {
    MainContext& main = Context();
    DBG::WriteToConsole(DBG::INFO, std::string("--------- ResetForNewWorldLoad: ") + ToText(State()));
    FinishDelayedRoadUpdate();
    ProcessOnHarvestSave();  // else what was harvested just now would be full again
    ++BattleMgr::battleCounter;
    SpellMgr::StopAllProjectiles();
    CitizenManager::Reset();
    FloodSearchManager::Reset();
    PENDING("battles: the helper that follows lines over the grid");
    GlobalVars::emissaryCounter = 0;
    GlobalVars::isWorldFinishedPopulating = false;
    GlobalVars::ResetDebugReferenceTracker();
    Util::ResetUnhandledExceptionBool();
    NoTroopsZoneManager::Reset();
    // Dismissed before the counters, the grid and the tag query are reset, so that an entity on
    // its way out still finds them filled.
    DismissAllEntities(main);
    EntityController::ResetCount();
    EntityController::ResetCountByType();
    World::Reset();
    AoeManager::Reset();
    SpellMgr::Reset();
    RoadMgr::Reset();
    main.m_entitiesByUniqueId.Clear();
    if (main.tagQuery) main.tagQuery->Clear();
    main.m_troopRequests.clear();
    main.m_onHarvestSaveObjects.clear();
    main.m_storagesChanged = false;
    main.m_fixedUpdateCount = 0;
    ParticleEffectsMgr::ClearAllParticleSystems();
    Util::OnLowMemoryNotification();
}

void Main::ResetForChanges() {
    MainContext& main = Context();
    CampaignMgr::Reset();
    WinMgr::Reset();
    engine::Tween::StopEveryOne();
    GameObjectPool::ResetPools(GameObjectPool::Category::UI_FX);
    WinMgr::DestroyAll();
    DestroyTilesets();
    // During a login that keeps the world, entities and pools stay. CreateOtherGameSystems and
    // SharedInitOtherGameSystems follow the same mark.
    if (!main.isInLoginKeep) {
        Util::FlushAllPools();
        DismissAllEntities(main);
    }
    Util::OnLowMemoryNotification();
    EntityController::ResetCountByType();
    // Lowered before the task below starts, so LoadPlayer waits until the managers are set up
    // again.
    main.stuffNeedsHomeReady = false;
    engine::Component& runner = *main.initTasks;
    main.otherGameSystems.Stop();
    main.otherGameSystems = runner.StartTask(InitOtherGameSystemsOnSoftReset());
    // Renewed only if they were complete before and no run is under way; a running one is left to
    // finish instead of being doubled. The same holds for the windows below.
    if (main.controllerTemplatesReady && !main.m_initWinControllerTemplatesRunning)
        runner.StartTask(InitWinControllerTemplates());
    if (main.initWinMgrComplete && !main.m_initWinMgrRunning) runner.StartTask(InitWinMgr());
}

void Main::ResetEverything() {
    MainContext& main = Context();
    // Before the simulation is set up there is nothing to reset, and a login that keeps its world
    // must not lose it.
    if (!main.initSimulationComplete || main.isInLoginKeep) return;
    ChangeTileset("default");
    main.initChatComplete = false;
    main.gemModifier = 0;
    GlobalVars::inPersistenceError = false;
    GameInputArbitrator::ResetEverything();
    main.forceLogin = false;
    ResetCampaigns();
    // A fixed seed, so random numbers start from the same point after each such reset.
    Util::SetGlobalRandomSeed(0);
    QuestMgr::Reset();
    if (main.pm) main.pm->PlayerModelReset();
    TroopMgr::Reset();
    CitizenManager::Reset();
    CleanupFromBattle();
    WorldWarMgr::Reset();
    PENDING("research: the advisor");
    RailsMgr::Reset();
    SpecialDealMgr::ResetDeal();
    main.m_onSoftResetCallbackList.clear();
}

}  // namespace game
