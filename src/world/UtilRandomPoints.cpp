/*
 * Draws random points on the edge of a box and random reward amounts around a midpoint.
 */
#include "world/UtilRandomPoints.h"

#include "config/GlobalVars.h"
#include "core/UtilRandom.h"

namespace game {

engine::Vector3 Util::GetRandomOnBoundsEdge(const engine::Bounds& box, bool bottomHalfOnly) {
    const engine::Vector3 low = box.Min(), high = box.Max();
    // Half of extents.x shortens the x and y sides alike, which keeps points away from the
    // corners.
    const float inset = box.extents.x * 0.5f;
    const int32_t side = RandomRangeInclusive(0, bottomHalfOnly ? 1 : 3);
    const bool alongX = bottomHalfOnly ? side == 1 : side >= 2;
    const float along =
        alongX ? RandomFloatBetween(low.x + inset, high.x - inset) : RandomFloatBetween(low.y + inset, high.y - inset);
    if (bottomHalfOnly) return alongX ? engine::Vector3{along, low.y} : engine::Vector3{low.x, along};
    if (alongX) return {along, side == 2 ? high.y : low.y};
    return {side == 0 ? high.x : low.x, along};
}

int32_t Util::AddRewardVariance(int32_t midpoint) {
    // Multiplied in 64 bits so that the product can't overflow. The division truncates, and a
    // share below one leaves the midpoint as it is.
    const auto variance = static_cast<int32_t>(int64_t{midpoint} * GlobalVars::REWARD_VARIANCE / 100);
    return variance == 0 ? midpoint : RandomRangeInclusive(midpoint - variance, midpoint + variance);
}

}  // namespace game
