/*
 * Paints the stretchable backgrounds of windows and controls. Each builder takes its size and
 * border from Stretchable, then fills outlines from back to front, so that a smaller, later one
 * leaves a rim of the one before. Other code can reach the builders only through the table
 * WINDOW_SHAPES, so a new shape needs a row there.
 */
#include <cmath>

#include "art/Interface.h"

namespace databuilder {

// The border runs left, top, right, bottom: the ribbon's {84, 40, 84, 40} leaves 224 - 168 = 56
// columns and 92 - 80 = 12 rows between its sides. The origin is the centre unless a builder moves
// it.
Drawing Stretchable(const std::string& id, int width, int height, std::array<int, 4> border) {
    Drawing drawing(id, width, height, width / 2.0, height / 2.0);
    drawing.border = border;
    return drawing;
}

namespace {

Drawing Panel(const std::string& id, Rgb colour) {
    Drawing d = Stretchable(id, 96, 96, {30, 30, 30, 34});
    RoundedPath(d.Pen(), 3, 6, 90, 88, 24);
    Fill(d.Pen(), Fade(INK, 0.28));
    RoundedPath(d.Pen(), 3, 2, 90, 88, 24);
    // This dark shape ends at y 90, while the light one spans 5 to 86 and the face 8 to 86. So
    // light shows along the top but not the bottom, which looks like thickness.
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
    // Five faint layers, the widest first, add up to a shadow that is darkest where they all
    // overlap.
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
    RoundedPath(pen, 22.5, 19.5, 99, 99, 20);
    Stroke(pen, Fade(WHITE, 0.4), 3);
    return d;
}

Drawing Inset(const std::string& id, Rgb colour) {
    Drawing d = Stretchable(id, 64, 64, {22, 22, 22, 22});
    RoundedPath(d.Pen(), 1, 1, 62, 62, 17);
    Fill(d.Pen(), Lit(colour, 0.74));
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
    Drawing d = Stretchable(id, 224, 92, {84, 40, 84, 40});
    cairo_t* pen = d.Pen();
    // `from` is the inner edge, hidden by the front, and `to` the outer one. For the left end
    // (side -1, to 2) the notch is cut to x = 2 + 18 = 20. The triangle is the fold; the front,
    // painted later, covers it down to y 76.
    const auto tail = [&](double side, double from, double to) {  // the ends hang behind
        cairo_move_to(pen, from, 24);
        cairo_line_to(pen, to, 24);
        cairo_line_to(pen, to - side * 18, 55);
        cairo_line_to(pen, to, 86);
        cairo_line_to(pen, from, 86);
        cairo_close_path(pen);
        Fill(pen, Lit(colour, 0.72));
        cairo_move_to(pen, from + side, 74);
        cairo_line_to(pen, from + side, 88);
        cairo_line_to(pen, from - side * 20, 74);
        cairo_close_path(pen);
        Fill(pen, Lit(colour, 0.45));
    };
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
    cairo_rectangle(pen, 0, 0, 96, 72);
    // The outlines are 110 high in a picture of 72, so the clip cuts off their lower corners and
    // the tab ends in a straight edge.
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
    Drawing d = Stretchable(id, 72, 64, {31, 31, 31, 31});
    RoundedPath(d.Pen(), 1, 1, 70, 62, 30);
    Fill(d.Pen(), Fade(colour, 0.94));
    RoundedPath(d.Pen(), 3, 3, 66, 58, 28);
    Stroke(d.Pen(), Fade(WHITE, 0.10), 2.5);
    return d;
}

Drawing Bubble(const std::string& id, Rgb colour) {
    // The right border of 68 begins at x 44, left of the tail, so the tail lies wholly within it.
    Drawing d = Stretchable(id, 112, 112, {32, 32, 68, 44});
    cairo_t* pen = d.Pen();
    // Box and tail form one path: filled separately, the translucent shadow would be darker where
    // they overlap.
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
    // The origin moves from the centre to the tail, close to the rim's tip at y = 104 + 2.5 * 1.8
    // = 108.5.
    d.originX = 62;
    d.originY = 108;
    return d;
}

}  // namespace

const std::vector<ShapeKind> WINDOW_SHAPES = {
    {"panel", Panel},   {"window", Window}, {"inset", Inset},     {"card", Card},
    {"ribbon", Ribbon}, {"tab", Tab},       {"counter", Counter}, {"bubble", Bubble},
};

}  // namespace databuilder
