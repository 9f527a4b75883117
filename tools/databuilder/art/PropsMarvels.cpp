/*
 * Paints large monuments from the solids that Iso offers, such as boxes, cylinders, beams and
 * balls, and lays flat shapes over them with the cairo pen. A painter takes its place from p.at,
 * the middle of its foot, and multiplies its offsets by p.size, so one set of proportions serves
 * at different scales. What is drawn later covers what is already there, so the order of the calls
 * is part of the picture: from the ground up, and from the back to the front, where x + y grows
 * towards the viewer. The painters hand nothing to each other, and the table at the end ties each
 * one to a name.
 */
#include <algorithm>
#include <array>
#include <cmath>

#include "art/Drawing.h"
#include "art/Props.h"

// Monuments of later ages and of the far east.
namespace databuilder {
namespace {

constexpr Rgb MARBLE = Hex(0xf4f0e6), BRONZE = Hex(0x6fae98), GOLD = Hex(0xf0bf3c), STEEL = Hex(0xc3ccd6),
              CLAY = Hex(0xb9744a), LACQUER = Hex(0xa83a2c), TILE = Hex(0x4d6a78), GLASS = Hex(0x86b9d8),
              WATER = Hex(0x4fa3d4);

// A flower of marble: rings of leaves around the hall, the inner ones steeper and taller.
struct Leaf {
    // Both points are already placed and scaled, while width is half the breadth at the foot,
    // since DrawLeaf steps that far to either side. The angle is in radians and points outwards
    // from the middle of the flower.
    P3 foot, tip;
    double angle, width;
};

void DrawLeaf(const Iso& iso, const Leaf& leaf, double size) {
    const P3 side = P3{-std::sin(leaf.angle), std::cos(leaf.angle), 0} * leaf.width;
    const P3 out = P3{std::cos(leaf.angle), std::sin(leaf.angle), 0} * (0.16 * size);
    const P3 middle = Between(leaf.foot, leaf.tip, 0.5) + out;
    const P2 a = Project(leaf.foot - side), b = Project(leaf.foot + side), tip = Project(leaf.tip);
    const P2 left = Project(middle - side * 1.25), right = Project(middle + side * 1.25);
    const double light = LightOn({std::cos(leaf.angle), std::sin(leaf.angle), 0.5});
    cairo_t* pen = iso.Pen();
    cairo_new_path(pen);
    cairo_move_to(pen, a.x, a.y);
    // Both control points of a curve are the same point, which pulls the edge towards it without
    // ever reaching it. The second curve comes back down the other side, so the path closes along
    // the foot.
    cairo_curve_to(pen, left.x, left.y, left.x, left.y, tip.x, tip.y);
    cairo_curve_to(pen, right.x, right.y, right.x, right.y, b.x, b.y);
    cairo_close_path(pen);
    // The fill has to keep the path, because the outline on the next line is a stroke of the same
    // shape.
    FillAndKeep(pen, Lit(MARBLE, light));
    Stroke(pen, Fade(Hex(0x8a8fa8), 0.6), 1.6 * size);
    const P2 foot = Project(leaf.foot), bend = Project(middle);
    cairo_move_to(pen, foot.x, foot.y);
    cairo_curve_to(pen, bend.x, bend.y, bend.x, bend.y, tip.x, tip.y);
    Stroke(pen, Fade(WHITE, 0.7), 2.2 * size);
}

void Lotus(const Iso& iso, const PropPlan& p) {
    iso.Cylinder(p.at, 1.3 * p.size, 0.1 * p.size, MARBLE, WATER);
    iso.Cylinder(p.at, 1.02 * p.size, 0.18 * p.size, MARBLE, Lit(MARBLE, 1.04));
    struct Ring {
        double foot, tip, height, width;
        int count;
    };
    // From the outermost ring inwards. The first leans out from 0.86 to 1.16, while the last
    // starts at 0.44 and leans in to 0.2 as it rises to 1.75, which closes the bud.
    constexpr std::array RINGS{Ring{0.86, 1.16, 0.62, 0.27, 9}, Ring{0.66, 0.74, 1.15, 0.28, 9},
                               Ring{0.44, 0.2, 1.75, 0.25, 9}};
    std::vector<Leaf> leaves;
    for (size_t ring = 0; ring < RINGS.size(); ring++)
        for (int i = 0; i < RINGS[ring].count; i++) {
            // Nine leaves stand 40 degrees apart. The middle ring is turned by half a step, 20
            // degrees, so its leaves fill the gaps of its neighbours; the 0.2 turns the whole
            // flower a little.
            const double angle = 2 * M_PI * (i + 0.5 * double(ring % 2)) / RINGS[ring].count + 0.2;
            const P3 way{std::cos(angle), std::sin(angle), 0};
            const P3 low = p.at + P3{0, 0, 0.16 * p.size};
            leaves.push_back({low + way * (RINGS[ring].foot * p.size),
                              low + way * (RINGS[ring].tip * p.size) + P3{0, 0, RINGS[ring].height * p.size}, angle,
                              RINGS[ring].width * p.size});
        }
    // The rings are mixed here on purpose: a far leaf of the outer ring must come before the inner
    // leaves, and a near one after them. Going ring by ring would paint inner leaves over the
    // outer ones in front.
    std::ranges::stable_sort(leaves, {}, [](const Leaf& leaf) { return leaf.foot.x + leaf.foot.y; });
    for (const Leaf& leaf : leaves) DrawLeaf(iso, leaf, p.size);
}

// A sail of glass between white masts, on an island of its own.
void SailTower(const Iso& iso, const PropPlan& p) {
    // The floors share one fixed corner at BACK, and only their far edges move. With height, reach
    // draws that edge in along a curve: 0.68 at the ground, about 0.52 halfway up and -0.62, which
    // is BACK itself, at the top. The max keeps the root from getting a negative number.
    constexpr int FLOORS = 22;
    constexpr double HEIGHT = 3.5, BACK = -0.62, BREADTH = 1.3;
    iso.Cylinder(p.at, 1.25 * p.size, 0.14 * p.size, Hex(0xcdb48a), Hex(0xe8dcc0));
    const auto reach = [](double part) { return BACK + BREADTH * std::sqrt(std::max(0.0, 1 - std::pow(part, 2.1))); };
    for (int floor = 0; floor < FLOORS; floor++) {
        // The edge is taken at the bottom of the floor. At its top the last floor would shrink to
        // nothing, as reach(1) equals BACK; this way it still ends at about -0.22.
        const double low = double(floor) / FLOORS, high = double(floor + 1) / FLOORS, edge = reach(low);
        const P3 from = p.at + P3{BACK, BACK, 0.14 + HEIGHT * low} * p.size;
        const P3 to = p.at + P3{edge, edge, 0.14 + HEIGHT * high} * p.size;
        // The room stops 0.05 short of the floor's height and the marble slab below fills the
        // rest. Floors 6, 13 and 20 are marble throughout, which breaks the glass into bands.
        iso.Box(from, to - P3{0, 0, 0.05 * p.size}, floor % 7 == 6 ? MARBLE : GLASS);
        iso.Box({from.x, from.y, to.z - 0.05 * p.size}, to, MARBLE);
    }
    // A mast follows one upright edge of the tower. A positive x or y picks the curved side and
    // zero the fixed one, so rib(1, 1) climbs the corner nearest the viewer. The three masts meet
    // at the same point on top, because there the edge has come back to BACK.
    const auto rib = [&](double x, double y) {
        P3 last = p.at + P3{x > 0 ? reach(0) : BACK, y > 0 ? reach(0) : BACK, 0.14} * p.size;
        for (int i = 1; i <= FLOORS; i++) {
            const double part = double(i) / FLOORS, edge = reach(part);
            const P3 next = p.at + P3{x > 0 ? edge : BACK, y > 0 ? edge : BACK, 0.14 + HEIGHT * part} * p.size;
            iso.Beam(last, next, 0.055 * p.size, WHITE);
            last = next;
        }
    };
    rib(1, 0);
    rib(0, 1);
    rib(1, 1);
    // At this height the glass ends at about 0.17, so a disc of radius 0.24 around x = 0.35 hangs
    // partly outside it. It comes after the masts in order to cover them.
    const P3 pad = p.at + P3{0.35, 0.05, 2.95} * p.size;
    iso.Cylinder(pad, 0.24 * p.size, 0.05 * p.size, STEEL, Hex(0x5aa040));
    const P3 top = p.at + P3{BACK, BACK, HEIGHT + 0.14} * p.size;
    iso.Beam(top, top + P3{0, 0, 0.7 * p.size}, 0.05 * p.size, WHITE);
}

// Nine shining balls joined by tubes: a crystal that stands on one corner.
void Atom(const Iso& iso, const PropPlan& p) {
    // An angle of M_PI / 4 points straight at the viewer. The extra 0.28 turns the crystal aside,
    // so that the front ball does not stand exactly before the middle ones.
    constexpr double BALL = 0.3, REACH = 0.82, TOWARDS_US = M_PI / 4 + 0.28;
    const auto around = [](double angle, double z) { return P3{std::cos(angle) * REACH, std::sin(angle) * REACH, z}; };
    // Three balls lie on the axis: the bottom corner, the centre and the top corner. The loop adds
    // three lower corners and three upper ones, turned by 60 degrees against each other, which
    // makes the eight corners of a cube and its middle.
    std::vector<P3> balls{{0, 0, 0.42}, {0, 0, 1.7}, {0, 0, 2.98}};
    for (int i = 0; i < 3; i++) {
        balls.push_back(around(TOWARDS_US + i * 2 * M_PI / 3, 1.24));
        balls.push_back(around(TOWARDS_US + (2 * i + 1) * M_PI / 3, 2.12));
    }
    // The legs stand right below the three lower corners. They end at 1.1, inside balls that reach
    // down to 0.94, so the joint is hidden.
    for (int i = 0; i < 3; i++) {
        const P3 foot = p.at + around(TOWARDS_US + i * 2 * M_PI / 3, 0) * p.size;
        iso.Cylinder(foot, 0.16 * p.size, 0.08 * p.size, MARBLE, MARBLE);
        iso.Beam(foot, foot + P3{0, 0, 1.1} * p.size, 0.05 * p.size, Lit(STEEL, 0.8));
    }
    iso.Cylinder(p.at, 0.62 * p.size, 0.16 * p.size, MARBLE, Lit(MARBLE, 1.03));
    std::ranges::sort(balls, {}, [](P3 at) { return at.x + at.y + at.z * 0.3; });
    for (const P3 from : balls)  // the edges of the crystal, and the ways to its middle
        for (const P3 to : balls) {
            const P3 way = to - from;
            const double length = std::sqrt(way.x * way.x + way.y * way.y + way.z * way.z);
            // Length alone tells which balls are joined. Edges measure about 1.16 to 1.2 and ways
            // to the centre at most 1.28, while two corners of equal height are 1.42 apart and
            // stay unjoined. Asking for the lower end first draws each tube once. Whoever changes
            // REACH or a height must check these limits again.
            if (length > 0.1 && length < 1.36 && from.z < to.z)
                iso.Beam(p.at + from * p.size, p.at + to * p.size, 0.09 * p.size, Lit(STEEL, 0.86));
        }
    // The balls wait until the tubes are done, so that they cover the tube ends. The two ovals are
    // a glint at the upper left and a dark band across the middle, set in units of the drawing and
    // not of the world.
    for (const P3 ball : balls) {
        iso.Ball(p.at + ball * p.size, BALL * p.size, STEEL);
        const P2 at = Project(p.at + ball * p.size);
        Oval(iso.Pen(), at.x - 7 * p.size, at.y - 8 * p.size, 7 * p.size, 4.5 * p.size, Fade(WHITE, 0.85));
        Oval(iso.Pen(), at.x, at.y + 3 * p.size, 17 * p.size, 2.2 * p.size, Fade(INK, 0.22));
    }
}

// A woman of bronze with a torch, on a star of stone.
void TorchBearer(const Iso& iso, const PropPlan& p) {
    const auto up = [&](double x, double y, double z) { return p.at + P3{x, y, z} * p.size; };
    // A square tier around the axis, r being half its side. Each tier below starts at the height
    // where the last one ended.
    const auto block = [&](double r, double low, double high, Rgb colour) {
        iso.Box(up(-r, -r, low), up(r, r, high), colour, Lit(colour, 1.06));
    };
    const Rgb stone = Hex(0xd9c9a6);
    block(1.15, 0, 0.16, Hex(0xb9a884));
    block(0.85, 0.16, 0.36, stone);
    block(0.52, 0.36, 1.02, stone);
    block(0.58, 1.02, 1.12, Lit(stone, 1.05));
    // Three dark openings in the wall of the pedestal. On a wall the pen starts at the given upper
    // left corner and y runs down, so they reach from height 0.92 to 0.58.
    iso.OnLeftWall(up(-0.3, 0.52, 0.92), [&](cairo_t* pen) {
        for (const double x : {0.0, 0.22, 0.44}) {
            cairo_rectangle(pen, x * p.size, 0, 0.14 * p.size, 0.34 * p.size);
            Fill(pen, Fade(Hex(0x5a4430), 0.55));
        }
    });
    // The figure is drawn from its feet. The robe falls in folds.
    const double size = 1.35 * p.size;
    const P3 feet = up(0, 0, 1.12);
    const auto at = [&](double x, double y, double z) { return feet + P3{x, y, z} * size; };
    iso.Cylinder(feet, 0.27 * size, 0.3 * size, BRONZE, BRONZE);
    // Narrowing rings from radius 0.265 to 0.177 make the taper. They are 0.1 high but only 0.09
    // apart, so no gap shows between them.
    for (int i = 0; i < 9; i++)
        iso.Cylinder(at(0, 0, 0.28 + i * 0.09), (0.265 - i * 0.011) * size, 0.1 * size, BRONZE, BRONZE);
    // What x gains y loses, so the folds spread across the side that faces the viewer. Their
    // spread shrinks to 0.6 at the top, in step with the robe.
    for (int i = -3; i <= 3; i++) {
        const double x = i * 0.06;
        iso.Beam(at(0.17 + x, 0.17 - x, 0), at(0.1 + x * 0.6, 0.1 - x * 0.6, 0.98), 0.016 * size,
                 Fade(Lit(BRONZE, 0.7), 0.6));
    }
    iso.Beam(at(-0.14, 0.2, 0.93), at(-0.02, 0.34, 0.66), 0.1 * size, Lit(BRONZE, 1.05));  // with a book
    iso.Box(at(-0.12, 0.3, 0.54), at(0.04, 0.36, 0.83), Lit(BRONZE, 1.15));
    iso.Ball(at(0, 0, 1.3), 0.135 * size, Lit(BRONZE, 1.04));
    // Seven rays in a fan. Opposite signs on x and y keep them at one depth, so the fan opens
    // straight across the picture; the middle ray points upwards.
    for (int i = -3; i <= 3; i++) {
        const double angle = i * 0.42;
        iso.Beam(at(0, 0, 1.4), at(std::sin(angle) * 0.24, -std::sin(angle) * 0.24, 1.4 + std::cos(angle) * 0.26),
                 0.028 * size, BRONZE);
    }
    iso.Beam(at(0.12, -0.12, 1.03), at(0.26, -0.26, 1.73), 0.1 * size, BRONZE);
    iso.Cylinder(at(0.26, -0.26, 1.73), 0.1 * size, 0.08 * size, BRONZE, GOLD);
    const P2 flame = Project(at(0.26, -0.26, 1.93));
    // The wide faint glow goes first, then the flame, then its pale core, or the larger shapes
    // would hide the smaller.
    Disc(iso.Pen(), flame.x, flame.y, 26 * size, Fade(Hex(0xfff0a8), 0.28));
    Oval(iso.Pen(), flame.x, flame.y, 7 * size, 11 * size, GOLD);
    Oval(iso.Pen(), flame.x, flame.y + 3 * size, 3.6 * size, 6 * size, Hex(0xfff3c0));
}

// Two rows of columns carry a team of four bronze horses.
void ColumnGate(const Iso& iso, const PropPlan& p) {
    const auto up = [&](double x, double y, double z) { return p.at + P3{x, y, z} * p.size; };
    constexpr Rgb SANDSTONE = Hex(0xe6d3a4);
    iso.Box(up(-1.2, -0.42, 0), up(1.2, 0.42, 0.07), SANDSTONE);
    // The back row comes first, so the front row covers it. Six columns 0.408 apart run from -1.02
    // to 1.02, and each capital starts 0.02 below the top of its shaft to hide the seam.
    for (const double y : {-0.28, 0.28})
        for (int i = 0; i < 6; i++) {
            const double x = -1.02 + i * 0.408;
            iso.Box(up(x - 0.1, y - 0.1, 0.07), up(x + 0.1, y + 0.1, 0.13), SANDSTONE);
            iso.Cylinder(up(x, y, 0.13), 0.078 * p.size, 1.02 * p.size, Lit(SANDSTONE, 1.06), SANDSTONE);
            iso.Box(up(x - 0.1, y - 0.1, 1.13), up(x + 0.1, y + 0.1, 1.2), SANDSTONE);
        }
    iso.Box(up(-1.18, -0.42, 1.2), up(1.18, 0.42, 1.4), SANDSTONE);
    iso.OnLeftWall(up(-1.18, 0.42, 1.37), [&](cairo_t* pen) {
        for (int i = 0; i < 12; i++) {
            cairo_rectangle(pen, (0.05 + i * 0.194) * p.size, 0.03 * p.size, 0.12 * p.size, 0.1 * p.size);
            Fill(pen, Fade(Hex(0x8a7448), 0.5));
        }
    });
    iso.Box(up(-1.26, -0.5, 1.4), up(1.26, 0.5, 1.48), Lit(SANDSTONE, 1.06));
    iso.Box(up(-0.72, -0.34, 1.48), up(0.72, 0.34, 1.72), SANDSTONE);
    iso.Box(up(-0.4, -0.3, 1.72), up(0.4, 0.3, 1.84), Lit(SANDSTONE, 1.05));
    // The chariot and its driver stand behind the horses, at y = -0.14, and so must be painted
    // before them.
    iso.Cylinder(up(0, -0.14, 1.84), 0.12 * p.size, 0.16 * p.size, BRONZE, Lit(BRONZE, 0.8));
    iso.Beam(up(0, -0.14, 1.98), up(0, -0.14, 2.3), 0.09 * p.size, BRONZE);
    iso.Ball(up(0, -0.14, 2.36), 0.055 * p.size, BRONZE);
    iso.Beam(up(0.09, -0.14, 1.95), up(0.09, -0.14, 2.58), 0.022 * p.size, GOLD);
    // Each horse is a body along y, a neck that rises at its front end and two beams for the legs,
    // which reach down to the plinth at 1.84.
    for (const double x : {-0.27, -0.09, 0.09, 0.27}) {  // the horses
        iso.Beam(up(x, 0.02, 2.02), up(x, 0.24, 2.02), 0.11 * p.size, Lit(BRONZE, 1.05));
        iso.Beam(up(x, 0.22, 2.04), up(x, 0.3, 2.2), 0.07 * p.size, Lit(BRONZE, 1.12));
        for (const double y : {0.04, 0.24}) iso.Beam(up(x, y, 1.84), up(x, y, 2.02), 0.035 * p.size, BRONZE);
    }
}

// A roof cut off flat, with low.z as the height of its eaves; high.z is not read. Rise and inset
// are lengths in the world, so the callers scale them first. The inset must stay below half the
// shorter side, or the corners of the top would cross over.
void TiledRoof(const Iso& iso, P3 low, P3 high, double rise, double inset) {
    const P3 top[] = {{low.x + inset, high.y - inset, low.z + rise},
                      {high.x - inset, high.y - inset, low.z + rise},
                      {high.x - inset, low.y + inset, low.z + rise},
                      {low.x + inset, low.y + inset, low.z + rise}};
    // The corners stand in the same order as the first three of top, so edge[i] lies below top[i].
    // Only the two slopes towards the viewer are painted.
    const P3 edge[] = {{low.x, high.y, low.z}, {high.x, high.y, low.z}, {high.x, low.y, low.z}};
    iso.Slope(edge[0], edge[1], top[1], top[0], TILE, Surface::Rows, 4);
    iso.Slope(edge[1], edge[2], top[2], top[1], TILE, Surface::Rows, 4);
    iso.Face({top[3], top[2], top[1], top[0]}, Lit(TILE, 1.1));
    for (const P3 corner : edge) iso.Beam(corner, corner + P3{0, 0, 0.1}, 0.04, GOLD);  // turned-up corners
}

// The gate hall of a court in which warriors of clay stand guard.
void ClayHall(const Iso& iso, const PropPlan& p) {
    const auto up = [&](double x, double y, double z) { return p.at + P3{x, y, z} * p.size; };
    iso.Box(up(-0.95, -0.4, 0), up(0.95, 0.4, 0.14), MARBLE, Lit(MARBLE, 1.03));
    iso.Box(up(-0.8, -0.26, 0.14), up(0.8, 0.26, 0.72), LACQUER);
    for (const double x : {-0.72, -0.24, 0.24, 0.72})
        iso.Cylinder(up(x, 0.32, 0.14), 0.05 * p.size, 0.58 * p.size, Lit(LACQUER, 1.15), GOLD);
    // The door lies 0.01 in front of the wall and ends at 0.14, right on the plinth.
    iso.OnLeftWall(up(-0.17, 0.27, 0.62), [&](cairo_t* pen) {
        cairo_rectangle(pen, 0, 0, 0.34 * p.size, 0.48 * p.size);
        FillAndKeep(pen, Hex(0x4a2418));
        Stroke(pen, GOLD, 0.03 * p.size);
    });
    TiledRoof(iso, up(-1.05, -0.5, 0.72), up(1.05, 0.5, 0.72), 0.3 * p.size, 0.36 * p.size);
    // The upper storey starts at 1.0, just under the flat top of the lower roof at 1.02, and is
    // slightly smaller than that top, so it seems to grow out of the tiles.
    iso.Box(up(-0.55, -0.13, 1.0), up(0.55, 0.13, 1.34), LACQUER);
    TiledRoof(iso, up(-0.82, -0.36, 1.34), up(0.82, 0.36, 1.34), 0.34 * p.size, 0.32 * p.size);
    iso.Beam(up(-0.5, 0, 1.72), up(0.5, 0, 1.72), 0.07 * p.size, GOLD);
}

// A small figure stacked from the ground up, with its parts overlapping slightly. The spear comes
// last, because it stands beside the body on its nearer side.
void ClayWarrior(const Iso& iso, const PropPlan& p) {
    const auto up = [&](double x, double y, double z) { return p.at + P3{x, y, z} * p.size; };
    iso.Box(up(-0.1, -0.1, 0), up(0.1, 0.1, 0.06), Lit(CLAY, 0.8));
    iso.Cylinder(up(0, 0, 0.06), 0.085 * p.size, 0.26 * p.size, CLAY, CLAY);
    iso.Cylinder(up(0, 0, 0.3), 0.07 * p.size, 0.14 * p.size, Lit(CLAY, 1.08), CLAY);
    iso.Ball(up(0, 0, 0.52), 0.065 * p.size, Lit(CLAY, 1.1));
    iso.Beam(up(0.1, -0.02, 0.06), up(0.1, -0.02, 0.74), 0.022 * p.size, Hex(0x6b4a30));
}

}  // namespace

// The painters above are local to their file, so a row here is what makes one available by name. A
// new painter needs its own row.
const std::vector<PropKind> MARVEL_PROPS = {
    {"lotus", Lotus, 1.2, 0.8},
    {"sail-tower", SailTower, 0.7, 2.0},
    {"atom", Atom, 0.7, 1.3},
    {"torch-bearer", TorchBearer, 0.8, 1.4},
    {"column-gate", ColumnGate, 0.6, 0.9},
    {"clay-hall", ClayHall, 0.8, 0.9},
    {"clay-warrior", ClayWarrior, 0.12, 0.4},
};

}  // namespace databuilder
