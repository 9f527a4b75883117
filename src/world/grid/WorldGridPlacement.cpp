/*
 * Keeps the entity lists and the codes of the cells in step with the buildings, walls, roads and
 * expansions that are put down or taken away. A start must come before its completion, because the
 * completion sets codes and adds nothing to the lists. Removal takes out the entries, clears the
 * codes and can lift the no-troop zone. Groups are handled by recursion, with each part at the
 * position of its parent plus its own offset. Cells that an entity excludes get neither an entry
 * nor a blocking code.
 */
#include <algorithm>
#include <optional>

#include "app/Main.h"
#include "config/tags/Tag.h"
#include "core/log/DBG.h"
#include "presentation/display/IsoBody.h"
#include "world/entity/EntityController.h"
#include "world/grid/WorldGrid.h"
#include "world/grid/WorldGridState.h"

// Placing runs in two steps: the start registers an entity in its cells, the completion makes it block them.
namespace game {

namespace {

using CellCode = World::GridCode;
using Exclusions = std::span<const engine::Vector2>;

// Exclusions are cells counted from the grid's corner, not offsets within the footprint. Comparing
// floats for equality works because both sides are whole numbers.
bool IsExcluded(Exclusions exclusions, int32_t x, int32_t y) {
    return std::ranges::find(exclusions, engine::Vector2{static_cast<float>(x), static_cast<float>(y)}) !=
           exclusions.end();
}

template <class Visit>
void ForEachUsedCell(const CellRange& cells, Exclusions exclusions, const Visit& visit) {
    ForEachCell(cells, [&](int32_t x, int32_t y) {
        if (!IsExcluded(exclusions, x, y)) visit(x, y);
    });
}

// The cells of the footprint that the entity leaves free.
World::Cells ExclusionsOf(const EntityController& entity) {
    // An entity without exclusions uses its whole footprint. The result is a temporary, so a span
    // made from it in a call is valid only until that call ends.
    return entity.GetGridCodeExclusions(true).value_or(World::Cells());
}

bool IsPathBlocker(const EntityController& entity) {
    return entity.GetTagComponent() && entity.isobody && entity.HasTag(TagEnum::path_blocker);
}

bool KeepsTroopsAway(const EntityController& entity) {
    return entity.HasTag(TagEnum::building) || entity.HasTag(TagEnum::no_troops_zone);
}

// One cell around the footprint.
void SetOwnNoTroopZone(const EntityController& entity, engine::Vector3 center, bool onOff) {
    // The center stays and the size grows by 2, which adds a cell on each side: a footprint over
    // cells 29 to 31 gets a zone over 28 to 32.
    World::SetNoTroopZoneInArea(center, entity.isobody->box() + engine::Vector3(2, 2), onOff);
}

// Calls visit(part, offset from the entity) for each part of a group.
template <class Visit>
void ForEachGroupPart(const EntityController& entity, const Visit& visit) {
    for (const auto& [part, offset] : entity.GetGroupPositions())
        if (part) visit(*part, offset);
}

std::string GridKindName(const EntityController& entity) {
    return ToText(entity.entityId);
}

void RegisterStart(EntityController& entity, engine::Vector3 position) {
    // A refused placement has left no entries behind, so placing again at the middle doesn't list
    // the entity twice.
    if (!World::PlaceBuilding(entity, position)) {
        DBG::Log("An object reaches out of the world and goes to its middle: {0} {1}", DBG::ERROR, DBG::World,
                 GridKindName(entity), entity.uniqueId());
        // Game positions have their origin in the middle of the grid, so an empty vector means
        // that middle.
        entity.ForcePosition({});
        World::PlaceBuilding(entity);
    }
    World::SetBuildingStart(entity);
}

void CompleteWall(const EntityController& entity) {
    World::SetCodesInArea(entity, CellCode::Wall, true);
    if (!entity.IsGate()) return;
    // The gate codes go only to the cell at the body's position, while Wall covers the footprint.
    // An open gate carries Gate and OpenGate together.
    World::SetCode(entity.isobody->position(), CellCode::Gate, true);
    if (entity.IsGateOpen()) World::SetCode(entity.isobody->position(), CellCode::OpenGate, true);
}

// Clears the codes of a single cell, unlike ClearBuilding, which covers a footprint. A footprint
// of one cell never receives edge codes, so there are none to clear for it.
void RemoveWall(EntityController& entity, engine::Vector3 position) {
    World::UnplaceBuilding(entity, position);
    World::SetCode(position, CellCode::Blocked | CellCode::Wall, false);
    if (entity.IsGate()) World::SetCode(position, CellCode::Gate | CellCode::OpenGate, false);
}

}  // namespace

bool World::PlaceBuilding(EntityController& entity) {
    return entity.isobody && PlaceBuilding(entity, entity.isobody->position());
}

bool World::PlaceBuilding(EntityController& entity, engine::Vector3 position) {
    if (!entity.isobody) return false;
    const CellRange cells = GetEntityExtents(position, entity.isobody->box());
    // Both the footprint and the grid are rectangles, so two opposite corners decide for all cells
    // between them. The check runs before the first entry is made, which keeps a refused placement
    // without effect. An empty footprint skips it and counts as placed, with no entries.
    if (cells.startx <= cells.endx && cells.starty <= cells.endy &&
        !(IsValid(cells.startx, cells.starty) && IsValid(cells.endx, cells.endy)))
        return false;
    // Nothing asks whether a cell is already taken: entities that overlap are listed side by side.
    ForEachUsedCell(cells, ExclusionsOf(entity),
                    [&entity](int32_t x, int32_t y) { GridState().At(x, y)->GamePieces.emplace_back(&entity); });
    return true;
}

void World::StartObjectBuilding(EntityController& entity) {
    // An entity without a body can still be a group; its parts are then placed around the middle
    // of the map.
    StartObjectBuilding(entity, entity.isobody ? entity.isobody->position() : engine::Vector3());
}

void World::StartObjectBuilding(EntityController& entity, engine::Vector3 position) {
    // Has to be read before RegisterStart, which may force the body elsewhere. Compared
    // afterwards, the positions would differ, and the zone and parts would stay at the refused
    // place.
    const bool standsThere = entity.isobody && entity.isobody->position() == position;
    if (IsPathBlocker(entity)) RegisterStart(entity, position);
    // RegisterStart may have moved the entity to the middle of the map. Its zone and parts must follow.
    if (standsThere) position = entity.isobody->position();
    // This doesn't depend on path_blocker: an entity that blocks no path can still keep troops
    // away.
    if (entity.isobody && KeepsTroopsAway(entity) && !entity.HasTag(TagEnum::CTW_Environment) &&
        !entity.HasTag(TagEnum::caravan))
        SetOwnNoTroopZone(entity, position, true);
    ForEachGroupPart(entity, [position](EntityController& part, engine::Vector3 offset) {
        StartObjectBuilding(part, position + offset);
    });
}

void World::CompleteObjectBuilding(EntityController& entity) {
    if (!entity.isobody)
        return DBG::Log("[CompleteObjectBuilding] body is null for entity " + GridKindName(entity), DBG::ERROR,
                        DBG::World);
    CompleteObjectBuilding(entity, entity.isobody->position());
}

// Adds no entries to the cells; it only sets codes, so the entity must have been started before.
// One entity can pass through several of the branches, and their codes then add up in the same
// cells.
void World::CompleteObjectBuilding(EntityController& entity, engine::Vector3 position) {
    if (!entity.GetTagComponent() || !entity.isobody)
        return DBG::Log("[CompleteObjectBuilding] tags or body is null for entity " + GridKindName(entity), DBG::ERROR,
                        DBG::World);
    if (entity.HasTag(TagEnum::path_blocker)) {
        const bool doPartials = !entity.HasTag(TagEnum::disable_partial_blocking);
        // Both functions make the cells block; the one for buildings also sets Building.
        const auto complete =
            entity.HasTag(TagEnum::building) ? &World::SetActualBuildingComplete : &World::SetPathBlockerComplete;
        complete(position, entity.isobody->box(), ExclusionsOf(entity), doPartials);
    }
    if (entity.HasTag(TagEnum::expansion)) SetCodesInArea(entity, GridCode::Expansion, true);
    if (entity.HasTag(TagEnum::wall)) CompleteWall(entity);
    if (entity.HasTag(TagEnum::road) || entity.HasTag(TagEnum::trap) || entity.HasTag(TagEnum::shipment))
        SetCodesInArea(entity, GridCode::Road, true);
    ForEachGroupPart(entity, [position](EntityController& part, engine::Vector3 offset) {
        CompleteObjectBuilding(part, position + offset);
    });
}

void World::AddObjectBuilding(EntityController& entity) {
    // Removing first keeps the entity from being listed twice in cells where it already stands.
    // All three steps work from the body's present position.
    RemoveObjectBuilding(entity);
    StartObjectBuilding(entity);
    CompleteObjectBuilding(entity);
}

void World::RemoveObjectBuilding(EntityController& entity) {
    if (!entity.isobody) return;
    const engine::Vector3 position = entity.isobody->position();
    // An entity that is no path blocker got no entries from StartObjectBuilding. At most its zone
    // is lifted here, and only an expansion goes on, because it has codes of its own to clear.
    if (!IsPathBlocker(entity)) {
        if (KeepsTroopsAway(entity)) SetOwnNoTroopZone(entity, position, false);
        if (!entity.HasTag(TagEnum::expansion)) return;
    } else if (!UnplaceBuilding(entity)) {
        return;
    }
    RemoveObjectBuildingFromLocation(&entity, position);
}

// Takes the place from the caller, because the body may already be elsewhere; for the entries and
// the blocking codes only the size comes from the body.
void World::RemoveObjectBuildingFromLocation(EntityController* entity, engine::Vector3 position) {
    if (!entity) return DBG::Log("[RemoveObjectBuildingFromLocation] entity is null", DBG::ERROR, DBG::World);
    if (!entity->GetTagComponent() || !entity->isobody)
        return DBG::Log("[RemoveObjectBuildingFromLocation] tags or body is null for entity " + GridKindName(*entity),
                        DBG::ERROR, DBG::World);
    const engine::Vector3 box = entity->isobody->box();
    // A bastion with path_blocker goes the way of other blockers instead, where ClearBuilding
    // clears Wall along with the rest over its footprint.
    if (entity->HasTag(TagEnum::wall) && !entity->HasTag(TagEnum::bastion)) {
        RemoveWall(*entity, position);
    } else if (entity->HasTag(TagEnum::path_blocker)) {
        UnplaceBuilding(*entity, position);
        ClearBuilding(position, box, ExclusionsOf(*entity));
    }
    if (entity->HasTag(TagEnum::expansion))
        SetCodesInArea(position, box, GridCode::Expansion | GridCode::PartialExpansion, false);
    if (entity->HasTag(TagEnum::road) || entity->HasTag(TagEnum::trap)) SetCodesInArea(*entity, GridCode::Road, false);
    // Where a building was destroyed in a battle, troops still can't be deployed.
    if (KeepsTroopsAway(*entity) && Main::IsAtPeacefulHome()) SetOwnNoTroopZone(*entity, position, false);
    ForEachGroupPart(*entity, [position](EntityController& part, engine::Vector3 offset) {
        RemoveObjectBuildingFromLocation(&part, position + offset);
    });
}

bool World::UnplaceBuilding(EntityController& entity) {
    return entity.isobody && UnplaceBuilding(entity, entity.isobody->position());
}

// Also looks into the excluded cells, where placing made no entry; a cell without the entity is
// simply passed over. The result only tells whether the footprint lies in the grid, not whether
// anything was found.
bool World::UnplaceBuilding(EntityController& entity, engine::Vector3 position) {
    if (!entity.isobody) return false;
    const CellRange cells = GetEntityExtents(position, entity.isobody->box());
    for (int32_t y = cells.starty; y <= cells.endy; ++y)
        for (int32_t x = cells.startx; x <= cells.endx; ++x) {
            GridData* cell = GridState().At(x, y);
            // The rows before this cell, and the cells before it in its row, have already lost
            // their entry when this returns.
            if (!cell) return false;
            const auto found = std::ranges::find(cell->GamePieces, &entity);
            if (found != cell->GamePieces.end()) cell->GamePieces.erase(found);
        }
    return true;
}

void World::SetCodesInArea(const EntityController& entity, int32_t code, bool onOff) {
    if (entity.isobody)
        SetCodesInArea(entity.isobody->position(), entity.isobody->box(), code, onOff, ExclusionsOf(entity));
}

// Codes are bits and aren't counted: where two footprints share a cell, clearing a code for one
// clears it for both. Cells outside the grid are ignored by SetCode.
void World::SetCodesInArea(engine::Vector3 center, engine::Vector3 size, int32_t code, bool onOff,
                           Exclusions exclusions) {
    ForEachUsedCell(GetEntityExtents(center, size), exclusions,
                    [code, onOff](int32_t x, int32_t y) { SetCode(x, y, code, onOff); });
}

void World::SetBuildingStart(const EntityController& entity) {
    SetCodesInArea(entity, GridCode::StartBuilding, true);
}

void World::SetActualBuildingComplete(engine::Vector3 center, engine::Vector3 size, Exclusions exclusions,
                                      bool doPartials) {
    SetCodesInArea(center, size, GridCode::Building, true, exclusions);
    SetPathBlockerComplete(center, size, exclusions, doPartials);
}

void World::SetPathBlockerComplete(engine::Vector3 center, engine::Vector3 size, Exclusions exclusions,
                                   bool doPartials) {
    // Blocked takes the place of StartBuilding, so a finished blocker no longer looks like one
    // that is being built.
    SetCodesInArea(center, size, GridCode::Blocked, true, exclusions);
    SetCodesInArea(center, size, GridCode::StartBuilding, false, exclusions);
    if (doPartials) SetOuterPartialCodesInArea(center, size, exclusions);
}

void World::SetOuterPartialCodesInArea(engine::Vector3 center, engine::Vector3 size, Exclusions exclusions) {
    const CellRange cells = GetEntityExtents(center, size);
    // A single cell would be its own edge on all four sides and count as partly blocked
    // throughout, so it stays fully blocked.
    if (cells.IsSingle()) return;
    ForEachUsedCell(cells, exclusions, [&cells](int32_t x, int32_t y) {
        // For cells 29 to 31 both ways, the corner at 29, 29 gets PartialNegX and PartialNegY, the
        // cell at 30, 29 gets PartialNegY alone, and the middle gets nothing. In a footprint one
        // cell wide, each cell lies on both x edges. The edges are those of the whole rectangle,
        // so a cell beside an excluded one isn't an edge for that reason.
        int32_t edges = 0;
        if (x == cells.startx) edges |= GridCode::PartialNegX;
        if (y == cells.starty) edges |= GridCode::PartialNegY;
        if (x == cells.endx) edges |= GridCode::PartialPosX;
        if (y == cells.endy) edges |= GridCode::PartialPosY;
        if (edges) SetCode(x, y, edges | GridCode::PartialBlocked, true);
    });
}

namespace {

// The border opens too where something stood on it: battles find their way over the rubble.
constexpr int32_t CODES_OF_BUILDINGS = CellCode::StartBuilding | CellCode::Wall | CellCode::Gate | CellCode::OpenGate |
                                       CellCode::Blocked | CellCode::PartialMask | CellCode::Road | CellCode::Building |
                                       CellCode::Unplayable;

}  // namespace

void World::ClearBuilding(engine::Vector3 center, engine::Vector3 size, Exclusions exclusions) {
    // Codes outside this mask survive, among them Expansion, NoTroopZone and AoeZone, which are
    // set and cleared elsewhere.
    SetCodesInArea(center, size, CODES_OF_BUILDINGS, false, exclusions);
}

// The coordinates already count from the grid's corner, so no offset is added, unlike in SetCode
// with a game position. Fractions are cut off: 29.8 means cell 29.
void World::ClearCoordinate(float x, float y) {
    SetCode(engine::RoundTowardZero(x), engine::RoundTowardZero(y), CODES_OF_BUILDINGS, false);
}

}  // namespace game
