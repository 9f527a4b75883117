/*
 * Brings entities into the city without a player's order and keeps them out of the way of
 * buildings. CreateAtRandomPlace finds a place, corrects it with LeaveForest and passes it to
 * CreateAt, which puts the entity into the simulation and the save. MakeRoomForBuildings goes
 * through the entities that give way and calls MoveAside for those that are covered. Draw is
 * independent of the map and only picks a kind by weight.
 */
#include "world/land/Spawning.h"

#include <algorithm>
#include <cmath>

#include "app/saving/MainSaving.h"
#include "app/simulation/MainSimulation.h"
#include "core/random/UtilRandom.h"
#include "presentation/display/EntityFactory.h"
#include "presentation/display/IsoBody.h"
#include "presentation/display/IsoBodyConfig.h"
#include "world/entity/EntityConfig.h"
#include "world/entity/EntityController.h"
#include "world/grid/UtilGrid.h"
#include "world/grid/UtilPlacement.h"
#include "world/grid/WorldGrid.h"

namespace game {

// The position is set before the entity joins the simulation and the save, so neither sees it at a
// provisional place. Returns null when the factory makes nothing.
EntityController* Spawning::CreateAt(TagEnum kind, PlayerModel& owner, engine::Vector3 place) {
    EntityController* entity = EntityFactory::CreateEntityByConfig(kind, owner);
    if (!entity) return nullptr;
    entity->ForcePosition(place);
    entity->isobody->MarkPositionSafeForPersistence();
    Main::AddToSimulation(entity);
    Main::InsertEntity(*entity);
    return entity;
}

// Random places lie some cells inside the forest's rim. This moves them towards the middle of the map until they are
// outside it.
void Spawning::LeaveForest(engine::Vector3& place, int size) {
    // After six steps the place is taken as it is, even if it still touches the forest.
    // CreateAtRandomPlace tests it for obstacles afterwards.
    constexpr int FURTHEST = 6;
    const auto isInForest = [&] {
        // From the middle of the footprint to its lower corner: size 2 goes back one cell, size 1
        // none.
        const int x = World::GamePosToWorldPosX(place) - size / 2, y = World::GamePosToWorldPosY(place) - size / 2;
        return World::GetGridCodesInArea(x, y, x + size, y + size) &
               (World::GridCode::Expansion | World::GridCode::PartialExpansion);
    };
    // Each step takes 1 from both coordinates towards zero. One that is closer to zero than 1
    // stays, so it cannot swing across: (5.5, -0.4) becomes (4.5, -0.4).
    for (int step = 0; step < FURTHEST && isInForest(); ++step)
        for (float* coordinate : {&place.x, &place.y})
            if (std::abs(*coordinate) >= 1) *coordinate -= std::copysign(1.0f, *coordinate);
}

EntityController* Spawning::CreateAtRandomPlace(TagEnum kind, PlayerModel& owner) {
    const EntityConfig* config = EntityConfig::Get(kind);
    if (!config || !config->isoBodyConfig) return nullptr;
    // The fraction is cut off, and footprints wider than two cells are refused.
    const auto size = static_cast<int>(config->isoBodyConfig->box.x);
    if (size > 2) return nullptr;
    auto place = size == 2 ? Util::TryToGetDestinationArea() : Util::TryToGetDestination();
    if (!place) return nullptr;
    if (config->HasTag(TagEnum::moveable)) LeaveForest(*place, size);
    if (size < 2) place = Util::ClampV3(*place, 1);  // saves know whole cells
    // Tested last, because the steps above may have shifted the place onto something.
    const bool isBlocked = size == 2 ? Util::CheckIfAreaIsBlocked(*place, size) : Util::CheckIfPosIsBlocked(*place);
    return isBlocked ? nullptr : CreateAt(kind, owner, *place);
}

// The entity leaves the grid at its old position and is entered again at the new one, so the move
// has to lie between the two grid calls.
bool Spawning::MoveAside(EntityController& entity) {
    constexpr int SEARCH_RADIUS = 20;
    const auto spot = Util::FindCanPlaceSpot(entity, entity.isobody->position(), SEARCH_RADIUS);
    if (!spot) return false;
    World::RemoveObjectBuilding(entity);
    entity.ForcePosition(*spot);
    entity.isobody->MarkPositionSafeForPersistence();
    // An entity with one place for all layouts needs the new one written into each of them.
    if (!entity.IsValidMultiLayout()) entity.SyncLayouts();
    World::AddObjectBuilding(entity);
    Main::UpdateEntity(entity);
    return true;
}

bool Spawning::GivesWay(const EntityController& entity) {
    return entity.HasTag(TagEnum::debris) || entity.HasTag(TagEnum::exclude_war_base);
}

void Spawning::MakeRoomForBuildings() {
    for (const auto& entity : Main::GetSimEntitiesCopy()) {
        if (!entity || !GivesWay(*entity)) continue;
        // Only entities with a place per layout count as covering, so two trees never push each
        // other away.
        const auto covers = [&](const auto& other) {
            return other && other->IsValidMultiLayout() && Util::EntityInBlockedCoordinates(*other, *entity);
        };
        const bool isCovered =
            std::ranges::any_of(World::GetBuildsInEntityOfType(*entity, TagEnum::NULL_TAG)->List, covers);
        if (isCovered) MoveAside(*entity);
    }
}

// The draw is lowered by each weight in turn until it falls below zero. With weights 3 and 1, a
// draw of 2 gives the first kind (2 - 3 = -1) and a draw of 3 the second (3 - 3 = 0, then -1).
TagEnum Spawning::Draw(const std::vector<Choice>& choices) {
    std::vector<const Choice*> possible;
    int64_t sum = 0;
    for (const Choice& choice : choices) {
        // Those still queued for the simulation count too, or several draws in a row could exceed
        // max.
        if (choice.weight < 1 || Main::GetNumInSimulationAndQueue(choice.kind) >= choice.max) continue;
        possible.push_back(&choice);
        sum += choice.weight;
    }
    if (possible.empty()) return TagEnum::NULL_TAG;
    int64_t draw = Util::RandomRange(0, static_cast<int32_t>(std::min<int64_t>(sum, INT32_MAX)));
    for (const Choice* choice : possible)
        if ((draw -= choice->weight) < 0) return choice->kind;
    // Reached only if the draw was not below the sum of the weights.
    return possible.back()->kind;
}

}  // namespace game
