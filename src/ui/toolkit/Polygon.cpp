/*
 * Tests polygons for overlap by looking for a separating axis. For each edge of both polygons, the
 * two shapes are projected onto the edge's normal, and a gap between the shadows on one axis
 * proves them apart.
 */
#include "ui/toolkit/Polygon.h"

#include <algorithm>
#include <utility>

namespace game {
namespace {

struct Interval {
    float min, max;
};

Interval Project(const Polygon& polygon, engine::Vector2 axis) {
    const auto along = [axis](engine::Vector2 point) { return point.x * axis.x + point.y * axis.y; };
    if (polygon.Vertices.empty()) return {0, 0};
    Interval shadow{along(polygon.Vertices.front()), along(polygon.Vertices.front())};
    for (const engine::Vector2 vertex : polygon.Vertices) {
        shadow.min = std::min(shadow.min, along(vertex));
        shadow.max = std::max(shadow.max, along(vertex));
    }
    return shadow;
}

bool IsGapAcross(engine::Vector2 edge, const Polygon& a, const Polygon& b) {
    const float length = edge.Length();
    // An edge of length 0 gives a zero axis instead of a division by zero. Both shadows are then
    // {0, 0}, so it separates nothing.
    const engine::Vector2 axis = length > 0 ? engine::Vector2{-edge.y / length, edge.x / length} : engine::Vector2{};
    const Interval left = Project(a, axis), right = Project(b, axis);
    // Shadows 0 to 2 and 2 to 4 leave a gap of 0, which isn't above 0, so touching counts as
    // colliding.
    return (left.min < right.min ? right.min - left.max : left.min - right.max) > 0;
}

}  // namespace

Polygon::Polygon(std::vector<engine::Vector2> vertices) : Vertices(std::move(vertices)) {
    // The modulo closes the ring: with 3 vertices, the edge at i = 2 runs to vertex 0. Edges don't
    // follow later changes to Vertices.
    for (size_t i = 0; i < Vertices.size(); ++i) Edges.push_back(Vertices[(i + 1) % Vertices.size()] - Vertices[i]);
}

bool Polygon::CollidesWith(const Polygon& other) const {
    const auto separates = [&](engine::Vector2 edge) { return IsGapAcross(edge, *this, other); };
    return std::ranges::none_of(Edges, separates) && std::ranges::none_of(other.Edges, separates);
}

bool Polygon::Equals(const Polygon& other) const {
    constexpr float SAME = 1e-5f;
    return std::ranges::equal(Vertices, other.Vertices,
                              [](engine::Vector2 a, engine::Vector2 b) { return (a - b).Length() < SAME; });
}

}  // namespace game
