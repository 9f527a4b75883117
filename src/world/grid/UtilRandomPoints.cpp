#include "world/grid/UtilRandomPoints.h"

#include "config/settings/GlobalVars.h"
#include "core/random/UtilRandom.h"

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

}  // namespace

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
