/*
 * Turns a loaded set of entities into the running world, and starts the first session of a new
 * player. InitializeNewWorld counts the bonuses anew, aims the camera, queues entities and roads,
 * and leaves the rest to InitializeNewWorldComplete as the queue's callback. PrepareNewPlayer
 * takes another path: it asks for a fresh status record, FoundCity stores that and loads the
 * starting map, and OnNewPlayerReady then fills the model and saves it. Both work on the shared
 * MainContext, while flags in GlobalVars tell the rest of the game how far the world has come.
 */
#include <algorithm>

#include "app/Main.h"
#include "app/MainContext.h"
#include "battle/BattleConfig.h"
#include "battle/BattleMgr.h"
#include "battle/CampaignMgr.h"
#include "battle/NoTroopsZoneManager.h"
#include "battle/Replay.h"
#include "battle/TroopConfig.h"
#include "config/GlobalVars.h"
#include "core/DBG.h"
#include "engine/Camera.h"
#include "engine/Clock.h"
#include "engine/Pending.h"
#include "engine/SceneObject.h"
#include "player/Player.h"
#include "player/PlayerModel.h"
#include "player/PlayerStatusModel.h"
#include "presentation/EntityFactory.h"
#include "presentation/IsoBody.h"
#include "presentation/IsoTransform.h"
#include "progression/QuestMgr.h"
#include "progression/RailsMgr.h"
#include "services/Analytics.h"
#include "social/WorldWarMgr.h"
#include "world/CitizenManager.h"
#include "world/EntityController.h"
#include "world/RoadMgr.h"

