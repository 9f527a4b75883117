/*
 * Turns an entity's position and box into the inclusive range of grid cells it covers.
 */
#include "world/WorldGrid.h"

#include <cmath>

#include "presentation/IsoBody.h"
#include "world/EntityController.h"

namespace game {

namespace {

constexpr float WORLD_OFFSET = 30;

int FirstCell(float center, float size) {
    const float world = center + WORLD_OFFSET;
    // The fraction is added twice over, lifting a half to the next whole: center 0.5 and size 3
    // give 31 - 1 = 30, so cells 30 to 32.
    return engine::RoundTowardZero(world + (world - std::floor(world)) - std::floor(size * 0.5f));
}

}  // namespace

CellRange World::GetEntityExtents(engine::Vector3 center, engine::Vector3 box) {
    const int x = FirstCell(center.x, box.x), y = FirstCell(center.y, box.y);
    return {x, x + engine::RoundTowardZero(box.x) - 1, y, y + engine::RoundTowardZero(box.y) - 1};
}

// Without a body the range is empty, its end lying before its start.
CellRange World::GetEntityExtents(const EntityController& entity) {
    return entity.isobody ? GetEntityExtents(entity.isobody->position(), entity.isobody->box()) : CellRange();
}

}  // namespace game
