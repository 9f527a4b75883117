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

// Big buildings choose first: small ones fit into what is left.
void Main::SqueezeBase() {
    constexpr int SEARCH_RADIUS = 20;
    std::vector<EntityController*> buildings;
    for (const auto& entity : GetSimEntitiesCopy())
        if (entity && entity->HasTag(TagEnum::building) && entity->isobody) buildings.push_back(entity.Get());
    for (EntityController* building : buildings) World::RemoveObjectBuilding(*building);
    std::ranges::stable_sort(buildings, std::greater(), &EntityController::GetFootprintSize);
    for (EntityController* building : buildings) {
        const auto spot = Util::FindCanPlaceSpot(*building, {}, SEARCH_RADIUS);
        building->UpdatePositionAndWorldGrid(spot.value_or(engine::Vector3{}));
        World::StartObjectBuilding(*building);
        building->isobody->MarkPositionSafeForPersistence();
        UpdateEntity(*building);
    }
    const bool hasFinishedFirstSteps = pm() && pm()->GetTotalStat(TagEnum::STAT_FTUE_INITIAL_FINISHED) > 0;
    DBG::Log(std::string("Base Squeezed. Was FTUE Completed: ") + (hasFinishedFirstSteps ? "True" : "False"),
             DBG::WARN);
}

}  // namespace game
