/*
 * Paints plants, rocks and what is left of them on a field, from a few balls, beams and cones
 * each. The trees mostly share Trunk and Crown: the trunk goes first and the crown hides its upper
 * end, and the kinds differ in colour and in what is added afterwards. Each shape is fixed by
 * constants or by a loop index, so a plant keeps its form from one drawing to the next. The
 * painters take place and scale from the plan, and the table at the end gives them their names.
 */
#include <cmath>

#include "art/Drawing.h"
#include "art/Props.h"

namespace databuilder {
namespace {

constexpr Rgb BARK = Hex(0x7a5436), LEAF = Hex(0x4e9a3c), PINE = Hex(0x2f7a4a), STRAW = Hex(0xe0b84e),
              STONE = Hex(0xa3a3a8);

void Trunk(const Iso& iso, P3 at, double height, double width) {
    iso.Beam(at, at + P3{0, 0, height}, width, BARK);
}

// Size is that of the whole tree, not of the crown, as the balls hang at 0.56 to 0.88 above the
// foot. Their lower parts reach below 0.5, where the trunk ends, so the two always join.
void Crown(const Iso& iso, P3 at, double size, Rgb leaf) {
    // From the back to the front, so that the lit balls overlap the shaded ones.
    constexpr double BALLS[][4] = {{-0.10, -0.14, 0.74, 0.21},
                                   {0.16, -0.10, 0.62, 0.20},
                                   {-0.16, 0.12, 0.60, 0.21},
                                   {0.02, 0.02, 0.88, 0.22},
                                   {0.12, 0.13, 0.56, 0.20}};
    for (const auto& ball : BALLS) iso.Ball(at + P3{ball[0], ball[1], ball[2]} * size, ball[3] * size, leaf);
}

void Tree(const Iso& iso, const PropPlan& p) {
    Trunk(iso, p.at, 0.5 * p.size, 0.07 * p.size);
    Crown(iso, p.at, p.size, LEAF);
}

// In the colour that it is given: a tree in bloom, or in autumn.
void ColouredTree(const Iso& iso, const PropPlan& p) {
    Trunk(iso, p.at, 0.5 * p.size, 0.07 * p.size);
    Crown(iso, p.at, p.size, p.colour);
}

// Has its own white trunk and four equal balls instead of Crown, which makes it slimmer than the
// other leafy trees.
void Birch(const Iso& iso, const PropPlan& p) {
    iso.Beam(p.at, p.at + P3{0, 0, 0.6 * p.size}, 0.06 * p.size, Hex(0xf2eee0));
    for (const auto& b : {P3{0.06, -0.06, 0.62}, P3{-0.06, 0.06, 0.56}, P3{0, 0, 0.98}, P3{0.03, 0.03, 0.8}})
        iso.Ball(p.at + b * p.size, 0.19 * p.size, Hex(0x9cc64e));
}

void FruitTree(const Iso& iso, const PropPlan& p) {
    Trunk(iso, p.at, 0.5 * p.size, 0.08 * p.size);
    Crown(iso, p.at, p.size, Hex(0x62a83a));
    constexpr double FRUIT[][3] = {{-0.22, 0.06, 0.62}, {0.02, 0.20, 0.52},  {0.22, 0.02, 0.66}, {-0.04, 0.06, 0.94},
                                   {0.13, 0.13, 0.72},  {-0.16, 0.10, 0.80}, {0.20, 0.16, 0.48}};
    // The fruit must follow the crown, or the leaves would cover it.
    for (const auto& f : FRUIT) iso.Ball(p.at + P3{f[0], f[1], f[2]} * p.size, 0.048 * p.size, Hex(0xe0452e));
}

// Trunk and crown have the same measures as in FruitTree, so the tree keeps its outline when one
// takes the place of the other; only the fruit is gone and the green is paler.
void BareTree(const Iso& iso, const PropPlan& p) {
    Trunk(iso, p.at, 0.5 * p.size, 0.08 * p.size);
    Crown(iso, p.at, p.size, Hex(0x7fae55));
}

void Pine(const Iso& iso, const PropPlan& p) {
    Trunk(iso, p.at, 0.25 * p.size, 0.08 * p.size);
    // The tiers start 0.23 apart but are 0.42 high, so each one covers the tip of the tier below.
    // They narrow from 0.30 to 0.12 and grow lighter towards the top.
    for (int i = 0; i < 4; i++)
        iso.Cone(p.at + P3{0, 0, (0.16 + i * 0.23) * p.size}, (0.30 - i * 0.06) * p.size, 0.42 * p.size,
                 Lit(PINE, 0.94 + i * 0.04), Surface::Plain);
}

void Palm(const Iso& iso, const PropPlan& p) {
    const P3 top = p.at + P3{0.06, -0.04, 0.85} * p.size;
    iso.Beam(p.at, top, 0.06 * p.size, Hex(0x9a7548));
    // The leaves are drawn flat, around the projected top of the trunk. The vertical reach is
    // halved to suit the slanted view, and 9 is added to let the tips hang.
    const P2 centre = Project(top);
    for (int i = 0; i < 9; i++) {
        const double angle = i * 2 * M_PI / 9 + 0.2, reach = 34 * p.size;
        const double x = centre.x + std::cos(angle) * reach, y = centre.y + std::sin(angle) * reach * 0.5 + 9 * p.size;
        cairo_move_to(iso.Pen(), centre.x, centre.y);
        // Both control points lie above the ends, so a leaf first arches up and then droops to its
        // tip.
        cairo_curve_to(iso.Pen(), centre.x + (x - centre.x) * 0.4, centre.y - 14 * p.size, x, y - 12 * p.size, x, y);
        // The shade goes from 0.55 to 1.05 and is brightest for leaves that point to the upper
        // left.
        Stroke(iso.Pen(), Lit(Hex(0x4fa045), 0.8 + 0.25 * std::cos(angle + 2.4)), 7 * p.size);
    }
}

void Bush(const Iso& iso, const PropPlan& p) {
    // The balls run from the back to the front, so the nearest one covers the others.
    for (const auto& b : {P3{-0.10, -0.02, 0.09}, P3{0.08, -0.06, 0.10}, P3{0.01, 0.07, 0.09}})
        iso.Ball(p.at + b * p.size, 0.12 * p.size, Hex(0x5aa040));
}

void Flowers(const Iso& iso, const PropPlan& p) {
    constexpr Rgb PETALS[] = {Hex(0xf2d35b), Hex(0xe86a6a), Hex(0xf5f0e6), Hex(0xb58be0)};
    // All the green comes before the first blossom, so no tuft can hide a flower. Both loops use
    // the same spiral, 2.4 radians and 0.024 outwards per step; a change to one must be made in
    // the other, or blossoms leave their tufts.
    for (int i = 0; i < 11; i++) {
        const P3 at = p.at + P3{std::cos(i * 2.4) * 0.024 * i, std::sin(i * 2.4) * 0.024 * i, 0} * p.size;
        const P2 foot = Project(at);
        Disc(iso.Pen(), foot.x, foot.y, 6 * p.size, Hex(0x58a044));
    }
    for (int i = 0; i < 11; i++) {
        const P2 at = Project(p.at + P3{std::cos(i * 2.4) * 0.024 * i, std::sin(i * 2.4) * 0.024 * i, 0.07} * p.size);
        Disc(iso.Pen(), at.x, at.y, 3.6 * p.size, PETALS[i % 4]);
        Disc(iso.Pen(), at.x, at.y, 1.3 * p.size, Hex(0xc78a2c));
    }
}

void Rock(const Iso& iso, const PropPlan& p) {
    // Builds one stone from three faces: left, right and a lighter top. Names that begin with t
    // are the upper corners, drawn in towards the middle and set at uneven heights, from 0.8 to
    // the full h, so that it doesn't look like a box.
    const auto stone = [&](double x, double y, double r, double h) {
        const P3 at = p.at + P3{x, y, 0} * p.size;
        const double s = r * p.size, z = h * p.size;
        const P3 w = at + P3{-s, s * 0.7, 0}, f = at + P3{s * 0.8, s, 0}, e = at + P3{s, -s * 0.8, 0};
        const P3 tw = at + P3{-s * 0.7, s * 0.2, z * 0.8}, tf = at + P3{s * 0.4, s * 0.45, z * 0.85};
        const P3 te = at + P3{s * 0.55, -s * 0.5, z * 0.9}, tn = at + P3{-s * 0.4, -s * 0.6, z};
        iso.Face({tw, tf, f, w}, STONE);
        iso.Face({tf, te, e, f}, STONE);
        iso.Face({tw, tn, te, tf}, Lit(STONE, 1.1));
    };
    // The largest stone lies farthest back and goes first, so that the smaller ones overlap its
    // foot.
    stone(-0.12, -0.10, 0.20, 0.36);
    stone(0.14, 0.04, 0.15, 0.22);
    stone(-0.10, 0.20, 0.11, 0.15);
}

void GoldRock(const Iso& iso, const PropPlan& p) {
    // Rock reads only the place and the size, so the other two members can stay blank.
    Rock(iso, {p.at, p.size, {}, 0});
    for (const auto& n : {P3{-0.20, 0.04, 0.24}, P3{-0.06, 0.07, 0.13}, P3{0.16, 0.15, 0.13}, P3{0.22, -0.02, 0.12},
                          P3{-0.12, -0.08, 0.38}})
        iso.Ball(p.at + n * p.size, 0.048 * std::sqrt(p.size), Hex(0xf6c63c));
}

void Hay(const Iso& iso, const PropPlan& p) {
    iso.Cylinder(p.at, 0.15 * p.size, 0.16 * p.size, STRAW, STRAW);
    // The dome is a little wider than the bale below it and starts just under its top, which hides
    // the seam with an overhanging edge.
    iso.Dome(p.at + P3{0, 0, 0.15} * p.size, 0.16 * p.size, 0.17 * p.size, STRAW);
}

void Stump(const Iso& iso, const PropPlan& p) {
    iso.Cylinder(p.at, 0.09 * p.size, 0.10 * p.size, BARK, Hex(0xd9b27c));
}

}  // namespace

// "picked-tree" leads to BareTree, which still has its leaves.
const std::vector<PropKind> PLANT_PROPS = {
    {"tree", Tree, 0.22, 0.6},
    {"coloured-tree", ColouredTree, 0.22, 0.6},
    {"birch", Birch, 0.15, 0.7},
    {"fruit-tree", FruitTree, 0.24, 0.6},
    {"picked-tree", BareTree, 0.24, 0.6},
    {"pine", Pine, 0.18, 0.7},
    {"palm", Palm, 0.16, 0.6},
    {"bush", Bush, 0.14, 0.12},
    {"flowers", Flowers, 0, 0},
    {"rock", Rock, 0.22, 0.2},
    {"gold-rock", GoldRock, 0.22, 0.2},
    {"hay", Hay, 0.15, 0.2},
    {"stump", Stump, 0.1, 0.05},
};

}  // namespace databuilder
