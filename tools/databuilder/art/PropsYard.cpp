#include <cmath>

#include "art/Drawing.h"
#include "art/Props.h"

namespace databuilder {
namespace {

constexpr Rgb WOOD = Hex(0xa87444), DARK_WOOD = Hex(0x6e4a2c), IRON = Hex(0x6d7480), GOLD = Hex(0xf4c33a),
              SACK = Hex(0xd8bd8a);

void Barrel(const Iso& iso, const PropPlan& p) {
    iso.Cylinder(p.at, 0.085 * p.size, 0.21 * p.size, WOOD, DARK_WOOD);
    for (const double z : {0.05, 0.14})
        iso.Cylinder(p.at + P3{0, 0, z} * p.size, 0.09 * p.size, 0.02 * p.size, IRON, WOOD);
    iso.Cylinder(p.at + P3{0, 0, 0.16} * p.size, 0.085 * p.size, 0.05 * p.size, WOOD, Lit(WOOD, 0.9));
}

void OilBarrel(const Iso& iso, const PropPlan& p) {
    const Rgb drum = Hex(0x3f5f78);
    iso.Cylinder(p.at, 0.085 * p.size, 0.22 * p.size, drum, drum);
    for (const double z : {0.07, 0.145})
        iso.Cylinder(p.at + P3{0, 0, z} * p.size, 0.09 * p.size, 0.012 * p.size, Lit(drum, 1.2), drum);
    iso.Cylinder(p.at + P3{0, 0, 0.16} * p.size, 0.085 * p.size, 0.06 * p.size, drum, Lit(drum, 1.15));
}

void Crate(const Iso& iso, const PropPlan& p) {
    const double r = 0.1 * p.size;
    const P3 low = p.at - P3{r, r, 0}, high = p.at + P3{r, r, 2 * r};
    iso.Box(low, high, WOOD, Lit(WOOD, 1.08));
    const auto boards = [&](cairo_t* pen) {
        cairo_rectangle(pen, 0.02, 0.02, 2 * r - 0.04, 2 * r - 0.04);
        cairo_move_to(pen, 0.02, 0.02);
        cairo_line_to(pen, 2 * r - 0.02, 2 * r - 0.02);
        Stroke(pen, Fade(DARK_WOOD, 0.7), 0.025);
    };
    iso.OnLeftWall({low.x, high.y, high.z}, boards);
    iso.OnRightWall({high.x, high.y, high.z}, boards);
}

// In paper, with a ribbon around it.
void Present(const Iso& iso, const PropPlan& p) {
    const double r = 0.11 * p.size, band = 0.2 * r;
    const P3 low = p.at - P3{r, r, 0}, high = p.at + P3{r, r, 1.7 * r};
    iso.Box(low, high, p.colour, Lit(p.colour, 1.15));
    const double x = p.at.x, y = p.at.y, top = high.z;
    iso.Face({{x - band, high.y, top}, {x + band, high.y, top}, {x + band, high.y, low.z}, {x - band, high.y, low.z}},
             GOLD);
    iso.Face({{high.x, y - band, top}, {high.x, y + band, top}, {high.x, y + band, low.z}, {high.x, y - band, low.z}},
             GOLD);
    iso.Face({{x - band, low.y, top}, {x + band, low.y, top}, {x + band, high.y, top}, {x - band, high.y, top}}, GOLD);
    iso.Face({{low.x, y - band, top}, {low.x, y + band, top}, {high.x, y + band, top}, {high.x, y - band, top}}, GOLD);
    for (const double side : {-1.0, 1.0})
        iso.Ball({x + side * 0.35 * r, y - side * 0.35 * r, top + 0.2 * r}, 0.35 * r, GOLD);
}

void Sacks(const Iso& iso, const PropPlan& p) {
    for (const auto& s : {P3{-0.08, -0.06, 0.08}, P3{0.09, -0.03, 0.08}, P3{0.0, 0.07, 0.08}, P3{0.01, 0.0, 0.19}})
        iso.Ball(p.at + s * p.size, 0.095 * p.size, SACK);
}

void Food(const Iso& iso, const PropPlan& p) {
    constexpr Rgb KINDS[] = {Hex(0xe2622f), Hex(0xf0b63c), Hex(0x8fbf45), Hex(0xc93d3a)};
    iso.Cylinder(p.at, 0.16 * p.size, 0.11 * p.size, WOOD, DARK_WOOD);
    for (int i = 0; i < 10; i++) {
        const double angle = i * 2.4, reach = 0.045 * std::sqrt(double(10 - i));
        iso.Ball(p.at + P3{std::cos(angle) * reach, std::sin(angle) * reach, 0.13 + i * 0.008} * p.size, 0.05 * p.size,
                 KINDS[i % 4]);
    }
}

void GoldPile(const Iso& iso, const PropPlan& p) {
    for (int i = 0; i < 26; i++) {
        const double angle = i * 2.4, reach = 0.036 * std::sqrt(double(26 - i));
        const P2 at = Project(p.at + P3{std::cos(angle) * reach, std::sin(angle) * reach, 0.01 + i * 0.006} * p.size);
        Oval(iso.Pen(), at.x, at.y + 1.5, 6.5 * p.size, 4 * p.size, Hex(0xb9801c));
        Oval(iso.Pen(), at.x, at.y, 6.5 * p.size, 3.8 * p.size, i % 3 ? GOLD : Lit(GOLD, 1.3));
    }
}

void GoldBars(const Iso& iso, const PropPlan& p) {
    for (int layer = 0; layer < 3; layer++)
        for (int i = 0; i < 3 - layer; i++) {
            const double y = (i - (2 - layer) * 0.5) * 0.11, z = layer * 0.06;
            iso.Box(p.at + P3{-0.11, y - 0.045, z} * p.size, p.at + P3{0.11, y + 0.045, z + 0.055} * p.size, GOLD,
                    Lit(GOLD, 1.2));
        }
}

void Logs(const Iso& iso, const PropPlan& p) {
    for (int layer = 0; layer < 2; layer++)
        for (int i = 0; i < 3 - layer; i++) {
            const P3 end = p.at + P3{0.2, (i - (2 - layer) * 0.5) * 0.11, 0.05 + layer * 0.09} * p.size;
            iso.Beam(end - P3{0.4, 0, 0} * p.size, end, 0.09 * p.size, Hex(0x8a5f3a));
            const P2 at = Project(end);
            Oval(iso.Pen(), at.x, at.y, 3.4 * p.size, 3.8 * p.size, Hex(0xe0bd8a));
        }
}

void FenceAlong(const Iso& iso, const PropPlan& p, P3 direction) {
    const int posts = std::max(2, int(std::round(p.size / 0.25)) + 1);
    const P3 from = p.at - direction * (p.size / 2), to = p.at + direction * (p.size / 2);
    for (const double z : {0.07, 0.14}) iso.Beam(from + P3{0, 0, z}, to + P3{0, 0, z}, 0.025, WOOD);
    for (int i = 0; i < posts; i++) {
        const P3 foot = Between(from, to, double(i) / (posts - 1));
        iso.Beam(foot, foot + P3{0, 0, 0.19}, 0.04, Lit(WOOD, 1.05));
    }
}
void FenceX(const Iso& iso, const PropPlan& p) {
    FenceAlong(iso, p, {1, 0, 0});
}
void FenceY(const Iso& iso, const PropPlan& p) {
    FenceAlong(iso, p, {0, 1, 0});
}

void Well(const Iso& iso, const PropPlan& p) {
    iso.Cylinder(p.at, 0.15 * p.size, 0.14 * p.size, Hex(0xb0aaa0), Hex(0x3f5f7a));
    for (const double x : {-0.13, 0.13})
        iso.Beam(p.at + P3{x, -x, 0.1} * p.size, p.at + P3{x, -x, 0.42} * p.size, 0.03 * p.size, WOOD);
    iso.Cone(p.at + P3{0, 0, 0.38} * p.size, 0.2 * p.size, 0.2 * p.size, p.colour, Surface::Plain);
}

void Flag(const Iso& iso, const PropPlan& p) {
    const P3 top = p.at + P3{0, 0, 0.62 * p.size};
    iso.Beam(p.at, top, 0.028 * p.size, Hex(0xe8dcc0));
    const P2 at = Project(top);
    const double w = 30 * p.size, h = 17 * p.size, wave = std::sin(p.phase * 2 * M_PI) * 4 * p.size;
    cairo_t* pen = iso.Pen();
    cairo_move_to(pen, at.x, at.y);
    cairo_curve_to(pen, at.x + w * 0.35, at.y - 4 * p.size + wave, at.x + w * 0.65, at.y + 5 * p.size - wave, at.x + w,
                   at.y + wave);
    cairo_line_to(pen, at.x + w * 0.8, at.y + h * 0.5 + wave);
    cairo_line_to(pen, at.x + w, at.y + h + wave);
    cairo_curve_to(pen, at.x + w * 0.65, at.y + h + 5 * p.size - wave, at.x + w * 0.35, at.y + h - 4 * p.size + wave,
                   at.x, at.y + h);
    cairo_close_path(pen);
    Fill(pen, Lit(p.colour, 1.08));
    Disc(pen, at.x, at.y - 2 * p.size, 3 * p.size, GOLD);
}

void Cart(const Iso& iso, const PropPlan& p) {
    iso.Box(p.at + P3{-0.18, -0.1, 0.09} * p.size, p.at + P3{0.18, 0.1, 0.2} * p.size, WOOD, DARK_WOOD);
    for (const double x : {-0.1, 0.11}) {
        const P2 at = Project(p.at + P3{x, 0.12, 0.08} * p.size);
        Oval(iso.Pen(), at.x, at.y, 5.5 * p.size, 7 * p.size, DARK_WOOD);
        Oval(iso.Pen(), at.x, at.y, 3 * p.size, 4 * p.size, WOOD);
    }
    for (const auto& load : {P3{-0.09, -0.02, 0.21}, P3{0.05, -0.03, 0.22}, P3{-0.02, 0.05, 0.2}})
        iso.Ball(p.at + load * p.size, 0.07 * p.size, SACK);
}

void Target(const Iso& iso, const PropPlan& p) {
    for (const double x : {-0.1, 0.1})
        iso.Beam(p.at + P3{x, 0.02, 0} * p.size, p.at + P3{0, 0, 0.38} * p.size, 0.03 * p.size, DARK_WOOD);
    iso.OnLeftWall(p.at + P3{-0.2, 0.04, 0.46} * p.size, [&](cairo_t* pen) {
        const double r = 0.2 * p.size;
        constexpr Rgb RINGS[] = {Hex(0xd8b46a), Hex(0xf5efe2), Hex(0xd2402f), Hex(0xf5efe2), Hex(0xd2402f)};
        for (int i = 0; i < 5; i++) Disc(pen, r, r, r * (5 - i) / 5, RINGS[i]);
    });
}

void WeaponRack(const Iso& iso, const PropPlan& p) {
    for (const double x : {-0.18, 0.18})
        iso.Beam(p.at + P3{x, 0, 0} * p.size, p.at + P3{x, 0, 0.24} * p.size, 0.03 * p.size, DARK_WOOD);
    iso.Beam(p.at + P3{-0.2, 0, 0.2} * p.size, p.at + P3{0.2, 0, 0.2} * p.size, 0.03 * p.size, WOOD);
    for (const double x : {-0.12, -0.04, 0.04, 0.12}) {
        iso.Beam(p.at + P3{x, 0.05, 0} * p.size, p.at + P3{x, 0, 0.36} * p.size, 0.018 * p.size, WOOD);
        iso.Beam(p.at + P3{x, 0, 0.34} * p.size, p.at + P3{x, 0, 0.42} * p.size, 0.03 * p.size, Hex(0xd5dae0));
    }
}

void Tent(const Iso& iso, const PropPlan& p) {
    const double r = 0.26 * p.size, z = 0.4 * p.size;
    const P3 back = p.at + P3{0, -r, z}, front = p.at + P3{0, r, z};
    const P3 west = p.at + P3{-r, r, 0}, south = p.at + P3{r, r, 0}, east = p.at + P3{r, -r, 0};
    iso.Face({front, south, west}, Mix(p.colour, Hex(0xe9dcbf), 0.6));
    iso.Face({front, back, east, south}, Mix(p.colour, Hex(0xe9dcbf), 0.25));
    iso.Face({front - P3{0, 0, z * 0.25}, p.at + P3{r * 0.35, r, 0}, p.at + P3{-r * 0.35, r, 0}}, Hex(0x4a3a30));
}

void Lamp(const Iso& iso, const PropPlan& p) {
    const P3 top = p.at + P3{0, 0, 0.46 * p.size};
    iso.Beam(p.at, top, 0.025 * p.size, INK);
    const P2 at = Project(top);
    Disc(iso.Pen(), at.x, at.y, 10 * p.size, Fade(Hex(0xffe9a0), 0.3));
    Disc(iso.Pen(), at.x, at.y, 4.5 * p.size, Hex(0xffe9a0));
}

void Stall(const Iso& iso, const PropPlan& p) {
    const double r = 0.25 * p.size;
    for (const auto& c : {P3{-r, -r, 0}, P3{r, -r, 0}})
        iso.Beam(p.at + c, p.at + c + P3{0, 0, 0.48} * p.size, 0.03 * p.size, DARK_WOOD);
    iso.Box(p.at + P3{-r, -r * 0.5, 0}, p.at + P3{r, r * 0.7, 0.17 * p.size}, WOOD, Lit(WOOD, 1.1));
    constexpr Rgb GOODS[] = {Hex(0xe2622f), Hex(0x8fbf45), Hex(0xf0b63c), Hex(0x9a5cc0)};
    for (int i = 0; i < 8; i++)
        iso.Ball(p.at + P3{-0.19 + (i % 4) * 0.125, i / 4 * 0.12 - 0.03, 0.2} * p.size, 0.045 * p.size, GOODS[i % 4]);
    for (const auto& c : {P3{-r, r, 0}, P3{r, r, 0}})
        iso.Beam(p.at + c, p.at + c + P3{0, 0, 0.36} * p.size, 0.03 * p.size, DARK_WOOD);
    const double z = 0.36 * p.size, over = r * 1.16;
    for (int i = 0; i < 6; i++) {
        const double x0 = -over + over * 2 * i / 6, x1 = x0 + over * 2 / 6;
        iso.Face({p.at + P3{x0, -over, 0.52 * p.size}, p.at + P3{x1, -over, 0.52 * p.size}, p.at + P3{x1, over, z},
                  p.at + P3{x0, over, z}},
                 i % 2 ? Hex(0xf7f0de) : p.colour);
        iso.Face({p.at + P3{x0, over, z}, p.at + P3{x1, over, z}, p.at + P3{x1, over, z - 0.06 * p.size},
                  p.at + P3{x0, over, z - 0.06 * p.size}},
                 i % 2 ? Hex(0xf7f0de) : p.colour);
    }
}

void Campfire(const Iso& iso, const PropPlan& p) {
    for (int i = 0; i < 4; i++) {
        const double a = i * M_PI / 4;
        iso.Beam(p.at + P3{std::cos(a), std::sin(a), 0} * (0.11 * p.size),
                 p.at - P3{std::cos(a), std::sin(a), 0} * (0.11 * p.size), 0.035 * p.size, DARK_WOOD);
    }
    const P2 at = Project(p.at);
    const double flicker = 1 + 0.14 * std::sin(p.phase * 2 * M_PI);
    for (const auto& [size, colour] : {std::pair{1.0, Hex(0xf08a2c)}, {0.6, Hex(0xffd65a)}}) {
        const double w = 9 * size * p.size, h = 26 * size * p.size * flicker;
        cairo_move_to(iso.Pen(), at.x, at.y - h);
        cairo_curve_to(iso.Pen(), at.x + w * 1.6, at.y - h * 0.3, at.x + w, at.y + 2, at.x, at.y + 2);
        cairo_curve_to(iso.Pen(), at.x - w, at.y + 2, at.x - w * 1.6, at.y - h * 0.3, at.x, at.y - h);
        Fill(iso.Pen(), colour);
    }
}

}  // namespace

const std::vector<PropKind> YARD_PROPS = {
    {"barrel", Barrel, 0.09, 0.2},      {"oil-barrel", OilBarrel, 0.09, 0.2},
    {"crate", Crate, 0.12, 0.2},        {"present", Present, 0.12, 0.2},
    {"sacks", Sacks, 0.16, 0.15},       {"food", Food, 0.17, 0.1},
    {"gold-pile", GoldPile, 0.15, 0.1}, {"gold-bars", GoldBars, 0.13, 0.1},
    {"logs", Logs, 0.16, 0.1},          {"fence-x", FenceX, 0, 0},
    {"fence-y", FenceY, 0, 0},          {"well", Well, 0.15, 0.4},
    {"flag", Flag, 0.03, 0.5},          {"cart", Cart, 0.16, 0.2},
    {"target", Target, 0.08, 0.4},      {"weapon-rack", WeaponRack, 0.1, 0.2},
    {"tent", Tent, 0.24, 0.25},         {"lamp", Lamp, 0.03, 0.4},
    {"stall", Stall, 0.26, 0.4},        {"campfire", Campfire, 0, 0},
};

}  // namespace databuilder
