/*
 * Draws traps and the fittings of defences, one function for each name in the table at the end. A
 * function works from the plan's point and paints at once, so the order of its calls decides what
 * covers what. Flat things are painted through the ground's own plane, solid ones with the shapes
 * of Iso, and some details directly with the pen at a projected point.
 */
#include <cmath>

#include "art/Drawing.h"
#include "art/Props.h"

// Traps, and what stands on and around defences.
namespace databuilder {
namespace {

constexpr Rgb IRON = Hex(0x596069), STAKE = Hex(0xd8b27a), SANDBAG = Hex(0xc9b283), DARK_EARTH = Hex(0x3a2c22);

// The i-th of some points that fill a disc evenly.
P3 OnSpiral(const PropPlan& p, int i, int count, double radius) {
    const double reach = radius * p.size * std::sqrt((i + 0.5) / count);
    return p.at + P3{std::cos(i * 2.4) * reach, std::sin(i * 2.4) * reach, 0};
}

void Pit(const Iso& iso, const PropPlan& p) {
    iso.OnGround(p.at, [&](cairo_t* pen) {
        Disc(pen, 0, 0, 0.42 * p.size, Hex(0x9a7648));
        Disc(pen, 0, 0, 0.34 * p.size, Hex(0x5c4330));
        Disc(pen, 0.03 * p.size, 0.03 * p.size, 0.28 * p.size, DARK_EARTH);
    });
}

void Crater(const Iso& iso, const PropPlan& p) {
    iso.OnGround(p.at, [&](cairo_t* pen) {
        // Each disc reaches 0.24 from a centre only 0.16 away, so all nine overlap in the middle.
        // There the thin layers add up to 1 - 0.78^9, about 0.89, and they thin out towards the
        // edge.
        for (int i = 0; i < 9; i++)
            Disc(pen, std::cos(i * 2.4) * 0.16 * p.size, std::sin(i * 2.4) * 0.16 * p.size, 0.24 * p.size,
                 Fade(DARK_EARTH, 0.22));
    });
}

void Spikes(const Iso& iso, const PropPlan& p) {
    // Small x and y lie at the back, so counting upwards lets the nearer cones cover the farther
    // ones.
    for (int x = -1; x <= 1; x++)
        for (int y = -1; y <= 1; y++)
            iso.Cone(p.at + P3{x * 0.16, y * 0.16, 0}, 0.04, 0.24 * p.size, STAKE, Surface::Plain);
}

void Caltrops(const Iso& iso, const PropPlan& p) {
    // Grows with the area so that the spread stays equally dense: 12 at size 1, 27 at size 1.5, 3
    // at size 0.5.
    const int count = int(12 * p.size * p.size);
    for (int i = 0; i < count; i++) {
        // Raised by 0.04 because three of the four points reach down by just that much and so
        // touch the ground.
        const P3 hub = OnSpiral(p, i, count, 0.38) + P3{0, 0, 0.04};
        for (const P3 point : {P3{0, 0, 0.08}, P3{0.06, 0, -0.04}, P3{-0.04, 0.05, -0.04}, P3{-0.03, -0.05, -0.04}})
            iso.Beam(hub, hub + point, 0.02, IRON);
    }
}

void Hatch(const Iso& iso, const PropPlan& p) {
    // Planks 0.135 wide every 0.15 leave gaps of 0.015, and the four run from -0.3 to 0.285. The
    // iron strap rests on their top at 0.04 and so comes after them.
    for (int plank = -2; plank < 2; plank++)
        iso.Box(p.at + P3{plank * 0.15, -0.3, 0} * p.size, p.at + P3{plank * 0.15 + 0.135, 0.3, 0.04} * p.size,
                Hex(0xa87444));
    iso.Box(p.at + P3{-0.3, -0.03, 0.04} * p.size, p.at + P3{0.29, 0.03, 0.05} * p.size, IRON);
}

void Posts(const Iso& iso, const PropPlan& p) {
    for (const double side : {-1.0, 1.0})
        iso.Beam(p.at + P3{0.26 * side, -0.26 * side, 0}, p.at + P3{0.26 * side, -0.26 * side, 0.34}, 0.05,
                 Hex(0x8f6034));
}

void Wire(const Iso& iso, const PropPlan& p) {
    // The ends stand over the feet of Posts, at 0.26 and -0.26, so the two must be changed
    // together. The cones start at 0.12 and are 0.14 high, which brings their tips up to the wire
    // at 0.26.
    iso.Beam(p.at + P3{-0.26, 0.26, 0.26}, p.at + P3{0.26, -0.26, 0.26}, 0.018, Hex(0xf0e8d8));
    for (const double along : {-0.1, 0.1})
        iso.Cone(p.at + P3{along, -along, 0.12}, 0.06, 0.14, Hex(0xf0c040), Surface::Plain);
}

void Mine(const Iso& iso, const PropPlan& p) {
    iso.Cylinder(p.at, 0.24 * p.size, 0.1 * p.size, Hex(0x5f7048), Hex(0x74885a));
    iso.Cylinder(p.at + P3{0, 0, 0.1} * p.size, 0.08 * p.size, 0.04 * p.size, Hex(0xa8382a), Hex(0xe2574a));
}

void Sandbags(const Iso& iso, const PropPlan& p) {
    const int count = int(8 + 8 * p.size);
    for (int i = 0; i < count; i++) {
        // Steps alternate to both sides of the back: 0, +1, -1, +2, -2 and so on. At size 1 there
        // are 16 bags, 22.5 degrees apart, and the last, at +8, closes the ring at the front and
        // covers its neighbours.
        const double angle = -0.75 * M_PI + (i % 2 ? 1 : -1) * ((i + 1) / 2) * 2 * M_PI / count;  // the back first
        const P2 at = Project(p.at + P3{std::cos(angle), std::sin(angle), 0} * (0.38 * p.size));
        Oval(iso.Pen(), at.x, at.y - 2, 10, 7, Lit(SANDBAG, 0.72));
        Oval(iso.Pen(), at.x, at.y - 5, 9, 5.5, SANDBAG);
    }
}

void Missile(const Iso& iso, const PropPlan& p) {
    iso.Cylinder(p.at, 0.07 * p.size, 0.34 * p.size, Hex(0xe6e9ec), Hex(0xe6e9ec));
    iso.Cone(p.at + P3{0, 0, 0.34} * p.size, 0.07 * p.size, 0.16 * p.size, Hex(0xc8452f), Surface::Plain);
}

void SiloLid(const Iso& iso, const PropPlan& p) {
    iso.Cylinder(p.at, 0.5 * p.size, 0.05, IRON, IRON);
    // The slab is 0.05 thick at any size, so the dome's foot isn't scaled either.
    iso.Dome(p.at + P3{0, 0, 0.05}, 0.46 * p.size, 0.24 * p.size, Hex(0xb0483a));
}

void Beacon(const Iso& iso, const PropPlan& p) {
    const P2 at = Project(p.at);
    // The discs lie over each other, so the glow grows towards the middle, where three layers of
    // 0.25 cover 1 - 0.75^3, about 0.58.
    for (const double halo : {22.0, 16.0, 11.0}) Disc(iso.Pen(), at.x, at.y, halo * p.size, Fade(p.colour, 0.25));
    iso.Ball(p.at, 0.07 * p.size, p.colour);
}

// A tank of rubber.
void Dummy(const Iso& iso, const PropPlan& p) {
    const Rgb rubber = Hex(0x8fb060);
    for (const double y : {-0.2, 0.2})
        iso.Beam(p.at + P3{-0.3, y, 0.1} * p.size, p.at + P3{0.3, y, 0.1} * p.size, 0.2 * p.size, Lit(rubber, 0.75));
    iso.Box(p.at + P3{-0.32, -0.2, 0.12} * p.size, p.at + P3{0.32, 0.2, 0.26} * p.size, rubber);
    iso.Dome(p.at + P3{0, 0, 0.26} * p.size, 0.19 * p.size, 0.18 * p.size, Lit(rubber, 1.1));
    iso.Beam(p.at + P3{0.12, 0, 0.34} * p.size, p.at + P3{0.52, 0, 0.3} * p.size, 0.08 * p.size, rubber);
}

}  // namespace

// The names are what FindProp compares, letter for letter. Only the mine and the dummy have a
// shadow size other than 0.
const std::vector<PropKind> DEFENCE_PROPS{
    {"pit", Pit, 0, 0},           {"crater", Crater, 0, 0},   {"spikes", Spikes, 0, 0},    {"caltrops", Caltrops, 0, 0},
    {"hatch", Hatch, 0, 0},       {"posts", Posts, 0, 0},     {"wire", Wire, 0, 0},        {"mine", Mine, 0.22, 0.1},
    {"sandbags", Sandbags, 0, 0}, {"missile", Missile, 0, 0}, {"silo-lid", SiloLid, 0, 0}, {"beacon", Beacon, 0, 0},
    {"dummy", Dummy, 0.3, 0.3},
};

}  // namespace databuilder
