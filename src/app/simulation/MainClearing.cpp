/*
 * Clears state in three steps of different reach. ResetForNewWorldLoad empties the world and saves
 * waiting harvests first; ResetForChanges takes down the interface and starts its setup tasks
 * again; ResetEverything resets the player, campaigns and social systems. The first two share
 * DismissAllEntities, and the last two spare parts of the state while the login keep is shown.
 * MainContext holds the lists and flags that they clear.
 */
#include "app/Main.h"
#include "app/MainContext.h"
#include "app/lifecycle/MainPause.h"
#include "app/lifecycle/MainStart.h"
#include "app/lifecycle/UtilMemory.h"
#include "app/loading/MainSplash.h"
#include "app/saving/MainSaving.h"
#include "app/simulation/MainSimulation.h"
#include "battle/ai/AoeManager.h"
#include "battle/ai/TroopSpreader.h"
#include "battle/army/TroopMgr.h"
#include "battle/campaign/CampaignMgr.h"
#include "battle/combat/HealthBarMgr.h"
#include "battle/combat/Projectile.h"
#include "battle/paths/FloodSearchManager.h"
#include "battle/session/BattleMgr.h"
#include "battle/session/MainBattle.h"
#include "battle/session/NoTroopsZoneManager.h"
#include "battle/tactics/SpellMgr.h"
#include "config/settings/GlobalVars.h"
#include "core/log/DBG.h"
#include "core/log/UtilErrors.h"
#include "core/random/UtilRandom.h"
#include "liveops/offers/SpecialDealMgr.h"
#include "liveops/quests/QuestMgr.h"
#include "liveops/rails/RailsMgr.h"
#include "player/PlayerModel.h"
#include "presentation/display/EntityFactory.h"
#include "presentation/effects/ParticleEffectsMgr.h"
#include "presentation/input/GameInputArbitrator.h"
#include "social/war/WorldWarMgr.h"
#include "ui/manager/WinMgr.h"
#include "ui/toolkit/GameObjectPool.h"
#include "world/citizens/CitizenManager.h"
#include "world/entity/EntityController.h"
#include "world/entity/TagQuery.h"
#include "world/grid/WorldGrid.h"
#include "world/roads/RoadMgr.h"

// Clears the world before another one is built. A change of language and another login clear more than the world.
namespace game {
namespace {

void DismissAllEntities(MainContext& main) {
    // Works on a copy, because removing an entity changes the simulation's own list during the
    // loop.
    for (const Main::EntityRef& entity : Main::GetSimEntitiesCopy()) {
        if (!entity) continue;
        Main::RemoveFromSimulation(entity.Get());
        HealthBarMgr::HideHealthBar(*entity);
        EntityFactory::DismissObject(*entity);
    }
    // The lists are cleared after the loop, so references to dismissed entities don't remain in
    // them.
    main.entitiesToRemove.clear();
    main.entitiesInSimulation.clear();
    main.formerPlayers.clear();
}

}  // namespace

void Main::ResetForNewWorldLoad() {
    MainContext& main = Context();
    DBG::WriteToConsole(DBG::INFO, std::string("--------- ResetForNewWorldLoad: ") + ToText(State()));
    // Has to come before the entities are dismissed and RoadMgr is reset, as it still needs the
    // helper entity.
    FinishDelayedRoadUpdate();
    // Has to come before isWorldFinishedPopulating is cleared, since SavePlayerCommon refuses to
    // save after that.
    if (ShouldSaveInBattle()) ProcessOnHarvestSave();  // else what was harvested just now would be full again
    ++BattleMgr::battleCounter;
    Projectile::StopAllProjectiles();
    CitizenManager::Reset();
    FloodSearchManager::Reset();
    TroopSpreader::Reset();
    GlobalVars::emissaryCounter = 0;
    GlobalVars::isWorldFinishedPopulating = false;
    GlobalVars::ResetDebugReferenceTracker();
    Util::ResetUnhandledExceptionBool();
    NoTroopsZoneManager::Reset();
    DismissAllEntities(main);
    EntityController::ResetCount();
    EntityController::ResetCountByType();
    World::Reset();
    AoeManager::Reset();
    SpellMgr::Reset();
    RoadMgr::Reset();
    main.entitiesByUniqueId.Clear();
    if (main.tagQuery) main.tagQuery->Clear();
    main.troopRequests.clear();
    main.queuedSpellToCast.reset();
    // Whatever wasn't saved above is dropped, because these notes refer to entities of the old
    // world.
    main.onHarvestSaveObjects.clear();
    main.storagesChanged = false;
    main.fixedUpdateCount = 0;
    ParticleEffectsMgr::ClearAllParticleSystems();
    Util::OnLowMemoryNotification();
}

void Main::ResetForChanges() {
    MainContext& main = Context();
    if (main.initOtherGameSystemsRunning) return;  // at the program's start nothing has come up yet
    CampaignMgr::Reset();
    WinMgr::Reset();
    engine::Tween::StopEveryOne();
    GameObjectPool::ResetPools(GameObjectPool::Category::UI_FX);
    WinMgr::DestroyAll();
    DestroyTilesets();
    // In the login keep the entities and pools are still in use, so only the interface is rebuilt.
    if (!main.isInLoginKeep) {
        Util::FlushAllPools();
        DismissAllEntities(main);
    }
    Util::OnLowMemoryNotification();
    EntityController::ResetCountByType();
    main.stuffNeedsHomeReady = false;
    engine::Component& runner = *main.initTasks;
    // The old task is stopped before its successor starts, so that two of them never set up the
    // same systems side by side.
    main.otherGameSystems.Stop();
    main.otherGameSystems = runner.StartTask(InitOtherGameSystemsOnSoftReset());
    // Only a setup that has finished before is repeated. One that is still running is left to
    // finish and isn't started twice.
    if (main.controllerTemplatesReady && !main.initWinControllerTemplatesRunning)
        runner.StartTask(InitWinControllerTemplates());
    if (main.initWinMgrComplete && !main.initWinMgrRunning) runner.StartTask(InitWinMgr());
}

void Main::ResetEverything() {
    MainContext& main = Context();
    // Before the simulation exists there is nothing to reset, and the login keep must keep its
    // state.
    if (!main.initSimulationComplete || main.isInLoginKeep) return;
    ChangeTileset("default");
    main.initChatComplete = false;
    main.gemModifier = 0;
    // A new login starts without the error of the previous one.
    GlobalVars::inPersistenceError = false;
    GameInputArbitrator::ResetEverything();
    main.forceLogin = false;
    ResetCampaigns();
    Util::SetGlobalRandomSeed(0);
    QuestMgr::Reset();
    if (main.pm) main.pm->PlayerModelReset();
    TroopMgr::Reset();
    CitizenManager::Reset();
    CleanupFromBattle();
    WorldWarMgr::Reset();
    RailsMgr::Reset();
    SpecialDealMgr::ResetDeal();
    // The callbacks are dropped without being called, so none registered for the old session runs
    // in the new one.
    main.onSoftResetCallbackList.clear();
}

}  // namespace game
