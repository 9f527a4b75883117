/*
 * Decides whether a building may stand where it is now, and supplies the grid arithmetic around
 * that question. CheckBuildingPlacement turns a missing isobody or an exception into a refusal and
 * leaves the work to CheckPlacement. That tests the map border, the grid codes below, the rules of
 * the kind and then the entities found in the footprint, and it returns at the first failure. One
 * PlacementAnswer is handed down by reference to collect what lies underneath. Nothing here moves
 * the building, so callers must position it first.
 */
#include "world/grid/UtilPlacement.h"

#include <algorithm>
#include <cmath>
#include <exception>

#include "config/tags/Tag.h"
#include "core/log/DBG.h"
#include "engine/SceneObject.h"
#include "presentation/display/IsoBody.h"
#include "world/entity/EntityController.h"
#include "world/entity/TagQuery.h"
#include "world/grid/WorldGrid.h"

namespace game {
namespace {

bool Contains(Util::ExpandedSelection selection, const EntityController& entity) {
    return std::ranges::any_of(selection, [&](const auto& member) { return member == &entity; });
}

// The kind's own placement rules, in addition to the common ones.
bool IsAllowedByKind(const EntityController& building, Util::ExpandedSelection selection) {
    // A refused gate ends here, while an allowed one still has to pass the tests below. For a
    // bastion the answer of the next line is final.
    if (building.Has<GateHelper>() && !building.IsGatePlacementAllowed()) return false;
    if (building.Has<BastionHelper>()) return building.IsBastionPlacementAllowed();
    if (!building.HasTag(TagEnum::gate_base)) return !building.Has<WallHelper>() || building.IsWallPlacementAllowed();
    // A gate_base building must not stand beside another one, unless that one is in the selection
    // and so keeps its place relative to this building.
    const auto beside = World::GetSurroundingBuildsOfType(building.isobody->position(), TagEnum::gate_base);
    return std::ranges::all_of(
        beside->List, [&](const auto& gate) { return !gate || gate == &building || Contains(selection, *gate); });
}

// Roads, gates and traps may share cells.
bool MayShareCells(const EntityController& building, const EntityController& other, Util::PlacementAnswer& answer) {
    if (!building.GetTagComponent()) return false;
    // The flags are or-ed because one answer serves all the entities in the footprint. They are
    // set before the decision, so they also record an entity that is then refused.
    answer.roadHere |= other.HasTag(TagEnum::road);
    answer.gateHere |= other.HasTag(TagEnum::gate_base);
    answer.wallHere |= other.HasTag(TagEnum::wall);
    using TagEnum::gate_base, TagEnum::road;
    const auto isOver = [&](TagEnum upper, TagEnum lower) { return building.HasTag(upper) && other.HasTag(lower); };
    // The pairs have a direction: the first tag belongs to the building being placed, the second
    // to what is already there. A road may go over a gate, but this pair fails if that gate is
    // tagged as road too.
    return (isOver(road, gate_base) && !other.HasTag(road)) || isOver(gate_base, road) ||
           isOver(TagEnum::place_on_road, road) || isOver(TagEnum::place_on_trap, TagEnum::trap) ||
           isOver(road, TagEnum::toll_collector);
}

// The first town hall may cover anything but buildings, resources, locked land, debris and goody huts.
bool IsFirstTownHallOver(const EntityController& building, const EntityController& other) {
    // The exemption needs a running simulation and ends as soon as TagQuery finds a town hall.
    if (building.entityId != TagEnum::town_hall || !TagQuery::simulation || !other.GetTagComponent()) return false;
    if (!TagQuery::All(TagEnum::town_hall).IsEmpty()) return false;
    return std::ranges::none_of(std::initializer_list<TagEnum>{TagEnum::building, TagEnum::gatherable,
                                                               TagEnum::expansion, TagEnum::debris, TagEnum::goody_hut},
                                [&](TagEnum tag) { return other.HasTag(tag); });
}

bool IsInTheWay(const EntityController& building, const EntityController& other, Util::PlacementAnswer& answer) {
    // With exclusions on either side the cell comparison is final, so tags are not consulted and
    // the answer's flags stay as they are. The arguments are swapped in the second case because
    // the first one must be the entity with the list of blocked cells.
    if (building.HasGridCodeExclusions()) return Util::EntityInBlockedCoordinates(building, other);
    if (other.HasGridCodeExclusions()) return Util::EntityInBlockedCoordinates(other, building);
    // Tagged entities that don't block paths are no obstacle. Untagged ones and expansions skip
    // this block and end up as obstacles, because IsFirstTownHallOver rejects both.
    if (other.GetTagComponent() && !other.HasTag(TagEnum::expansion)) {
        if (!other.HasTag(TagEnum::path_blocker) || MayShareCells(building, other, answer)) return false;
    }
    return !IsFirstTownHallOver(building, other);
}

Util::PlacementAnswer CheckPlacement(const EntityController& building, Util::ExpandedSelection selection) {
    Util::PlacementAnswer answer;
    if (building.HasTag(TagEnum::place_anywhere)) return {true};
    // The reach from the middle to the outermost cell: a box 3 wide gives 1.
    const float radius = building.isobody->box().x * 0.5f - 0.5f;
    if (!Util::IsInPlayableArea(radius, building.isobody->GetBaseCenter())) return answer;
    const int32_t codes = World::GetGridCodesUnderEntityController(building);
    if (codes & (World::GridCode::Expansion | World::GridCode::Unplayable)) return answer;
    if (!IsAllowedByKind(building, selection)) return answer;
    const auto others = World::GetBuildsInEntityOfType(building, TagEnum::NULL_TAG);
    for (const auto& other : others->List) {
        if (!other || other == &building || !other->Object().IsActive() || Contains(selection, *other)) continue;
        if (IsInTheWay(building, *other, answer)) return answer;
    }
    // Set only after the whole loop, so each early return above carries a refusal along with the
    // flags found so far.
    answer.isAllowed = true;
    return answer;
}

}  // namespace

Util::PlacementAnswer Util::CheckBuildingPlacement(const EntityController& building,
                                                   ExpandedSelection expandedSelection) {
    try {
        // CheckPlacement uses the isobody without testing it, so the test has to come first.
        return building.isobody ? CheckPlacement(building, expandedSelection) : PlacementAnswer();
    } catch (const std::exception& error) {
        DBG::Log(error.what(), DBG::SEVERE, DBG::World);
        return {};
    }
}

bool Util::IsInPlayableArea(float radius, engine::Vector3 origin) {
    const int32_t x = World::GamePosToWorldPosX(origin), y = World::GamePosToWorldPosY(origin);
    const int32_t r = engine::RoundTowardZero(radius);
    // Cell 0 is outside and the upper limit is exclusive. With a width of 50 and a radius of 1, x
    // may run from 2 to 48.
    return x - r >= 1 && y - r >= 1 && x + r < World::Width() && y + r < World::Height();
}

// The first entity counts with its list of blocked cells only. If that list is empty, the answer
// is false whatever the other one covers.
bool Util::EntityInBlockedCoordinates(const EntityController& entity, const EntityController& overlapEntity) {
    const auto blocked = entity.GetBlockedCoordinates();
    const auto isBlocked = [&blocked](engine::Vector2 cell) { return std::ranges::count(blocked, cell) > 0; };
    if (overlapEntity.HasGridCodeExclusions())
        return std::ranges::any_of(overlapEntity.GetBlockedCoordinates(), isBlocked);
    // Without exclusions the other entity counts with its full extents, both ends included: startx
    // 3 and endx 4 are two columns.
    const CellRange cells = World::GetEntityExtents(overlapEntity);
    for (int32_t x = cells.startx; x <= cells.endx; ++x)
        for (int32_t y = cells.starty; y <= cells.endy; ++y)
            if (isBlocked({static_cast<float>(x), static_cast<float>(y)})) return true;
    return false;
}

engine::Vector3 Util::EntityClamp(const EntityController& entity, engine::Vector3 src) {
    // An odd footprint has its middle on a whole number, an even one on a half: 2.9 becomes 3 for
    // size 3, but 2.5 for size 2.
    if (entity.GetFootprintSize() % 2 == 1)
        return {std::nearbyint(src.x), std::nearbyint(src.y), std::nearbyint(src.z)};
    return {std::floor(src.x) + 0.5f, std::floor(src.y) + 0.5f, std::floor(src.z)};
}

engine::Color Util::FootprintColor(bool isAllowed) {
    return isAllowed ? engine::Color{0, 1, 0, 1} : engine::Color{1, 0, 0, 1};
}

}  // namespace game
