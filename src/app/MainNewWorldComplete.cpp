/*
 * Completes a world whose entities are in and reveals it. InitializeNewWorldComplete is the one
 * path through most of the helpers: it opens the world, wakes the entities, adds features and
 * saves a new player, then sets windows and camera limits and lifts the loading screens. The state
 * of play chooses the branches: own home, foreign city, campaign or replay. Some waits run on
 * after the function has returned, so a world can be complete before it is seen.
 * StartTrackingLoadTime and FinishTrackingLoadTime form a pair that measures this through marks in
 * MainContext.
 */
#include "app/Main.h"
#include "app/MainContext.h"
#include "battle/BattleConfig.h"
#include "battle/BattleMgr.h"
#include "config/GlobalVars.h"
#include "config/TagQuery.h"
#include "core/DBG.h"
#include "core/IOUtil.h"
#include "core/UtilWaits.h"
#include "engine/Clock.h"
#include "engine/Pending.h"
#include "engine/SceneObject.h"
#include "liveops/PurchaseMgr.h"
#include "player/Player.h"
#include "player/PlayerModel.h"
#include "presentation/EntityFactory.h"
#include "presentation/IsoBody.h"
#include "progression/RailsMgr.h"
#include "server/ServerHVMREST.h"
#include "services/AdjustHandler.h"
#include "services/Analytics.h"
#include "ui/UtilCamera.h"
#include "ui/WinMgrLoading.h"
#include "ui/WinMgrModes.h"
#include "ui/WinMgrPending.h"
#include "world/EntityController.h"
#include "world/UtilBuildingLimits.h"

