/*
 * Draws random points in boxes, on their edges, near a position and along the border of the map,
 * and varies reward amounts. The geometry sits in helpers that receive the random function as a
 * pointer, so a general function and its battle counterpart can share it. A battle function must
 * pass battle draws all the way down, including the one that picks the area or the side. Each draw
 * advances its stream, so changing the number or order of draws changes the results that follow.
 */
#include "world/grid/UtilRandomPoints.h"

#include "config/settings/BattleSettings.h"
#include "core/log/DBG.h"
#include "core/random/UtilRandom.h"
#include "presentation/display/IsoBody.h"
#include "world/entity/EntityController.h"
#include "world/entity/TagQuery.h"
#include "world/grid/UtilGrid.h"

namespace game {

namespace {

// Sides are counted 0 to 3, or 0 and 1 of the lower half; draw says where along the side.
engine::Vector3 PointOnSide(const engine::Bounds& box, bool bottomHalfOnly, int32_t side, float inset,
                            float (*draw)(float, float)) {
    const engine::Vector3 low = box.Min(), high = box.Max();
    // With the lower half, side 0 is the low x edge and 1 the low y edge. Otherwise 0 and 1 are
    // the high and low x edges, 2 and 3 the high and low y edges.
    const bool alongX = bottomHalfOnly ? side == 1 : side >= 2;
    // The inset is cut off at both ends: an edge from 0 to 4 with an inset of 1 leaves 1 to 3. It
    // must not exceed half the edge, or the limits change places.
    const float along = alongX ? draw(low.x + inset, high.x - inset) : draw(low.y + inset, high.y - inset);
    if (bottomHalfOnly) return alongX ? engine::Vector3{along, low.y} : engine::Vector3{low.x, along};
    if (alongX) return {along, side == 2 ? high.y : low.y};
    return {side == 0 ? high.x : low.x, along};
}

engine::Vector3 SpotCloseTo(engine::Vector3 position, float distance, float (*draw)(float, float)) {
    // Separate statements fix the order of the draws, x before y, so the same state of the stream
    // gives the same spot.
    const float dx = draw(-distance, distance);
    const float dy = draw(-distance, distance);
    return {Util::Clamp(position.x, 1) - dx, Util::Clamp(position.y, 1) - dy};
}

engine::Vector3 PointInBox(const engine::Bounds& box, float xOffset, float yOffset, float (*draw)(float, float)) {
    const float x = draw(box.Min().x + xOffset, box.Max().x - xOffset);
    const float y = draw(box.Min().y + yOffset, box.Max().y - yOffset);
    // The offsets don't apply to z. It takes a third draw even when the box is flat.
    return {x, y, draw(box.Min().z, box.Max().z)};
}

using IntegerDraw = int32_t (*)(int32_t, int32_t);

std::optional<engine::Bounds> PickArea(TagEnum tag, IntegerDraw draw) {
    const auto areas = TagQuery::AllAlive(tag);
    // Returns before drawing, as there is nothing to index. The stream isn't advanced in this
    // case.
    if (areas.empty()) return std::nullopt;
    // The size is passed as an exclusive limit. The chosen entity must have an isobody.
    return areas[static_cast<size_t>(draw(0, static_cast<int32_t>(areas.size())))]->isobody->GetBaseBounds();
}

std::optional<engine::Bounds> PickSpawnArea(IntegerDraw draw) {
    const auto area = PickArea(TagEnum::spawn_area, draw);
    if (!area) DBG::Log("No spawnable areas found returning 0,0");
    return area;
}

engine::Vector3 PointOnMapSide(int32_t side, float halfSize, float along) {
    // Even sides are the low ones. Sides 0 and 1 fix x, 2 and 3 fix y: side 3 with a half size of
    // 20 and 5 along it gives (5, 20) from the map's centre.
    const float across = side % 2 == 0 ? -halfSize : halfSize;
    return World::GameCenterOffset() + (side < 2 ? engine::Vector3(across, along) : engine::Vector3(along, across));
}

engine::Vector3 PointOnPlayableEdge(IntegerDraw drawInclusive) {
    const int32_t half = World::GetHalfGameMapSize();
    const int32_t side = drawInclusive(0, 3);
    // Both limits are included, so the corners can come up: a half of 20 allows the 41 whole
    // numbers from -20 to 20.
    return PointOnMapSide(side, static_cast<float>(half), static_cast<float>(drawInclusive(-half, half)));
}

float HalfWorldEdge() {
    // Half a cell inside the playable edge: 20 gives 19.5.
    return static_cast<float>(World::GetHalfGameMapSize()) - 0.5f;
}

}  // namespace

engine::Vector3 Util::RandomSpotCloseTo(engine::Vector3 position, float distance) {
    return SpotCloseTo(position, distance, &RandomFloatBetween);
}

engine::Vector3 Util::RandomSpotCloseToForBattle(engine::Vector3 position, float distance) {
    return SpotCloseTo(position, distance, &RandomFloatBetweenForBattle);
}

engine::Vector3 Util::GetRandomInBounds(const engine::Bounds& box, float xOffset, float yOffset) {
    return PointInBox(box, xOffset, yOffset, &RandomFloatBetween);
}

engine::Vector3 Util::GetRandomInBoundsForBattle(const engine::Bounds& box) {
    return PointInBox(box, 0, 0, &RandomFloatBetweenForBattle);
}

engine::Vector3 Util::GetInBoundsInFile(const engine::Bounds& box, int32_t, int32_t) {
    return GetRandomInBounds(box, 0, 0);
}

engine::Vector3 Util::GetRandomPointInSpawnableArea() {
    const auto area = PickSpawnArea(&RandomRange);
    return area ? GetRandomInBounds(*area, 0, 0) : engine::Vector3();
}

engine::Vector3 Util::GetRandomPointInSpawnableAreaForBattle() {
    const auto area = PickSpawnArea(&RandomRangeForBattle);
    return area ? GetRandomInBoundsForBattle(*area) : engine::Vector3();
}

engine::Vector3 Util::GetRandomPointOnSpawnableAreaEdge() {
    const auto area = PickSpawnArea(&RandomRange);
    return area ? GetRandomOnBoundsEdge(*area, false) : engine::Vector3();
}

engine::Vector3 Util::GetRandomPointOnSpawnableAreaEdgeForBattle() {
    const auto area = PickSpawnArea(&RandomRangeForBattle);
    return area ? GetRandomOnBoundsEdgeForBattle(*area, false) : engine::Vector3();
}

engine::Vector3 Util::GetRandomPointInExpansionArea() {
    const auto area = PickArea(TagEnum::expansion, &RandomRange);
    // Without locked land the fallback is silent and takes its draws from the same general stream.
    return area ? GetRandomInBounds(*area, 0, 0) : GetRandomPointOnPlayableEdge();
}

engine::Vector3 Util::GetRandomPointOnPlayableEdge() {
    return PointOnPlayableEdge(&RandomRangeInclusive);
}

engine::Vector3 Util::GetRandomPointOnPlayableEdgeForBattle() {
    return PointOnPlayableEdge(&RandomRangeInclusiveForBattle);
}

engine::Vector3 Util::GetRandomPointOnWorldEdge() {
    const int32_t side = RandomRangeInclusive(0, 3);
    return PointOnMapSide(side, HalfWorldEdge(), RandomFloatBetween(-HalfWorldEdge(), HalfWorldEdge()));
}

engine::Vector3 Util::GetRandomPointOnWorldEdgeForBattle() {
    // Battles use whole numbers along the side: 19.5 is cut to 19, and the exclusive upper limit
    // leaves -19 to 18. The distance of the side itself remains 19.5.
    const auto half = static_cast<int32_t>(HalfWorldEdge());
    const int32_t side = RandomRangeInclusiveForBattle(0, 3);
    return PointOnMapSide(side, HalfWorldEdge(), static_cast<float>(RandomRangeForBattle(-half, half)));
}

engine::Vector3 Util::GetRandomOnFrontEdgeForBattle(const engine::Bounds& box) {
    const int32_t side = RandomRangeInclusiveForBattle(0, 1);
    // The drawn number is reversed: 0 selects the low y edge and 1 the low x edge. Dropping the
    // subtraction would swap the edges for the same draw.
    return PointOnSide(box, true, 1 - side, 0, &RandomFloatBetweenForBattle);
}

engine::Vector3 Util::GetRandomOnBoundsEdge(const engine::Bounds& box, bool bottomHalfOnly) {
    const int32_t side = RandomRangeInclusive(0, bottomHalfOnly ? 1 : 3);
    // The inset comes from the x extent for all sides, which suits square boxes. An extent of 2
    // gives an inset of 1.
    return PointOnSide(box, bottomHalfOnly, side, box.extents.x * 0.5f, &RandomFloatBetween);
}

engine::Vector3 Util::GetRandomOnBoundsEdgeForBattle(const engine::Bounds& box, bool bottomHalfOnly) {
    const int32_t side = RandomRangeInclusiveForBattle(0, bottomHalfOnly ? 1 : 3);
    return PointOnSide(box, bottomHalfOnly, side, 0, &RandomFloatBetweenForBattle);
}

int32_t Util::AddRewardVariance(int32_t midpoint) {
    // The product is formed in 64 bits because a large midpoint could overflow 32. Division
    // truncates: at 10 percent, 105 varies by 10 and gives 95 to 115, while 9 varies by 0 and is
    // returned without a draw.
    const auto variance = static_cast<int32_t>(int64_t{midpoint} * GlobalVars::REWARD_VARIANCE / 100);
    return variance == 0 ? midpoint : RandomRangeInclusive(midpoint - variance, midpoint + variance);
}

}  // namespace game
