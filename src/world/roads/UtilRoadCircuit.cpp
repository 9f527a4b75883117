/*
 * Finds what a road network links together by a breadth-first search over adjacent entities, and
 * switches the glow on for the circuit of the town hall. Only roads carry the search on: a
 * building is recorded when a road touches it, but its own neighbours are looked at only if the
 * search began there.
 */
#include <cstdint>
#include <unordered_set>

#include "presentation/display/Display.h"
#include "world/entity/EntityController.h"
#include "world/entity/TagQuery.h"
#include "world/grid/UtilGrid.h"

// The buildings that are connected by roads, and the glow that marks them.
namespace game {

namespace {

// Each entity once, in the order in which it is reached.
struct ReachedEntities {
    World::Entities& entities;
    std::unordered_set<uint64_t> known;

    // Adding an entity again has no effect, which is what ends the search on roads that form a
    // loop.
    void Add(const World::EntityRef& entity) {
        if (known.insert(entity.Id()).second) entities.push_back(entity);
    }
};

}  // namespace

Util::RoadCircuit Util::GetBuildingsConnectedByRoad(EntityController& entity) {
    RoadCircuit circuit;
    ReachedEntities roads{circuit.roads, {}}, buildings{circuit.buildings, {}};
    if (entity.HasTag(TagEnum::road)) roads.Add(&entity);
    if (entity.HasTag(TagEnum::building)) {
        for (const World::EntityRef& other : GetAdjacentEntities(entity))
            if (other->HasTag(TagEnum::road)) roads.Add(other);
        buildings.Add(&entity);
    }
    // The list of roads is also the queue and grows during the loop, hence the index instead of
    // iterators and the copied reference.
    for (size_t next = 0; next < circuit.roads.size(); ++next) {
        const World::EntityRef road = circuit.roads[next];
        for (const World::EntityRef& other : GetAdjacentEntities(*road)) {
            if (other->HasTag(TagEnum::road)) roads.Add(other);
            if (other->HasTag(TagEnum::building)) buildings.Add(other);
        }
    }
    return circuit;
}

// A building counts itself, so one without any road gives 1.
int32_t Util::GetNumberOfBuildingsConnectedByRoad(EntityController& entity) {
    return static_cast<int32_t>(GetBuildingsConnectedByRoad(entity).buildings.size());
}

void Util::ShowRoadCircuit() {
    const World::EntityRef townHall = TagQuery::First(TagEnum::town_hall);
    if (!townHall || (townHall->display && townHall->display->IsHidden())) return;
    townHall->StartRoadBuffMode(0);
    const RoadCircuit circuit = GetBuildingsConnectedByRoad(*townHall);
    for (const World::Entities* entities : {&circuit.buildings, &circuit.roads})
        for (const World::EntityRef& entity : *entities)
            if (entity != townHall) entity->StartRoadBuffMode(0);
}

// Goes through all buildings and roads, not the present circuit, which may have changed since the
// glow began.
void Util::HideRoadCircuit() {
    for (TagEnum tag : {TagEnum::building, TagEnum::road})
        for (const World::EntityRef& entity : TagQuery::All(tag))
            if (entity) entity->EndRoadBuffMode();
}

}  // namespace game
