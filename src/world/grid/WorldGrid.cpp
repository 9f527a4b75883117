/*
 * Keeps the size, codes and cell contents of the map in one shared WorldGridState, and turns game
 * positions into cells and back by adding or taking off half the grid's size. Init stores the size
 * and that offset and then calls Reset, so it has to run before cells can hold anything. The codes
 * of a cell are bits of one integer, which SetCode changes and the area queries combine with OR.
 * Rounding differs between the conversions, so a position halfway between two cells can land in
 * different ones.
 */
#include "world/grid/WorldGrid.h"

#include <cmath>

#include "config/settings/CitySettings.h"
#include "core/log/DBG.h"
#include "presentation/display/IsoBody.h"
#include "world/entity/EntityController.h"
#include "world/grid/WorldGridState.h"

// The grid itself: its life, its codes, and the way between positions and cells.
namespace game {

namespace {

std::shared_ptr<ReleasableList<World::EntityRef>> MakeEntityList() {
    World::Entities list;
    list.reserve(World::INITIAL_ENTITY_LIST_SIZE);
    return std::make_shared<ReleasableList<World::EntityRef>>(
        std::move(list), [](auto& used) { GridState().m_entityListPool.Return(&used); });
}

// Rounds to the nearest integer, and halves up. Only correct for values from 0 on.
int32_t RoundToCell(float v) {
    // Adding the fraction a second time carries a value past the next integer from one half on:
    // 2.5 becomes 3.0 and gives 3, while 2.4 becomes 2.8 and gives 2.
    return engine::RoundTowardZero(v + (v - std::floor(v)));
}

// Rounds the center to a cell, then steps back by half the size without its fraction. Size 3
// around 30 starts at 29; size 2 starts at 29 around 30, and at 30 around 30.5.
int32_t FirstCell(float worldCenter, float size) {
    return engine::RoundTowardZero(worldCenter + (worldCenter - std::floor(worldCenter)) - std::floor(size * 0.5f));
}

bool IsPlayable(int32_t x, int32_t y) {
    return x >= World::BOTTOM_RIGHT_X && x < World::TOP_RIGHT_X && y >= World::BOTTOM_RIGHT_Y &&
           y < World::BOTTOM_LEFT_Y;
}

// The upper bounds are exclusive, so playable cells have x 3 to 50 and y 9 to 56. The band around
// them reaches x 0 to 53 and y 6 to 59 and gets both codes; what lies farther out is only
// Unplayable.
int32_t StartCodes(int32_t x, int32_t y) {
    using Code = World::GridCode;
    if (IsPlayable(x, y)) return 0;
    const bool isBuffer = x >= World::BOTTOM_RIGHT_X - World::BUFFER && x < World::TOP_RIGHT_X + World::BUFFER &&
                          y >= World::BOTTOM_RIGHT_Y - World::BUFFER && y < World::BOTTOM_LEFT_Y + World::BUFFER;
    return isBuffer ? Code::Unplayable | Code::BufferTroopZone : Code::Unplayable;
}

}  // namespace

WorldGridState::WorldGridState()
    : m_entityListPool(&MakeEntityList, [](ReleasableList<World::EntityRef>& used) { used.List.clear(); }) {
    m_entityListPool.MakeAvailable(World::NUM_INITIAL_ENTITY_LISTS);
}

void World::Init(int32_t xSize, int32_t ySize) {
    // Multiplied in 64 bits so that the product can't overflow before the comparison. The list of
    // no-troop cells holds indexes as uint16_t, hence the limit. Going over it is logged and
    // doesn't stop the setup.
    if (int64_t{xSize} * ySize > 0xFFFF)
        DBG::Log(
            "World size is too large, you must increase the data size of the troopzone array from ushort to create "
            "worlds this large",
            DBG::ERROR, DBG::World);
    WorldGridState& grid = GridState();
    grid.m_width = xSize;
    grid.m_height = ySize;
    const size_t cells = static_cast<size_t>(xSize) * static_cast<size_t>(ySize);
    grid.m_gridCodes.assign(cells, 0);
    grid.m_gridData.assign(cells, {});
    // GetGridWorldOffset reads the stored width and height, so both must be set before this.
    grid.m_worldOffset = GetGridWorldOffset();
    // On a grid of 60 by 60 the offset is 30, but the playable area has its middle at x 27 and y
    // 33, which is this shift of -3 and 3.
    grid.m_gameCenterOffset = GlobalVars::DoMapExpansion ? engine::Vector3(-3, 3) : engine::Vector3();
    grid.m_activeNoTroopCells.reserve(cells);
    Reset();
}

void World::Reset() {
    WorldGridState& grid = GridState();
    ForEachCell({0, grid.m_width - 1, 0, grid.m_height - 1}, [&grid](int32_t x, int32_t y) {
        grid.m_gridCodes[grid.Index(x, y)] = StartCodes(x, y);
        GridData& cell = grid.m_gridData[grid.Index(x, y)];
        cell.NoTroopZoneCount = 0;
        cell.GamePieces.clear();
        cell.Units.clear();
        cell.AoeSources.clear();
    });
    grid.m_activeNoTroopCells.clear();
}

void World::Update() {
    auto& pool = GridState().m_entityListPool;
    // Lists are meant to last for a frame at most. One that is still in use here is reported, and
    // then taken back with the others.
    if (pool.UsedCount() > 0) DBG::WriteToConsole(DBG::ERROR, "Not all EntityLists returned");
    pool.ReturnAll();
}

int32_t World::Width() {
    return GridState().m_width;
}

int32_t World::Height() {
    return GridState().m_height;
}

engine::Vector2 World::WorldOffset() {
    return GridState().m_worldOffset.XY();
}

engine::Vector3 World::GetGridWorldOffset() {
    return {static_cast<float>(Width()) * 0.5f, static_cast<float>(Height()) * 0.5f, 0};
}

engine::Vector3 World::GameCenterOffset() {
    return GridState().m_gameCenterOffset;
}

World::EntityList World::AllocateEntiyList() {
    return EntityList(GridState().m_entityListPool.Acquire());
}

bool World::IsValid(int32_t x, int32_t y) {
    return GridState().Contains(x, y);
}

void World::SetCode(int32_t x, int32_t y, int32_t code, bool onOff) {
    if (!IsValid(x, y)) return;
    WorldGridState& grid = GridState();
    int32_t& codes = grid.m_gridCodes[grid.Index(x, y)];
    codes = onOff ? codes | code : codes & ~code;
}

// Rounds down, where GameXToWorldPosX sends halves up: with an offset of 30, a game x of 0.5 is
// cell 30 here and cell 31 there.
void World::SetCode(engine::Vector3 position, int32_t code, bool onOff) {
    const engine::Vector3 place = position + GridState().m_worldOffset;
    SetCode(engine::RoundDown(place.x), engine::RoundDown(place.y), code, onOff);
}

int32_t World::GetCodes(int32_t x, int32_t y) {
    const WorldGridState& grid = GridState();
    return grid.Contains(x, y) ? grid.m_gridCodes[grid.Index(x, y)] : 0;
}

bool World::IsOpenOrPartialBlockedGridSquare(int32_t x, int32_t y) {
    // IsValid comes first because GetCodes gives 0 outside the grid, which would look open. Road
    // outweighs Blocked, but a wall closes the cell even on a road.
    return IsValid(x, y) && (IsRoad(x, y) || !HasCode(x, y, GridCode::Blocked)) && !IsWall(x, y);
}

bool World::IsCompletelyOpenGridSquare(int32_t x, int32_t y) {
    return IsValid(x, y) &&
           (!HasCode(x, y, GridCode::Blocked | GridCode::PartialBlocked) || (IsRoad(x, y) && !IsWall(x, y)));
}

int32_t World::GetGridCodesInArea(int32_t startX, int32_t startY, int32_t endX, int32_t endY) {
    int32_t codes = 0;
    // The range for ForEachCell includes both ends, so the exclusive ends are lowered by one.
    // Cells outside the grid add nothing.
    ForEachCell({startX, endX - 1, startY, endY - 1}, [&codes](int32_t x, int32_t y) { codes |= GetCodes(x, y); });
    return codes;
}

int32_t World::GetGridCodesUnderEntityController(const EntityController& entity) {
    return entity.isobody ? GetGridCodesUnderIsoBody(*entity.isobody) : 0;
}

int32_t World::GetGridCodesUnderIsoBody(const IsoBody& body) {
    return GetGridCodesUnderIsoBodyAtPosition(body.box(), body.position());
}

int32_t World::GetGridCodesUnderIsoBodyAtPosition(engine::Vector3 box, engine::Vector3 position) {
    const auto x = static_cast<float>(GamePosToWorldPosX(position));
    const auto y = static_cast<float>(GamePosToWorldPosY(position));
    const engine::Vector3 half = box * 0.5f;
    const auto up = [](float value) { return engine::RoundTowardZero(std::ceil(value)); };
    return GetGridCodesInArea(up(x - half.x), up(y - half.y), up(x + half.x), up(y + half.y));
}

int32_t World::GameXToWorldPosX(float gameX) {
    return RoundToCell(GridState().m_worldOffset.x + gameX);
}

int32_t World::GameYToWorldPosY(float gameY) {
    return RoundToCell(GridState().m_worldOffset.y + gameY);
}

// Rounds down because game positions are negative on one side of the middle. With a width of 61
// the offset is 30.5, so cell 30 becomes -1, and GameXToWorldPosX leads back from -1 to 30.
int32_t World::WorldPosToGamePosX(engine::Vector3 worldPos) {
    return engine::RoundDown(worldPos.x - GridState().m_worldOffset.x);
}

int32_t World::WorldPosToGamePosY(engine::Vector3 worldPos) {
    return engine::RoundDown(worldPos.y - GridState().m_worldOffset.y);
}

engine::Vector3 World::WorldPosToGamePos(engine::Vector3 worldPos) {
    return {static_cast<float>(WorldPosToGamePosX(worldPos)), static_cast<float>(WorldPosToGamePosY(worldPos)), 0};
}

// A size below 1 gives an end that lies before the start, which is an empty range.
CellRange World::GetEntityExtents(engine::Vector3 center, engine::Vector3 box) {
    const engine::Vector3 world = center + GridState().m_worldOffset;
    const int32_t x = FirstCell(world.x, box.x), y = FirstCell(world.y, box.y);
    return {x, x + engine::RoundTowardZero(box.x) - 1, y, y + engine::RoundTowardZero(box.y) - 1};
}

CellRange World::GetEntityExtents(const EntityController& entity) {
    return entity.isobody ? GetEntityExtents(entity.isobody->position(), entity.isobody->box()) : CellRange();
}

uint16_t World::ConvertXYToIndex(int32_t x, int32_t y) {
    // Cells are counted row by row: with a width of 60, x 5 and y 2 give 125. Nothing checks the
    // bounds here, so the caller must pass a cell of the grid.
    return static_cast<uint16_t>(x + y * Width());
}

void World::ConvertIndexToXY(int32_t index, int32_t& x, int32_t& y) {
    x = index % Width();
    y = index / Width();
}

}  // namespace game
