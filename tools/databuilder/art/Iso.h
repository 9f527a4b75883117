#pragma once
#include <cairo.h>

#include <cmath>
#include <functional>
#include <vector>

#include "art/Colour.h"

namespace databuilder {

// A place in the world: x runs to the lower right, y to the lower left, z up; one cell is 1 × 1.
struct P3 {
    double x = 0, y = 0, z = 0;
    P3 operator+(P3 o) const { return {x + o.x, y + o.y, z + o.z}; }
    P3 operator-(P3 o) const { return {x - o.x, y - o.y, z - o.z}; }
    P3 operator*(double f) const { return {x * f, y * f, z * f}; }
};
struct P2 {
    double x = 0, y = 0;
};

// The ground is seen from above at 47 degrees, as the game projects it: a circle on it is so high for its width.
constexpr double GROUND_FLATNESS = 0.7313537;
constexpr double CELL_WIDTH = 128, CELL_HEIGHT = CELL_WIDTH * GROUND_FLATNESS;  // pixels of a cell's diamond
constexpr double CELL_RISE = 70;                                                // of a cell's length, upright
// The height of a hemispherical dome whose radius is 1. A flatter dome looks like an open tank from above.
constexpr double HALF_BALL = CELL_WIDTH * M_SQRT1_2 / CELL_RISE;

constexpr P2 Project(P3 p) {
    return {(p.x - p.y) * CELL_WIDTH / 2, (p.x + p.y) * CELL_HEIGHT / 2 - p.z * CELL_RISE};
}
P3 Between(P3 a, P3 b, double part);
// How much light a surface with this normal gets: 1 is full, from the upper left.
double LightOn(P3 normal);

enum class Surface { Plain, Rows, Seams, Thatch };

// Draws solids in the world's projection. What is nearer must be drawn later.
class Iso {
  public:
    explicit Iso(cairo_t* pen) : m_pen(pen) {}
    cairo_t* Pen() const { return m_pen; }

    void Path(const std::vector<P3>& points) const;
    // A flat face, seen only from its front (corners clockwise as seen), shaded by its direction.
    bool Face(const std::vector<P3>& points, Rgb colour) const;
    // A roof's plane from its lower edge (a left, b right, as seen) to its upper one, with tiles, seams or straw.
    void Slope(P3 a, P3 b, P3 topB, P3 topA, Rgb colour, Surface surface, int rows) const;
    void Box(P3 low, P3 high, Rgb wall, Rgb top) const;
    void Box(P3 low, P3 high, Rgb colour) const { Box(low, high, colour, colour); }
    void Cylinder(P3 foot, double radius, double height, Rgb wall, Rgb top) const;
    void Cone(P3 foot, double radius, double height, Rgb colour, Surface surface) const;
    void Dome(P3 foot, double radius, double height, Rgb colour) const;
    void Ball(P3 centre, double radius, Rgb colour) const;
    void Beam(P3 from, P3 to, double width, Rgb colour) const;
    // Draws with plain coordinates in cells: right and down from the face's upper left corner.
    void OnLeftWall(P3 upperLeft, const std::function<void(cairo_t*)>& draw) const;
    void OnRightWall(P3 upperLeft, const std::function<void(cairo_t*)>& draw) const;
    // Right is towards the lower right, down towards the lower left.
    void OnGround(P3 corner, const std::function<void(cairo_t*)>& draw) const;
    void OnPlane(P3 corner, P3 right, P3 down, const std::function<void(cairo_t*)>& draw) const;

  private:
    cairo_t* m_pen;
};

// Collects what throws shadows, then lays them softly on the ground.
class Shadows {
  public:
    Shadows(int width, int height, double originX, double originY);
    ~Shadows();
    Shadows(const Shadows&) = delete;
    Shadows& operator=(const Shadows&) = delete;
    void AddBox(P3 low, P3 high);
    void AddRound(P3 foot, double radius, double height);
    void Paint(cairo_t* pen, double strength, int softness);

  private:
    cairo_surface_t* m_surface;
    cairo_t* m_pen;
};

}  // namespace databuilder
