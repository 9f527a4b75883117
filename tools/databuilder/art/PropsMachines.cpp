/*
 * Draws machines, vehicles and technical fittings, one function for each name in the table at the
 * end. Measures are mostly fractions of the natural size, multiplied by the plan's size and added
 * to its point; some details are painted in the pen's own units at a projected point. Nothing here
 * sorts parts by depth, so the order of calls makes the picture: larger x and y lie nearer the
 * viewer. Moving parts take their position from the phase alone, and phases 0 and 1 look the same,
 * so a cycle closes without a jump.
 */
#include <cmath>

#include "art/Drawing.h"
#include "art/Props.h"

namespace databuilder {
namespace {

constexpr Rgb STEEL = Hex(0x8b95a1), DARK_STEEL = Hex(0x4d5661), WOOD = Hex(0xa87444), CONCRETE = Hex(0xc5c2ba),
              RED = Hex(0xc8452f);

// A tower of four legs with braces.
void Lattice(const Iso& iso, P3 at, double foot, double top, double height, double width, Rgb colour) {
    // Part runs from 0 at the foot to 1 at the top, and the half width shrinks evenly with it:
    // from 0.3 to 0.06 it is 0.18 halfway up. The remainder lets side 3 ask for corner 4 and get
    // corner 0, which closes the ring.
    const auto corner = [&](int i, double part) {
        const double r = foot + (top - foot) * part;
        constexpr double SIGNS[][2] = {{-1, -1}, {1, -1}, {1, 1}, {-1, 1}};
        return at + P3{SIGNS[i % 4][0] * r, SIGNS[i % 4][1] * r, height * part};
    };
    constexpr int STOREYS = 4;
    // Side 0 joins the two corners with small y and side 3 the two with small x; both face away
    // from the viewer. Each storey gets one diagonal and one bar along its upper edge.
    for (const int side : {0, 3, 1, 2})  // the back first
        for (int s = 0; s < STOREYS; s++) {
            const double low = double(s) / STOREYS, high = double(s + 1) / STOREYS;
            iso.Beam(corner(side, low), corner(side + 1, high), width * 0.5, Lit(colour, 0.9));
            iso.Beam(corner(side, high), corner(side + 1, high), width * 0.6, colour);
        }
    // Legs come last to cover the ends of the braces, corner 0 at the back first and corner 2 at
    // the front last.
    for (const int leg : {0, 1, 3, 2}) iso.Beam(corner(leg, 0), corner(leg, 1), width, colour);
}

void Derrick(const Iso& iso, const PropPlan& p) {
    Lattice(iso, p.at, 0.3 * p.size, 0.06 * p.size, 1.25 * p.size, 0.045 * p.size, Hex(0x6a4f3a));
    iso.Box(p.at + P3{-0.09, -0.09, 1.23} * p.size, p.at + P3{0.09, 0.09, 1.31} * p.size, p.colour);
}

void PumpJack(const Iso& iso, const PropPlan& p) {
    // One full up and down for a phase from 0 to 1. At 0.25 the head is 0.10 above the pivot, at
    // 0.75 as much below.
    const double swing = std::sin(p.phase * 2 * M_PI) * 0.10;
    const P3 pivot = p.at + P3{0, 0, 0.55} * p.size;
    iso.Box(p.at + P3{-0.45, -0.12, 0} * p.size, p.at + P3{0.42, 0.12, 0.05} * p.size, CONCRETE);
    iso.Box(p.at + P3{0.2, -0.09, 0.05} * p.size, p.at + P3{0.4, 0.09, 0.2} * p.size, DARK_STEEL);
    for (const double x : {-0.12, 0.12}) iso.Beam(p.at + P3{x, 0, 0.05} * p.size, pivot, 0.045 * p.size, DARK_STEEL);
    // The tail moves against the head by 0.8 of its swing because its arm is 0.32 long against
    // 0.4. That keeps head, pivot and tail on one straight line; a new arm length needs a new
    // factor.
    const P3 head = pivot + P3{-0.4, 0, swing} * p.size, tail = pivot + P3{0.32, 0, -swing * 0.8} * p.size;
    iso.Beam(tail, p.at + P3{0.3, 0, 0.2} * p.size, 0.03 * p.size, STEEL);
    iso.Beam(head, tail, 0.085 * p.size, p.colour);
    iso.Beam(head + P3{-0.02, 0, 0.08} * p.size, head + P3{-0.02, 0, -0.12} * p.size, 0.10 * p.size, p.colour);
    // Both ends have x = -0.44, so the rod hangs upright and only its length changes with the
    // swing.
    iso.Beam(head - P3{0.04, 0, 0.1} * p.size, p.at + P3{-0.44, 0, 0.03} * p.size, 0.014 * p.size, INK);
    iso.Ball(tail, 0.075 * p.size, DARK_STEEL);
}

void Sails(const Iso& iso, const PropPlan& p) {
    // The hub sits before a wall that looks to the left.
    iso.OnLeftWall(p.at, [&](cairo_t* pen) {
        // Four equal sails look the same after a quarter turn, so the phase needs to cover no more
        // than that. The 0.3 only tilts the resting position.
        cairo_rotate(pen, p.phase * M_PI / 2 + 0.3);
        for (int i = 0; i < 4; i++) {
            // The turns add up, so each pass draws the same upright sail a quarter further on.
            cairo_rotate(pen, M_PI / 2);
            cairo_rectangle(pen, 0.02 * p.size, 0.1 * p.size, 0.15 * p.size, 0.56 * p.size);
            FillAndKeep(pen, Hex(0xf3e8cf));
            Stroke(pen, WOOD, 0.018 * p.size);
            // The cloth runs from 0.1 to 0.66, and four bars 0.112 apart, from 0.212 to 0.548, cut
            // it into five equal fields.
            for (int bar = 1; bar < 5; bar++) {
                cairo_move_to(pen, 0.02 * p.size, (0.1 + bar * 0.112) * p.size);
                cairo_line_to(pen, 0.17 * p.size, (0.1 + bar * 0.112) * p.size);
                Stroke(pen, Fade(WOOD, 0.7), 0.012 * p.size);
            }
            cairo_move_to(pen, 0, 0);
            cairo_line_to(pen, 0, 0.68 * p.size);
            Stroke(pen, Hex(0x6e4a2c), 0.035 * p.size);
        }
        Disc(pen, 0, 0, 0.05 * p.size, Hex(0x6e4a2c));
    });
}

// The blades of a wind turbine, before a wall that looks to the left.
void Rotor(const Iso& iso, const PropPlan& p) {
    iso.OnLeftWall(p.at, [&](cairo_t* pen) {
        cairo_scale(pen, p.size, p.size);
        // A third of a turn brings three equal blades back onto each other.
        cairo_rotate(pen, p.phase * 2 * M_PI / 3);
        for (int i = 0; i < 3; i++) {
            cairo_rotate(pen, 2 * M_PI / 3);
            // With an empty path the first cairo_line_to only sets the starting point. That holds
            // for each blade because Stroke uses up the path of the one before.
            for (const P2 corner : {P2{-0.03, 0}, P2{0.07, 0.16}, P2{0, 0.7}}) cairo_line_to(pen, corner.x, corner.y);
            cairo_close_path(pen);
            FillAndKeep(pen, WHITE);
            Stroke(pen, Hex(0x5a6f88), 0.018);
        }
        Disc(pen, 0, 0, 0.06, Hex(0xc9d3dc));
    });
}

void Truck(const Iso& iso, const PropPlan& p) {
    const auto at = [&](double x, double y, double z) { return p.at + P3{x, y, z} * p.size; };
    iso.Box(at(-0.3, -0.11, 0.05), at(0.1, 0.11, 0.32), Hex(0xf2efe6));
    iso.Box(at(0.12, -0.1, 0.05), at(0.3, 0.1, 0.24), p.colour);
    // The window stands out by 0.005 beyond the cab's front at 0.3 and its side at 0.1, so its
    // faces lie just in front of the walls.
    iso.Box(at(0.2, -0.09, 0.15), at(0.305, 0.105, 0.22), Hex(0x46728f), p.colour);
    for (const double x : {-0.19, 0.2}) iso.Ball(at(x, 0.11, 0.04), 0.06 * p.size, INK);
}

void Wheel(const Iso& iso, const PropPlan& p) {
    iso.OnLeftWall(p.at, [&](cairo_t* pen) {
        // Eight spokes repeat after an eighth of a turn, which is all the phase has to cover.
        cairo_rotate(pen, p.phase * M_PI / 4);
        const double r = 0.33 * p.size;
        for (int i = 0; i < 8; i++) {
            cairo_rotate(pen, M_PI / 4);
            cairo_move_to(pen, 0, 0);
            cairo_line_to(pen, 0, r);
            Stroke(pen, WOOD, 0.03 * p.size);
            cairo_rectangle(pen, -0.05 * p.size, r * 0.92, 0.1 * p.size, 0.06 * p.size);
            Fill(pen, Hex(0x6e4a2c));
        }
        // The two rims come after the spokes and so run across them, at 0.95 and 0.6 of the
        // spokes' length.
        for (const double part : {0.95, 0.6}) {
            cairo_new_sub_path(pen);
            cairo_arc(pen, 0, 0, r * part, 0, 2 * M_PI);
            Stroke(pen, Hex(0x7d5532), 0.035 * p.size);
        }
    });
}

void Tank(const Iso& iso, const PropPlan& p) {
    iso.Cylinder(p.at, 0.3 * p.size, 0.42 * p.size, Hex(0xe6e3da), Hex(0xd5d2c8));
    // The band is a slightly wider cylinder from 0.24 to 0.31. The wall above it is drawn anew
    // from 0.31 to 0.42, over the band's top, and the roof starts at 0.42; moving the band means
    // moving the start and height of that piece too.
    iso.Cylinder(p.at + P3{0, 0, 0.24} * p.size, 0.303 * p.size, 0.07 * p.size, p.colour, p.colour);
    iso.Cylinder(p.at + P3{0, 0, 0.31} * p.size, 0.3 * p.size, 0.11 * p.size, Hex(0xe6e3da), Hex(0xd5d2c8));
    iso.Dome(p.at + P3{0, 0, 0.42} * p.size, 0.29 * p.size, 0.1 * p.size, Hex(0xe6e3da));
}

void Chimney(const Iso& iso, const PropPlan& p) {
    // Four pieces of 0.32 stand on each other from the ground up, with radii from 0.115 down to
    // 0.088. Together they reach 1.28, where the collar starts.
    for (int i = 0; i < 4; i++)
        iso.Cylinder(p.at + P3{0, 0, i * 0.32} * p.size, (0.115 - i * 0.009) * p.size, 0.32 * p.size,
                     i == 3 ? Hex(0xe9e2d4) : Hex(0xb2593c), INK);
    iso.Cylinder(p.at + P3{0, 0, 1.28} * p.size, 0.1 * p.size, 0.04 * p.size, Hex(0x7a4030), Hex(0x2a2528));
}

void Crane(const Iso& iso, const PropPlan& p) {
    const Rgb yellow = Hex(0xe0a52c);
    const P3 top = p.at + P3{0, 0, 1.05} * p.size, end = top + P3{-0.15, 0.62, 0.06} * p.size;
    Lattice(iso, p.at, 0.08 * p.size, 0.07 * p.size, 1.0 * p.size, 0.03 * p.size, yellow);
    // The arm begins on the far side of the mast, at (0.06, -0.25), and ends at (-0.15, 0.62).
    // Both have nearly the same slope, so it passes straight over the mast's top and leaves a
    // short counter-arm behind.
    iso.Beam(top - P3{-0.06, 0.25, 0} * p.size, end, 0.055 * p.size, yellow);
    iso.Beam(top + P3{0, 0, 0.16} * p.size, end, 0.014 * p.size, INK);
    iso.Beam(top, top + P3{0, 0, 0.16} * p.size, 0.04 * p.size, yellow);
    iso.Beam(end, end - P3{0, 0, 0.4} * p.size, 0.012 * p.size, INK);
    // The crate reaches from 0.54 to 0.4 below the arm's end, so its top meets the rope, which is
    // 0.4 long.
    iso.Box(end - P3{0.08, 0.08, 0.54} * p.size, end + P3{0.08, 0.08, -0.4} * p.size, WOOD);
}

void Dish(const Iso& iso, const PropPlan& p) {
    const P3 hub = p.at + P3{0, 0, 0.3} * p.size;
    iso.Beam(p.at, hub, 0.06 * p.size, STEEL);
    const P2 at = Project(hub);
    // The pen is shared with whatever is drawn next, so the shift and the tilt must be undone at
    // the end. In between, the dish is laid out around the hub in the pen's units, with up as
    // negative y.
    cairo_save(iso.Pen());
    cairo_translate(iso.Pen(), at.x, at.y);
    cairo_rotate(iso.Pen(), -0.6);
    Oval(iso.Pen(), 0, 2, 21 * p.size, 15 * p.size, Hex(0x9fa8b2));
    Oval(iso.Pen(), 0, -1.5 * p.size, 21 * p.size, 13.5 * p.size, Hex(0xf1f3f4));
    Oval(iso.Pen(), 2 * p.size, 0, 16 * p.size, 9.5 * p.size, Hex(0xd5dadf));
    cairo_move_to(iso.Pen(), 0, 0);
    cairo_line_to(iso.Pen(), 0, -17 * p.size);
    Stroke(iso.Pen(), DARK_STEEL, 2 * p.size);
    Disc(iso.Pen(), 0, -17 * p.size, 3 * p.size, RED);
    cairo_restore(iso.Pen());
}

void Antenna(const Iso& iso, const PropPlan& p) {
    Lattice(iso, p.at, 0.08 * p.size, 0.015 * p.size, 0.85 * p.size, 0.02 * p.size, Hex(0xd9dde2));
    // A radius of 0.03 around 0.88 sets the ball just on the lattice's top at 0.85.
    iso.Ball(p.at + P3{0, 0, 0.88} * p.size, 0.03 * p.size, RED);
}

void Vent(const Iso& iso, const PropPlan& p) {
    iso.Box(p.at + P3{-0.13, -0.1, 0} * p.size, p.at + P3{0.13, 0.1, 0.14} * p.size, Hex(0xb9c0c6), Hex(0xdfe3e6));
    const P2 at = Project(p.at + P3{0, 0, 0.14} * p.size);
    Oval(iso.Pen(), at.x, at.y, 8 * p.size, 4 * p.size, DARK_STEEL);
}

void Solar(const Iso& iso, const PropPlan& p) {
    for (const double x : {-0.2, 0.12}) {
        // Edge a to b is the low one near the viewer and d to c the high one behind, so the panel
        // leans towards the viewer. Two lines across and one along divide it into six cells.
        const P3 a = p.at + P3{x, 0.14, 0.03} * p.size, b = p.at + P3{x + 0.26, 0.14, 0.03} * p.size;
        const P3 c = p.at + P3{x + 0.26, -0.14, 0.17} * p.size, d = p.at + P3{x, -0.14, 0.17} * p.size;
        iso.Face({d, c, b, a}, Hex(0x2f5f98));
        for (int i = 1; i < 3; i++)
            iso.Beam(Between(a, b, i / 3.0), Between(d, c, i / 3.0), 0.008 * p.size, Hex(0x9cc4ea));
        iso.Beam(Between(a, d, 0.5), Between(b, c, 0.5), 0.008 * p.size, Hex(0x9cc4ea));
    }
}

void Cannon(const Iso& iso, const PropPlan& p) {
    iso.Box(p.at + P3{-0.08, -0.14, 0.04} * p.size, p.at + P3{0.08, 0.12, 0.12} * p.size, Hex(0x7d5532));
    iso.Beam(p.at + P3{0, -0.12, 0.16} * p.size, p.at + P3{0, 0.3, 0.24} * p.size, 0.11 * p.size, DARK_STEEL);
    // Only the wheel on the near side is drawn, after the barrel and the carriage so that it
    // covers them.
    const P2 wheel = Project(p.at + P3{0.1, 0.0, 0.08} * p.size);
    Oval(iso.Pen(), wheel.x, wheel.y, 6 * p.size, 8.5 * p.size, Hex(0x5d3f26));
    Oval(iso.Pen(), wheel.x, wheel.y, 3.4 * p.size, 5 * p.size, Hex(0xa87444));
}

// Two barrels behind a shield, as later ages have them on their walls.
void Gun(const Iso& iso, const PropPlan& p) {
    const auto at = [&](double x, double y, double z) { return p.at + P3{x, y, z} * p.size; };
    iso.Cylinder(p.at, 0.13 * p.size, 0.06 * p.size, DARK_STEEL, STEEL);
    iso.Box(at(-0.08, -0.12, 0.06), at(0.08, 0.02, 0.18), STEEL, Lit(STEEL, 1.15));
    for (const double x : {-0.045, 0.045}) iso.Beam(at(x, -0.04, 0.16), at(x, 0.32, 0.28), 0.04 * p.size, DARK_STEEL);
    iso.Box(at(-0.13, 0.03, 0.07), at(0.13, 0.06, 0.2), Lit(STEEL, 1.1));
}

void Boat(const Iso& iso, const PropPlan& p) {
    // Five points around the hull, starting at the bow, which is raised by 0.05. Grow narrows the
    // lower ring, so the walls flare outwards: the stern is 0.096 to either side below and 0.12
    // above.
    const auto hull = [&](double z, double grow) {
        return std::vector<P3>{
            p.at + P3{-0.42 * grow, 0, z + 0.05} * p.size, p.at + P3{-0.15, -0.14 * grow, z} * p.size,
            p.at + P3{0.3 * grow, -0.12 * grow, z} * p.size, p.at + P3{0.3 * grow, 0.12 * grow, z} * p.size,
            p.at + P3{-0.15, 0.14 * grow, z} * p.size};
    };
    const auto low = hull(0, 0.8), high = hull(0.14, 1);
    // Just the three walls that face the viewer are drawn. The upper ring is filled afterwards as
    // the deck, and the mast stands on it.
    iso.Face({high[0], high[4], low[4], low[0]}, WOOD);
    iso.Face({high[4], high[3], low[3], low[4]}, WOOD);
    iso.Face({high[3], high[2], low[2], low[3]}, WOOD);
    iso.Path(high);
    Fill(iso.Pen(), Hex(0x7a5232));
    const P3 mast = p.at + P3{-0.02, 0, 0.1} * p.size, top = mast + P3{0, 0, 0.75} * p.size;
    iso.Beam(mast, top, 0.03 * p.size, Hex(0x6e4a2c));
    const P2 a = Project(top - P3{0, 0, 0.06} * p.size), b = Project(mast + P3{0.3, 0, 0.14} * p.size),
             c = Project(mast + P3{0, 0, 0.14} * p.size);
    cairo_move_to(iso.Pen(), a.x, a.y);
    cairo_curve_to(iso.Pen(), a.x + 20 * p.size, a.y + 18 * p.size, b.x + 8, b.y - 14 * p.size, b.x, b.y);
    cairo_line_to(iso.Pen(), c.x, c.y);
    cairo_close_path(iso.Pen());
    Fill(iso.Pen(), Hex(0xf6eedb));
}

void Plane(const Iso& iso, const PropPlan& p) {
    const Rgb body = Hex(0xdfe4e8);
    iso.Face({p.at + P3{-0.06, -0.45, 0.1} * p.size, p.at + P3{0.12, -0.45, 0.1} * p.size,
              p.at + P3{0.12, 0.45, 0.1} * p.size, p.at + P3{-0.06, 0.45, 0.1} * p.size},
             p.colour);
    // The body lies over the middle of the wings, so it must follow them; the tail and the cockpit
    // in turn sit on the body.
    iso.Beam(p.at + P3{-0.4, 0, 0.13} * p.size, p.at + P3{0.36, 0, 0.13} * p.size, 0.12 * p.size, body);
    iso.Face({p.at + P3{-0.4, -0.14, 0.15} * p.size, p.at + P3{-0.3, -0.14, 0.15} * p.size,
              p.at + P3{-0.3, 0.14, 0.15} * p.size, p.at + P3{-0.4, 0.14, 0.15} * p.size},
             p.colour);
    iso.Beam(p.at + P3{-0.38, 0, 0.15} * p.size, p.at + P3{-0.44, 0, 0.32} * p.size, 0.06 * p.size, p.colour);
    const P2 cockpit = Project(p.at + P3{0.14, 0, 0.18} * p.size);
    Oval(iso.Pen(), cockpit.x, cockpit.y, 8 * p.size, 4.5 * p.size, Hex(0x3f6f96));
}

}  // namespace

// The two numbers describe the shadow and only roughly follow the drawing: the chimney has 1.2 for
// its height but is drawn up to 1.32. Sails, rotor and wheel, which turn before a wall, have 0, as
// do vent, solar and boat.
const std::vector<PropKind> MACHINE_PROPS = {
    {"derrick", Derrick, 0.25, 0.5}, {"pump-jack", PumpJack, 0.25, 0.3},
    {"sails", Sails, 0, 0},          {"rotor", Rotor, 0, 0},
    {"truck", Truck, 0.2, 0.2},      {"wheel", Wheel, 0, 0},
    {"tank", Tank, 0.3, 0.45},       {"chimney", Chimney, 0.1, 1.2},
    {"crane", Crane, 0.08, 0.8},     {"dish", Dish, 0.12, 0.3},
    {"antenna", Antenna, 0.05, 0.6}, {"vent", Vent, 0, 0},
    {"solar", Solar, 0, 0},          {"cannon", Cannon, 0.12, 0.15},
    {"gun", Gun, 0.12, 0.15},        {"boat", Boat, 0, 0},
    {"plane", Plane, 0.25, 0.1},
};

}  // namespace databuilder
