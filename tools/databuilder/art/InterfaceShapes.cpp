/*
 * Draws the stretchable and fixed pieces that windows and controls are built from, and pairs each
 * drawing function with the name it is chosen by. The functions have one signature, an id and a
 * colour, so that the table can hold them as plain pointers. Each makes its own Drawing, paints
 * layers on it from back to front in pixel coordinates and returns it. Stretchable ones set a
 * nine-slice border that has to enclose the rounded corners and ornaments; whoever changes a
 * radius or moves a detail must check the border too.
 */
#include <cmath>

#include "art/Interface.h"

namespace databuilder {
namespace {

// The border goes left, top, right, bottom. The origin starts in the middle, and a caller may move
// it afterwards, as Bubble does.
Drawing Stretchable(const std::string& id, int width, int height, std::array<int, 4> border) {
    Drawing drawing(id, width, height, width / 2.0, height / 2.0);
    drawing.border = border;
    return drawing;
}

// Ten points, 36 degrees apart, start straight up and alternate between the full and half the
// radius: i 0 lies at y - radius, i 1 at half the reach to its right. The first cairo_line_to acts
// as a move only on an empty path, so the caller must clear an old one.
void StarPath(cairo_t* pen, double x, double y, double radius) {
    for (int i = 0; i < 10; i++) {
        const double angle = i * M_PI / 5 - M_PI / 2, reach = i % 2 ? radius * 0.5 : radius;
        cairo_line_to(pen, x + std::cos(angle) * reach, y + std::sin(angle) * reach);
    }
    cairo_close_path(pen);
}

// The light layer spans y 5..86 and the face 8..86, so it shows as a line of 3 pixels at the top,
// 2 at the sides and none at the bottom. The shadow's upper corners end at y 6 + 24 = 30, which is
// just what the top border covers.
Drawing Panel(const std::string& id, Rgb colour) {
    Drawing d = Stretchable(id, 96, 96, {30, 30, 30, 34});
    RoundedPath(d.Pen(), 3, 6, 90, 88, 24);
    Fill(d.Pen(), Fade(INK, 0.28));
    RoundedPath(d.Pen(), 3, 2, 90, 88, 24);
    Fill(d.Pen(), Lit(colour, 0.78));
    RoundedPath(d.Pen(), 6, 5, 84, 81, 21);
    Fill(d.Pen(), Lit(colour, 1.25));
    RoundedPath(d.Pen(), 8, 8, 80, 78, 19);
    Fill(d.Pen(), colour);
    return d;
}

Drawing Window(const std::string& id, Rgb colour) {
    Drawing d = Stretchable(id, 144, 144, {52, 52, 52, 56});
    cairo_t* pen = d.Pen();
    // Five faint layers, the largest first, overlap more and more towards the middle, which gives
    // the shadow a soft edge. The largest spans x 2..142 and stays inside the canvas of 144.
    for (int i = 5; i > 0; i--) {
        RoundedPath(pen, 7 - i, 9 - i, 130 + 2 * i, 128 + 2 * i, 34 + i);
        Fill(pen, Fade(INK, 0.07));
    }
    RoundedPath(pen, 7, 4, 130, 130, 34);
    FillDown(pen, 4, Hex(0xb98346), 134, Hex(0x8a5a2c));
    RoundedPath(pen, 9.5, 6.5, 125, 125, 32);
    Stroke(pen, Fade(Hex(0xffe2a8), 0.6), 3);
    RoundedPath(pen, 18, 15, 108, 108, 24);
    Fill(pen, Hex(0x6d441f));
    RoundedPath(pen, 21, 18, 102, 102, 21);
    Fill(pen, colour);
    // Inset by half its width, this stroke starts exactly at the edge of the coloured face, at 21.
    RoundedPath(pen, 22.5, 19.5, 99, 99, 20);
    Stroke(pen, Fade(WHITE, 0.4), 3);
    return d;
}

Drawing Inset(const std::string& id, Rgb colour) {
    Drawing d = Stretchable(id, 64, 64, {22, 22, 22, 22});
    RoundedPath(d.Pen(), 1, 1, 62, 62, 17);
    Fill(d.Pen(), Lit(colour, 0.74));
    // The face starts 4 pixels below the dark layer's top but 2 inside its other sides; the
    // thicker dark band above makes the piece look sunken.
    RoundedPath(d.Pen(), 3, 5, 58, 56, 15);
    Fill(d.Pen(), colour);
    RoundedPath(d.Pen(), 2, 2, 60, 61, 16);
    Stroke(d.Pen(), Fade(WHITE, 0.22), 1.5);
    return d;
}

Drawing Card(const std::string& id, Rgb colour) {
    Drawing d = Stretchable(id, 80, 80, {26, 26, 26, 30});
    RoundedPath(d.Pen(), 2, 5, 76, 74, 20);
    Fill(d.Pen(), Fade(INK, 0.25));
    RoundedPath(d.Pen(), 2, 1, 76, 74, 20);
    Fill(d.Pen(), Hex(0xc4ab74));
    RoundedPath(d.Pen(), 5, 4, 70, 68, 17);
    FillDown(d.Pen(), 4, Lit(colour, 1.2), 72, colour);
    return d;
}

Drawing Ribbon(const std::string& id, Rgb colour) {
    // The side borders of 84 hold the tails and folds whole: the left fold reaches x 78, the right
    // one starts at 146, and the right border begins at 140. So only the plain band in between is
    // stretched.
    Drawing d = Stretchable(id, 224, 92, {84, 40, 84, 40});
    cairo_t* pen = d.Pen();
    // side is -1 for the left end and 1 for the right, and mirrors the notch and the fold. On the
    // left the notch cuts from x 2 in to 20, and the dark triangle from x 60 to 78 looks like
    // cloth folded behind the band.
    const auto tail = [&](double side, double from, double to) {  // the ends hang behind
        cairo_move_to(pen, from, 24);
        cairo_line_to(pen, to, 24);
        cairo_line_to(pen, to - side * 18, 55);
        cairo_line_to(pen, to, 86);
        cairo_line_to(pen, from, 86);
        cairo_close_path(pen);
        Fill(pen, Lit(colour, 0.72));
        cairo_move_to(pen, from - side * 2, 74);
        cairo_line_to(pen, from - side * 2, 88);
        cairo_line_to(pen, from - side * 20, 74);
        cairo_close_path(pen);
        Fill(pen, Lit(colour, 0.45));
    };
    // The tails go first, since the band drawn next must cover their inner ends and the top of the
    // folds.
    tail(-1, 58, 2);
    tail(1, 166, 222);
    RoundedPath(pen, 36, 4, 152, 72, 8);
    FillDown(pen, 4, Lit(colour, 1.1), 76, Lit(colour, 0.94));
    for (const double y : {10.0, 70.0}) {
        cairo_move_to(pen, 42, y);
        cairo_line_to(pen, 182, y);
        Stroke(pen, Fade(Hex(0xffe2a0), 0.75), 2.5);
    }
    return d;
}

Drawing Tab(const std::string& id, Rgb colour) {
    Drawing d = Stretchable(id, 96, 72, {30, 30, 30, 12});
    cairo_t* pen = d.Pen();
    // The shapes below are 110 tall and run past the clip at y 72. This cuts off their lower
    // corners, so the tab ends in a straight open edge, and a bottom border of 12 is enough.
    cairo_rectangle(pen, 0, 0, 96, 72);
    cairo_clip(pen);
    RoundedPath(pen, 2, 2, 92, 110, 24);
    Fill(pen, Hex(0x6d441f));
    RoundedPath(pen, 5, 5, 86, 110, 21);
    Fill(pen, Lit(colour, 1.2));
    RoundedPath(pen, 7, 8, 82, 110, 19);
    Fill(pen, colour);
    return d;
}

Drawing Counter(const std::string& id, Rgb colour) {
    // The corners end at 1 + 30 = 31, exactly the border, which leaves a middle of 10 by 2 pixels
    // to stretch.
    Drawing d = Stretchable(id, 72, 64, {31, 31, 31, 31});
    RoundedPath(d.Pen(), 1, 1, 70, 62, 30);
    Fill(d.Pen(), Fade(colour, 0.94));
    RoundedPath(d.Pen(), 3, 3, 66, 58, 28);
    Stroke(d.Pen(), Fade(WHITE, 0.10), 2.5);
    return d;
}

Drawing Bubble(const std::string& id, Rgb colour) {
    // With the right border at 68 the stretched columns are x 32..44, left of the tail, whose
    // outline starts at 46. A wider bubble thus keeps its tail in shape, with the tip 50 pixels
    // from the right edge.
    Drawing d = Stretchable(id, 112, 112, {32, 32, 68, 44});
    cairo_t* pen = d.Pen();
    // grow widens body and tail together, so the same outline serves for shadow, dark edge and
    // face.
    const auto outline = [&](double grow, double down) {
        RoundedPath(pen, 6 - grow, 4 - grow + down, 100 + 2 * grow, 78 + 2 * grow, 24 + grow);
        cairo_move_to(pen, 50 - grow * 1.6, 80 + down);
        cairo_line_to(pen, 62, 104 + grow * 1.8 + down);
        cairo_line_to(pen, 74 + grow * 1.6, 80 + down);
        cairo_close_path(pen);
    };
    outline(2.5, 3);
    Fill(pen, Fade(INK, 0.3));
    outline(2.5, 0);
    Fill(pen, Lit(colour, 0.72));
    outline(0, 0);
    Fill(pen, colour);
    // Moves the origin from the middle to the tail's tip, so a bubble is placed by the point it
    // speaks from.
    d.originX = 62;
    d.originY = 108;
    return d;
}

// The colour goes unused but must stay in the signature for the table; Slot does the same.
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
    RoundedPath(d.Pen(), 4, 3, 20, 32, 10);
    Fill(d.Pen(), Lit(colour, 1.1));
    return d;
}

Drawing Knob(const std::string& id, Rgb colour) {
    Drawing d(id, 64, 64, 32, 32);
    Disc(d.Pen(), 32, 35, 28, Fade(INK, 0.3));
    Disc(d.Pen(), 32, 32, 28, WHITE);
    Disc(d.Pen(), 32, 32, 22, colour);
    // Being smaller and 3 higher, the light disc leaves 1 pixel of the plain colour above it and 7
    // below, which rounds the knob.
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
    // Building on the empty box keeps both states lined up when one is swapped for the other. The
    // colour is still the box's; the tick is white.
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
    // Here the colour goes to the dot and the field is a fixed cream, whereas in Radio the colour
    // is the field.
    Drawing d = Radio(id, Hex(0xfffdf6));
    Disc(d.Pen(), 32, 33, 14, colour);
    return d;
}

Drawing Badge(const std::string& id, Rgb colour) {
    // At its own size this is a circle, as the radius is half the width; stretched sideways
    // through the 4 pixel middle it becomes a pill.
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
    // One pixel lower and two smaller than the dark disc, this face leaves a dark line of 3 pixels
    // at the top and 1 at the bottom.
    cairo_arc(pen, 72, 73, 55, 0, 2 * M_PI);
    FillDown(pen, 16, Lit(colour, 1.14), 128, colour);
    return d;
}

Drawing Slot(const std::string& id, Rgb) {
    Drawing d = Stretchable(id, 80, 80, {24, 24, 24, 24});
    RoundedPath(d.Pen(), 3, 3, 74, 74, 18);
    // The path is kept because the dashed outline below runs along the same shape.
    FillAndKeep(d.Pen(), Fade(INK, 0.14));
    const double dashes[] = {9, 8};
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
    // The dots lie within the fixed ends of 44, so they stay round while the line between them
    // grows.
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
    // The shadow's stroke kept its path; without clearing it, the next star would be joined to the
    // old one.
    cairo_new_path(pen);
    StarPath(pen, 56, 59, 47);
    StrokeAndKeep(pen, Lit(colour, 0.62), 12);
    // Fills over the inner half of the 12 pixel stroke, so 6 pixels of dark outline stay visible.
    FillDown(pen, 12, Lit(colour, 1.25), 104, Lit(colour, 0.94));
    StarPath(pen, 56, 59, 34);
    Fill(pen, Fade(WHITE, 0.16));
    return d;
}

Drawing Glow(const std::string& id, Rgb colour) {
    Drawing d(id, 160, 160, 80, 80);
    cairo_pattern_t* light = cairo_pattern_create_radial(80, 80, 4, 80, 80, 78);
    // Nine stops approximate a curve that a plain two-stop gradient cannot give: the opacity is
    // 0.9 in the middle, about 0.26 halfway and 0 at radius 78. Cairo carries the last stop on
    // outwards, so the corners stay clear. The colour's own alpha is not used.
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
    // Both strokes follow one path: 9 wide in the dark tone, then 5 wide in the colour, which
    // leaves 2 pixels of dark on either side. The inside is not filled and stays see-through.
    StrokeAndKeep(d.Pen(), Lit(colour, 0.66), 9);
    Stroke(d.Pen(), colour, 5);
    return d;
}

}  // namespace

const std::vector<ShapeKind> INTERFACE_SHAPES = {
    {"panel", Panel},
    {"window", Window},
    {"inset", Inset},
    {"card", Card},
    {"ribbon", Ribbon},
    {"tab", Tab},
    {"counter", Counter},
    {"bubble", Bubble},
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
};

}  // namespace databuilder
