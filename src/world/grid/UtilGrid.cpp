/*
 * Turns game positions into cells, asks World what lies there, and does the rounding and distance
 * arithmetic that goes with it. An entity's place is the position of its isobody. Functions that
 * take a coordinate and an offset work in world coordinates: they add the offset first and then
 * cut the sum to a whole cell. Nothing here keeps state between calls; the grid itself belongs to
 * World.
 */
#include "world/grid/UtilGrid.h"

#include <algorithm>
#include <cmath>

#include "config/settings/GlobalVarsBuiltIns.h"
#include "core/Util.h"
#include "core/log/DBG.h"
#include "presentation/display/IsoBody.h"
#include "world/entity/EntityController.h"

namespace game {

namespace {

using GridBits = World::GridCode;

float RoundHalvesToEven(float value) {
    const float whole = std::trunc(value);
    if (std::abs(value - whole) != 0.5f) return value >= 0 ? std::floor(value + 0.5f) : std::ceil(value - 0.5f);
    return std::fmod(whole, 2.0f) == 0 ? whole : whole + (value >= 0 ? 1.0f : -1.0f);
}

// An entity without an isobody yields a default vector, so callers needn't check for null, but
// they can't tell this case from a real position with the same value.
engine::Vector3 PlaceOnGrid(const EntityController& entity) {
    return entity.isobody ? entity.isobody->position() : engine::Vector3();
}

int32_t CodesAt(engine::Vector3 position) {
    return World::GetCodes(World::GamePosToWorldPosX(position), World::GamePosToWorldPosY(position));
}

// The offset may have a fraction. Only the sum is cut: 10 + 3.5 asks about column 13.
bool NeighbourHas(engine::Vector2 coordinate, engine::Vector2 offset, int32_t code) {
    const engine::Vector2 cell = coordinate + offset;
    return World::HasCode(engine::RoundTowardZero(cell.x), engine::RoundTowardZero(cell.y), code);
}

bool IsValidCoordinate(engine::Vector2 c) {
    return Util::IsValidGridCoordinate(engine::RoundTowardZero(c.x), engine::RoundTowardZero(c.y));
}

// Logs a position that lies outside the grid.
bool IsInBounds(engine::Vector3 position) {
    if (World::IsValid(World::GamePosToWorldPosX(position), World::GamePosToWorldPosY(position))) return true;
    DBG::Log("Attempting to get building out of bounds");
    return false;
}

}  // namespace

float Util::FixedPoint(float num, float amount) {
    return std::floor(num * amount) / amount;
}

engine::Vector3 Util::FixedPointV3(engine::Vector3 v, float amount) {
    return {FixedPoint(v.x, amount), FixedPoint(v.y, amount), FixedPoint(v.z, amount)};
}

// The tie is judged in steps of `amount`, which must not be 0: rounding 5 to multiples of 2 means
// 2.5 steps, which become 2 and give 4.
float Util::Clamp(float num, float amount) {
    return RoundHalvesToEven(num / amount) * amount;
}

engine::Vector3 Util::ClampV3(engine::Vector3 v, float amount) {
    return {Clamp(v.x, amount), Clamp(v.y, amount), Clamp(v.z, amount)};
}

engine::Vector3 Util::FloorV3(engine::Vector3 v) {
    return {std::floor(v.x), std::floor(v.y), std::floor(v.z)};
}

engine::Vector3 Util::GetWorldCoordinatesOfPosition(engine::Vector3 position) {
    return {static_cast<float>(World::GamePosToWorldPosX(position)),
            static_cast<float>(World::GamePosToWorldPosY(position))};
}

engine::Vector3 Util::GetWorldCoordinatesOfEntity(const EntityController& entity) {
    return GetWorldCoordinatesOfPosition(PlaceOnGrid(entity));
}

engine::Vector3 Util::GetGameCoordinatesOfPosition(engine::Vector3 worldPosition) {
    return World::WorldPosToGamePos(worldPosition);
}

// Subtracts the offset that GetPositionOffset adds to a floored position, so the two conversions
// cancel out.
engine::Vector3 Util::WorldToGame(int32_t x, int32_t y) {
    return engine::Vector2{static_cast<float>(x), static_cast<float>(y)} - World::WorldOffset();
}

// The axes are independent, so a cell with a code for each gets a diagonal offset. If both signs
// are set on one axis, the negative one wins, because it is tested last.
engine::Vector2 Util::GetPositionOffset(int32_t worldX, int32_t worldY) {
    const int32_t codes = World::GetCodes(worldX, worldY);
    engine::Vector2 offset;
    if (codes & GridBits::PartialPosX) offset.x = PARTIAL_GRID_OFFSET;
    if (codes & GridBits::PartialPosY) offset.y = PARTIAL_GRID_OFFSET;
    if (codes & GridBits::PartialNegX) offset.x = -PARTIAL_GRID_OFFSET;
    if (codes & GridBits::PartialNegY) offset.y = -PARTIAL_GRID_OFFSET;
    return offset;
}

engine::Vector2 Util::GetPositionOffset(engine::Vector3 position) {
    // Floor picks the cell on the negative side too: -0.3 belongs to cell -1, not 0.
    const engine::Vector2 cell = FloorV3(position).XY() + World::WorldOffset();
    return GetPositionOffset(engine::RoundTowardZero(cell.x), engine::RoundTowardZero(cell.y));
}

// The offset comes from the cell under the entity's present position, so the result relies on the
// offset not having carried the entity into another cell.
engine::Vector3 Util::IsoPositionWithoutPartialOffset(const EntityController& entity) {
    const engine::Vector3 position = PlaceOnGrid(entity);
    return position - engine::Vector3(GetPositionOffset(position));
}

// Compares before any rounding and accepts row and column 0, unlike IsValidGridCoordinate. With a
// width of 50, 49.9 passes and 50 doesn't.
bool Util::ValidPosInWorld(engine::Vector2 p) {
    return p.x >= 0 && p.y >= 0 && p.x < static_cast<float>(World::Width()) &&
           p.y < static_cast<float>(World::Height());
}

bool Util::IsValidGridCoordinate(int32_t x, int32_t y) {
    return x > 0 && y > 0 && World::IsValid(x, y);
}

bool Util::IsCompletelyOpenGridSquare(engine::Vector3 position) {
    return World::IsCompletelyOpenGridSquare(World::GamePosToWorldPosX(position), World::GamePosToWorldPosY(position));
}

bool Util::IsOpenOrPartialBlockedGridSquare(engine::Vector3 position) {
    return World::IsOpenOrPartialBlockedGridSquare(World::GamePosToWorldPosX(position),
                                                   World::GamePosToWorldPosY(position));
}

bool Util::HasGridCode(engine::Vector3 position, int32_t code) {
    return World::CheckCodeBit(CodesAt(position), code);
}

bool Util::ExistsAdjacentCellWithGridCode(int32_t x, int32_t y, int32_t code, bool checkDiagonals) {
    if (!World::IsValid(x, y)) return false;
    for (int32_t dx = -1; dx <= 1; ++dx)
        for (int32_t dy = -1; dy <= 1; ++dy) {
            // 0 is the cell itself, which doesn't count, 1 is a neighbour across a side, and 2 is
            // one across a corner.
            const int distance = std::abs(dx) + std::abs(dy);
            if ((distance == 1 || (distance == 2 && checkDiagonals)) && World::HasCode(x + dx, y + dy, code))
                return true;
        }
    return false;
}

// The validity check applies to the coordinate, the code check to the cell at the offset from it.
// An invalid coordinate is neither playable nor an expansion, so a false result here doesn't prove
// that the Unplayable code is set.
bool Util::IsPlayable(engine::Vector2 coordinate, engine::Vector2 offset) {
    return IsValidCoordinate(coordinate) && !NeighbourHas(coordinate, offset, GridBits::Unplayable);
}

bool Util::IsExpansion(engine::Vector2 coordinate, engine::Vector2 offset) {
    return IsValidCoordinate(coordinate) && NeighbourHas(coordinate, offset, GridBits::Expansion);
}

bool Util::IsCoordinateOpen(engine::Vector2 coordinate, engine::Vector2 offset) {
    return IsPlayable(coordinate, offset) && !IsExpansion(coordinate, offset);
}

// Tests one cell per side, opposite the middle and one step beyond the half size: from cell 20
// with an extent of 2, the cells on that axis are 23 and 17. Left and Right lie along y, Up and
// Down along x. The result follows the order of the table, not that of the enum values.
std::vector<Util::ExpansionSide> Util::GetOpenExpansionSides(const EntityController& expansion) {
    const engine::Vector2 cell = GetWorldCoordinatesOfEntity(expansion).XY();
    const engine::Vector3 extents = expansion.GetBounds().extents;
    const std::pair<ExpansionSide, engine::Vector2> sides[] = {
        {ExpansionSide::Left, {0, extents.y + 1}},
        {ExpansionSide::Right, {0, -1 - extents.y}},
        {ExpansionSide::Up, {extents.x + 1, 0}},
        {ExpansionSide::Down, {-1 - extents.x, 0}},
    };
    std::vector<ExpansionSide> open;
    for (const auto& [side, offset] : sides)
        if (IsCoordinateOpen(cell, offset)) open.push_back(side);
    return open;
}

World::EntityList Util::GetBuildsByTagByLocation(TagEnum tag, engine::Vector3 position) {
    if (!IsInBounds(position)) return World::AllocateEntiyList();
    return World::GetBuildsOfType(World::GamePosToWorldPosX(position), World::GamePosToWorldPosY(position), tag);
}

EntityController* Util::GetFirstBuildingByTagByLocation(TagEnum tag, engine::Vector3 position, TagEnum excludedTag) {
    if (!IsInBounds(position)) return nullptr;
    return World::GetFirstBuildingOfType(World::GamePosToWorldPosX(position), World::GamePosToWorldPosY(position), tag,
                                         excludedTag);
}

// Unlike the two building lookups, the area searches neither check the bounds nor log. The radius
// is cut to a whole number, so 2.9 searches like 2.
World::EntityList Util::GetUnitsByTagByLocation(TagEnum tag, engine::Vector3 position, float radius) {
    return World::GetUnitsInAreaOfType(World::GamePosToWorldPosX(position), World::GamePosToWorldPosY(position),
                                       engine::RoundTowardZero(radius), tag);
}

World::EntityList Util::GetEntitiesInIsoAreaOfType(engine::Vector3 position, float radius, TagEnum tag) {
    return World::GetAllInAreaOfType(World::GamePosToWorldPosX(position), World::GamePosToWorldPosY(position),
                                     engine::RoundTowardZero(radius), tag);
}

// Walks the ring of cells around the footprint but leaves out its four corners, so an entity that
// touches only diagonally isn't found. A footprint of columns 5 to 6 and rows 8 to 9 visits eight
// cells.
World::Entities Util::GetAdjacentEntities(const EntityController& entity) {
    World::Entities adjacent;
    const auto visit = [&adjacent](int32_t x, int32_t y) {
        // A large neighbour can occupy several cells of the ring, hence the search for duplicates.
        // Results keep the order in which they were first met.
        for (const World::EntityRef& other : World::GetEntities(x, y))
            if (other && !std::ranges::count(adjacent, other)) adjacent.push_back(other);
    };
    const CellRange cells = World::GetEntityExtents(entity);
    for (int32_t x = cells.startx; x <= cells.endx; ++x) {
        visit(x, cells.starty - 1);
        visit(x, cells.endy + 1);
    }
    for (int32_t y = cells.starty; y <= cells.endy; ++y) {
        visit(cells.startx - 1, y);
        visit(cells.endx + 1, y);
    }
    return adjacent;
}

// The sign is kept, so callers that need a size must take the absolute value: (3, -4) has length 5
// and gives -0.8. On a tie y is used.
float Util::DominantComponent(engine::Vector2 direction) {
    const float length = direction.Length();
    if (length == 0) return 1;
    return (std::abs(direction.x) > std::abs(direction.y) ? direction.x : direction.y) / length;
}

// With a half size of 1.5 and a source at (3, 4) from the centre, the dominant component is 0.8,
// the edge lies 1.875 away, and the distance is 5 - 1.875 = 3.125 before rounding.
float Util::GetDistanceFromObjectBoundry(float targetExtents, engine::Vector3 targetPos, engine::Vector3 sourcePos) {
    const engine::Vector3 way = sourcePos - targetPos;
    const float edge = targetExtents / DominantComponent(way.XY());
    // Rounding down comes before the absolute value, so direction matters: in steps of a tenth, an
    // edge of 1.875 counts as 1.8 and one of -1.875 as 1.9. Swapping the two calls changes
    // results.
    return way.Length() - std::abs(FixedPoint(edge, GlobalVars::FixedPoint));
}

float Util::GetDistanceFromObjectBoundry(const EntityController& target, engine::Vector3 fromPosition) {
    return GetDistanceFromObjectBoundry(target.GetAttackBounds().extents.x, PlaceOnGrid(target), fromPosition);
}

float Util::GetDistanceFromObjectBoundry(const EntityController& target, const EntityController& source, bool air) {
    engine::Vector3 to = PlaceOnGrid(target), from = PlaceOnGrid(source);
    // Dropping both heights leaves the distance over the ground; otherwise a difference in height
    // makes the target farther away.
    if (air) to.z = from.z = 0;
    return GetDistanceFromObjectBoundry(target.GetAttackBounds().extents.x, to, from);
}

// The result is rounded to whole numbers with halves to even, so a mean of 2.5 becomes 2. An empty
// list returns early, which avoids a division by zero.
engine::Vector2 Util::GetCenterOfMass(const World::Entities& entities) {
    if (entities.empty()) return {};
    engine::Vector2 sum;
    for (const World::EntityRef& entity : entities)
        if (entity) sum += PlaceOnGrid(*entity).XY();
    return ClampV3(sum / static_cast<float>(entities.size()), 1).XY();
}

// In a footprint of size 3, the cell (0, 1) stays at (0, 1) for n and moves to (2, 1) for s, (1,
// 2) for e and (1, 0) for w. Other tags give a default vector, not the unrotated cell.
engine::Vector2 Util::RotatePointWithinGridSpace(TagEnum direction, float x, float y, float gridSize) {
    const float last = gridSize - 1;
    switch (direction) {
        case TagEnum::n:
            return {x, y};
        case TagEnum::s:
            return {last - x, y};
        case TagEnum::e:
            return {y, last - x};
        case TagEnum::w:
            return {y, x};
        default:
            return {};
    }
}

}  // namespace game
