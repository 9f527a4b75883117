#pragma once

#include "engine/Math.h"
#include "engine/Pending.h"

namespace game {

class EntityController;

// The cells of a footprint; both ends belong to it.
struct CellRange {
    int startx = 0, endx = -1, starty = 0, endy = -1;
};

// The cells of the loaded map.
struct World {
    PENDING("the world grid: codes, objects and units by cell");
    static CellRange GetEntityExtents(engine::Vector3 center, engine::Vector3 box);
    static CellRange GetEntityExtents(const EntityController& entity);
    static void RemoveObjectBuilding(EntityController&) {}
};

}  // namespace game
