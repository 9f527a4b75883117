/*
 * Keeps, for each cell, the units in it, the area effects that cover it and a sum of no-troop
 * weights. A unit that enters a cell is registered with the effects already there, and a new
 * effect with the units already there, so either may come first. The weights are separate from
 * this: closing and opening a cell changes its sum, and with it the list of marked cells and the
 * NoTroopZone code. Cells outside the grid are passed over.
 */
#include <algorithm>

#include "battle/ai/AoeManager.h"
#include "presentation/display/IsoBody.h"
#include "presentation/display/IsoTransform.h"
#include "world/entity/EntityController.h"
#include "world/grid/WorldGrid.h"
#include "world/grid/WorldGridState.h"

// The dynamic layers of the grid: units, area effects, and the zones where no troops may be deployed.
namespace game {

namespace {

// Erases the first match only, so an entity that was added twice needs two removals. The others
// keep their order.
bool RemoveFromCell(World::Entities& entities, EntityController& entity) {
    const auto found = std::ranges::find(entities, &entity);
    if (found == entities.end()) return false;
    entities.erase(found);
    return true;
}

bool ReceivesAoe(const EntityController& unit) {
    return unit.HasTag(TagEnum::player_troop) || unit.HasTag(TagEnum::defender);
}

// Iterates over a copy, because the callback may change the list.
template <class Visit>
void ForEachLiving(const World::Entities& entities, const Visit& visit) {
    for (const World::EntityRef& entity : World::Entities(entities))
        if (entity) visit(*entity);
}

void CloseCell(WorldGridState& grid, int32_t x, int32_t y, int32_t weight) {
    // Marks the cell when its sum arrives at 1. With weights of 1, a second zone over the same
    // cell makes it 2 and adds no second entry to the list.
    if ((grid.At(x, y)->NoTroopZoneCount += weight) != 1) return;
    grid.m_activeNoTroopCells.push_back(World::ConvertXYToIndex(x, y));
    World::SetCode(x, y, World::GridCode::NoTroopZone, true);
}

void OpenCell(WorldGridState& grid, int32_t x, int32_t y, int32_t weight, bool negativeWeight) {
    int32_t& count = grid.At(x, y)->NoTroopZoneCount;
    count -= weight;
    // Another zone still covers the cell: from a sum of 2, taking off 1 leaves it closed.
    if (count > 0) return;
    // Without negative weights the sum stops at 0, so that one opening too many doesn't cancel the
    // next zone. With them it may stay at -1, and a later weight of 1 only brings it back to 0.
    if (!negativeWeight) count = 0;
    const auto active = std::ranges::find(grid.m_activeNoTroopCells, World::ConvertXYToIndex(x, y));
    if (active != grid.m_activeNoTroopCells.end()) grid.m_activeNoTroopCells.erase(active);
    World::SetCode(x, y, World::GridCode::NoTroopZone, false);
}

}  // namespace

void World::AddUnit(int32_t x, int32_t y, EntityController& unit) {
    GridData* cell = GridState().At(x, y);
    if (!cell) return;
    cell->Units.emplace_back(&unit);
    if (ReceivesAoe(unit))
        ForEachLiving(cell->AoeSources,
                      [&unit](EntityController& source) { AoeManager::RegisterAoeReceiver(source, unit); });
}

bool World::RemoveUnit(int32_t x, int32_t y, EntityController& unit) {
    GridData* cell = GridState().At(x, y);
    if (!cell) return false;
    const bool wasThere = RemoveFromCell(cell->Units, unit);
    // Unregisters whether or not the unit was found in the cell; only the return value tells the
    // two apart.
    if (ReceivesAoe(unit))
        ForEachLiving(cell->AoeSources,
                      [&unit](EntityController& source) { AoeManager::UnregisterAoeReceiver(source, unit); });
    return wasThere;
}

void World::MoveUnit(int32_t oldx, int32_t oldy, int32_t newx, int32_t newy, EntityController& unit) {
    // A unit that isn't in the old cell isn't put into the new one. Between two cells under the
    // same effect, the unit is unregistered and then registered again.
    if (RemoveUnit(oldx, oldy, unit)) AddUnit(newx, newy, unit);
}

void World::AddAoe(int32_t x, int32_t y, EntityController& source) {
    GridData* cell = GridState().At(x, y);
    if (!cell) return;
    SetCode(x, y, GridCode::AoeZone, true);
    cell->AoeSources.emplace_back(&source);
    ForEachLiving(cell->Units, [&source](EntityController& unit) {
        if (ReceivesAoe(unit)) AoeManager::RegisterAoeReceiver(source, unit);
    });
}

void World::RemoveAoe(int32_t x, int32_t y, EntityController& source) {
    GridData* cell = GridState().At(x, y);
    if (!cell) return;
    RemoveFromCell(cell->AoeSources, source);
    // Several effects can cover one cell, so the code stays until the last source has left the
    // list.
    if (cell->AoeSources.empty()) SetCode(x, y, GridCode::AoeZone, false);
}

// To lift a zone, pass the same center, size and weight as when it was set; otherwise some cells
// keep a remainder.
void World::SetNoTroopZoneInArea(engine::Vector3 gameCenter, engine::Vector3 size, bool onOff, int32_t weight,
                                 bool negativeWeight) {
    WorldGridState& grid = GridState();
    ForEachCell(GetEntityExtents(gameCenter, size), [&](int32_t x, int32_t y) {
        // An area may reach over the border of the grid. CloseCell and OpenCell use the cell
        // without a null check, so such cells must be left out here.
        if (!IsValid(x, y)) return;
        if (onOff)
            CloseCell(grid, x, y, weight);
        else
            OpenCell(grid, x, y, weight, negativeWeight);
    });
}

void World::ProcessTroopZonesWithNegativeWeights(const EntityController& entity, engine::Vector3 size, bool onOff,
                                                 int32_t weight) {
    if (entity.isobody) SetNoTroopZoneInArea(entity.isobody->position(), size, onOff, weight, true);
}

void World::ProcessTroopZones(const EntityController& entity, engine::Vector3 size, bool onOff, int32_t weight) {
    if (entity.isobody) SetNoTroopZoneInArea(entity.isobody->position(), size, onOff, weight);
}

const std::vector<uint16_t>& World::GetNoTroopCells() {
    return GridState().m_activeNoTroopCells;
}

bool World::IsNoTroopZone(int32_t x, int32_t y) {
    const GridData* cell = GridState().At(x, y);
    return cell && cell->NoTroopZoneCount > 0;
}

bool World::IsNoTroopZoneFloat(float x, float y) {
    const engine::Vector2 offset = WorldOffset();
    // Cuts off the fraction instead of rounding to the nearest cell: with an offset of 30, a game
    // x of 0.7 asks about cell 30.
    return IsNoTroopZone(engine::RoundTowardZero(x + offset.x), engine::RoundTowardZero(y + offset.y));
}

World::Quad World::ConvertWorldXYToRenderQuad(int32_t x, int32_t y, float zToUse) {
    // A cell has its center on whole coordinates, so its corners lie half a cell away. The order
    // goes once around the cell, which lets the four points form an outline.
    static constexpr engine::Vector2 CORNERS[4] = {{-0.5f, -0.5f}, {0.5f, -0.5f}, {0.5f, 0.5f}, {-0.5f, 0.5f}};
    const engine::Vector2 center = engine::Vector2{static_cast<float>(x), static_cast<float>(y)} - WorldOffset();
    Quad quad;
    for (size_t i = 0; i < 4; ++i) {
        quad.corners[i] = IsoTransform::iso2Screen(center + CORNERS[i]);
        // Replaces the depth that came out of the projection, so that all four corners share the
        // caller's value.
        quad.corners[i].z = zToUse;
    }
    return quad;
}

}  // namespace game
