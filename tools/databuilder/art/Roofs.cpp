#include "art/Roofs.h"

#include <algorithm>
#include <cmath>

#include "art/Drawing.h"

namespace databuilder {
namespace {

struct Base {
    double x0, y0, x1, y1, z;
    double Width() const { return x1 - x0; }
    double Depth() const { return y1 - y0; }
};

Base Eaves(const RoofPlan& plan, double overhang, double drop) {
    return {plan.low.x - overhang, plan.low.y - overhang, plan.high.x + overhang, plan.high.y + overhang,
            plan.high.z - drop};
}

int Rows(double size) {
    return std::clamp(int(size * 5), 4, 12);
}

// Four planes up to a ridge along the longer side; `inset` below 1 cuts the top off.
P3 Hip(const Iso& iso, const Base& b, double rise, Rgb colour, Surface surface) {
    const double half = std::abs(b.Width() - b.Depth()) / 2, cx = (b.x0 + b.x1) / 2, cy = (b.y0 + b.y1) / 2;
    const bool alongX = b.Width() > b.Depth();
    const P3 back{cx - (alongX ? half : 0), cy - (alongX ? 0 : half), b.z + rise};
    const P3 front{cx + (alongX ? half : 0), cy + (alongX ? 0 : half), b.z + rise};
    const P3 west{b.x0, b.y1, b.z}, south{b.x1, b.y1, b.z}, east{b.x1, b.y0, b.z}, north{b.x0, b.y0, b.z};
    const int rows = Rows(std::min(b.Width(), b.Depth()) * 0.6 + rise * 0.5);
    iso.Slope(east, north, back, alongX ? front : back, colour, surface, rows);
    iso.Slope(north, west, alongX ? back : front, back, colour, surface, rows);
    iso.Slope(west, south, front, alongX ? back : front, colour, surface, rows);
    iso.Slope(south, east, alongX ? front : back, front, colour, surface, rows);
    return Between(back, front, 0.5);
}

P3 Gable(const Iso& iso, const RoofPlan& plan, const Base& b, double rise) {
    const double cx = (b.x0 + b.x1) / 2, cy = (b.y0 + b.y1) / 2, z = b.z + rise;
    const int rows = Rows(std::min(b.Width(), b.Depth()) * 0.7);
    const P3 low = plan.low, high = plan.high;
    const double reach = 0.86;     // the far edge ends where the wall does, and isn't seen to stick out
    if (b.Width() >= b.Depth()) {  // the gable looks to the right
        iso.Slope({b.x1, b.y0, b.z}, {b.x0, b.y0, b.z}, {b.x0, cy, z}, {b.x1, cy, z}, plan.colour, plan.surface, rows);
        iso.Face({{high.x, cy, z - 0.05}, {high.x, low.y, high.z}, {high.x, high.y, high.z}}, plan.wall);
        iso.Slope({b.x0, b.y1, b.z}, {b.x1, b.y1, b.z}, {b.x1, cy, z}, {b.x0, cy, z}, plan.colour, plan.surface, rows);
        iso.Beam({b.x1, b.y1, b.z}, {b.x1, cy, z}, 0.05, plan.trim);
        iso.Beam({b.x1, cy, z}, Between({b.x1, cy, z}, {b.x1, b.y0, b.z}, reach), 0.045, plan.trim);
    } else {
        iso.Slope({b.x0, b.y0, b.z}, {b.x0, b.y1, b.z}, {cx, b.y1, z}, {cx, b.y0, z}, plan.colour, plan.surface, rows);
        iso.Face({{cx, high.y, z - 0.05}, {high.x, high.y, high.z}, {low.x, high.y, high.z}}, plan.wall);
        iso.Slope({b.x1, b.y1, b.z}, {b.x1, b.y0, b.z}, {cx, b.y0, z}, {cx, b.y1, z}, plan.colour, plan.surface, rows);
        iso.Beam(Between({cx, b.y1, z}, {b.x0, b.y1, b.z}, reach), {cx, b.y1, z}, 0.045, plan.trim);
        iso.Beam({cx, b.y1, z}, {b.x1, b.y1, b.z}, 0.05, plan.trim);
    }
    return {cx, cy, z};
}

// A steep lower part with a flatter one on top.
P3 Mansard(const Iso& iso, const Base& b, double rise, Rgb colour, Surface surface, Rgb trim) {
    const double in = std::min(b.Width(), b.Depth()) * 0.17, z = b.z + rise * 0.62;
    const P3 west{b.x0, b.y1, b.z}, south{b.x1, b.y1, b.z}, east{b.x1, b.y0, b.z};
    const P3 upWest{b.x0 + in, b.y1 - in, z}, upSouth{b.x1 - in, b.y1 - in, z}, upEast{b.x1 - in, b.y0 + in, z};
    iso.Slope(west, south, upSouth, upWest, colour, surface, 4);
    iso.Slope(south, east, upEast, upSouth, colour, surface, 4);
    const Base upper{b.x0 + in - 0.03, b.y0 + in - 0.03, b.x1 - in + 0.03, b.y1 - in + 0.03, z};
    const P3 top = Hip(iso, upper, rise * 0.5, Lit(colour, 1.06), surface);
    iso.Beam({upper.x0, upper.y1, z}, {upper.x1, upper.y1, z}, 0.045, trim);
    iso.Beam({upper.x1, upper.y1, z}, {upper.x1, upper.y0, z}, 0.045, trim);
    return top;
}

P3 Flat(const Iso& iso, const RoofPlan& plan, const Base& b) {
    const double rim = 0.13, band = 0.15, z = plan.high.z;
    iso.Box({b.x0, b.y0, z - 0.02}, {b.x1, b.y1, z + band}, plan.colour, Lit(plan.colour, 1.12));
    const P3 low{b.x0 + rim, b.y0 + rim, z + band}, high{b.x1 - rim, b.y1 - rim, z + band};
    iso.Path({low, {high.x, low.y, low.z}, high, {low.x, high.y, low.z}});
    const Rgb floor = Mix(plan.colour, Hex(0xd8d2c6), 0.5);
    FillAndKeep(iso.Pen(), floor);
    cairo_save(iso.Pen());
    cairo_clip(iso.Pen());
    iso.Face({low, {high.x, low.y, low.z}, {high.x, low.y, low.z - 0.1}, {low.x, low.y, low.z - 0.1}},
             Lit(floor, 0.75));
    // The rim's shade on the roof's floor.
    iso.Path({low,
              {high.x, low.y, low.z},
              {high.x, low.y + 0.09, low.z},
              {low.x + 0.09, low.y + 0.09, low.z},
              {low.x + 0.09, high.y, low.z},
              {low.x, high.y, low.z}});
    Fill(iso.Pen(), Fade(INK, 0.22));
    cairo_restore(iso.Pen());
    return {(b.x0 + b.x1) / 2, (b.y0 + b.y1) / 2, z + band};
}

P3 Battlements(const Iso& iso, const RoofPlan& plan) {
    const Base b = Eaves(plan, 0.07, 0);
    const double z = plan.high.z, merlon = 0.16;
    iso.Box({b.x0, b.y0, z - 0.05}, {b.x1, b.y1, z + 0.08}, plan.wall, Lit(plan.wall, 0.9));
    const auto stone = [&](double x, double y) {
        iso.Box({x - merlon / 2, y - merlon / 2, z + 0.08}, {x + merlon / 2, y + merlon / 2, z + 0.25}, plan.wall,
                Lit(plan.wall, 1.08));
    };
    const int countX = std::max(2, int(b.Width() / 0.33)), countY = std::max(2, int(b.Depth() / 0.33));
    const double x0 = b.x0 + merlon / 2, x1 = b.x1 - merlon / 2, y0 = b.y0 + merlon / 2, y1 = b.y1 - merlon / 2;
    for (int i = 0; i <= countX; i++) stone(x0 + (x1 - x0) * i / countX, y0);
    for (int i = 1; i < countY; i++) {
        stone(x0, y0 + (y1 - y0) * i / countY);
        stone(x1, y0 + (y1 - y0) * i / countY);
    }
    for (int i = 0; i <= countX; i++) stone(x0 + (x1 - x0) * i / countX, y1);
    return {(b.x0 + b.x1) / 2, (b.y0 + b.y1) / 2, z + 0.08};
}

// The rim of a bunker: thick blocks with gaps to fire through, above a band in the colour of the building's use.
P3 Parapet(const Iso& iso, const RoofPlan& plan) {
    const Base b = Eaves(plan, 0.08, 0);
    const double thick = 0.2, z = plan.high.z, top = z + 0.24;
    iso.Box({b.x0, b.y0, z - 0.08}, {b.x1, b.y1, z + 0.03}, plan.colour, Lit(plan.wall, 0.86));
    const auto side = [&](bool alongX, double at) {
        const double first = alongX ? b.x0 : b.y0, length = alongX ? b.Width() : b.Depth();
        const int blocks = std::max(2, int(std::round(length / 0.75)));
        const double gap = 0.13, block = (length - gap * (blocks - 1)) / blocks;
        for (int i = 0; i < blocks; i++) {
            const double low = first + i * (block + gap), high = low + block;
            iso.Box(alongX ? P3{low, at, z + 0.03} : P3{at, low, z + 0.03},
                    alongX ? P3{high, at + thick, top} : P3{at + thick, high, top}, plan.wall, Lit(plan.wall, 1.12));
        }
    };
    side(true, b.y0);
    side(false, b.x0);
    side(false, b.x1 - thick);
    side(true, b.y1 - thick);
    return {(b.x0 + b.x1) / 2, (b.y0 + b.y1) / 2, z + 0.03};
}

}  // namespace

P3 DrawRoof(const Iso& iso, const RoofPlan& plan) {
    const double narrow = std::min(plan.high.x - plan.low.x, plan.high.y - plan.low.y);
    const Base eaves = Eaves(plan, 0.07, 0.01);
    const P3 middle{(eaves.x0 + eaves.x1) / 2, (eaves.y0 + eaves.y1) / 2, plan.high.z};
    const double rise = plan.pitch * (0.16 + narrow * 0.36);
    switch (plan.kind) {
        case RoofKind::Gable:
            return Gable(iso, plan, eaves, rise);
        case RoofKind::Mansard:
            return Mansard(iso, eaves, rise * 1.15, plan.colour, plan.surface, plan.trim);
        case RoofKind::Flat:
            return Flat(iso, plan, Eaves(plan, 0.05, 0));
        case RoofKind::Spire:
            return Hip(iso, eaves, narrow * 1.1, plan.colour, plan.surface);
        case RoofKind::Battlements:
            return Battlements(iso, plan);
        case RoofKind::Parapet:
            return Parapet(iso, plan);
        case RoofKind::Dome:
            iso.Box({plan.low.x - 0.05, plan.low.y - 0.05, plan.high.z - 0.02},
                    {plan.high.x + 0.05, plan.high.y + 0.05, plan.high.z + 0.08}, plan.trim, plan.trim);
            iso.Cylinder(middle + P3{0, 0, 0.08}, narrow * 0.43, 0.1, plan.wall, plan.wall);
            iso.Dome(middle + P3{0, 0, 0.18}, narrow * 0.42, narrow * 0.42 * HALF_BALL, plan.colour);
            return middle + P3{0, 0, 0.18 + narrow * 0.42 * HALF_BALL};
        case RoofKind::Cone:
            iso.Cone(middle, narrow * 0.6, rise * 1.6, plan.colour, plan.surface);
            return middle + P3{0, 0, rise * 1.6};
        case RoofKind::None:
            return middle;
        default:
            return Hip(iso, eaves, rise, plan.colour, plan.surface);
    }
}

}  // namespace databuilder
