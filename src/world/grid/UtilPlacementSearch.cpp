/*
 * Finds places for entities by trying cells on growing squares, or by walking in from locked land.
 * The FindCanPlaceSpot functions move the entity to one candidate after another and ask the
 * placement check, so they take it as non-const. The functions with Around in their names leave it
 * alone: PickAround gathers the fitting cells of a ring and draws one of them. Both ways share
 * RingCells for the outline of a square. Variants for battles differ in the random function they
 * pass, which keeps their draws in the battle stream.
 */
#include <algorithm>
#include <cmath>
#include <vector>

#include "core/random/UtilRandom.h"
#include "presentation/display/Display.h"
#include "presentation/display/IsoBody.h"
#include "world/entity/EntityController.h"
#include "world/entity/TagQuery.h"
#include "world/grid/UtilGrid.h"
#include "world/grid/UtilPlacement.h"
#include "world/grid/UtilRandomPoints.h"

// Looks for a place where an entity may stand.
namespace game {

namespace {

// The placement check reads the entity's own position, so the entity has to be moved before
// asking. It stays there afterwards, and restoring it is up to the caller. The isobody must exist.
bool FitsAt(EntityController& entity, engine::Vector3 place) {
    entity.isobody->ForcePosition2(place);
    return Util::BuildingPlacementAllowed(entity);
}

constexpr int RINGS_AROUND = 4;

// The outline of the square from (0, 0) to (side, side), column by column.
std::vector<engine::Vector3> RingCells(int side) {
    std::vector<engine::Vector3> cells;
    for (int x = 0; x <= side; ++x)
        for (int y = 0; y <= side; y += x == 0 || x == side ? 1 : side)
            cells.emplace_back(static_cast<float>(x), static_cast<float>(y));
    return cells;
}

// Looks at the outline of a square around the centre, from the side of 2 on.
std::optional<engine::Vector3> SearchRing(EntityController& entity, engine::Vector3 center, int side) {
    // A caravan is judged by the single cell at the place and isn't moved for it. Other entities
    // go through the full check of their footprint.
    const bool isCaravan = entity.HasTag(TagEnum::caravan);
    const engine::Vector3 half = engine::Vector3(1, 1) * (static_cast<float>(side) / 2);
    for (const engine::Vector3 cell : RingCells(side)) {
        // Subtracting half the side centres the square: side 2 around x = 10 covers 9 to 11.
        // Snapping comes last, so that the tested place is exactly the one returned.
        const engine::Vector3 place = Util::EntityClamp(entity, center + cell - half);
        if (isCaravan ? Util::IsPlacementAllowed(place) : FitsAt(entity, place)) return place;
    }
    return std::nullopt;
}

// Goes outward only when a ring has no fitting cell. The result of draw is used as an index, so
// its upper limit must be exclusive. If lastRing is below firstRing, nothing is tried.
template <class Fits>
std::optional<engine::Vector3> PickAround(const EntityController& entity, int firstRing, int lastRing,
                                          int32_t (*draw)(int32_t, int32_t), const Fits& fits) {
    const engine::Bounds bounds = entity.GetBounds();
    for (int ring = firstRing; ring <= lastRing; ++ring) {
        // A footprint 3 wide gives a side of 4 for ring 1, so the cells lie 2 from the middle,
        // just outside the footprint. The width in x serves both axes, which treats the footprint
        // as square.
        const float side = bounds.Size().x + static_cast<float>(ring);
        const engine::Vector3 corner = Util::V2D(bounds.center) - engine::Vector3(side, side) / 2;
        std::vector<engine::Vector3> spots;
        for (const engine::Vector3 cell : RingCells(engine::RoundTowardZero(side)))
            if (const engine::Vector3 spot = Util::ClampV3(corner + cell, 1); fits(spot)) spots.push_back(spot);
        if (!spots.empty()) return spots[static_cast<size_t>(draw(0, static_cast<int32_t>(spots.size())))];
    }
    return std::nullopt;
}

auto PassesFilters(Util::TagFilter filterOuts, Util::TagFilter filterIns) {
    // The lambda copies the spans, not the tags they point to, so the caller's tags must outlive
    // the search.
    return [=](engine::Vector3 spot) { return Util::CheckPositionByTags(spot, filterOuts, filterIns); };
}

}  // namespace

std::optional<engine::Vector3> Util::FindCanPlaceSpot(EntityController& entity, engine::Vector3 start, int radius) {
    if (!entity.isobody) return std::nullopt;
    // Trying places moves the entity, so its position is kept here and put back at the end, found
    // or not. The caller has to move it to the result.
    const engine::Vector3 before = entity.isobody->position();
    std::optional<engine::Vector3> spot;
    const auto search = [&](int firstSide, int lastSide) {
        // Within one pass, all sides around the start come before those around the middle of the
        // map. Once a spot is set, the remaining loops do nothing.
        for (const engine::Vector3 center : {start, engine::Vector3{}})
            for (int side = firstSide; side <= lastSide && !spot; ++side) spot = SearchRing(entity, center, side);
    };
    // With a radius of 10 the first pass uses sides 2 to 10 and the second 11 to 18, which reaches
    // 9 cells out. A near place at the middle of the map therefore wins over a far one at the
    // start.
    search(2, radius);
    search(radius + 1, 2 * radius - 2);  // a large city has room only further out
    entity.isobody->ForcePosition2(before);
    return spot;
}

std::optional<engine::Vector3> Util::FindCanPlaceSpotSpecial(EntityController& entity) {
    constexpr int LARGEST_SIDE = 20;
    constexpr engine::Vector3 DIRECTIONS[] = {{1, 1}, {1, -1}, {-1, 1}, {-1, -1}};
    for (int side = 2; side <= LARGEST_SIDE; ++side)
        for (const engine::Vector3 direction : DIRECTIONS)
            for (const engine::Vector3 cell : RingCells(side)) {
                // The direction shifts the square by half its side. For side 4, {1, 1} covers -2
                // to 2 on both axes, while {1, -1} covers -2 to 2 in x and 2 to 6 in y.
                const engine::Vector3 place = EntityClamp(entity, cell - direction * (static_cast<float>(side) / 2));
                if (FitsAt(entity, place)) return place;
            }
    return std::nullopt;
}

bool Util::IsPlacementAllowed(engine::Vector3 location) {
    const int32_t x = World::GamePosToWorldPosX(location), y = World::GamePosToWorldPosY(location);
    // The diagonal neighbour must be valid too, which keeps the place off the upper border.
    // Validity is tested before the cell itself is looked up.
    return World::IsValid(x, y) && World::IsValid(x + 1, y + 1) && World::IsCompletelyOpenGridSquare(x, y) &&
           !World::HasCode(x, y, World::GridCode::Expansion | World::GridCode::Unplayable);
}

void Util::DoDirectMove(EntityController& entity, engine::Vector3 position, ExpandedSelection expandedSelection) {
    // The move comes first because the check below reads the new position. It is also done when
    // the place is forbidden; then only the colour tells.
    entity.isobody->position(EntityClamp(entity, position));
    if (!entity.display) return;
    entity.display->SetFootprintColor(FootprintColor(BuildingPlacementAllowed(entity, expandedSelection)));
    entity.display->OnMoveStart();
}

bool Util::CheckPositionByTags(engine::Vector3 position, TagFilter filterOuts, TagFilter filterIns) {
    const auto isThere = [position](TagEnum tag) { return GetFirstBuildingByTagByLocation(tag, position) != nullptr; };
    // An empty filter imposes nothing: none_of and all_of are both true for an empty range.
    return std::ranges::none_of(filterOuts, isThere) && std::ranges::all_of(filterIns, isThere);
}

std::optional<engine::Vector3> Util::FindSpotAround(const EntityController& entity, TagFilter filterOuts,
                                                    TagFilter filterIns) {
    return PickAround(entity, 1, RINGS_AROUND, &RandomRange, PassesFilters(filterOuts, filterIns));
}

std::optional<engine::Vector3> Util::FindSpotAroundForBattle(const EntityController& entity, int ring,
                                                             TagFilter filterOuts, TagFilter filterIns) {
    // The same ring is first and last, so there is no fallback to a wider one.
    return PickAround(entity, ring, ring, &RandomRangeForBattle, PassesFilters(filterOuts, filterIns));
}

std::optional<engine::Vector3> Util::FindNSpotsAroundForBattle(const EntityController& entity, TagFilter filterOuts,
                                                               TagFilter filterIns, int rings) {
    return PickAround(entity, 1, rings, &RandomRangeForBattle, PassesFilters(filterOuts, filterIns));
}

std::optional<engine::Vector3> Util::FindVacantAround(const EntityController& entity) {
    return PickAround(entity, 1, RINGS_AROUND, &RandomRange, &IsCompletelyOpenGridSquare);
}

std::optional<engine::Vector3> Util::FindVacantAroundForBattle(const EntityController& entity, int rings) {
    return PickAround(entity, 1, rings, &RandomRangeForBattle, &IsCompletelyOpenGridSquare);
}

// Walks from a locked plot towards the middle of the map, until it leaves the band under the plots' pictures.
std::optional<engine::Vector3> Util::TryToGetDestination() {
    constexpr int MAX_STEPS = 30;
    const auto plots = TagQuery::All(TagEnum::expansion);
    // Has to precede the draw below, which needs at least one plot to index.
    if (plots.IsEmpty()) return GetRandomPointOnPlayableEdge();
    const EntityController& plot = *plots[RandomRange(0, plots.Count())];
    engine::Vector3 place = V2D(GetRandomInBounds(plot.isobody->GetBaseBounds(), 0, 0));
    // The last place seen on the band. It is returned when the next step is off the band. Leaving
    // the world or running out of steps gives nullopt, even if a place was remembered.
    std::optional<engine::Vector3> onBand;
    for (int step = 0; step < MAX_STEPS; ++step) {
        if (!ValidPosInWorld(GetWorldCoordinatesOfPosition(place).XY())) break;
        if (HasGridCode(place, World::GridCode::PartialExpansion))
            onBand = place;
        else if (onBand)
            return onBand;
        // Each step brings both coordinates 1 closer to 0. Near the middle a fraction stays put,
        // as 0.4 goes to -0.6 and back to 0.4, so a walk that gets there is ended by MAX_STEPS.
        for (float* coordinate : {&place.x, &place.y}) {
            if (*coordinate > 0) *coordinate -= 1;
            if (*coordinate < 0) *coordinate += 1;
        }
    }
    return std::nullopt;
}

std::optional<engine::Vector3> Util::TryToGetDestinationArea() {
    std::optional<engine::Vector3> place = TryToGetDestination();
    if (!place) return place;
    // The same condition by which TryToGetDestination chose the map's edge, so it tells where the
    // place came from.
    const bool isOnMapEdge = TagQuery::All(TagEnum::expansion).IsEmpty();
    const float half = static_cast<float>(World::GetHalfGameMapSize());
    const float middle = std::trunc(World::GameCenterOffset().x);
    // A place on the low x edge is moved to the opposite one: with a middle of 0 and a half of 20,
    // -20 becomes 20.
    if (isOnMapEdge && place->x == middle - half) place->x = middle + half;
    for (float* coordinate : {&place->x, &place->y}) {
        if (*coordinate > 0)
            *coordinate += 1;
        else if (isOnMapEdge)
            *coordinate -= 1;
        *coordinate = std::floor(*coordinate + 0.5f) - 0.5f;
    }
    return place;
}

bool Util::CheckIfPosIsBlocked(engine::Vector3 position) {
    return HasGridCode(position, World::GridCode::Blocked);
}

bool Util::CheckIfAreaIsBlocked(engine::Vector3 position, int footprintSize) {
    // Integer division finds the low corner: size 3 around cell 10 starts at 9, size 4 at 8.
    const int32_t x = World::GamePosToWorldPosX(position) - footprintSize / 2;
    const int32_t y = World::GamePosToWorldPosY(position) - footprintSize / 2;
    return World::GetGridCodesInArea(x, y, x + footprintSize, y + footprintSize) & World::GridCode::Blocked;
}

}  // namespace game
