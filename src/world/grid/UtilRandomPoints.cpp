#include "world/grid/UtilRandomPoints.h"

#include "config/settings/GlobalVars.h"
#include "core/random/UtilRandom.h"
#include "world/grid/UtilGrid.h"

namespace game {

namespace {

// Sides are counted 0 to 3, or 0 and 1 of the lower half; draw says where along the side.
engine::Vector3 PointOnSide(const engine::Bounds& box, bool bottomHalfOnly, int32_t side, float inset,
                            float (*draw)(float, float)) {
    const engine::Vector3 low = box.Min(), high = box.Max();
    const bool alongX = bottomHalfOnly ? side == 1 : side >= 2;
    const float along = alongX ? draw(low.x + inset, high.x - inset) : draw(low.y + inset, high.y - inset);
    if (bottomHalfOnly) return alongX ? engine::Vector3{along, low.y} : engine::Vector3{low.x, along};
    if (alongX) return {along, side == 2 ? high.y : low.y};
    return {side == 0 ? high.x : low.x, along};
}

engine::Vector3 SpotCloseTo(engine::Vector3 position, float distance, float (*draw)(float, float)) {
    const float dx = draw(-distance, distance);
    const float dy = draw(-distance, distance);
    return {Util::Clamp(position.x, 1) - dx, Util::Clamp(position.y, 1) - dy};
}

}  // namespace

engine::Vector3 Util::RandomSpotCloseTo(engine::Vector3 position, float distance) {
    return SpotCloseTo(position, distance, &RandomFloatBetween);
}

engine::Vector3 Util::RandomSpotCloseToForBattle(engine::Vector3 position, float distance) {
    return SpotCloseTo(position, distance, &RandomFloatBetweenForBattle);
}

engine::Vector3 Util::GetRandomInBounds(const engine::Bounds& box, float xOffset, float yOffset) {
    const float x = RandomFloatBetween(box.Min().x + xOffset, box.Max().x - xOffset);
    const float y = RandomFloatBetween(box.Min().y + yOffset, box.Max().y - yOffset);
    return {x, y, RandomFloatBetween(box.Min().z, box.Max().z)};
}

engine::Vector3 Util::GetRandomPointOnPlayableEdge() {
    const int32_t half = World::GetHalfGameMapSize();
    const int32_t side = RandomRangeInclusive(0, 3);
    const auto along = static_cast<float>(RandomRangeInclusive(-half, half));
    const auto across = static_cast<float>(side % 2 == 0 ? -half : half);
    return World::GameCenterOffset() + (side < 2 ? engine::Vector3(across, along) : engine::Vector3(along, across));
}

engine::Vector3 Util::GetRandomOnBoundsEdge(const engine::Bounds& box, bool bottomHalfOnly) {
    const int32_t side = RandomRangeInclusive(0, bottomHalfOnly ? 1 : 3);
    return PointOnSide(box, bottomHalfOnly, side, box.extents.x * 0.5f, &RandomFloatBetween);
}

engine::Vector3 Util::GetRandomOnBoundsEdgeForBattle(const engine::Bounds& box, bool bottomHalfOnly) {
    const int32_t side = RandomRangeInclusiveForBattle(0, bottomHalfOnly ? 1 : 3);
    return PointOnSide(box, bottomHalfOnly, side, 0, &RandomFloatBetweenForBattle);
}

int32_t Util::AddRewardVariance(int32_t midpoint) {
    const auto variance = static_cast<int32_t>(int64_t{midpoint} * GlobalVars::REWARD_VARIANCE / 100);
    return variance == 0 ? midpoint : RandomRangeInclusive(midpoint - variance, midpoint + variance);
}

}  // namespace game
