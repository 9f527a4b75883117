#include <algorithm>
#include <cmath>
#include <cstdlib>

#include "core/random/UtilRandom.h"
#include "presentation/display/IsoBody.h"
#include "world/entity/EntityController.h"
#include "world/grid/UtilPlacement.h"

// Looks for a place where an entity may stand.
namespace game {

namespace {

bool FitsAt(EntityController& entity, engine::Vector3 place) {
    entity.isobody->ForcePosition2(place);
    return Util::BuildingPlacementAllowed(entity);
}

// The cells at one distance from the centre, line by line.
std::optional<engine::Vector3> SearchRing(EntityController& entity, engine::Vector3 center, int distance) {
    for (int y = -distance; y <= distance; ++y) {
        const int step = std::abs(y) == distance ? 1 : 2 * distance;
        for (int x = -distance; x <= distance; x += step) {
            const engine::Vector3 offset(static_cast<float>(x), static_cast<float>(y));
            const engine::Vector3 place = Util::EntityClamp(entity, center + offset);
            if (FitsAt(entity, place)) return place;
        }
    }
    return std::nullopt;
}

}  // namespace

std::optional<engine::Vector3> Util::FindCanPlaceSpot(EntityController& entity, engine::Vector3 start, int radius) {
    if (!entity.isobody) return std::nullopt;
    const engine::Vector3 before = entity.isobody->position();
    std::optional<engine::Vector3> spot;
    for (const engine::Vector3 center : {start, engine::Vector3{}})
        for (int distance = 1; distance < radius && !spot; ++distance) spot = SearchRing(entity, center, distance);
    entity.isobody->ForcePosition2(before);
    return spot;
}

engine::Vector3 Util::SquareIntersect(engine::Vector3 source, const engine::Bounds& bounds, float pad,
                                      float randomPercent) {
    const engine::Vector3 direction = source - bounds.center;
    const float spread = randomPercent / 100 * engine::PI;
    const float turn = RandomFloatBetween(0, 2 * spread) - spread;
    const float angle = std::atan2(direction.y, direction.x) + turn;
    const float x = std::cos(angle), y = std::sin(angle);
    const float length = (bounds.extents.x + pad) / std::max(std::abs(x), std::abs(y));
    return bounds.center + engine::Vector3(x, y) * length;
}

}  // namespace game
