#pragma once

#include <limits>

#include "presentation/display/IsoBody.h"
#include "world/entity/EntityController.h"
#include "world/entity/TagQuery.h"

// Picks that several kinds of AI share. Among equals, the entity that entered the simulation first wins.
namespace game::UnitQueries {

inline engine::Vector3 PositionOf(const EntityController& entity) {
    return entity.isobody->position();
}

inline float DistanceBetween(const EntityController& a, const EntityController& b) {
    return engine::Vector3::Distance(PositionOf(a), PositionOf(b));
}

// The nearest living entity with a tag that passes a test.
template <class Test>
EntityController* FindNearest(TagEnum tag, engine::Vector3 from, const Test& passes) {
    EntityController* nearest = nullptr;
    float least = std::numeric_limits<float>::max();
    for (const EntityController::Ref listed : TagQuery::All(tag)) {
        EntityController* entity = listed.Get();
        if (!entity || !entity->isobody) continue;
        const float distance = (PositionOf(*entity) - from).LengthSquared();
        if (distance >= least || entity->IsDead() || !passes(*entity)) continue;
        nearest = entity;
        least = distance;
    }
    return nearest;
}

// Defenders hunt ground units that have landed, and helicopters if they can hit them.
bool CanDefenderHunt(const TroopHelper& defender, const EntityController& attacker);

// The unit of the healer's side that needs it most, weighing lost health against distance. When nobody is hurt it still
// returns a unit, so that the healer stays with the army.
EntityController* FindUnitToHeal(const EntityController& healer);
TagEnum SideOf(const EntityController& unit);  // defender or player_troop

}  // namespace game::UnitQueries
