#pragma once

#include <vector>

#include "engine/Math.h"

namespace game {

// A polygon in the plane, its points in order around it.
class Polygon {
  public:
    Polygon() = default;
    explicit Polygon(std::vector<engine::Vector2> vertices);

    // Whether they overlap or touch; exact for convex polygons.
    bool CollidesWith(const Polygon& other) const;
    // The same points in the same order.
    bool Equals(const Polygon& other) const;

    std::vector<engine::Vector2> Vertices;
    std::vector<engine::Vector2> Edges;  // each from a vertex to the next
};

}  // namespace game
