/*
 * Turns the entries of the interface file into finished pictures, drawn with cairo.
 * InterfacePictures reads the entries one after another, and an entry's kind picks the drawing
 * function that gets its id, colours and emblem; the drawings are collected in one PictureGroup in
 * the order read. The drawing functions share no state. They paint from back to front, so a shadow
 * comes before the face and a gleam after it. Pictures that may be stretched also set a border,
 * the outer part that has to keep its size.
 */
#include "art/Interface.h"

#include <fmt/format.h>

#include <cmath>

#include "build/Entry.h"

namespace databuilder {
namespace {

// Button, Round and Crest share this white edge; a disabled button swaps it for a grey.
constexpr Rgb RIM = Hex(0xffffff);

enum class ButtonState { Normal, Hover, Pressed, Disabled };

// One geometry serves the four states, which differ in colour, shadow strength and the offset
// down. When pressed, rim and face drop 3 pixels while the shadow stays: the rim moves from y
// 2..88 to 5..91 and the shadow keeps 7..93, so less of it shows and the button seems pushed in.
Drawing Button(const std::string& name, Rgb colour, ButtonState state) {
    constexpr int SIZE = 96;
    Drawing drawing(name, SIZE, SIZE, SIZE / 2.0, SIZE / 2.0);
    cairo_t* pen = drawing.Pen();
    if (state == ButtonState::Disabled) colour = Mix(colour, Hex(0x9a9a9a), 0.8);
    if (state == ButtonState::Hover) colour = Lit(colour, 1.14);
    if (state == ButtonState::Pressed) colour = Lit(colour, 0.84);
    const double down = state == ButtonState::Pressed ? 3 : 0, height = SIZE - 10;
    RoundedPath(pen, 4, 7, SIZE - 8, height, 22);
    Fill(pen, Fade(INK, state == ButtonState::Disabled ? 0.15 : 0.35));
    RoundedPath(pen, 3, 2 + down, SIZE - 6, height, 22);
    Fill(pen, state == ButtonState::Disabled ? Hex(0xe4e4e4) : RIM);
    RoundedPath(pen, 8, 7 + down, SIZE - 16, height - 10, 17);
    FillDown(pen, 7, Lit(colour, 1.10), height, Lit(colour, 0.94));
    // A darker foot and a gleam at the top give it body.
    cairo_save(pen);
    // The clip holds foot and gleam inside the face, until the restore below lifts it.
    RoundedPath(pen, 8, 7 + down, SIZE - 16, height - 10, 17);
    cairo_clip(pen);
    RoundedPath(pen, 8, 1 + down, SIZE - 16, height - 10, 17);
    // Under the even-odd rule the canvas is filled except for the raised rounded rectangle. That
    // one ends at y 77 and the face at 83, so within the clip a dark strip of 6 pixels remains
    // along the bottom and follows the corners.
    cairo_rectangle(pen, 0, SIZE, SIZE, -SIZE);
    cairo_set_fill_rule(pen, CAIRO_FILL_RULE_EVEN_ODD);
    Fill(pen, Fade(INK, 0.24));
    cairo_set_fill_rule(pen, CAIRO_FILL_RULE_WINDING);
    // The extra inset of 1.5 is half the stroke's width, which puts its outer side exactly on the
    // face's edge at 8.
    RoundedPath(pen, 9.5, 8.5 + down, SIZE - 19, height - 13, 16);
    Stroke(pen, Fade(WHITE, 0.20), 3);
    cairo_restore(pen);
    // The sides go left, top, right, bottom. They leave a middle of 40 by 34 pixels to stretch,
    // clear of the rounded corners.
    drawing.border = {28, 30, 28, 32};
    return drawing;
}

Drawing Icon(const std::string& id, const std::string& emblem, const Emblems& emblems) {
    constexpr int SIZE = 80;
    Drawing drawing("icon_" + id, SIZE, SIZE, SIZE / 2.0, SIZE / 2.0);
    emblems.Draw(drawing.Pen(), emblem, SIZE / 2.0, SIZE / 2.0, SIZE, WHITE);
    return drawing;
}

// A white disc of radius 44 under a coloured one of 39 leaves a rim of 5 pixels. The shadow lies 3
// lower and ends at y 95, just inside the canvas.
Drawing Round(const std::string& id, const std::string& emblem, Rgb colour, const Emblems& emblems) {
    constexpr int SIZE = 96;
    constexpr double MIDDLE = SIZE / 2.0;
    Drawing drawing("round_" + id, SIZE, SIZE, MIDDLE, MIDDLE);
    cairo_t* pen = drawing.Pen();
    Disc(pen, MIDDLE, MIDDLE + 3, 44, Fade(INK, 0.32));
    Disc(pen, MIDDLE, MIDDLE, 44, RIM);
    // cairo_arc joins on to an open path with a straight line, so the discs before it must leave
    // the path empty.
    cairo_arc(pen, MIDDLE, MIDDLE, 39, 0, 2 * M_PI);
    FillDown(pen, 8, Lit(colour, 1.12), 88, Lit(colour, 0.88));
    cairo_arc(pen, MIDDLE, MIDDLE, 37.5, 0, 2 * M_PI);
    Stroke(pen, Fade(WHITE, 0.16), 3);
    // The dark copy goes first and 2.5 pixels lower, so it peeks out under the white emblem.
    emblems.Draw(pen, emblem, MIDDLE, MIDDLE + 2.5, 56, Fade(INK, 0.35));
    emblems.Draw(pen, emblem, MIDDLE, MIDDLE, 56, WHITE);
    return drawing;
}

// The border leaves a middle of 16 by 4 pixels. The gloss spans y 5 to 14 and so lies wholly in
// the top strip, which keeps its height when the bar gets taller.
Drawing Bar(const std::string& id, Rgb colour) {
    Drawing drawing("bar_" + id, 48, 36, 0, 0);
    cairo_t* pen = drawing.Pen();
    RoundedPath(pen, 1, 1, 46, 34, 13);
    FillDown(pen, 1, Lit(colour, 1.18), 35, Lit(colour, 0.92));
    RoundedPath(pen, 7, 5, 34, 9, 5);
    Fill(pen, Fade(WHITE, 0.28));
    drawing.border = {16, 16, 16, 16};
    return drawing;
}

Drawing Flag(const std::string& id, Rgb colour, Rgb second, const std::string& emblem, const Emblems& emblems) {
    constexpr int WIDTH = 128, HEIGHT = 152;
    // The origin is the middle of the top edge, so the flag hangs down from the point where it is
    // placed.
    Drawing drawing("flag_" + id, WIDTH, HEIGHT, WIDTH / 2.0, 0);
    cairo_t* pen = drawing.Pen();
    // Traces the cloth without painting it: in shrinks it, down lowers its foot for the shadow.
    // The top stays at y 12, where the rod later covers it. With in 0 the sides end at y 122 and
    // the tip at 144, with in 6 at 116 and 135, so the dark edge is 6 pixels wide at the sides and
    // 9 at the tip.
    const auto cloth = [&](double in, double down) {
        cairo_move_to(pen, 12 + in, 12);
        cairo_line_to(pen, WIDTH - 12 - in, 12);
        cairo_line_to(pen, WIDTH - 12 - in, HEIGHT - 30 - in + down);
        cairo_line_to(pen, WIDTH / 2.0, HEIGHT - 8 - in * 1.5 + down);
        cairo_line_to(pen, 12 + in, HEIGHT - 30 - in + down);
        cairo_close_path(pen);
    };
    cloth(0, 4);
    Fill(pen, Fade(INK, 0.3));
    cloth(0, 0);
    Fill(pen, Lit(colour, 0.82));
    cloth(6, 0);
    Fill(pen, colour);
    cloth(9, 0);
    Stroke(pen, Fade(second, 0.75), 3);
    emblems.Draw(pen, emblem, WIDTH / 2.0, 66, 76, second);
    // The stripes end at y 130. The slanting foot is at about y 132 by their outer sides, so they
    // do not stick out of the cloth.
    for (const double x : {36.0, 78.0}) {
        cairo_rectangle(pen, x, 12, 14, HEIGHT - 34);
        Fill(pen, Fade(WHITE, 0.07));
    }
    RoundedPath(pen, 3, 4, WIDTH - 6, 12, 6);
    Fill(pen, Hex(0x7a5232));
    for (const double x : {8.0, WIDTH - 8.0}) Disc(pen, x, 10, 8, Hex(0xf0c040));
    return drawing;
}

// A shield, parted down the middle.
Drawing Crest(const std::string& id, Rgb colour, Rgb second, const std::string& emblem, const Emblems& emblems) {
    constexpr int WIDTH = 96, HEIGHT = 112;
    Drawing drawing("alliance_crest_" + id, WIDTH, HEIGHT, WIDTH / 2.0, HEIGHT / 2.0);
    cairo_t* pen = drawing.Pen();
    // Traces the shield; unlike the flag's cloth, down moves the whole outline. The foot rises by
    // 1.3 times in, so in 5 takes it from y 105 to 98.5.
    const auto shield = [&](double in, double down) {
        const double left = 4 + in, right = WIDTH - 4 - in, top = 4 + in + down, foot = HEIGHT - 7 - in * 1.3 + down;
        cairo_move_to(pen, left, top);
        cairo_line_to(pen, right, top);
        cairo_line_to(pen, right, top + 46);
        cairo_curve_to(pen, right, top + 78, WIDTH / 2.0 + 16, foot - 8, WIDTH / 2.0, foot);
        cairo_curve_to(pen, WIDTH / 2.0 - 16, foot - 8, left, top + 78, left, top + 46);
        cairo_close_path(pen);
    };
    shield(0, 3);
    Fill(pen, Fade(INK, 0.32));
    shield(0, 0);
    Fill(pen, RIM);
    shield(5, 0);
    FillDown(pen, 8, Lit(colour, 1.12), HEIGHT - 8, Lit(colour, 0.88));
    cairo_save(pen);
    // The fill used up the path, so the shield is traced again for the clip, which keeps the
    // shaded right half off the rim.
    shield(5, 0);
    cairo_clip(pen);
    cairo_rectangle(pen, WIDTH / 2.0, 0, WIDTH / 2.0, HEIGHT);
    Fill(pen, Fade(INK, 0.12));
    cairo_restore(pen);
    shield(8, 0);
    Stroke(pen, Fade(second, 0.6), 2.5);
    emblems.Draw(pen, emblem, WIDTH / 2.0, 52, 58, Fade(INK, 0.3));
    emblems.Draw(pen, emblem, WIDTH / 2.0, 50, 58, second);
    return drawing;
}

}  // namespace

PictureGroup InterfacePictures(const std::filesystem::path& file, const Emblems& emblems, Problems& problems) {
    PictureGroup group;
    std::vector<ShapeKind> shapes = WINDOW_SHAPES;
    shapes.insert(shapes.end(), CONTROL_SHAPES.begin(), CONTROL_SHAPES.end());
    shapes.insert(shapes.end(), BATTLE_SHAPES.begin(), BATTLE_SHAPES.end());
    std::vector<std::string_view> names;
    // names runs parallel to shapes, since the index chosen from names picks out of shapes below.
    // Sorting or filtering one list alone would draw the wrong shape.
    for (const auto& shape : shapes) names.push_back(shape.name);
    for (const auto& entry : ReadEntries(file, problems)) {
        entry.Allow({"colour", "emblem", "as", "second"});
        // The & belongs to id alone; emblem is a string of its own.
        const std::string &id = entry.Id(), emblem = entry.Text("emblem", "");
        const Rgb colour = entry.Colour("colour");
        // An empty emblem passes. The test comes before the kinds are told apart, so a wrong name
        // is reported even on a bar, which draws no emblem.
        if (!emblem.empty() && !emblems.Has(emblem))
            entry.Complain(fmt::format(
                "emblem: expected a name out of emblems.json (tools/databuilder/emblems.py adds new ones), found '{}'",
                emblem));
        if (entry.Kind() == "button") {
            // One entry gives four pictures: the id play becomes button_play, button_play_hover,
            // button_play_pressed and button_play_disabled.
            constexpr std::pair<const char*, ButtonState> STATES[] = {{"", ButtonState::Normal},
                                                                      {"_hover", ButtonState::Hover},
                                                                      {"_pressed", ButtonState::Pressed},
                                                                      {"_disabled", ButtonState::Disabled}};
            for (const auto& [suffix, state] : STATES)
                group.pictures.push_back(Button("button_" + id + suffix, colour, state));
        } else if (entry.Kind() == "icon") {
            group.pictures.push_back(Icon(id, emblem, emblems));
            group.pictures.push_back(Round(id, emblem, colour, emblems));
        } else if (entry.Kind() == "bar") {
            group.pictures.push_back(Bar(id, colour));
        } else if (entry.Kind() == "flag") {
            group.pictures.push_back(Flag(id, colour, entry.Colour("second"), emblem, emblems));
        } else if (entry.Kind() == "crest") {
            group.pictures.push_back(Crest(id, colour, entry.Colour("second"), emblem, emblems));
        } else if (entry.Kind() == "shape") {
            // A shape is named by its bare id, while the other kinds add a prefix. A shape with
            // the id bar_hp would therefore share its name with the bar hp.
            group.pictures.push_back(shapes[size_t(entry.Choice("as", names))].draw(id, colour));
        } else {
            entry.Complain("expected button, shape, bar, flag, crest or icon");
        }
    }
    return group;
}

}  // namespace databuilder
