#include <algorithm>
#include <cmath>

#include "art/Drawing.h"
#include "art/Props.h"

namespace databuilder {
namespace {

constexpr Rgb SAND = Hex(0xdcc08a), STONE = Hex(0xa9a9ae), MARBLE = Hex(0xece6d8), IRON = Hex(0x8a6a52),
              RED = Hex(0xc8452f);

P3 Around(P3 centre, double radius, double angle) {
    return centre + P3{std::cos(angle) * radius, std::sin(angle) * radius, 0};
}

// Angles of a ring's pieces, the far ones first.
std::vector<double> FromTheBack(int count) {
    std::vector<double> angles;
    for (int i = 0; i < count; i++) angles.push_back(i * 2 * M_PI / count);
    std::stable_sort(angles.begin(), angles.end(),
                     [](double a, double b) { return std::cos(a) + std::sin(a) < std::cos(b) + std::sin(b) - 1e-9; });
    return angles;
}

void StoneCircle(const Iso& iso, const PropPlan& p) {
    const auto pillar = [&](P3 at, double height) {
        iso.Box(at - P3{0.1, 0.1, 0} * p.size, at + P3{0.1, 0.1, height} * p.size, STONE, Lit(STONE, 1.12));
    };
    for (const double angle : FromTheBack(12)) {
        pillar(Around(p.at, 1.15 * p.size, angle), 0.62);
        if (int(std::round(angle * 6 / M_PI)) % 3 != 1) continue;
        const P3 a = Around(p.at, 1.15 * p.size, angle) + P3{0, 0, 0.62 * p.size};
        iso.Box(a - P3{0.22, 0.14, 0} * p.size, a + P3{0.22, 0.14, 0.13} * p.size, STONE, Lit(STONE, 1.12));
    }
    for (const auto& at : {P3{-0.3, -0.3, 0}, P3{0.35, -0.2, 0}, P3{-0.15, 0.4, 0}}) pillar(p.at + at * p.size, 0.8);
}

// Two tiers of arches around an arena.
void Arena(const Iso& iso, const PropPlan& p) {
    const double outer = 1.35 * p.size, height = 1.05 * p.size;
    iso.Cylinder(p.at, outer, height, SAND, Lit(SAND, 1.05));
    const P2 top = Project(p.at + P3{0, 0, height});
    const double rx = outer * CELL_WIDTH * std::sqrt(0.5);
    for (int step = 0; step < 5; step++) {  // seats go down to the sand
        const double part = 0.86 - step * 0.1;
        Oval(iso.Pen(), top.x, top.y + step * 7 * p.size, rx * part, rx * part * GROUND_FLATNESS,
             Lit(SAND, step % 2 ? 0.78 : 0.9));
    }
    Oval(iso.Pen(), top.x, top.y + 33 * p.size, rx * 0.36, rx * 0.36 * GROUND_FLATNESS, Hex(0xeed9a8));
    for (int tier = 0; tier < 2; tier++)
        for (int i = 0; i < 15; i++) {
            const double angle = M_PI * (i + 0.5) / 15, side = std::cos(angle);
            const double width = 7.5 * p.size * std::sin(angle), x = top.x + side * rx;
            const double foot = Project(p.at).y + std::sin(angle) * rx * GROUND_FLATNESS - (6 + tier * 38) * p.size;
            cairo_new_path(iso.Pen());
            cairo_move_to(iso.Pen(), x - width, foot);
            cairo_line_to(iso.Pen(), x - width, foot - 16 * p.size);
            cairo_curve_to(iso.Pen(), x - width, foot - 27 * p.size, x + width, foot - 27 * p.size, x + width,
                           foot - 16 * p.size);
            cairo_line_to(iso.Pen(), x + width, foot);
            cairo_close_path(iso.Pen());
            Fill(iso.Pen(), Hex(0x6b5138));
        }
}

void IronTower(const Iso& iso, const PropPlan& p) {
    // Four legs bend inwards; each storey is braced.
    const auto reach = [&](double part) { return (0.95 * std::pow(1 - part, 3.4) + 0.05) * p.size; };
    const auto corner = [&](int i, double part) {
        constexpr double SIGNS[][2] = {{-1, -1}, {1, -1}, {1, 1}, {-1, 1}};
        return p.at + P3{SIGNS[i % 4][0] * reach(part), SIGNS[i % 4][1] * reach(part), 3.3 * part * p.size};
    };
    constexpr int STOREYS = 12;
    for (int s = 0; s < STOREYS; s++) {
        const double low = double(s) / STOREYS, high = double(s + 1) / STOREYS, width = (0.12 - 0.08 * low) * p.size;
        for (const int side : {0, 3, 1, 2}) {
            if (s > 1) {
                iso.Beam(corner(side, low), corner(side + 1, high), width * 0.35, Lit(IRON, 0.9));
                iso.Beam(corner(side + 1, low), corner(side, high), width * 0.35, Lit(IRON, 0.9));
            }
            iso.Beam(corner(side, low), corner(side, high), width, IRON);
            iso.Beam(corner(side + 1, low), corner(side + 1, high), width, IRON);
        }
        if (s != 1 && s != 4) continue;
        const double r = reach(high) + 0.05 * p.size, z = 3.3 * high * p.size;
        iso.Box(p.at + P3{-r, -r, z - 0.09 * p.size}, p.at + P3{r, r, z}, Lit(IRON, 1.12), Lit(IRON, 1.25));
    }
    iso.Beam(corner(0, 1), corner(0, 1) + P3{0, 0, 0.25} * p.size, 0.04 * p.size, IRON);
}

void Lighthouse(const Iso& iso, const PropPlan& p) {
    for (int i = 0; i < 6; i++)
        iso.Cylinder(p.at + P3{0, 0, i * 0.36} * p.size, (0.36 - i * 0.03) * p.size, 0.36 * p.size,
                     i % 2 ? RED : MARBLE, MARBLE);
    const P3 lamp = p.at + P3{0, 0, 2.16} * p.size;
    iso.Cylinder(lamp, 0.28 * p.size, 0.05 * p.size, INK, Hex(0x55606a));
    const P2 light = Project(lamp + P3{0, 0, 0.18} * p.size);
    Disc(iso.Pen(), light.x, light.y, 34 * p.size, Fade(Hex(0xfff0a8), 0.25));
    iso.Cylinder(lamp + P3{0, 0, 0.05} * p.size, 0.15 * p.size, 0.25 * p.size, Hex(0xffe98a), Hex(0xffe98a));
    iso.Cone(lamp + P3{0, 0, 0.28} * p.size, 0.23 * p.size, 0.24 * p.size, RED, Surface::Plain);
}

void Rocket(const Iso& iso, const PropPlan& p) {
    iso.Cylinder(p.at, 0.75 * p.size, 0.12 * p.size, Hex(0x9a9ca0), Hex(0xb7b9bc));
    const P3 foot = p.at + P3{0, 0, 0.2} * p.size;
    for (const auto& side : {P3{-0.26, -0.26, 0}, P3{0.26, -0.26, 0}, P3{-0.26, 0.26, 0}}) {
        iso.Cylinder(foot + side * p.size, 0.11 * p.size, 1.3 * p.size, MARBLE, MARBLE);
        iso.Cone(foot + (side + P3{0, 0, 1.28}) * p.size, 0.12 * p.size, 0.3 * p.size, RED, Surface::Plain);
    }
    iso.Cylinder(foot, 0.24 * p.size, 2.0 * p.size, WHITE, WHITE);
    for (const double z : {0.5, 1.5})
        iso.Cylinder(foot + P3{0, 0, z} * p.size, 0.243 * p.size, 0.12 * p.size, Hex(0x2f72ad), Hex(0x2f72ad));
    iso.Cylinder(foot + P3{0, 0, 1.62} * p.size, 0.24 * p.size, 0.38 * p.size, WHITE, WHITE);
    iso.Cone(foot + P3{0, 0, 1.97} * p.size, 0.25 * p.size, 0.55 * p.size, RED, Surface::Plain);
    const P3 side = p.at + P3{0.26, 0.26, 0.2} * p.size;
    iso.Cylinder(side, 0.11 * p.size, 1.3 * p.size, MARBLE, MARBLE);
    iso.Cone(side + P3{0, 0, 1.28} * p.size, 0.12 * p.size, 0.3 * p.size, RED, Surface::Plain);
}

// Terraces with hanging plants and water.
void Gardens(const Iso& iso, const PropPlan& p) {
    for (int step = 0; step < 4; step++) {
        const double r = (1.35 - step * 0.32) * p.size, z = step * 0.42 * p.size, top = z + 0.42 * p.size;
        iso.Box(p.at + P3{-r, -r, z}, p.at + P3{r, r, top}, SAND, Hex(0x7fb85a));
        for (double along = -r + 0.1; along < r; along += 0.2 * p.size) {
            iso.Ball({p.at.x + along, p.at.y + r, top - 0.02}, 0.10 * p.size, Hex(0x5aa040));
            iso.Ball({p.at.x + r, p.at.y + along, top - 0.02}, 0.10 * p.size, Hex(0x4c9038));
        }
        iso.OnLeftWall({p.at.x - 0.12 * p.size, p.at.y + r + 0.02, top}, [&](cairo_t* pen) {
            cairo_rectangle(pen, 0, 0, 0.24 * p.size, 0.42 * p.size);
            Fill(pen, Hex(0x6ec0ea));
        });
    }
    FindProp("palm")->draw(iso, {p.at + P3{0, 0, 1.68 * p.size}, 1.1 * p.size, {}, 0});
}

}  // namespace

const std::vector<PropKind> WONDER_PROPS = {
    {"stone-circle", StoneCircle, 1.1, 0.3}, {"arena", Arena, 1.3, 0.8},   {"iron-tower", IronTower, 0.6, 1.2},
    {"lighthouse", Lighthouse, 0.34, 1.6},   {"rocket", Rocket, 0.6, 1.2}, {"gardens", Gardens, 1.2, 0.9},
};

}  // namespace databuilder
