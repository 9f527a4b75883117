/*
 * Declares how entities enter the simulation, leave it and are found in it, together with the
 * updates of path graphs, displays and the road. Additions can wait in a queue, which has one
 * function that takes a timeslice and a callback, one that works it off now and one that empties
 * it. Updates of the nav grid and the road can be put off in the same way, each with a function
 * that carries them out.
 */
#pragma once

#include <cstdint>
#include <memory>
#include <span>

#include "app/Main.h"
#include "engine/Math.h"

namespace game {
class EntityController;
class JsonValue;
class PlayerModel;
}  // namespace game

namespace game::Main {

// The simulation's entities (MainSimulation.cpp).
void AddToSimulation(EntityController* entity);
void AddToSimulation(std::span<const EntityRef> entities);
void AddToSimulation(Entities entities, Action OnComplete);
void ProcessAddToSimulationQueue(Action OnComplete, int32_t timeslice);
void ProcessAddToSimulationQueueNow();
void EmptyAddToSimulationQueue();  // what an interrupted load left behind
void ProcessElementFromEntityQueue();
void ProcessElementFromPostEntityQueue();
bool IsInAddToSimulationQueue(TagEnum tag);
int32_t GetNumInSimulationAndQueue(TagEnum tag);
void RemoveFromSimulation(EntityController* entity);
void RemoveCitizenFromSimulation(EntityController* entity);
EntityController* GetObjectByUniqueId(int32_t id);
Entities GetSimulationObjectsUsingTag(TagEnum tag);
Entities GetObjectsUsingTagFromList(std::span<const EntityRef> entities, TagEnum tag);
// Gives a reference, while GetSimEntitiesCopy returns a list of the caller's own, which is the one
// SqueezeBase loops over.
const Entities& GetObjectsInSimulation();
Entities GetSimEntitiesCopy();
void UpdatePathingGraphs();
void UpdatePathingGraphs(const engine::Bounds& area);
void RequestDelayedNavGridUpdate(const engine::Bounds& area);
void DoDelayedGridUpdates();
void DelayedUpdateRoadManager();  // saves the road in the next fixed step
void FinishDelayedRoadUpdate();   // at once, if one waits
void RefreshAllDisplays();
void RefreshAllDisplaysNow();
bool ShouldFixedUpdateEntities();
void DeserializeEntityJSONObjects(std::shared_ptr<PlayerModel> model, JsonValue records, EntitiesAction OnComplete);

}  // namespace game::Main
