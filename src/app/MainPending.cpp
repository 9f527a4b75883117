/*
 * Gives operations of Main small bodies that let their callers run. LoadPlayer waits for the
 * managers and then starts the home world, and entities are held in the context's
 * m_entitiesInSimulation, which both getters read. Callbacks that are served here run inside the
 * call, before it returns.
 */
#include "app/Main.h"
#include "app/MainContext.h"
#include "config/GlobalVars.h"
#include "engine/Pending.h"
#include "engine/Task.h"
#include "ui/WinMgrLoading.h"
#include "world/EntityController.h"

// What the application object can't do yet. Each operation leaves this file when it gets a source of its own.
namespace game {

PENDING("the player's data, the home world and its saving");

// Waits frame by frame for the windows and for the mark that SharedInitOtherGameSystems raises at
// its end. The player counts as loaded before the world starts, because SaveNewPlayer tests that.
engine::Task Main::LoadPlayer(int32_t, bool, std::shared_ptr<const JsonValue>) {
    MainContext& main = Context();
    while (!main.initWinMgrComplete || !main.stuffNeedsHomeReady) co_await engine::NextFrame();
    main.m_isPlayerLoaded = true;
    GlobalVars::isInSoftReset = false;
    InitializeNewWorld(main.pm, {}, {});
}

void Main::InitializeNewWorld(std::shared_ptr<PlayerModel>, Entities entities, Action OnComplete) {
    Context().m_entitiesInSimulation = std::move(entities);
    GlobalVars::isWorldFinishedPopulating = true;
    WinMgr::SetLoadingWinActive(false);
    ChangeTileset("default");
    if (OnComplete) OnComplete();
}

void Main::DeserializeEntityJSONObjects(std::shared_ptr<PlayerModel>, JsonValue, EntitiesAction OnComplete) {
    OnComplete({});
}

void Main::ProcessAddToSimulationQueue(Action OnComplete, int32_t) {
    if (OnComplete) OnComplete();
}

void Main::ProcessAddToSimulationQueueNow() {}
void Main::AddToSimulation(EntityController*) {}
void Main::RemoveFromSimulation(EntityController*) {}
void Main::InsertEntity(EntityController&, std::string_view) {}
void Main::DeleteGameObject(EntityController&, std::string_view) {}

// A copy, so callers such as DismissAllEntities can remove entities while they loop.
// GetObjectsInSimulation gives a reference, which changes along with the list.
Main::Entities Main::GetSimEntitiesCopy() {
    return Context().m_entitiesInSimulation;
}

void Main::DoDelayedGridUpdates() {}
void Main::RefreshAllDisplays() {}

bool Main::ShouldFixedUpdateEntities() {
    return true;
}

void Main::FinishDelayedRoadUpdate() {}
void Main::FlushPersistenceQueues() {}
void Main::SaveWorld() {}
void Main::SavePlayerState() {}
void Main::SavePlayerModel() {}
void Main::SavePlayerModelImmediate() {}
void Main::SaveCampaignData() {}
void Main::UpdateEntity(EntityController&, Action, std::string_view) {}

const Main::Entities& Main::GetObjectsInSimulation() {
    return Context().m_entitiesInSimulation;
}
void Main::ProcessOnHarvestSave() {}

// With this mark down, SaveNewPlayer returns before its save.
void Main::DisablePersistence() {
    Context().m_isPlayerLoaded = false;
}

}  // namespace game
