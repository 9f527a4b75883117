/*
 * Turns engine vectors, boxes and quadrants into flat points and corner positions for land shapes.
 */
#include "world/land/ExtensionsShapes.h"

#include "core/log/Errors.h"

namespace game::Extensions {

std::vector<engine::Vector2> ToVector2(std::span<const engine::Vector3> vectors) {
    std::vector<engine::Vector2> result;
    result.reserve(vectors.size());
    for (const engine::Vector3& vector : vectors) result.push_back(vector.XY());
    return result;
}

std::array<engine::Vector3, 4> ToCorners(const engine::Bounds& box) {
    const engine::Vector3 min = box.Min(), max = box.Max();
    return {min, engine::Vector3(min.x, max.y, 0), max, engine::Vector3(max.x, min.y, 0)};
}

engine::Vector2 GetPosition(Quadrant quadrant) {
    // Quadrants sit half a dimension away on both axes: with Dimensions of 10 by 10, One is at (5,
    // -5) and Three at (-5, 5).
    const engine::Vector2 half = ExpansionDisplayQuadrant::Dimensions.XY() * 0.5f;
    switch (quadrant) {
        case Quadrant::One:
            return {half.x, -half.y};
        case Quadrant::Two:
            return half;
        case Quadrant::Three:
            return {-half.x, half.y};
        case Quadrant::Four:
            return -half;
    }
    // Reached only by a value outside the four above.
    ThrowArgumentOutOfRange("quadrant");
}

}  // namespace game::Extensions
