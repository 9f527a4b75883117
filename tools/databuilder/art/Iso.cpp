/*
 * Draws simple solids in a slanted view from above, and the shadows they throw on the ground.
 * Points are given in cells, with z up and x and y both running towards the viewer, and Project
 * turns them into pixels. Flat solids are built from Face, which drops sides turned away and
 * shades the rest by LightOn; round ones are drawn as ovals with gradients. Nothing sorts by
 * depth, so callers must draw from back to front. Shadows gathers outlines in a mask of its own,
 * which Paint then softens and lays on the picture in one go.
 */
#include "art/Iso.h"

#include <algorithm>
#include <cmath>

#include "art/Drawing.h"

namespace databuilder {
namespace {

// Swapping a and b turns the result round, so the order of a face's points decides which way it
// looks.
P3 Cross(P3 a, P3 b) {
    return {a.y * b.z - a.z * b.y, a.z * b.x - a.x * b.z, a.x * b.y - a.y * b.x};
}

// Where a point's shadow falls, for each cell of height.
constexpr P3 SHADOW_FALL{0.42, -0.10, 0};

}  // namespace

// part 0 gives a and 1 gives b; values outside that range are not held back and run past the ends.
P3 Between(P3 a, P3 b, double part) {
    return a + (b - a) * part;
}

// Returns a factor for Lit. The light comes from above and the left front: a top (0, 0, 1) gets
// 0.98, the left wall (0, 1, 0) 0.94 and the right wall (1, 0, 0) the floor of 0.75, since its dot
// product is negative. The normal need not have length 1; one of length zero has no direction and
// gets a neutral 1 instead of a division by zero.
double LightOn(P3 normal) {
    const double length = std::sqrt(normal.x * normal.x + normal.y * normal.y + normal.z * normal.z);
    if (length == 0) return 1;
    const double dot = (-0.22 * normal.x + 0.62 * normal.y + 0.75 * normal.z) / length;
    return 0.75 + 0.31 * std::max(0.0, dot);
}

// Only sets the pen's path, closed, and leaves filling, stroking or clipping to the caller.
void Iso::Path(const std::vector<P3>& points) const {
    cairo_new_path(m_pen);
    for (const auto& point : points) {
        const P2 at = Project(point);
        cairo_line_to(m_pen, at.x, at.y);
    }
    cairo_close_path(m_pen);
}

// Needs at least three points, in clockwise order as seen on the screen from outside. The first
// three alone give the normal and the visibility test, so the points should lie in one plane.
// Returns false, with nothing drawn, for a face seen from behind or edge-on.
bool Iso::Face(const std::vector<P3>& points, Rgb colour) const {
    const P3 normal = Cross(points[1] - points[0], points[2] - points[0]);
    const P2 a = Project(points[0]), b = Project(points[1]), c = Project(points[2]);
    if ((b.x - a.x) * (c.y - a.y) - (b.y - a.y) * (c.x - a.x) <= 0) return false;
    Path(points);
    const Rgb lit = Lit(colour, LightOn(normal));
    FillAndKeep(m_pen, lit);
    Stroke(m_pen, lit, 0.9);  // closes the hairline between neighbouring faces
    return true;
}

// a and b are the lower corners, topA and topB the upper ones above them. rows sets how dense the
// pattern is; with rows 4, Rows draws 3 cross lines, and Seams draws 7 lines from eaves to ridge.
void Iso::Slope(P3 a, P3 b, P3 topB, P3 topA, Rgb colour, Surface surface, int rows) const {
    const P3 edge = topB - topA;
    // When both upper corners meet, the roof side is a triangle. As a four-sided face its first
    // two points would be equal, its area would come out as zero, and Face would drop it.
    const bool pointed = std::abs(edge.x) + std::abs(edge.y) + std::abs(edge.z) < 1e-6;
    if (!Face(pointed ? std::vector<P3>{topA, b, a} : std::vector<P3>{topA, topB, b, a}, colour)) return;
    cairo_save(m_pen);
    // Pattern and edge lines are clipped to the slope, so of a stroke along the outline only the
    // inner half shows: the eaves' 5 pixels appear as 2.5.
    Path({topA, topB, b, a});
    cairo_clip(m_pen);
    const auto line = [&](P3 from, P3 to, Rgb tint, double width) {
        const P2 p = Project(from), q = Project(to);
        cairo_move_to(m_pen, p.x, p.y);
        cairo_line_to(m_pen, q.x, q.y);
        Stroke(m_pen, tint, width);
    };
    if (surface == Surface::Rows || surface == Surface::Thatch) {
        const bool straw = surface == Surface::Thatch;
        for (int i = 1; i < rows; i++) {
            const double part = double(i) / rows;
            line(Between(a, topA, part), Between(b, topB, part), Fade(BLACK, straw ? 0.13 : 0.10), straw ? 3 : 1.6);
            // The light line sits slightly nearer the eaves than the dark one, as part counts
            // upwards from a and b.
            if (!straw) line(Between(a, topA, part - 0.02), Between(b, topB, part - 0.02), Fade(WHITE, 0.09), 1.4);
        }
        for (int row = 0; row < rows; row++)
            for (int i = 1; i < rows * 3; i++) {
                // Odd rows are moved by half a joint, like laid tiles: with rows 4 there are 12
                // columns, and the first joint is at 1/12 in row 0 and 1.5/12 in row 1. Straw
                // marks cover 0.6 of a row's height, tile joints all of it.
                const double along = (i + (row % 2) * 0.5) / (rows * 3), low = double(row) / rows;
                const double high = low + (straw ? 0.6 : 1.0) / rows;
                line(Between(Between(a, b, along), Between(topA, topB, along), low),
                     Between(Between(a, b, along), Between(topA, topB, along), high), Fade(BLACK, straw ? 0.10 : 0.05),
                     1.2);
            }
    }
    if (surface == Surface::Seams)
        for (int i = 1; i < rows * 2; i++)
            line(Between(a, b, i / (rows * 2.0)), Between(topA, topB, i / (rows * 2.0)), Fade(BLACK, 0.12), 1.4);
    line(a, b, Fade(BLACK, 0.22), 5);  // the eaves' own edge
    line(topA, a, Fade(WHITE, 0.22), 2.4);
    line(topA, topB, Fade(WHITE, 0.25), 3);
    cairo_restore(m_pen);
}

// Draws the left wall, the right wall and the top, the three sides this view can show. low must be
// below high on each axis, since a swapped pair reverses the points and Face drops those sides. At
// height zero the walls vanish and the top remains.
void Iso::Box(P3 low, P3 high, Rgb wall, Rgb top) const {
    Face({{low.x, high.y, high.z}, {high.x, high.y, high.z}, {high.x, high.y, low.z}, {low.x, high.y, low.z}}, wall);
    Face({{high.x, high.y, high.z}, {high.x, low.y, high.z}, {high.x, low.y, low.z}, {high.x, high.y, low.z}}, wall);
    Face({{low.x, low.y, high.z}, {high.x, low.y, high.z}, {high.x, high.y, high.z}, {low.x, high.y, high.z}}, top);
}

void Iso::Cylinder(P3 foot, double radius, double height, Rgb wall, Rgb top) const {
    const P2 low = Project(foot), high = Project(foot + P3{0, 0, height});
    // A ground circle reaches farthest sideways along the diagonal of a cell, hence the sqrt(0.5);
    // GROUND_FLATNESS then squashes it into the oval seen from this angle.
    const double rx = radius * CELL_WIDTH * std::sqrt(0.5), ry = rx * GROUND_FLATNESS;
    cairo_new_path(m_pen);
    cairo_save(m_pen);
    cairo_translate(m_pen, low.x, low.y);
    cairo_scale(m_pen, rx, ry);
    // Traces the front half of the foot's oval, from right to left. The scaling is undone before
    // the straight sides are added, and restoring the pen does not drop the path. The radius must
    // be above zero, as scaling by zero puts cairo in an error state.
    cairo_arc(m_pen, 0, 0, 1, 0, M_PI);
    cairo_restore(m_pen);
    cairo_line_to(m_pen, high.x - rx, high.y);
    cairo_line_to(m_pen, high.x + rx, high.y);
    cairo_close_path(m_pen);
    cairo_pattern_t* round = cairo_pattern_create_linear(low.x - rx, 0, low.x + rx, 0);
    for (int i = 0; i <= 8; i++) {
        const double angle = M_PI * (1 - i / 8.0);  // from the left edge over the front to the right one
        const double side = std::cos(angle), front = std::sin(angle);
        // side and front are turned back into ground directions: straight ahead is (1, 1, 0) and
        // the left edge (-1, 1, 0). The stops are even in angle, so they crowd towards the edges,
        // where the wall curves away: i 0, 2 and 4 land at 0, 0.15 and 0.5.
        const Rgb lit = Lit(wall, LightOn({front + side, front - side, 0}));
        cairo_pattern_add_color_stop_rgba(round, (1 + side) / 2, lit.r, lit.g, lit.b, lit.a);
    }
    cairo_set_source(m_pen, round);
    cairo_fill(m_pen);
    cairo_pattern_destroy(round);
    // The top goes last to cover the straight upper edge of the wall.
    Oval(m_pen, high.x, high.y, rx, ry, Lit(top, LightOn({0, 0, 1})));
}

void Iso::Cone(P3 foot, double radius, double height, Rgb colour, Surface surface) const {
    constexpr int SIDES = 24;
    const P3 tip = foot + P3{0, 0, height};
    const auto rim = [&](int i) {
        const double angle = 2 * M_PI * i / SIDES;
        return foot + P3{std::cos(angle) * radius, std::sin(angle) * radius, 0};
    };
    // Face leaves out the triangles at the back. The ones left do not overlap, so their order does
    // not matter.
    for (int i = 0; i < SIDES; i++) Face({tip, rim(i), rim(i + 1)}, colour);
    if (surface == Surface::Plain) return;
    // From -3 to 9 these are the rim points from -45 to 135 degrees, the half that faces the
    // viewer along 45 degrees.
    for (int i = -SIDES / 8; surface == Surface::Thatch && i <= SIDES * 3 / 8; i++) {
        Path({Between(tip, rim(i), 0.15), rim(i)});
        Stroke(m_pen, Fade(BLACK, 0.09), 1.4);
    }
    // Rings at fifths of the way down: row 2 has 0.4 of the radius and sits at 0.6 of the height.
    // The arcs stop 0.1 short of both ends to stay off the outline.
    for (int row = 1; row < 5; row++) {
        const double part = row / 5.0, rx = radius * part * CELL_WIDTH * std::sqrt(0.5);
        const P2 at = Project(foot + P3{0, 0, height * (1 - part)});
        cairo_save(m_pen);
        cairo_translate(m_pen, at.x, at.y);
        cairo_scale(m_pen, 1, GROUND_FLATNESS);
        cairo_arc(m_pen, 0, 0, rx, 0.1, M_PI - 0.1);
        // Undoing the squash before the stroke keeps the line equally thick all along the ring.
        cairo_restore(m_pen);
        Stroke(m_pen, Fade(BLACK, 0.12), 1.6);
    }
}

// The outline joins two arcs: the upper one runs from the left over the top to the right, the
// lower one back along the front of the foot. They meet because both use rx. Radius and height
// must be above zero for the scaling.
void Iso::Dome(P3 foot, double radius, double height, Rgb colour) const {
    const P2 at = Project(foot);
    const double rx = radius * CELL_WIDTH * std::sqrt(0.5), rise = height * CELL_RISE;
    cairo_new_path(m_pen);
    cairo_save(m_pen);
    cairo_translate(m_pen, at.x, at.y);
    cairo_save(m_pen);
    cairo_scale(m_pen, rx, rise);
    cairo_arc(m_pen, 0, 0, 1, M_PI, 2 * M_PI);
    cairo_restore(m_pen);
    cairo_scale(m_pen, rx, rx * GROUND_FLATNESS);
    cairo_arc(m_pen, 0, 0, 1, 0, M_PI);
    cairo_restore(m_pen);
    cairo_pattern_t* light = cairo_pattern_create_radial(at.x - rx * 0.4, at.y - rise * 0.6, rx * 0.1, at.x - rx * 0.1,
                                                         at.y - rise * 0.2, rx * 1.25);
    const Rgb bright = Lit(colour, 1.18), middle = Lit(colour, 0.98), dark = Lit(colour, 0.68);
    cairo_pattern_add_color_stop_rgba(light, 0, bright.r, bright.g, bright.b, bright.a);
    cairo_pattern_add_color_stop_rgba(light, 0.45, middle.r, middle.g, middle.b, middle.a);
    cairo_pattern_add_color_stop_rgba(light, 1, dark.r, dark.g, dark.b, dark.a);
    cairo_set_source(m_pen, light);
    cairo_fill(m_pen);
    cairo_pattern_destroy(light);
}

void Iso::Ball(P3 centre, double radius, Rgb colour) const {
    const P2 at = Project(centre);
    // The radius is measured by the height of a cell, not its width, and the ball stays a true
    // circle.
    const double r = radius * CELL_RISE;
    Disc(m_pen, at.x, at.y, r, Lit(colour, 0.72));
    cairo_save(m_pen);
    // Without the clip the lighter discs, moved up and left, would stick out: the first reaches
    // about 1.26 r from the centre. What they leave uncovered is the shade at the lower right.
    cairo_arc(m_pen, at.x, at.y, r, 0, 2 * M_PI);
    cairo_clip(m_pen);
    Disc(m_pen, at.x - r * 0.22, at.y - r * 0.26, r * 0.92, colour);
    Disc(m_pen, at.x - r * 0.36, at.y - r * 0.42, r * 0.45, Lit(colour, 1.12));
    cairo_restore(m_pen);
}

void Iso::Beam(P3 from, P3 to, double width, Rgb colour) const {
    const P2 a = Project(from), b = Project(to);
    cairo_new_path(m_pen);
    cairo_move_to(m_pen, a.x, a.y);
    cairo_line_to(m_pen, b.x, b.y);
    // One path is stroked twice, first at full width in the dark tone, then at 0.55 of it in the
    // colour, so dark edges remain.
    StrokeAndKeep(m_pen, Lit(colour, 0.72), width * CELL_RISE);
    cairo_save(m_pen);
    cairo_translate(m_pen, -width * CELL_RISE * 0.18, 0);
    Stroke(m_pen, colour, width * CELL_RISE * 0.55);
    cairo_restore(m_pen);
}

// Gives draw a pen whose units are cells on the plane, with (0, 0) at corner. right and down are
// projected as directions, which needs a projection that maps zero to zero. Line widths are in
// cells as well and are slanted along with the plane. The old path is cleared because cairo_save
// does not put it aside.
void Iso::OnPlane(P3 corner, P3 right, P3 down, const std::function<void(cairo_t*)>& draw) const {
    const P2 o = Project(corner), u = Project(right), v = Project(down);
    cairo_save(m_pen);
    cairo_new_path(m_pen);
    const cairo_matrix_t matrix{u.x, u.y, v.x, v.y, o.x, o.y};
    cairo_transform(m_pen, &matrix);
    draw(m_pen);
    cairo_restore(m_pen);
}

// The point (2, 0.5) in draw lies 2 cells along x and half a cell below upperLeft.
void Iso::OnLeftWall(P3 upperLeft, const std::function<void(cairo_t*)>& draw) const {
    OnPlane(upperLeft, {1, 0, 0}, {0, 0, -1}, draw);
}
// Rightwards on this wall means falling y, so corner is the end nearest the viewer.
void Iso::OnRightWall(P3 upperLeft, const std::function<void(cairo_t*)>& draw) const {
    OnPlane(upperLeft, {0, -1, 0}, {0, 0, -1}, draw);
}
void Iso::OnGround(P3 corner, const std::function<void(cairo_t*)>& draw) const {
    OnPlane(corner, {1, 0, 0}, {0, 1, 0}, draw);
}

// An A8 surface stores coverage without colour; Paint adds that later. The origin should match the
// picture's, because the mask is laid on pixel by pixel. The pen is made from m_surface, so that
// member has to be declared first.
Shadows::Shadows(int width, int height, double originX, double originY)
    : m_surface(cairo_image_surface_create(CAIRO_FORMAT_A8, width, height)), m_pen(cairo_create(m_surface)) {
    cairo_translate(m_pen, originX, originY);
}

Shadows::~Shadows() {
    cairo_destroy(m_pen);
    cairo_surface_destroy(m_surface);
}

// Sweeps the ground outline from where the bottom's shadow falls to where the top's does. A box
// from z 0 to 2 moves by (0.84, -0.20) in 12 steps; one that floats starts away from its foot. The
// copies are opaque, so overlaps do not get darker.
void Shadows::AddBox(P3 low, P3 high) {
    const P3 from = SHADOW_FALL * low.z, to = SHADOW_FALL * high.z;
    const Iso iso(m_pen);
    constexpr int STEPS = 12;  // many thin copies make the swept outline
    for (int i = 0; i <= STEPS; i++) {
        const P3 shift = Between(from, to, double(i) / STEPS);
        iso.Path({P3{low.x, low.y, 0} + shift, P3{high.x, low.y, 0} + shift, P3{high.x, high.y, 0} + shift,
                  P3{low.x, high.y, 0} + shift});
        Fill(m_pen, BLACK);
    }
}

// The same sweep with ovals; foot.z counts towards the shift and not towards the place on the
// ground.
void Shadows::AddRound(P3 foot, double radius, double height) {
    const double rx = radius * CELL_WIDTH * std::sqrt(0.5);
    for (int i = 0; i <= 12; i++) {
        const P2 at = Project(P3{foot.x, foot.y, 0} + SHADOW_FALL * (foot.z + height * i / 12.0));
        Oval(m_pen, at.x, at.y, rx, rx * GROUND_FLATNESS, BLACK);
    }
}

// Call this after the shapes have been added and before drawing what stands on the ground. The
// blur works on the stored mask, so a second call would soften it again.
void Shadows::Paint(cairo_t* pen, double strength, int softness) {
    Blur(m_surface, softness);
    cairo_save(pen);
    // The mask already contains the origin's shift, so the target's own transform must not move it
    // a second time.
    cairo_identity_matrix(pen);
    SetColour(pen, Fade(Hex(0x1c2230), strength));
    cairo_mask_surface(pen, m_surface, 0, 0);
    cairo_restore(pen);
}

}  // namespace databuilder