// Every world that is shown starts here, and so does a new player's.
namespace game {
namespace {

constexpr const char *STARTING_MAP_FILE = "startingmap", *FIRST_RAIL = "login_reset";

// Only x and y come from the town hall; the camera keeps its own z. Without a town hall, or with
// one that has no body, the camera goes to the origin, and its zoom then changes only if
// alwaysSetZoom is true.
void LookAtTownHall(const Main::Entities& entities, bool alwaysSetZoom) {
    engine::Camera* camera = engine::Camera::Main();
    if (!camera) return;
    const auto townHall = std::ranges::find_if(
        entities, [](const Main::EntityRef& entity) { return entity && entity->HasTag(TagEnum::town_hall); });
    const bool isThere = townHall != entities.end() && (*townHall)->isobody;
    const engine::Vector3 place =
        isThere ? IsoTransform::iso2Screen((*townHall)->isobody->position()) : engine::Vector3();
    engine::SceneObject& object = camera->Object();
    object.SetPosition({place.x, place.y, object.Position().z});
    if (isThere || alwaysSetZoom) camera->SetOrthographicSize(GlobalVars::CAMERA_DEFAULT_ZOOM);
}

// The reset comes before the loading, so that bonuses counted for an earlier world don't stay in
// the sum. A replay or a friendly battle passes false for the alliance even when IsWorldWar() is
// true.
void LoadDefenderBonuses(PlayerModel& defender) {
    defender.ResetNonPersistentStats();
    defender.ClearAllianceLevel();
    defender.LoadNonPersistentNationBonuses();
    defender.LoadDefenderAlliance(BattleMgr::IsWorldWar() && !Main::IsInReplay() && !Main::IsInFriendlyBattle());
    if (Main::IsInReplay()) defender.sm.LoadNonPersistentMasteryBonuses(BattleMgr::IsWorldWar());
    PENDING("battles: the defender's university and museum, as the server tells them for an attack");
}

// What a player has only in this world is counted anew, for whoever takes part in it.
void LoadBonuses(PlayerModel& model, const Main::Entities& entities) {
    // The player's own model, whereas the parameter is the one the world was loaded for. A visit
    // and a peaceful home touch just this one; in the last branch the parameter is treated as the
    // defender.
    PlayerModel& home = *Main::pm();
    if (Main::IsVisiting()) {
        LookAtTownHall(entities, true);
        home.LoadNonPersistentBonuses(false);
    } else if (Main::IsAtPeacefulHome() || Main::State() == GamePlayState::Home_Defense) {
        home.ResetNonPersistentStats();
        home.ClearAllianceLevel();
        home.LoadNonPersistentBonuses(false);
    } else {
        if (Main::IsInAttackState()) home.sm.ReloadMuseumNonPersistentBonuses(BattleMgr::IsWorldWar());
        LoadDefenderBonuses(model);
    }
}

void StartReplayRecord(MainContext& main) {
    if (!Main::IsInAttackState()) return;
    PENDING("battles: the recorded battle begins with both players and the city as they are now");
    main.m_replay = std::make_shared<Replay>();
}

// Brings the crowns to exactly STARTING_GEMS: with a start of 500, a model holding 480 gets 20 and
// one holding 530 loses 30. GIFTED_GEMS grows by the full amount whatever it held, so a second
// call would count the gift twice.
void SetStartingCrowns(PlayerModel& model) {
    const int32_t missing = GlobalVars::STARTING_GEMS - model.GetTotalStat(TagEnum::GEMS);
    if (missing > 0) model.SimAdd(TagEnum::GEMS, missing);
    if (missing < 0) model.SimSubtract(TagEnum::GEMS, -missing);
    model.SimAdd(TagEnum::GIFTED_GEMS, GlobalVars::STARTING_GEMS);
}

void OnNewPlayerReady(bool isLoaded) {
    if (!isLoaded) return Main::OfferRestartWithoutGameData();
    PlayerModel& model = *Main::pm();
    Main::Context().initializedWorld = true;
    SetStartingCrowns(model);
    model.InitStartTime();
    RailsMgr::Go(FIRST_RAIL, true);
    PENDING("guided sequences: the first one ends with this mark, which every new player has at once until then");
    // Added before the save so that the save holds it. With this count above zero,
    // DetectAndRecoverBrokenFTUE leaves the player alone.
    model.SimAdd(TagEnum::STAT_FTUE_INITIAL_FINISHED, 1);
    Main::SavePlayerModel();
    QuestMgr::Start();
    CampaignMgr::ResetCampaigns();
    Main::FTUEOnGoHome();
    Analytics::SetLoginType("install");
    Main::SendLoginStats();
    Main::SendNewPlayerStats();
    PENDING("social networks: adopt the platform's login");
}

void FoundCity(std::shared_ptr<PlayerStatusModel> status) {
    MainContext& main = Main::Context();
    if (!status) {  // the request failed; the record is written with the next heartbeat
        status = std::make_shared<PlayerStatusModel>();
        status->playerId = main.player->GetPlayerID();
    }
    // Context and player share one record, and both have it before the heartbeat starts.
    main.psm = std::move(status);
    main.player->SetPlayerStatusModel(main.psm);
    main.player->StartPlayerStatusModelHeartbeat();
    if (GlobalVars::worldWarEnabled) WorldWarMgr::StartWorldWarHeartbeat();
    if (main.godMode) Main::ToggleGodMode();
    // Set before the map is loaded: SaveNewPlayer looks for it when the world is complete.
    main.newPlayer = true;
    main.pm->PlayerModelReset();
    Main::LoadEntireGameStateByFile(STARTING_MAP_FILE, true, &OnNewPlayerReady, "");
}

}  // namespace

void Main::InitializeNewWorld(std::shared_ptr<PlayerModel> model, Entities entities, Action OnComplete) {
    MainContext& main = Context();
    // Returns without calling OnComplete, so a caller can't count on the callback. An attack on
    // the city blocks the way unless forceLogin is set; a required app update blocks it
    // regardless.
    if (GlobalVars::isInRequiresAppUpdate || (GlobalVars::isUnderAttack && !main.forceLogin)) return;
    // Stays set across the wait for the queue, until InitializeNewWorldComplete clears it near its
    // end.
    GlobalVars::isInWorldInitialization = true;
    TroopConfig::ClearCaches();
    LoadBonuses(*model, entities);
    if (GlobalVars::timeWarpMode) SetTimeOffset(model->GetTimeWarpTime());
    NoTroopsZoneManager::Hide();
    // Comes before AddToSimulation below fills the queue, or the new entities would be emptied out
    // with the old ones.
    EmptyAddToSimulationQueue();
    if (!GlobalVars::isDoingCombatTest) FlushPersistenceQueues();
    engine::Clock::SetTimeScale(1);
    CitizenManager::Reset();
    if ((RailsMgr::IsEnabled() || Main::IsAtPeacefulHome()) && !RailsMgr::IsCameraPlaced())
        LookAtTownHall(entities, false);
    GlobalVars::isWorldFinishedPopulating = false;
    AddToSimulation(entities);
    // Roads go into the same queues as the entities, so they must be made before the processing
    // starts. WakeUpEntities drains the second queue.
    RoadMgr::CreateRoads(main.m_entitiesToAddQueue, main.m_entitiesToPostAddQueue);
    main.m_fixedUpdateCount = 0;
    StartReplayRecord(main);
    // The callback holds its own share of the model, which therefore lives until the world is
    // complete even if the caller lets go of it.
    ProcessAddToSimulationQueue(
        [model, OnComplete = std::move(OnComplete)] { InitializeNewWorldComplete(model, OnComplete); }, 1);
}

void Main::PrepareNewPlayer() {
    Analytics::UidAssignedEvent();
    DBG::Log("Logging in as new player");
    PlayerStatusQuery::FreshReset(player()->GetPlayerID(), &FoundCity);
}

}  // namespace game
