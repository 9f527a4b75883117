/*
 * Turns a filled world into one that can be played, in a fixed order: it opens the world, wakes
 * the entities, applies bonuses, saves a new player, prepares windows and camera, and only then
 * lifts the loading screens. Payments, greetings and missile targets follow once the world is
 * visible. Helpers such as ValidateHome and AimMissiles check the game state themselves, so one
 * sequence serves home, visits, attacks and replays. The load-time functions work as a pair
 * through the shared context: one notes the kind and start of a load, the other reports and clears
 * it.
 */
#include <algorithm>
#include <array>

#include "app/Main.h"
#include "app/MainContext.h"
#include "app/lifecycle/LateAnswers.h"
#include "app/lifecycle/MainPause.h"
#include "app/loading/WinMgrLoading.h"
#include "app/saving/MainSaving.h"
#include "app/simulation/MainFeatureObjects.h"
#include "app/simulation/MainHome.h"
#include "app/simulation/MainSimulation.h"
#include "battle/army/TroopMgr.h"
#include "battle/rules/UtilBattleBonuses.h"
#include "battle/session/BattleConfig.h"
#include "battle/session/BattleMgr.h"
#include "battle/session/MainBattle.h"
#include "battle/session/windows/BattleWinController.h"
#include "battle/tactics/SpellMgr.h"
#include "config/settings/ChecksSettings.h"
#include "config/settings/GlobalVars.h"
#include "config/settings/GlobalVarsBuiltIns.h"
#include "config/settings/GuideSettings.h"
#include "core/io/IOUtil.h"
#include "core/log/DBG.h"
#include "engine/Clock.h"
#include "engine/SceneObject.h"
#include "liveops/rails/RailsMgr.h"
#include "liveops/store/PurchaseMgr.h"
#include "player/PlayerModel.h"
#include "player/session/Player.h"
#include "server/ServerHVMREST.h"
#include "server/requests/ServerPlayerBlobs.h"
#include "services/analytics/AdjustHandler.h"
#include "services/analytics/Analytics.h"
#include "social/alliance/AllianceModel.h"
#include "social/assistance/RefusedPayments.h"
#include "social/war/WorldWarMgr.h"
#include "ui/hud/HudWinController.h"
#include "ui/manager/WinMgr.h"
#include "ui/manager/WinMgrModes.h"
#include "world/boosts/UtilBoosts.h"
#include "world/entity/EntityController.h"
#include "world/entity/TagQuery.h"
#include "world/rules/UtilBuildingLimits.h"
#include "world/upgrades/JobSpeedUps.h"