// All entities of a new world are in: they catch up with the time that has passed, and the player gets to see it.
namespace game {
namespace {

// Start and finish of the loading bar step must use the same name.
constexpr const char* NEW_WORLD_STEP = "initNewWorld";
constexpr float SECONDS_BEFORE_LIFTING = 0.1f, SECONDS_OF_TRAVEL = 1.5f;

// With isInSoftReset down, BeginSoftReset accepts a new restart again.
void OpenWorld() {
    GlobalVars::inStartPlayerAttack = GlobalVars::inFindingNextMatch = false;
    GlobalVars::isLoadingPlayer = GlobalVars::isInSoftReset = false;
    GlobalVars::isWorldFinishedPopulating = true;
}

// The loop runs over a copy, so an entity may join or leave the simulation while it wakes up.
// Roads are redrawn after that, and the post queue is drained last; its emptiness is tested anew
// each time, so elements added during the draining are handled too.
void WakeUpEntities(MainContext& main) {
    for (const Main::EntityRef& entity : Main::GetSimEntitiesCopy())
        if (entity) entity->OnNewWorldWakeup();
    for (const Main::EntityRef& road : main.tagQuery->Get(TagEnum::road))
        if (road) road->ForcedUpdateDisplay();  // else it is seen joining its neighbours
    // At the peaceful home no defender is asked for; elsewhere there may be none, and then the
    // museum bonuses are skipped.
    if (PlayerModel* defender = Main::IsAtPeacefulHome() ? nullptr : BattleMgr::GetDefenderModel())
        defender->sm.LoadNonPersistentMuseumBonuses(BattleMgr::IsWorldWar());
    PENDING("away from home: the defender's coalitions and their bonuses");
    PENDING("the library: what its research adds to every entity");
    while (!main.m_entitiesToPostAddQueue.empty()) Main::ProcessElementFromPostEntityQueue();
}

void SaveNewPlayer(MainContext& main) {
    if (!main.newPlayer) return;
    AdjustHandler::TrackEvent(AdjustHandler::EventType::AssetDownloadComplete);
    // Without a loaded player the newPlayer mark stays set, which leaves the first save to a later
    // world.
    if (!main.m_isPlayerLoaded) return;
    main.newPlayer = false;
    ServerHVMREST::InsertPlayerBlobs(main.player->GetPlayerID().id, {});
    Main::SaveWorld();
}

// Building counts are checked from an age of 2 on, so ages 0 and 1 pass unchecked. The check fills
// the surplus that the repair works from, and the repair has a switch of its own: with it off, the
// counts are checked but left as they are.
void ValidateHome(PlayerModel& home) {
    if (!Main::IsAtPeacefulHome()) return;
    if (GlobalVars::validate_building_counts && home.GetAge() >= 2) {
        Util::BuildingSurplus surplus;
        if (!Util::ValidateBuildingCounts(surplus) && GlobalVars::repair_building_counts)
            Util::RepairBuildingCounts(surplus);
    }
    if (GlobalVars::ValidatePersistentXP) home.ValidatePersistentXP();
}

// A world war returns first and gets no windows here, although its battle may have one of the
// states below. A replay needs m_currentBattleConfig to be set, since it is dereferenced without a
// test.
void PrepareWindows(const MainContext& main) {
    if (WinMgr::IsInWorldWar()) return;
    switch (Main::State()) {
        case GamePlayState::Attack_Multi_Player:
        case GamePlayState::Attack_Friendly_Battle:
            return WinMgr::PrepareUIForPVPAttack();
        case GamePlayState::Attack_Single_Player:
            return WinMgr::PrepareUIForCTWAttack();
        case GamePlayState::Replay:
            return WinMgr::PrepareUIForReplay(*main.m_currentBattleConfig);
        case GamePlayState::Visit:
            return WinMgr::PrepareUIForVisiting();
        case GamePlayState::Home:
        case GamePlayState::Home_Defense:
            return WinMgr::PrepareUIForDefaultPlay();
    }
}

// Both limits are written for each new world, otherwise a home entered after a campaign battle
// would keep the campaign's range.
void SetCameraLimits() {
    const bool isCampaign = Main::IsInSinglePlayerAttack();
    GlobalVars::CAMERA_MAX_PAN_X = isCampaign ? GlobalVars::CTW_CAMERA_MAX_PAN_X : GlobalVars::BASE_CAMERA_MAX_PAN_X;
    GlobalVars::CAMERA_MAX_PAN_Y = isCampaign ? GlobalVars::CTW_CAMERA_MAX_PAN_Y : GlobalVars::BASE_CAMERA_MAX_PAN_Y;
}

void ShowWorld() {
    PENDING("the globe screen's way into the world");
    Util::DoEnterWorldZoomIn();
    WinMgr::SetLoadingWinActive(false);
    WinMgr::SetLoadingGlobeWinActive(false);
}

void ShowPeacefulWorld() {
    ShowWorld();
    WinMgr::TryAllianceLevelUpWin();
}

void LiftLoadingScreens(const MainContext& main) {
    // Otherwise the download gates lift them.
    if (!main.initAssetsComplete || Main::ShouldPauseForBundleDownload()) return;
    // These three kinds of battle skip the travel time. A visit outside a war matches none of the
    // early returns, so it takes the timed way at the end, just as the home does.
    if (Main::IsInRealMultiplayerPlayerAttack() || Main::IsInReplay() || Main::IsInFriendlyBattle()) return ShowWorld();
    if (Main::IsVisiting() && BattleMgr::IsWorldWar()) return Util::WaitForNextFrame(&ShowWorld);
    // A campaign battle waits 1.5 seconds. The timed way below takes 0.1 seconds for the first
    // world and 0.1 + 1.5 = 1.6 for later ones, plus one frame.
    if (Main::IsInSinglePlayerAttack()) return Util::WaitSeconds(SECONDS_OF_TRAVEL, &ShowWorld);
    // The first world appears at once; later ones are travelled to.
    const float travel = main.initializedWorld ? SECONDS_OF_TRAVEL : 0;
    // The frame in which the time is over shows the full bar, however long the one before it took.
    Util::WaitSeconds(SECONDS_BEFORE_LIFTING + travel, [] { Util::WaitForNextFrame(&ShowPeacefulWorld); });
}

void ServeHomePlayer(MainContext& main) {
    if (!Main::IsAtPeacefulHome()) return;
    PurchaseMgr::ProcessPendingPayments();
    // The request is cleared as it is read, so one request leads to one sync and not to another in
    // the next world.
    if (std::exchange(main.requestingPlayerSync, false)) main.player->Sync(main.userId, true);
}

// The daily popup goes first: the sale is looked at only when CheckShowDailyPopup returns false,
// so the two don't compete for the screen.
void ShowDueOffers(const MainContext& main) {
    if (!Main::IsAtPeacefulHome() || main.m_willSeeWarFTUE || WinMgr::IsActive(WindowId::RetrainArmyWin) ||
        WinMgr::IsActive(WindowId::promoWin))
        return;
    if (!main.pm->CheckShowDailyPopup()) main.pm->CheckConditionalSaleStatus();
}

// An entity that every such city shows at one place.
void EnsureFeature(TagEnum kind, engine::Vector3 place, PlayerModel* owner, int32_t level, bool persists) {
    // Four cases follow. A feature already at its place is left alone; one that stands elsewhere
    // or has no body is moved and keeps its level; a missing one is created for the owner; and a
    // missing one without an owner is skipped.
    const Main::EntityRef existing = Main::Context().tagQuery->GetOne(kind);
    if (existing && existing->isobody && existing->isobody->position() == place) return;
    if (!existing && !owner) return;
    EntityController* entity = existing ? existing.Get() : EntityFactory::CreateEntityByConfig(kind, *owner);
    if (!entity) return;
    if (!existing && level > 0) entity->SetLevel(level);
    entity->ForcePosition(place);
    entity->SyncLayouts();
    if (!existing) Main::AddToSimulation(entity);  // in its place: elsewhere a foreign city would refuse it
    // In a foreign city the feature exists just for this showing and nothing is saved. At home a
    // moved one is updated and a new one inserted.
    if (!persists) return;
    if (existing)
        Main::UpdateEntity(*entity);
    else
        Main::InsertEntity(*entity);
}

// A campaign battle is in none of these groups, so AddNewFeatureObjectsCheck adds nothing to its
// map.
bool ShowsForeignCity() {
    return Main::IsInRealMultiplayerPlayerAttack() || Main::IsVisiting() || Main::IsInReplay() ||
           Main::IsInFriendlyBattle();
}

}  // namespace

// The order matters: entities wake before features are added and resources moved, and windows are
// ready before the loading screens lift. The model tells whose world this is, and OnComplete may
// be empty.
void Main::InitializeNewWorldComplete(std::shared_ptr<PlayerModel> model, Action OnComplete) {
    MainContext& main = Context();
    WinMgr::StartLoadingBarStep(NEW_WORLD_STEP, LOADING_ESTIMATE_NEW_WORLD);
    OpenWorld();
    PENDING("the entity that keeps the city's ground; traps that are armed again; alliance laws; the advisor's button");
    WakeUpEntities(main);
    // Cleared after the wake-up, so OnNewWorldWakeup still finds the old value.
    GlobalVars::returningFromBattle = false;
    engine::Clock::SetFixedStep(FIXED_UPDATE_TIME);
    UpdatePathingGraphs();
    IOUtil::WriteValueToLocalProfile("age", std::to_string(pm()->GetAge()));
    // The mark is read and cleared only when the world belongs to the local player; for another
    // model the first test fails and the mark waits for the next own world.
    if (model == main.pm && !std::exchange(main.m_byPassBattleConsumptionHistory, false))
        model->ProcessBattleConsumptionHistory();
    // Comes before SaveNewPlayer, so that the first save of a city already holds the added
    // features.
    AddNewFeatureObjectsCheck();
    SaveNewPlayer(main);
    pm()->MoveResourcesToStorages();
    ValidateHome(*pm());
    PrepareWindows(main);
    SetCameraLimits();
    // In the timed cases this only starts a wait, and the steps below run while the loading
    // screens are still up.
    LiftLoadingScreens(main);
    ServeHomePlayer(main);
    if (OnComplete) OnComplete();
    FinishTrackingLoadTime();
    if (GlobalVars::recover_broken_ftue) DetectAndRecoverBrokenFTUE();
    // Lowered after OnComplete and the recovery, so both still run as part of the initialization.
    GlobalVars::isInWorldInitialization = false;
    WinMgr::FinishLoadingBarStep(NEW_WORLD_STEP);
    ShowDueOffers(main);
    PENDING("the alliance's help; missile targets of a battle");
}

// At home the features belong to the player and persist; in a foreign city they belong to the
// defender, who may be missing. Level 0 for the embassy means that SetLevel isn't called.
void Main::AddNewFeatureObjectsCheck() {
    const bool isAtHome = IsAtPeacefulHome();
    if (!isAtHome && !ShowsForeignCity()) return;
    PlayerModel* owner = isAtHome ? pm() : BattleMgr::GetDefenderModel();
    if (GlobalVars::EmbassyEnable) EnsureFeature(TagEnum::embassy, GlobalVars::EmbassyLocation, owner, 0, isAtHome);
    // Unlike the embassy, the dock in a foreign city is made with the local player as owner, at
    // level 1, and isn't saved.
    if (!isAtHome && GlobalVars::EnableExpeditions)
        EnsureFeature(TagEnum::leagueDock, GlobalVars::LeagueDockLoc, pm(), 1, false);
    PENDING("land: expansions, their forests, the museum's place, the crown dock, the live event's boost");
}

void Main::EnsureIndustrialBlessing() {
    PENDING("blessings: the industrial one");
}

void Main::CheckDockOnBlob() {
    PENDING("leagues: their dock");
}

void Main::StartTrackingLoadTime(const std::string& eventType, bool isPvp, bool useSequence) {
    MainContext& main = Context();
    main.currentLoadTimeStat = eventType;
    main.currentLoadTimeStart = GetUnwarpedTimeMilliseconds();
    main.trackingPvpLoadTime = isPvp;
    // Without a sequence the number is -1. With one it counts up from 1: -1 becomes 1, then 2,
    // then 3. A load without a sequence in between starts the count over.
    main.currentLoadSequence = !useSequence ? -1 : main.currentLoadSequence < 0 ? 1 : main.currentLoadSequence + 1;
}

// The event name is taken out at once, so a second call without a new start does nothing. A load
// that wasn't marked as PvP ends here without an event.
void Main::FinishTrackingLoadTime() {
    MainContext& main = Context();
    const std::string eventType = std::exchange(main.currentLoadTimeStat, {});
    if (eventType.empty() || !std::exchange(main.trackingPvpLoadTime, false)) return;
    // Whole milliseconds, with a fraction cut off: 1234.9 is reported as 1234.
    const auto elapsed = engine::RoundTowardZero<int32_t>(GetUnwarpedTimeMilliseconds() - main.currentLoadTimeStart);
    const PlayerModel* defender = BattleMgr::GetDefenderModel();
    // A battle without a defender model is reported with the id -1.
    Analytics::BattleLoadEvent(eventType, std::to_string(elapsed), std::to_string(defender ? defender->id() : -1),
                               main.currentLoadSequence);
}

// Acts only when all signs agree: the player is at home, never got the mark that OnNewPlayerReady
// gives, has no house and follows no rail. Then the first rail is started again.
void Main::DetectAndRecoverBrokenFTUE() {
    const MainContext& main = Context();
    if (!IsAtPeacefulHome() || !main.pm || main.pm->GetTotalStat(TagEnum::STAT_FTUE_INITIAL_FINISHED) != 0) return;
    if (!RailsMgr::RailId().empty() || main.tagQuery->GetOne(TagEnum::house)) return;
    RailsMgr::Go("login_reset", true);
    DBG::Log("Loaded a player with zero houses and no rails!", DBG::ERROR);
}

}  // namespace game
