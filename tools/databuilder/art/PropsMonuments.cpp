/*
 * Paints monuments and stone ornaments, from a stepped pyramid to a glass spire, each by a
 * function that builds up from p.at in steps scaled by p.size. Solids come from Iso and are
 * painted from the ground up, so later parts cover earlier ones; sloping sides are single faces,
 * given only for the two sides that the viewer sees. Details on a wall or on water are drawn with
 * the cairo pen, on a wall or at a projected point. Nothing is remembered between calls: the same
 * plan gives the same picture, and only the fountain reads p.phase. The table at the end links
 * names to painters.
 */
#include <cmath>

#include "art/Drawing.h"
#include "art/Props.h"

namespace databuilder {
namespace {

constexpr Rgb SAND = Hex(0xdcc08a), MARBLE = Hex(0xece6d8), BRONZE = Hex(0x5f9a86), GOLD = Hex(0xf0bf3c),
              WATER = Hex(0x58a9d8);

void Pyramid(const Iso& iso, const PropPlan& p) {
    for (int step = 0; step < 6; step++) {
        // Each step is 0.2 high and 0.2 narrower on every side, so the half side goes from 1.25
        // down to 0.25 and the last step ends at 1.2, where the golden cap begins.
        const double r = (1.25 - step * 0.2) * p.size, z = step * 0.2 * p.size;
        iso.Box(p.at + P3{-r, -r, z}, p.at + P3{r, r, z + 0.2 * p.size}, SAND, Lit(SAND, 1.08));
    }
    const double z = 1.2 * p.size, r = 0.16 * p.size;
    const P3 tip = p.at + P3{0, 0, z + 0.25 * p.size};
    iso.Face({tip, p.at + P3{r, r, z}, p.at + P3{-r, r, z}}, GOLD);
    iso.Face({tip, p.at + P3{r, -r, z}, p.at + P3{r, r, z}}, GOLD);
    // The door starts at the top of the lowest step and is as high as that step, 0.2, so it ends
    // on the ground.
    iso.OnLeftWall(p.at + P3{-0.16 * p.size, 1.25 * p.size, 0.2 * p.size}, [&](cairo_t* pen) {
        cairo_rectangle(pen, 0, 0, 0.32 * p.size, 0.2 * p.size);
        Fill(pen, Hex(0x5a4430));
    });
}

void Obelisk(const Iso& iso, const PropPlan& p) {
    iso.Box(p.at + P3{-0.2, -0.2, 0} * p.size, p.at + P3{0.2, 0.2, 0.12} * p.size, MARBLE);
    // Half the side shrinks from 0.11 at the foot to 0.07 at the shoulder. A Box has upright
    // walls, so the tapering shaft needs faces of its own.
    const double low = 0.11 * p.size, high = 0.07 * p.size, z0 = 0.12 * p.size, z1 = 1.1 * p.size;
    const P3 tip = p.at + P3{0, 0, 1.24 * p.size};
    iso.Face({p.at + P3{-high, high, z1}, p.at + P3{high, high, z1}, p.at + P3{low, low, z0}, p.at + P3{-low, low, z0}},
             SAND);
    iso.Face({p.at + P3{high, high, z1}, p.at + P3{high, -high, z1}, p.at + P3{low, -low, z0}, p.at + P3{low, low, z0}},
             SAND);
    iso.Face({tip, p.at + P3{high, high, z1}, p.at + P3{-high, high, z1}}, GOLD);
    iso.Face({tip, p.at + P3{high, -high, z1}, p.at + P3{high, high, z1}}, GOLD);
}

void Statue(const Iso& iso, const PropPlan& p) {
    iso.Box(p.at + P3{-0.2, -0.2, 0} * p.size, p.at + P3{0.2, 0.2, 0.08} * p.size, MARBLE);
    iso.Box(p.at + P3{-0.14, -0.14, 0.08} * p.size, p.at + P3{0.14, 0.14, 0.36} * p.size, MARBLE);
    // The limbs mostly go along x = -y, which is straight across the picture: the statue faces the
    // viewer and its arms spread to left and right.
    const auto up = [&](double x, double y, double z) { return p.at + P3{x, y, z} * p.size; };
    for (const double s : {-0.04, 0.04}) iso.Beam(up(s, -s, 0.38), up(s * 0.8, -s * 0.8, 0.6), 0.065 * p.size, BRONZE);
    iso.Beam(up(0, 0, 0.6), up(0, 0, 0.78), 0.14 * p.size, BRONZE);
    iso.Beam(up(-0.06, 0.06, 0.8), up(-0.15, 0.15, 0.66), 0.05 * p.size, BRONZE);
    iso.Beam(up(0.06, -0.06, 0.8), up(0.14, -0.14, 1.02), 0.05 * p.size, BRONZE);
    iso.Ball(up(0, 0, 0.93), 0.065 * p.size, BRONZE);
    iso.Ball(up(0.14, -0.14, 1.06), 0.045 * p.size, GOLD);
}

void Fountain(const Iso& iso, const PropPlan& p) {
    iso.Cylinder(p.at, 0.34 * p.size, 0.1 * p.size, MARBLE, MARBLE);
    const P2 pool = Project(p.at + P3{0, 0, 0.1} * p.size);
    // The water is a flat oval on top of the basin, in units of the drawing. The stem comes after
    // it and starts at 0.06, below the water at 0.1, so that it seems to rise out of the pool.
    Oval(iso.Pen(), pool.x, pool.y, 27 * p.size, 13 * p.size, WATER);
    iso.Cylinder(p.at + P3{0, 0, 0.06} * p.size, 0.05 * p.size, 0.26 * p.size, MARBLE, MARBLE);
    iso.Cylinder(p.at + P3{0, 0, 0.3} * p.size, 0.15 * p.size, 0.04 * p.size, MARBLE, WATER);
    const P2 top = Project(p.at + P3{0, 0, 0.34} * p.size);
    for (int i = 0; i < 8; i++) {
        // Part is how far a drop has flown, from 0 to 1 for a phase that is not negative. The 0.37
        // spreads the drops along their way, and fmod sends each back to the start. A phase that
        // grows by 1 gives the same picture, so the movement can loop without a jump.
        const double angle = i * M_PI / 4, part = std::fmod(p.phase + i * 0.37, 1.0);
        const double x = top.x + std::cos(angle) * 17 * part * p.size;
        // The drop rises 18 * part - 34 * part * part: about 2.4 at its highest, near part 0.26,
        // and 16 below the bowl at the end. The sine term is smaller than the cosine one, which
        // flattens the ring of drops as the view does.
        Disc(iso.Pen(), x, top.y - (18 * part - 34 * part * part) * p.size + std::sin(angle) * 8 * part * p.size,
             2.6 * p.size, Hex(0xd6f0fb));
    }
}

// The shaft ends at 0.85 and the capital starts at 0.84, so no gap can show.
void Column(const Iso& iso, const PropPlan& p) {
    iso.Box(p.at + P3{-0.09, -0.09, 0} * p.size, p.at + P3{0.09, 0.09, 0.05} * p.size, MARBLE);
    iso.Cylinder(p.at + P3{0, 0, 0.05} * p.size, 0.062 * p.size, 0.8 * p.size, MARBLE, MARBLE);
    iso.Box(p.at + P3{-0.09, -0.09, 0.84} * p.size, p.at + P3{0.09, 0.09, 0.91} * p.size, MARBLE);
}

void BrokenColumn(const Iso& iso, const PropPlan& p) {
    iso.Box(p.at + P3{-0.09, -0.09, 0} * p.size, p.at + P3{0.09, 0.09, 0.05} * p.size, MARBLE);
    // The same base and shaft as the whole column, but cut at 0.41, with a darker top for the
    // broken face.
    iso.Cylinder(p.at + P3{0, 0, 0.05} * p.size, 0.062 * p.size, 0.36 * p.size, MARBLE, Lit(MARBLE, 0.85));
}

void Rubble(const Iso& iso, const PropPlan& p) {
    for (int i = 0; i < 9; i++) {
        // Sizes and places come from the index, not from chance, so a heap looks the same in every
        // frame. The remainder runs 0, 2, 4, 1, 3 and gives half sides from 0.05 to 0.098.
        const double r = (0.05 + (i * 37 % 5) * 0.012) * p.size;
        // Turning by 2.4 radians each time scatters the stones evenly. The distance falls from
        // 0.45 to 0.05, so the last stones lie on the middle of the heap.
        const P3 at = p.at + P3{std::cos(i * 2.4) * 0.05 * (9 - i), std::sin(i * 2.4) * 0.05 * (9 - i), 0} * p.size;
        iso.Box(at + P3{-r, -r, 0}, at + P3{r, r, r * 1.4}, i % 3 ? Hex(0xb6ab9a) : Hex(0x8d8478));
    }
}

void Globe(const Iso& iso, const PropPlan& p) {
    iso.Box(p.at + P3{-0.16, -0.16, 0} * p.size, p.at + P3{0.16, 0.16, 0.14} * p.size, MARBLE);
    iso.Ball(p.at + P3{0, 0, 0.42} * p.size, 0.27 * p.size, Hex(0x4a90c8));
    const P2 at = Project(p.at + P3{0, 0, 0.42} * p.size);
    Oval(iso.Pen(), at.x - 6 * p.size, at.y - 6 * p.size, 8 * p.size, 6 * p.size, Hex(0x7fc060));
    Oval(iso.Pen(), at.x + 7 * p.size, at.y + 5 * p.size, 6 * p.size, 7 * p.size, Hex(0x69aa50));
    // The golden ring is a circle squeezed to 0.35 and tilted. The transform must be undone before
    // the stroke, or the squeeze would thin the line unevenly; the path keeps its shape.
    cairo_save(iso.Pen());
    cairo_translate(iso.Pen(), at.x, at.y);
    cairo_rotate(iso.Pen(), -0.4);
    cairo_scale(iso.Pen(), 1, 0.35);
    cairo_new_sub_path(iso.Pen());
    cairo_arc(iso.Pen(), 0, 0, 27 * p.size, 0, 2 * M_PI);
    cairo_restore(iso.Pen());
    Stroke(iso.Pen(), GOLD, 3 * p.size);
}

void Arch(const Iso& iso, const PropPlan& p) {
    iso.Box(p.at + P3{-0.6, -0.16, 0} * p.size, p.at + P3{0.6, 0.16, 1.05} * p.size, MARBLE);
    iso.Box(p.at + P3{-0.66, -0.2, 1.05} * p.size, p.at + P3{0.66, 0.2, 1.2} * p.size, Lit(MARBLE, 1.05));
    iso.OnLeftWall(p.at + P3{-0.6, 0.16, 1.05} * p.size, [&](cairo_t* pen) {
        // Middle, half width and top of the round part, measured down from the upper left corner
        // of the wall. The main opening is centred at 0.6 of 1.2, and its arc peaks at 0.36 - 0.18
        // = 0.18 below the edge. The sides run down to 1.05, which is the ground.
        for (const auto& [x, half, top] : {std::array{0.6, 0.18, 0.36}, {0.2, 0.08, 0.55}, {1.0, 0.08, 0.55}}) {
            cairo_arc(pen, x * p.size, top * p.size, half * p.size, M_PI, 2 * M_PI);
            cairo_line_to(pen, (x + half) * p.size, 1.05 * p.size);
            cairo_line_to(pen, (x - half) * p.size, 1.05 * p.size);
            cairo_close_path(pen);
            FillAndKeep(pen, Hex(0x5f5a5c));
            Stroke(pen, GOLD, 0.025 * p.size);
        }
    });
}

void Spire(const Iso& iso, const PropPlan& p) {
    for (int i = 0; i < 5; i++) {
        const double r = (0.34 - i * 0.065) * p.size, z = i * 0.5 * p.size;
        iso.Box(p.at + P3{-r, -r, z}, p.at + P3{r, r, z + 0.5 * p.size}, Hex(0x8fb4cc), Hex(0xdfe9ee));
        // Here y is a height, the third coordinate of the beams. The bands on the left wall are
        // lighter than those on the right, in keeping with the light.
        for (double y = z + 0.08 * p.size; y < z + 0.48 * p.size; y += 0.1 * p.size) {
            iso.Beam({p.at.x - r, p.at.y + r, y}, {p.at.x + r, p.at.y + r, y}, 0.018 * p.size, Hex(0xe6f2f6));
            iso.Beam({p.at.x + r, p.at.y + r, y}, {p.at.x + r, p.at.y - r, y}, 0.018 * p.size, Hex(0xb4cfdd));
        }
    }
    iso.Beam(p.at + P3{0, 0, 2.5} * p.size, p.at + P3{0, 0, 2.9} * p.size, 0.03 * p.size, MARBLE);
}

}  // namespace

// Names and painters may differ: "glass-spire" leads to Spire. Renaming a function is harmless,
// but a changed name breaks whoever asks for it.
const std::vector<PropKind> MONUMENT_PROPS = {
    {"pyramid", Pyramid, 1.1, 0.6},    {"obelisk", Obelisk, 0.18, 0.8}, {"statue", Statue, 0.18, 0.6},
    {"fountain", Fountain, 0.34, 0.1}, {"column", Column, 0.08, 0.8},   {"broken-column", BrokenColumn, 0.08, 0.4},
    {"rubble", Rubble, 0.3, 0.05},     {"globe", Globe, 0.2, 0.5},      {"arch", Arch, 0.4, 0.8},
    {"glass-spire", Spire, 0.34, 1.8},
};

}  // namespace databuilder