// Completes a new world once all its entities are added: they catch up with the time that has passed, and the player
// gets to see it.
namespace game {
namespace {

constexpr const char* NEW_WORLD_STEP = "initNewWorld";

void OpenWorld() {
    GlobalVars::inStartPlayerAttack = GlobalVars::inFindingNextMatch = false;
    GlobalVars::isLoadingPlayer = false;
    Main::SetRestartPhase(RestartPhase::None);
    // Raised after the loading marks are down. From here on the loops work off the queue,
    // celebrate levels and retrain units again.
    GlobalVars::isWorldFinishedPopulating = true;
}

void PrepareCity(PlayerModel& model) {
    const bool isAtHome = Main::IsAtPeacefulHome();
    // The controller is created once and kept, so later returns to the own city skip this.
    if (isAtHome && !Main::GetExtraMapDataController()) {
        DBG::Log("Init map data controller");
        Main::InitExtraMapDataController();
    }
    if (!Main::IsInFriendlyBattle()) Util::ApplyTrapBlessing();
    if (isAtHome) {
        TroopMgr::CleanupWorldWarOffensiveCoalitionArmySpells(*Main::pm());
        if (HudWinController* hud = WinMgr::hudWin()) hud->CheckEnableAdvisor(-1);
    }
    model.am.ResearchData.LoadNonPersistentLawBonuses();
}

// A replay uses the coalitions stored with the defender, a live war those on the war map. If the
// map has no entry, the embassy is left alone, but the battle stats of both sides are still added.
void ApplyWarCoalitions(PlayerModel& defender) {
    if (Main::IsInReplay())
        Util::SyncEmbassy(defender, defender.GetDefensiveCoalitionTypeAndLevels());
    else if (const WorldWarDotData* dot = WorldWarMgr::GetDot(defender.id()))
        Util::SyncEmbassy(defender, dot->GetDefensiveCoalitionsAndLevels());
    Util::AddProcessAttackerCoalitionWarBattleStats();
    Util::AddProcessDefenderCoalitionWarBattleStats();
}

// Museum bonuses are loaded in every case, and then either the war's coalitions or, on a visit,
// the player's active ones. Other battles get no coalitions.
void ApplyDefenderBonuses(PlayerModel& defender) {
    defender.sm.LoadNonPersistentMuseumBonuses(BattleMgr::IsWorldWar());
    if (Main::ShouldApplyCoalitions())
        ApplyWarCoalitions(defender);
    else if (Main::IsVisiting())
        Util::SyncEmbassy(defender, defender.sm.GetActiveCoalitionsAndLevels());
}

void WakeUpEntities(MainContext& main) {
    // Walks over a copy, because an entity that wakes up may add or remove others.
    for (const Main::EntityRef& entity : Main::GetSimEntitiesCopy())
        if (entity) entity->OnNewWorldWakeup();
    for (const Main::EntityRef& road : main.tagQuery->Get(TagEnum::road))
        if (road) road->ForcedUpdateDisplay();  // else it is seen joining its neighbours
    // At home there is no defender, so its bonuses are skipped.
    if (PlayerModel* defender = Main::IsAtPeacefulHome() ? nullptr : BattleMgr::GetDefenderModel())
        ApplyDefenderBonuses(*defender);
    // A second pass, since these stats can be worked out only when all entities are awake and the
    // defender's bonuses are in. The new copy includes entities that the first pass added.
    for (const Main::EntityRef& entity : Main::GetSimEntitiesCopy())
        if (entity) entity->ApplyLibraryDependentStats();
    while (!main.entitiesToPostAddQueue.empty()) Main::ProcessElementFromPostEntityQueue();
}

void SaveNewPlayer(MainContext& main) {
    if (!main.newPlayer) return;
    AdjustHandler::TrackEvent(AdjustHandler::EventType::AssetDownloadComplete);
    // If the player isn't loaded yet, the mark stays raised and a later world tries again.
    if (!main.isPlayerLoaded) return;
    main.newPlayer = false;
    ServerHVMREST::InsertPlayerBlobs(main.player->GetPlayerID().id, {});
    Main::SaveWorld();
}

void ValidateHome(PlayerModel& home) {
    if (!Main::IsAtPeacefulHome()) return;
    // The counts are checked from age 2 on. The check fills in the surplus, which the repair then
    // takes as its list of work, so the repair can't run without it.
    if (GlobalVars::validate_building_counts && home.GetAge() >= 2) {
        Util::BuildingSurplus surplus;
        if (!Util::ValidateBuildingCounts(surplus) && GlobalVars::repair_building_counts)
            Util::RepairBuildingCounts(surplus);
    }
    if (GlobalVars::ValidatePersistentXP) home.ValidatePersistentXP();
}

void PrepareWindows(const MainContext& main) {
    if (WinMgr::IsInWorldWar()) return;
    // Without a default case, a compiler can warn when a new state is added and not handled here.
    switch (Main::State()) {
        case GamePlayState::Attack_Multi_Player:
        case GamePlayState::Attack_Friendly_Battle:
            return WinMgr::PrepareUIForPVPAttack();
        case GamePlayState::Attack_Single_Player:
            return WinMgr::PrepareUIForCTWAttack();
        case GamePlayState::Replay:
            // The battle configuration has to be set in this state, as it is dereferenced without
            // a test.
            return WinMgr::PrepareUIForReplay(*main.currentBattleConfig);
        case GamePlayState::Visit:
            return WinMgr::PrepareUIForVisiting();
        case GamePlayState::Home:
        case GamePlayState::Home_Defense:
            return WinMgr::PrepareUIForDefaultPlay();
    }
}

// Written for every world, because the limits are global and those of a campaign would otherwise
// stay in force in the next city.
void SetCameraLimits() {
    const bool isCampaign = Main::IsInSinglePlayerAttack();
    GlobalVars::CAMERA_MAX_PAN_X = isCampaign ? GlobalVars::CTW_CAMERA_MAX_PAN_X : GlobalVars::BASE_CAMERA_MAX_PAN_X;
    GlobalVars::CAMERA_MAX_PAN_Y = isCampaign ? GlobalVars::CTW_CAMERA_MAX_PAN_Y : GlobalVars::BASE_CAMERA_MAX_PAN_Y;
}

void ServeHomePlayer(MainContext& main) {
    if (!Main::IsAtPeacefulHome()) return;
    PurchaseMgr::ProcessPendingPayments();
    // The request is taken only at home, so one raised during a battle waits for the return.
    if (std::exchange(main.requestingPlayerSync, false)) main.player->Sync(main.userId, true);
}

void GreetHomePlayer(const MainContext& main) {
    if (!Main::IsAtPeacefulHome()) return;
    JobSpeedUps::UseLateReplies();
    TellLateAnswers();
    RefusedPayments::GiveBackWaiting();
    // An offer would close these windows: the report of an interrupted battle, and the questions for a name and about
    // an unsaved layout.
    const bool isBusy =
        main.willSeeWarFTUE ||
        std::ranges::any_of(std::array{WindowId::RetrainArmyWin, WindowId::promoWin, WindowId::confirmWin,
                                       WindowId::okCancelWin, WindowId::pickNameWin},
                            [](WindowId window) { return WinMgr::IsActive(window); });
    // At most one of the two offers comes up: the sale is looked at only if the daily popup had
    // nothing to show.
    if (!isBusy && !main.pm->CheckShowDailyPopup()) main.pm->CheckConditionalSaleStatus(false);
    main.pm->am.RequestData.DoInitialSync();
}

void AimMissiles() {
    if (!Main::IsInAttackState()) return;
    // The targets are chosen first, since the window's reticles are prepared from them.
    SpellMgr::SelectMissileTargets();
    if (BattleWinController* window = WinMgr::battleWin()) window->PrepMissileReticles();
}

}  // namespace

void Main::InitializeNewWorldComplete(std::shared_ptr<PlayerModel> model, Action OnComplete) {
    MainContext& main = Context();
    // This step of the loading bar is closed under the same name further down; an early return in
    // between would leave it open.
    WinMgr::StartLoadingBarStep(NEW_WORLD_STEP, LOADING_ESTIMATE_NEW_WORLD);
    OpenWorld();
    PrepareCity(*model);
    WakeUpEntities(main);
    GlobalVars::returningFromBattle = false;
    engine::Clock::SetFixedStep(FIXED_UPDATE_TIME);
    // Comes after the wake-up, which also empties the queue of late additions, so the graphs take
    // in every entity.
    UpdatePathingGraphs();
    // Stores the own player's age, even when the city shown is another's.
    IOUtil::WriteValueToLocalProfile("age", std::to_string(pm()->GetAge()));
    // The comparison comes first, so the bypass mark is used up only in the own city and outlasts
    // a visit or an attack.
    if (model == main.pm && !std::exchange(main.byPassBattleConsumptionHistory, false))
        model->ProcessBattleConsumptionHistory();
    AddNewFeatureObjectsCheck();
    SaveNewPlayer(main);
    pm()->MoveResourcesToStorages();
    // Repairs happen before the windows are prepared, so these show the corrected city.
    ValidateHome(*pm());
    PrepareWindows(main);
    SetCameraLimits();
    // Everything visible is ready by now: windows, camera limits and entities.
    LiftLoadingScreens();
    ServeHomePlayer(main);
    // The caller goes on only after the screens are lifted, and before the load time is reported.
    if (OnComplete) OnComplete();
    FinishTrackingLoadTime();
    if (GlobalVars::recover_broken_ftue) DetectAndRecoverBrokenFTUE();
    GlobalVars::isInWorldInitialization = false;
    WinMgr::FinishLoadingBarStep(NEW_WORLD_STEP);
    // Waits until the initialization mark is down and the loading bar has finished, since it may
    // open popups.
    GreetHomePlayer(main);
    AimMissiles();
}

void Main::StartTrackingLoadTime(const std::string& eventType, bool isPvp, bool useSequence) {
    MainContext& main = Context();
    main.currentLoadTimeStat = eventType;
    main.currentLoadTimeStart = GetUnwarpedTimeMilliseconds();
    main.trackingPvpLoadTime = isPvp;
    // Loads in a row are numbered from 1: starting at -1, three calls with the sequence give 1, 2
    // and 3. A call without it goes back to -1.
    main.currentLoadSequence = !useSequence ? -1 : main.currentLoadSequence < 0 ? 1 : main.currentLoadSequence + 1;
}

void Main::FinishTrackingLoadTime() {
    MainContext& main = Context();
    // Taken out and cleared at once, so each start is reported at most once, however many worlds
    // complete after it.
    const std::string eventType = std::exchange(main.currentLoadTimeStat, {});
    if (eventType.empty() || !std::exchange(main.trackingPvpLoadTime, false)) return;
    // Start and end are read from the same unwarped clock, so a shifted game time doesn't distort
    // the result: from 5000 to 8250 makes 3250 milliseconds.
    const auto elapsed = engine::RoundTowardZero<int32_t>(GetUnwarpedTimeMilliseconds() - main.currentLoadTimeStart);
    const PlayerModel* defender = BattleMgr::GetDefenderModel();
    // Without a defender the id is sent as "-1".
    Analytics::BattleLoadEvent(eventType, std::to_string(elapsed), std::to_string(defender ? defender->id() : -1),
                               main.currentLoadSequence);
}

void Main::DetectAndRecoverBrokenFTUE() {
    const MainContext& main = Context();
    if (!IsAtPeacefulHome() || !main.pm || main.pm->GetTotalStat(TagEnum::STAT_FTUE_INITIAL_FINISHED) != 0) return;
    // A running rail means that the guide is still at work, and a house means that the player got
    // past its beginning. Only without both is the first rail started again.
    if (!RailsMgr::RailId().empty() || main.tagQuery->GetOne(TagEnum::house)) return;
    RailsMgr::Go(RailsMgr::FIRST_RAIL, true);
    DBG::Log("Loaded a player with zero houses and no rails!", DBG::ERROR);
}

}  // namespace game
