/*
 * Paints the interface's controls, each from scratch on a Drawing of its own, by laying flat
 * shapes and gradients over each other from the back to the front. All painters share one
 * signature, which lets CONTROL_SHAPES at the end pair them with the names of their kinds; those
 * with a fixed colour leave theirs unnamed. Variants build on a simpler painter, as the ticked box
 * does on the empty one, and chests are put together from layers.
 */
#include <cmath>

#include "art/Interface.h"

namespace databuilder {
namespace {

// Ten corners from the top round, every other one at half the radius. The first cairo_line_to acts
// as a move only while the path is empty, so callers must clear any path they kept.
void StarPath(cairo_t* pen, double x, double y, double radius) {
    for (int i = 0; i < 10; i++) {
        const double angle = i * M_PI / 5 - M_PI / 2, reach = i % 2 ? radius * 0.5 : radius;
        cairo_line_to(pen, x + std::cos(angle) * reach, y + std::sin(angle) * reach);
    }
    cairo_close_path(pen);
}

Drawing Track(const std::string& id, Rgb) {
    Drawing d = Stretchable(id, 28, 28, {13, 13, 13, 13});
    RoundedPath(d.Pen(), 1, 1, 26, 26, 13);
    Fill(d.Pen(), Fade(INK, 0.30));
    return d;
}

Drawing Thumb(const std::string& id, Rgb colour) {
    Drawing d = Stretchable(id, 28, 40, {13, 16, 13, 16});
    RoundedPath(d.Pen(), 2, 2, 24, 36, 12);
    Fill(d.Pen(), Lit(colour, 0.8));
    // Smaller by 2 at the sides, 1 at the top and 3 at the bottom, so the darker shape beneath
    // remains as a rim, thickest below.
    RoundedPath(d.Pen(), 4, 3, 20, 32, 10);
    Fill(d.Pen(), Lit(colour, 1.1));
    return d;
}

Drawing Knob(const std::string& id, Rgb colour) {
    Drawing d(id, 64, 64, 32, 32);
    Disc(d.Pen(), 32, 35, 28, Fade(INK, 0.3));
    Disc(d.Pen(), 32, 32, 28, WHITE);
    Disc(d.Pen(), 32, 32, 22, colour);
    // Set 3 higher but only 18 wide, it stays inside the disc of 22 and leaves a darker crescent
    // below.
    Disc(d.Pen(), 32, 29, 18, Lit(colour, 1.15));
    return d;
}

Drawing CheckBox(const std::string& id, Rgb colour) {
    Drawing d(id, 64, 64, 32, 32);
    RoundedPath(d.Pen(), 4, 4, 56, 56, 14);
    Fill(d.Pen(), Hex(0x8d7a55));
    RoundedPath(d.Pen(), 8, 9, 48, 47, 10);
    Fill(d.Pen(), colour);
    return d;
}

Drawing CheckBoxOn(const std::string& id, Rgb colour) {
    Drawing d = CheckBox(id, colour);
    cairo_move_to(d.Pen(), 19, 33);
    cairo_line_to(d.Pen(), 28, 43);
    cairo_line_to(d.Pen(), 46, 21);
    Stroke(d.Pen(), WHITE, 8);
    return d;
}

Drawing Radio(const std::string& id, Rgb colour) {
    Drawing d(id, 64, 64, 32, 32);
    Disc(d.Pen(), 32, 32, 28, Hex(0x8d7a55));
    Disc(d.Pen(), 32, 33, 23, colour);
    return d;
}

Drawing RadioOn(const std::string& id, Rgb colour) {
    // The ring's inside is pale here, as the colour goes to the dot instead.
    Drawing d = Radio(id, Hex(0xfffdf6));
    Disc(d.Pen(), 32, 33, 14, colour);
    return d;
}

Drawing Badge(const std::string& id, Rgb colour) {
    Drawing d = Stretchable(id, 56, 56, {26, 26, 26, 26});
    RoundedPath(d.Pen(), 2, 4, 52, 52, 26);
    Fill(d.Pen(), Fade(INK, 0.3));
    RoundedPath(d.Pen(), 2, 1, 52, 52, 26);
    Fill(d.Pen(), WHITE);
    RoundedPath(d.Pen(), 6, 5, 44, 44, 22);
    Fill(d.Pen(), colour);
    return d;
}

Drawing Level(const std::string& id, Rgb colour) {
    Drawing d(id, 144, 144, 72, 72);
    cairo_t* pen = d.Pen();
    Disc(pen, 72, 76, 66, Fade(INK, 0.3));
    cairo_arc(pen, 72, 72, 66, 0, 2 * M_PI);
    FillDown(pen, 6, Hex(0xffe28a), 138, Hex(0xe0a02a));
    Disc(pen, 72, 72, 57, Lit(colour, 0.72));
    cairo_arc(pen, 72, 73, 55, 0, 2 * M_PI);
    FillDown(pen, 16, Lit(colour, 1.14), 128, colour);
    return d;
}

Drawing Slot(const std::string& id, Rgb) {
    Drawing d = Stretchable(id, 80, 80, {24, 24, 24, 24});
    RoundedPath(d.Pen(), 3, 3, 74, 74, 18);
    FillAndKeep(d.Pen(), Fade(INK, 0.14));
    const double dashes[] = {9, 8};
    // The pen has round caps, which add half the line's width of 3 at both ends: dashes look 12
    // long and gaps 5.
    cairo_set_dash(d.Pen(), dashes, 2, 0);
    Stroke(d.Pen(), Fade(INK, 0.35), 3);
    return d;
}

Drawing Plain(const std::string& id, Rgb colour) {
    Drawing d = Stretchable(id, 8, 8, {3, 3, 3, 3});
    SetColour(d.Pen(), colour);
    cairo_paint(d.Pen());
    return d;
}

Drawing Divider(const std::string& id, Rgb colour) {
    Drawing d = Stretchable(id, 96, 12, {44, 5, 44, 5});
    cairo_rectangle(d.Pen(), 0, 5, 96, 2.5);
    Fill(d.Pen(), Fade(colour, 0.8));
    for (const double x : {4.0, 92.0}) Disc(d.Pen(), x, 6, 4, colour);
    return d;
}

Drawing Star(const std::string& id, Rgb colour) {
    Drawing d(id, 112, 112, 56, 56);
    cairo_t* pen = d.Pen();
    StarPath(pen, 56, 63, 47);
    StrokeAndKeep(pen, Fade(INK, 0.3), 12);
    // The kept path would otherwise be joined to the next star and painted with it.
    cairo_new_path(pen);
    StarPath(pen, 56, 59, 47);
    StrokeAndKeep(pen, Lit(colour, 0.62), 12);
    // Covers the inner half of the stroke, so 6 of its 12 pixels remain as an outline.
    FillDown(pen, 12, Lit(colour, 1.25), 104, Lit(colour, 0.94));
    StarPath(pen, 56, 59, 34);
    Fill(pen, Fade(WHITE, 0.16));
    return d;
}

Drawing Glow(const std::string& id, Rgb colour) {
    Drawing d(id, 160, 160, 80, 80);
    cairo_pattern_t* light = cairo_pattern_create_radial(80, 80, 4, 80, 80, 78);
    // All stops have the same colour and only alpha falls: 0.9 in the middle, about 0.26 halfway
    // and 0 at the rim. Beyond the rim the last stop goes on, which leaves the corners
    // transparent.
    for (int i = 0; i <= 8; i++)
        cairo_pattern_add_color_stop_rgba(light, i / 8.0, colour.r, colour.g, colour.b,
                                          std::pow(1 - i / 8.0, 1.8) * 0.9);
    cairo_set_source(d.Pen(), light);
    cairo_paint(d.Pen());
    cairo_pattern_destroy(light);
    return d;
}

Drawing Frame(const std::string& id, Rgb colour) {
    Drawing d = Stretchable(id, 80, 80, {26, 26, 26, 26});
    RoundedPath(d.Pen(), 5, 5, 70, 70, 19);
    StrokeAndKeep(d.Pen(), Lit(colour, 0.66), 9);
    // Narrower on the same path, it leaves 2 pixels of the dark line on either side. The inside
    // stays empty.
    Stroke(d.Pen(), colour, 5);
    return d;
}

// Points up.
Drawing PointingArrow(const std::string& id, Rgb colour) {
    constexpr double CORNERS[][2] = {{66, 10}, {122, 76}, {88, 76}, {88, 146}, {44, 146}, {44, 76}, {10, 76}};
    Drawing d(id, 132, 156, 66, 78);
    for (const auto& [x, y] : CORNERS) cairo_line_to(d.Pen(), x, y);
    cairo_close_path(d.Pen());
    StrokeAndKeep(d.Pen(), Lit(colour, 0.45), 12);
    FillDown(d.Pen(), 10, Lit(colour, 1.25), 146, Lit(colour, 0.94));
    return d;
}

// The parts of a chest lie over each other at the same size. The colour is that of its fittings.
constexpr int CHEST_SIZE = 160;

void ChestBoard(cairo_t* pen, double y, double height, double radius, Rgb wood, Rgb metal) {
    RoundedPath(pen, 18, y, 124, height, radius);
    StrokeAndKeep(pen, Lit(metal, 0.55), 6);
    FillDown(pen, y, Lit(wood, 1.15), y + height, Lit(wood, 0.85));
    // The metal bands lie 16 from either end of the board and stand out 1 pixel above and below
    // it.
    for (const double x : {34.0, 112.0}) {
        RoundedPath(pen, x, y - 1, 14, height + 2, 3);
        FillDown(pen, y, Lit(metal, 1.15), y + height, Lit(metal, 0.85));
    }
}

void PaintChestBody(cairo_t* pen, Rgb metal) {
    RoundedPath(pen, 10, 136, 140, 18, 9);
    Fill(pen, Fade(INK, 0.25));
    ChestBoard(pen, 88, 56, 8, Hex(0x8a5530), metal);
}

void PaintChestLid(cairo_t* pen, Rgb metal) {
    ChestBoard(pen, 44, 44, 16, Hex(0xa0663a), metal);
    // The lock's plate reaches from 74 to 106, across the seam at 88 where lid and body meet, so
    // the body must be painted before the lid.
    RoundedPath(pen, 66, 74, 28, 32, 7);
    StrokeAndKeep(pen, Lit(metal, 0.55), 4);
    Fill(pen, Lit(metal, 1.1));
    Disc(pen, 80, 90, 4.5, INK);
}

void PaintOpenChestLid(cairo_t* pen, Rgb metal) {
    ChestBoard(pen, 18, 66, 16, Hex(0x56321c), metal);
    for (int i = 0; i < 7; i++) {
        // The coins form a heap 9 higher in the middle, with every other coin 3 lower. Their
        // undersides reach down to 92 at most, where the bar from 83 to 94, painted last, hides
        // them.
        const double x = 34 + i * 15.3, y = 80 - 9 * std::sin(i * M_PI / 6) + i % 2 * 3;
        Disc(pen, x, y, 12, Hex(0xc98a1c));
        Disc(pen, x, y - 1, 10, Hex(0xffdc5e));
    }
    RoundedPath(pen, 15, 83, 130, 11, 4);
    Fill(pen, metal);
}

// Runs the given painters on one picture from left to right, the order the comma fold guarantees,
// so the hindmost layer is named first. Each list of painters makes a function of its own that
// fits the table below.
template <void (*... paint)(cairo_t*, Rgb)>
Drawing ChestOf(const std::string& id, Rgb metal) {
    Drawing d(id, CHEST_SIZE, CHEST_SIZE, CHEST_SIZE / 2, CHEST_SIZE / 2);
    (paint(d.Pen(), metal), ...);
    return d;
}

}  // namespace

const std::vector<ShapeKind> CONTROL_SHAPES = {
    {"track", Track},
    {"thumb", Thumb},
    {"knob", Knob},
    {"checkbox", CheckBox},
    {"checkbox-on", CheckBoxOn},
    {"radio", Radio},
    {"radio-on", RadioOn},
    {"badge", Badge},
    {"level", Level},
    {"slot", Slot},
    {"plain", Plain},
    {"divider", Divider},
    {"star", Star},
    {"glow", Glow},
    {"frame", Frame},
    {"pointer", PointingArrow},
    {"chest", ChestOf<PaintChestBody, PaintChestLid>},
    {"chest-body", ChestOf<PaintChestBody>},
    {"chest-lid", ChestOf<PaintChestLid>},
    {"chest-lid-open", ChestOf<PaintOpenChestLid>},
};

}  // namespace databuilder
