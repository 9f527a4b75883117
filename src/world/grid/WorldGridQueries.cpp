/*
 * Answers which entities are on a cell, in a disc, in a rectangle or under another entity, from
 * the lists that the shared GridState() keeps for each cell. The single-cell queries scan one
 * list, and the wider ones walk the cells in a fixed sequence and collect matches from each. Where
 * an entity can cover several of those cells, DistinctEntities drops repeats by stamping its slot
 * with the number of the running query. The stamps are shared, so one such query has to finish
 * before the next begins. Cells outside the grid count as empty.
 */
#include <algorithm>
#include <array>
#include <cmath>

#include "presentation/display/IsoBody.h"
#include "world/entity/EntityController.h"
#include "world/grid/WorldGrid.h"
#include "world/grid/WorldGridState.h"

// Finding entities by position. The order of every answer is fixed: replays depend on it.
namespace game {

namespace {

using CellEntities = World::Entities;

struct CellOffset {
    int8_t x, y;
};

// The offsets of a disc, ring by ring from its middle.
struct CellRings {
    static constexpr int32_t LAST = 30;
    std::vector<CellOffset> circle;
    std::array<size_t, LAST + 1> circle_radius;  // how many offsets the rings up to this one have

    // A cell's ring is its distance from the middle, rounded down, so each offset falls into
    // exactly one ring. Ring 0 has 1 cell, ring 1 has 8 because sqrt(2) rounds down to 1, and ring
    // 2 has 16, so circle_radius begins 1, 9, 25. The loop order here decides the order of the
    // disc queries' answers.
    CellRings() {
        for (int32_t ring = 0; ring <= LAST; ++ring) {
            for (int32_t x = -ring; x <= ring; ++x)
                for (int32_t y = -ring; y <= ring; ++y)
                    if (static_cast<int32_t>(std::sqrt(static_cast<double>(x * x + y * y))) == ring)
                        circle.push_back({static_cast<int8_t>(x), static_cast<int8_t>(y)});
            circle_radius[static_cast<size_t>(ring)] = circle.size();
        }
    }
};

template <class Visit>
void ForEachCellOfDisc(int32_t x, int32_t y, int32_t radius, const Visit& visit) {
    // Built at the first call, once for each type of Visit.
    static const CellRings rings;
    if (radius < 0) return;
    // A radius beyond LAST is cut down to it: 45 visits the same cells as 30.
    const size_t count = rings.circle_radius[static_cast<size_t>(std::min(radius, CellRings::LAST))];
    for (size_t i = 0; i < count; ++i)
        if (const GridData* cell = GridState().At(x + rings.circle[i].x, y + rings.circle[i].y)) visit(*cell);
}

// Null when the entity is gone or doesn't carry the tag.
EntityController* MatchingInCell(const World::EntityRef& entity, TagEnum tag) {
    EntityController* found = entity.Get();
    return found && (tag == TagEnum::NULL_TAG || found->HasTag(tag)) ? found : nullptr;
}

EntityController* FirstInCell(const CellEntities& entities, TagEnum tag) {
    for (const World::EntityRef& entity : entities)
        if (EntityController* found = MatchingInCell(entity, tag)) return found;
    return nullptr;
}

void AddMatching(CellEntities& result, const CellEntities& entities, TagEnum tag) {
    for (const World::EntityRef& entity : entities)
        if (MatchingInCell(entity, tag)) result.push_back(entity);
}

// Lists each entity once, in the order in which they are met.
class DistinctEntities {
  public:
    // Taking a new number makes the earlier stamps stale at once, so m_visited needs no clearing
    // between queries.
    explicit DistinctEntities(TagEnum tag) : m_tag(tag), m_query(++GridState().m_query) {}

    // IsNew runs first and stamps the entity even if the tag then fails, so an entity that covers
    // many cells has its tag tested once per query.
    void Add(const CellEntities& entities) {
        for (const World::EntityRef& entity : entities)
            if (IsNew(entity) && MatchingInCell(entity, m_tag)) m_result->List.push_back(entity);
    }
    World::EntityList Take() { return std::move(m_result); }

  private:
    bool IsNew(const World::EntityRef& entity) const {
        std::vector<uint32_t>& visited = GridState().m_visited;
        const auto slot = static_cast<uint32_t>(entity.Id());
        if (slot >= visited.size()) visited.resize(slot + 1);
        // Stamps the slot and tests its former value in one step. In query 7, a slot that holds 5
        // becomes 7 and counts as new; the next visit finds 7 and is refused.
        return std::exchange(visited[slot], m_query) != m_query;
    }

