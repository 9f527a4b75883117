/*
 * Sets up a world before its entities come alive: bonuses, camera, entity queues, roads and, for
 * an attack, the replay. InitializeNewWorld does this for a given model and leaves the rest to
 * InitializeNewWorldComplete, which is called back once the queue is worked off. A new player goes
 * through PrepareNewPlayer: a fresh status record leads to FoundCity, which loads the starting
 * map, and that leads to OnNewPlayerReady, which hands out the first gems, starts the guide and
 * saves. The steps are chained by callbacks, and each one relies on what the one before left in
 * the shared context.
 */
#include <algorithm>

#include "app/Main.h"
#include "app/MainContext.h"
#include "app/lifecycle/MainLogin.h"
#include "app/saving/MainSaving.h"
#include "app/simulation/MainHome.h"
#include "app/simulation/MainSimulation.h"
#include "battle/army/TroopConfig.h"
#include "battle/campaign/CampaignMgr.h"
#include "battle/replay/Replay.h"
#include "battle/session/BattleConfig.h"
#include "battle/session/BattleMgr.h"
#include "battle/session/NoTroopsZoneManager.h"
#include "config/settings/CitySettings.h"
#include "config/settings/GlobalVars.h"
#include "config/settings/PresentationSettings.h"
#include "core/io/UtilJson.h"
#include "core/log/DBG.h"
#include "engine/Camera.h"
#include "engine/Clock.h"
#include "engine/SceneObject.h"
#include "liveops/quests/QuestMgr.h"
#include "liveops/rails/RailsMgr.h"
#include "player/PlayerModel.h"
#include "player/session/Player.h"
#include "player/session/PlayerStatusModel.h"
#include "presentation/display/EntityFactory.h"
#include "presentation/display/IsoBody.h"
#include "presentation/display/IsoTransform.h"
#include "services/analytics/Analytics.h"
#include "services/analytics/events/LoadEvents.h"
#include "services/devtools/MainDeveloper.h"
#include "services/platform/SocialNetworkMgr.h"
#include "social/alliance/AllianceModel.h"
#include "social/war/WorldWarMgr.h"
#include "world/citizens/CitizenManager.h"
#include "world/entity/EntityController.h"
#include "world/roads/RoadMgr.h"

