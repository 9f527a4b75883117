#pragma once

#include <cstdint>
#include <vector>

#include "core/collections/ReleasableList.h"
#include "core/collections/TrackingPool.h"
#include "engine/Math.h"
#include "world/grid/WorldGrid.h"

// Internal state of the world grid.
namespace game {

struct GridData {
    int32_t NoTroopZoneCount = 0;  // weights of the zones over the cell
    World::Entities GamePieces;    // path blockers that cover the cell, in the order in which they were placed
    World::Entities Units;         // moving entities that stand in it
    World::Entities AoeSources;
};

struct WorldGridState {
    WorldGridState();

    int32_t m_width = 0, m_height = 0;
    engine::Vector3 m_worldOffset, m_gameCenterOffset;
    std::vector<int32_t> m_gridCodes;  // by index
    std::vector<GridData> m_gridData;
    std::vector<uint16_t> m_activeNoTroopCells;
    TrackingPool<ReleasableList<World::EntityRef>> m_entityListPool;
    std::vector<uint32_t> m_visited;  // by the slot of an entity's reference: the last query that listed it
    uint32_t m_query = 0;

    size_t Index(int32_t x, int32_t y) const { return static_cast<size_t>(y) * static_cast<size_t>(m_width) + x; }
    bool Contains(int32_t x, int32_t y) const { return x >= 0 && x < m_width && y >= 0 && y < m_height; }
    // Null outside the grid.
    GridData* At(int32_t x, int32_t y) { return Contains(x, y) ? &m_gridData[Index(x, y)] : nullptr; }
};

// Inline: area queries ask for it at every cell.
inline WorldGridState& GridState() {
    static auto* state = new WorldGridState;
    return *state;
}

// Rows outside, columns inside.
template <class Visit>
void ForEachCell(const CellRange& cells, const Visit& visit) {
    for (int32_t y = cells.starty; y <= cells.endy; ++y)
        for (int32_t x = cells.startx; x <= cells.endx; ++x) visit(x, y);
}

}  // namespace game