    TagEnum m_tag;
    uint32_t m_query;
    World::EntityList m_result = World::AllocateEntiyList();
};

const CellEntities& NoEntities() {
    static const CellEntities none;
    return none;
}

}  // namespace

const World::Entities& World::GetEntities(int32_t worldX, int32_t worldY) {
    const GridData* cell = GridState().At(worldX, worldY);
    return cell ? cell->GamePieces : NoEntities();
}

const World::Entities& World::GetAllUnits(int32_t worldX, int32_t worldY) {
    const GridData* cell = GridState().At(worldX, worldY);
    return cell ? cell->Units : NoEntities();
}

// The exclusion only works together with a tag: if tag is NULL_TAG, the first live entity is
// returned whatever excludedTag is.
EntityController* World::GetFirstBuildingOfType(int32_t x, int32_t y, TagEnum tag, TagEnum excludedTag) {
    for (const EntityRef& entity : GetEntities(x, y)) {
        EntityController* found = MatchingInCell(entity, tag);
        if (found && (tag == TagEnum::NULL_TAG || excludedTag == TagEnum::NULL_TAG || !found->HasTag(excludedTag)))
            return found;
    }
    return nullptr;
}

bool World::TryGetOneOfType(EntityController*& entity, int32_t x, int32_t y, TagEnum tag) {
    entity = GetFirstBuildingOfType(x, y, tag);
    return entity != nullptr;
}

World::EntityList World::GetBuildsOfType(int32_t x, int32_t y, TagEnum tag) {
    EntityList result = AllocateEntiyList();
    AddMatching(result->List, GetEntities(x, y), tag);
    return result;
}

// NULL_TAG is no wildcard here, unlike in GetFirstBuildingOfType: it goes to HasTag as it is.
EntityController* World::GetEntityWithTag(int32_t worldX, int32_t worldY, TagEnum tag) {
    for (const EntityRef& entity : GetEntities(worldX, worldY))
        if (entity && entity->HasTag(tag)) return entity.Get();
    return nullptr;
}

EntityController* World::GetEntityWithTag(engine::Vector3 isoPos, TagEnum tag) {
    return GetEntityWithTag(GamePosToWorldPosX(isoPos), GamePosToWorldPosY(isoPos), tag);
}

EntityController* World::GetEntityWithComponent(int32_t worldX, int32_t worldY, HelperKind componentType) {
    for (const EntityRef& entity : GetEntities(worldX, worldY))
        if (entity && entity->HasHelper(componentType)) return entity.Get();
    return nullptr;
}

World::EntityList World::GetUnitsOfType(int32_t x, int32_t y, TagEnum primaryTagtype, TagEnum secondaryTagtype) {
    EntityList result = AllocateEntiyList();
    for (const EntityRef& unit : GetAllUnits(x, y))
        if (unit && unit->HasTag(primaryTagtype) && MatchingInCell(unit, secondaryTagtype))
            result->List.push_back(unit);
    return result;
}

// Keeps no record of what it has listed. This gives no repeats as long as a unit is in the Units
// of one cell at a time, since the disc visits a cell only once.
World::EntityList World::GetUnitsInAreaOfType(int32_t x, int32_t y, int32_t radius, TagEnum tag) {
    EntityList result = AllocateEntiyList();
    ForEachCellOfDisc(x, y, radius, [&](const GridData& cell) { AddMatching(result->List, cell.Units, tag); });
    return result;
}

// Inner rings come first, and within a cell its Units come before its GamePieces. An entity that
// covers several cells is listed at the first one reached.
World::EntityList World::GetAllInAreaOfType(int32_t x, int32_t y, int32_t radius, TagEnum tag) {
    DistinctEntities result(tag);
    ForEachCellOfDisc(x, y, radius, [&result](const GridData& cell) {
        result.Add(cell.Units);
        result.Add(cell.GamePieces);
    });
    return result.Take();
}

World::EntityList World::GetBuildsInAreaofType(int32_t x, int32_t y, int32_t radius, TagEnum tag) {
    DistinctEntities result(tag);
    ForEachCellOfDisc(x, y, radius, [&result](const GridData& cell) { result.Add(cell.GamePieces); });
    return result.Take();
}

World::EntityList World::GetAllInSquareAreaOfType(int32_t x, int32_t y, int32_t radius, TagEnum tag) {
    return GetAllInSquareAreaOfType(std::max(0, x - radius), std::min(Width() - 1, x + radius),
                                    std::min(Height() - 1, y + radius), std::max(0, y - radius), tag);
}

World::EntityList World::GetAllInSquareAreaOfType(int32_t left, int32_t right, int32_t top, int32_t bottom,
                                                  TagEnum tag) {
    DistinctEntities result(tag);
    ForEachCell({left, right, bottom, top}, [&result](int32_t x, int32_t y) {
        result.Add(GetAllUnits(x, y));
        result.Add(GetEntities(x, y));
    });
    return result.Take();
}

// Nothing leaves out the given entity: if it is among the GamePieces of these cells and has the
// tag, it is listed too.
World::EntityList World::GetBuildsInEntityOfType(const EntityController& entity, TagEnum tag) {
    DistinctEntities result(tag);
    ForEachCell(GetEntityExtents(entity), [&result](int32_t x, int32_t y) { result.Add(GetEntities(x, y)); });
    return result.Take();
}

EntityController* World::GetFirstBuildingInEntityOfType(const EntityController& entity, TagEnum tag) {
    EntityController* first = nullptr;
    ForEachCell(GetEntityExtents(entity), [&first, tag](int32_t x, int32_t y) {
        // ForEachCell can't be stopped early, so this test turns the calls after the first hit
        // into no-ops.
        if (!first) first = FirstInCell(GetEntities(x, y), tag);
    });
    return first;
}

World::EntityList World::GetSurroundingBuildsOfType(engine::Vector3 gamePos, TagEnum tag) {
    DistinctEntities result(tag);
    const int32_t x = GamePosToWorldPosX(gamePos), y = GamePosToWorldPosY(gamePos);
    // Only the four cells that share an edge, without diagonals or the middle. Their sequence
    // fixes the order of the answer. At x = 0 the first one is outside the grid and adds nothing.
    for (const CellOffset next : {CellOffset{-1, 0}, {1, 0}, {0, 1}, {0, -1}})
        result.Add(GetEntities(x + next.x, y + next.y));
    return result.Take();
}

}  // namespace game