// Every world that is shown starts here, and so does a new player's.
namespace game {
namespace {

constexpr const char* STARTING_MAP_FILE = "startingmap";

// Without a town hall, or with one that has no body yet, the camera goes to the origin, and its
// zoom changes only if the caller insists.
void LookAtTownHall(const Main::Entities& entities, bool alwaysSetZoom) {
    engine::Camera* camera = engine::Camera::Main();
    if (!camera) return;
    const auto townHall = std::ranges::find_if(
        entities, [](const Main::EntityRef& entity) { return entity && entity->HasTag(TagEnum::town_hall); });
    const bool isThere = townHall != entities.end() && (*townHall)->isobody;
    const engine::Vector3 place =
        isThere ? IsoTransform::iso2Screen((*townHall)->isobody->position()) : engine::Vector3();
    engine::SceneObject& object = camera->Object();
    // The depth is kept; only the place in the plane changes.
    object.SetPosition({place.x, place.y, object.Position().z});
    if (isThere || alwaysSetZoom) camera->SetOrthographicSize(GlobalVars::CAMERA_DEFAULT_ZOOM);
}

void LoadDefenderBonuses(PlayerModel& defender) {
    // Clears what earlier worlds added, since the loading below would otherwise come on top of it.
    defender.ResetNonPersistentStats();
    defender.am.ResearchData.OnNonPersistentStatsReset();
    defender.ClearAllianceLevel();
    defender.LoadNonPersistentNationBonuses();
    // The flag is true only for a live war battle; replays and friendly battles pass false.
    defender.LoadDefenderAlliance(BattleMgr::IsWorldWar() && !Main::IsInReplay() && !Main::IsInFriendlyBattle());
    // A replay ends here, because the data below comes from the server's answer for a live battle.
    if (Main::IsInReplay()) return defender.sm.LoadNonPersistentMasteryBonuses(BattleMgr::IsWorldWar());
    const auto& battle = Main::Context().currentBattleConfig;
    if (!battle || battle->serverModelData.IsNull()) return;
    defender.sm.LoadUniversityData(battle->serverModelData["university"], true);
    // The museum arrives as JSON text inside the JSON, so it is parsed a second time; "{}" stands
    // in when there is none.
    defender.sm.LoadMuseumData(Util::JsonDeserialize(battle->serverModelData["museum"].ToText("{}")));
}

// Non-persistent bonuses are recomputed for every player who takes part in this world.
void LoadBonuses(PlayerModel& model, const Main::Entities& entities) {
    // The own player, who may differ from the model passed in: that one belongs to the city being
    // shown.
    PlayerModel& home = *Main::pm();
    if (Main::IsVisiting()) {
        LookAtTownHall(entities, true);
        home.sm.ReloadMuseumNonPersistentBonuses(false);  // a war has others; the rest is still there
    } else if (Main::IsAtPeacefulHome() || Main::State() == GamePlayState::Home_Defense) {
        home.ResetNonPersistentStats();
        home.am.ResearchData.OnNonPersistentStatsReset();
        home.ClearAllianceLevel();
        home.LoadNonPersistentBonuses(false);
    } else {
        // The attacker's museum bonuses depend on whether this is a war, so they are reloaded
        // before those of the defender.
        if (Main::IsInAttackState()) home.sm.ReloadMuseumNonPersistentBonuses(BattleMgr::IsWorldWar());
        LoadDefenderBonuses(model);
    }
}

// A defender without a territory on the war map gives an empty value, not three zeros.
JsonValue WarLootOf(const PlayerModel& defender) {
    const WorldWarDotData* territory = WorldWarMgr::GetDot(defender.id());
    return territory ? JsonValue::MakeMap({{ToText(TagEnum::FOOD), territory->foodAvailable},
                                           {ToText(TagEnum::GOLD), territory->goldAvailable},
                                           {ToText(TagEnum::OIL), territory->oilAvailable}})
                     : JsonValue();
}

// With all that the battle begins with: both players, and the city as it is now.
std::shared_ptr<Replay> BeginReplay(const BattleConfig& battle, PlayerModel& defender) {
    const MainContext& main = Main::Context();
    const PlayerModel& attacker = *main.pm;
    auto replay = std::make_shared<Replay>();
    replay->attacker = attacker.GetPlayerID();
    replay->defender = defender.GetPlayerID();
    ReplayData& data = replay->data;
    // Taken from the battle's own data and not from the live entities, which are still in the
    // queue at this point.
    data.SetInitialWorldObjects(battle.entitiesArray);
    // The presence of a challenge message, even an empty one, is what marks a challenge.
    data.SetKindOfBattle(battle.isWorldWar, battle.challengeMessage != nullptr);
    if (battle.isWorldWar) data.SetWarLoot(WarLootOf(defender));
    data.SetAttackerModelSnapshot(attacker.GetReplaySaveData());
    data.SetDefenderModelSnapshot(defender.GetSaveData(true, battle.isWorldWar));
    data.SetAttackerMasteryData(attacker.sm.GetMasteryData());
    data.SetAttackerMuseumData(attacker.sm.GetMuseumData());
    data.SetDefenderMasteryData(defender.sm.GetMasteryData());
    data.SetDefenderMuseumData(defender.sm.GetMuseumData());
    data.SetDefenderLawData(defender.am.GetLawDataForReplay());
    // Playing the battle again needs the same row of random numbers, so the seed is recorded with
    // it.
    data.SetStartingRandomSeed(battle.startingRandomSeed);
    replay->timeCreated = Main::getTime();
    replay->CreateUniqueId();
    return replay;
}

// Brings the stock to exactly the starting amount: if that is 500, a player with 200 gets 300 and
// one with 650 loses 150.
void SetStartingCrowns(PlayerModel& model) {
    const int32_t missing = GlobalVars::STARTING_GEMS - model.GetTotalStat(TagEnum::GEMS);
    if (missing > 0) model.SimAdd(TagEnum::GEMS, missing);
    if (missing < 0) model.SimSubtract(TagEnum::GEMS, -missing);
    // The full starting amount counts as gifted, however large the correction above was.
    model.SimAdd(TagEnum::GIFTED_GEMS, GlobalVars::STARTING_GEMS);
}

void OnNewPlayerReady(bool isLoaded) {
    // A starting map that can't be loaded ends the setup before anything is granted or saved.
    if (!isLoaded) return Main::OfferRestartWithoutGameData();
    PlayerModel& model = *Main::pm();
    Main::Context().initializedWorld = true;
    SetStartingCrowns(model);
    model.InitStartTime();
    RailsMgr::Go(RailsMgr::FIRST_RAIL, true);
    // Saved once the gems, the start time and the first rail are set, so that the first save holds
    // them.
    Main::SavePlayerModel();
    QuestMgr::Start();
    CampaignMgr::ResetCampaigns();
    Main::FTUEOnGoHome();
    Analytics::GetEvent<LoginEvent>().LoginType("install");
    Main::SendLoginStats();
    Main::SendNewPlayerStats();
    SocialNetworkMgr::SoftConnect();
}

void FoundCity(std::shared_ptr<PlayerStatusModel> status) {
    MainContext& main = Main::Context();
    if (!status) {  // the request failed; the record is written with the next heartbeat
        status = std::make_shared<PlayerStatusModel>();
        status->playerId = main.player->GetPlayerID();
    }
    main.psm = std::move(status);
    // Uses the context's pointer, since the parameter has been moved from.
    main.player->SetPlayerStatusModel(main.psm);
    Main::StartHeartbeats();
    if (main.godMode) Main::ToggleGodMode();
    // Stays raised until SaveNewPlayer has sent the first save of the city.
    main.newPlayer = true;
    // The model is reset before the starting map is loaded into it; the other way round would wipe
    // the map's values.
    main.pm->PlayerModelReset();
    Main::LoadEntireGameStateByFile(STARTING_MAP_FILE, true, &OnNewPlayerReady, "");
}

}  // namespace

void Main::InitializeNewWorld(std::shared_ptr<PlayerModel> model, Entities entities, Action OnComplete) {
    MainContext& main = Context();
    // In these cases the call is dropped before anything has changed, and OnComplete isn't called.
    if (GlobalVars::isInRequiresAppUpdate || (GlobalVars::isUnderAttack && !main.forceLogin)) return;
    // Lowered again near the end of InitializeNewWorldComplete.
    GlobalVars::isInWorldInitialization = true;
    TroopConfig::ClearCaches();
    // Done before AddToSimulation, so that the entities enter a world whose bonuses are already
    // known.
    LoadBonuses(*model, entities);
    if (GlobalVars::timeWarpMode) SetTimeOffset(model->GetTimeWarpTime());
    NoTroopsZoneManager::Hide();
    // Drops what is left of the last world's queue; it has to happen before AddToSimulation fills
    // the queue anew.
    EmptyAddToSimulationQueue();
    if (!GlobalVars::isDoingCombatTest) FlushPersistenceQueues();
    engine::Clock::SetTimeScale(1);
    CitizenManager::Reset();
    if (!RailsMgr::IsCameraPlaced()) LookAtTownHall(entities, false);  // or the last city's view would stay
    // Holds back work that needs a complete city, such as the level ribbon and instant retraining,
    // until OpenWorld raises it.
    GlobalVars::isWorldFinishedPopulating = false;
    AddToSimulation(entities);
    // Reads both queues, so it has to follow the call that fills them.
    RoadMgr::CreateRoads(main.entitiesToAddQueue, main.entitiesToPostAddQueue);
    // Steps are counted anew for each world.
    main.fixedUpdateCount = 0;
    // Begun before the queue is worked off, so both players are recorded as they are before the
    // battle.
    if (IsInAttackState() && main.currentBattleConfig) main.replay = BeginReplay(*main.currentBattleConfig, *model);
    // The lambda shares ownership of the model, which therefore lives until the last entity is in,
    // even if the caller lets go of it.
    ProcessAddToSimulationQueue(
        [model, OnComplete = std::move(OnComplete)] { InitializeNewWorldComplete(model, OnComplete); }, 1);
}

void Main::PrepareNewPlayer() {
    Analytics::UidAssignedEvent();
    DBG::Log("Logging in as new player");
    // FoundCity is called with the new record, or with null if the request failed, and goes on in
    // both cases.
    PlayerStatusQuery::FreshReset(player()->GetPlayerID(), &FoundCity);
}

}  // namespace game
