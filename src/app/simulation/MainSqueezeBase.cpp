/*
 * Takes the simulation's buildings off the world grid and sets each down on a newly found spot.
 * SqueezeBase collects them and PackBuildings moves them, either all or none. Only when all have a
 * place are the new positions marked for saving and the entities updated, so a failed attempt
 * leaves nothing to persist.
 */
#include <algorithm>
#include <vector>

#include "app/Main.h"
#include "app/saving/MainSaving.h"
#include "app/simulation/MainSimulation.h"
#include "core/log/DBG.h"
#include "player/PlayerModel.h"
#include "presentation/display/Display.h"
#include "presentation/display/IsoBody.h"
#include "world/entity/EntityController.h"
#include "world/entity/TagQuery.h"
#include "world/grid/UtilPlacement.h"
#include "world/grid/WorldGrid.h"

namespace game {

namespace {

using Buildings = std::vector<EntityController*>;

void PutBuildingAt(EntityController& building, engine::Vector3 place) {
    building.UpdatePositionAndWorldGrid(place);
    World::StartObjectBuilding(building);
}

// Big buildings choose first: small ones fit into what is left. If one finds no place, all go back to theirs.
bool PackBuildings(Buildings buildings) {
    constexpr int SEARCH_RADIUS = 20;
    // Stable, so buildings of equal footprint keep the order in which the simulation listed them.
    std::ranges::stable_sort(buildings, std::greater(), &EntityController::GetFootprintSize);
    std::vector<engine::Vector3> oldPlaces;
    for (EntityController* building : buildings) {
        // Read after the sort, so that oldPlaces[i] belongs to buildings[i]. The whole grid is
        // cleared of them before the first search, so a building may take ground that another one
        // held.
        oldPlaces.push_back(building->isobody->position());
        World::RemoveObjectBuilding(*building);
    }
    size_t placed = 0;
    for (; placed < buildings.size(); ++placed) {
        const auto spot = Util::FindCanPlaceSpot(*buildings[placed], {}, SEARCH_RADIUS);
        if (!spot) break;
        PutBuildingAt(*buildings[placed], *spot);
    }
    if (placed == buildings.size()) return true;
    // All new places are cleared before any old one is filled, since a new spot may overlap
    // another building's old place. If the third of five finds no spot, placed is 2: buildings 0
    // and 1 are taken off, then all five go back.
    for (size_t i = 0; i < placed; ++i) World::RemoveObjectBuilding(*buildings[i]);
    for (size_t i = 0; i < buildings.size(); ++i) PutBuildingAt(*buildings[i], oldPlaces[i]);
    return false;
}

}  // namespace

void Main::SqueezeBase() {
    Buildings buildings;
    for (const auto& entity : GetSimEntitiesCopy())
        if (entity && entity->HasTag(TagEnum::building) && entity->isobody) buildings.push_back(entity.Get());
    if (!PackBuildings(buildings)) return DBG::Log("The base can't be squeezed: a building doesn't fit", DBG::WARN);
    for (EntityController* building : buildings) {
        building->isobody->MarkPositionSafeForPersistence();
        UpdateEntity(*building);
    }
    const bool hasFinishedFirstSteps = pm() && pm()->GetTotalStat(TagEnum::STAT_FTUE_INITIAL_FINISHED) > 0;
    DBG::Log(std::string("Base Squeezed. Was FTUE Completed: ") + (hasFinishedFirstSteps ? "True" : "False"),
             DBG::WARN);
}

}  // namespace game
