/*
 * Turns small drawing functions into named groups of pictures. An effect is a function of a pen
 * and a phase that runs from 0 towards 1; Animated calls it once for each frame on a fresh drawing
 * with the origin in the middle, trims the result and ties several frames into a clip. Frames of
 * one effect differ by their phase alone, so scattered shapes take their places from Jitter and
 * not from a random generator. The marks on the ground choose their own canvas sizes and do
 * without Animated. EffectPictures puts all the groups into one list.
 */
#include "art/Effects.h"

#include <fmt/format.h>

#include <algorithm>
#include <cmath>
#include <functional>

#include "art/Iso.h"
#include "art/Props.h"

namespace databuilder {
namespace {

using Draw = std::function<void(cairo_t*, double phase)>;

// Keeps the fraction of a large, fast-changing number, which looks random but depends on the
// arguments alone. A spark or puff thus has the same size and direction in each frame; real random
// numbers would make it jump about. Different salts give one shape several values that seem
// unrelated.
double Jitter(int i, int salt) {
    const double value = std::sin(i * 91.7 + salt * 17.3) * 43758.5453;
    return value - std::floor(value);
}

// Corners alternate between the full radius and `inner` times it, beginning straight up. Five
// points give ten corners, 36 degrees apart. The pen should have no open path, because then cairo
// takes the first line_to as a move.
void Star(cairo_t* pen, double radius, double inner, int points, Rgb colour) {
    for (int i = 0; i < points * 2; i++) {
        const double angle = i * M_PI / points - M_PI / 2, reach = i % 2 ? radius * inner : radius;
        cairo_line_to(pen, std::cos(angle) * reach, std::sin(angle) * reach);
    }
    cairo_close_path(pen);
    Fill(pen, colour);
}

// `firm` is the share of the radius up to which the ball is mostly in the colour of its middle.
void FireBall(cairo_t* pen, double x, double y, double radius, Rgb middle, Rgb rim, double firm) {
    // The stops must run outwards in order, so `firm` has to stay below 0.75.
    SoftDisc(pen, x, y, radius,
             {{0, middle}, {firm, Mix(middle, rim, 0.4)}, {0.75, Fade(rim, 0.7)}, {1, Fade(rim, 0)}});
}

// One cloud that rises, spreads and grows as the phase goes on.
void Puff(cairo_t* pen, double phase, Rgb colour, double rise, double spread) {
    // Full strength comes at phase 0.2, and both ends are at zero: phase 0.1 gives 0.5, and so
    // does phase 0.6.
    const double fade = phase < 0.2 ? phase / 0.2 : 1 - (phase - 0.2) / 0.8;
    for (int i = 0; i < 6; i++) {
        const double size = (9 + Jitter(i, 1) * 8) * (0.6 + phase * 1.1);
        const double x = (Jitter(i, 2) - 0.5) * spread * (0.5 + phase), y = -phase * rise + (Jitter(i, 3) - 0.5) * 22;
        // Three discs of shrinking size lie on one another, which makes the middle denser than the
        // edge.
        for (const double part : {1.0, 0.8, 0.55}) Disc(pen, x, y, size * part, Fade(colour, 0.22 * fade));
    }
}

// While one puff fades the next one rises, so that a chimney never stops smoking.
void Smoke(cairo_t* pen, double phase, Rgb colour, double rise, double spread) {
    // The two puffs are half a cycle apart: at phase 0.25 the other is at 0.75. The older one is
    // drawn first, so that the fresh smoke lies over it. A puff starts anew when its strength is
    // zero, so the loop shows no jump.
    const double other = phase < 0.5 ? phase + 0.5 : phase - 0.5;
    for (const double part : {std::max(phase, other), std::min(phase, other)}) Puff(pen, part, colour, rise, spread);
}

// Three layers lie on one another, from a wide dark one to a narrow bright one, with five, four
// and three tongues.
void Flames(cairo_t* pen, double phase) {
    for (int layer = 0; layer < 3; layer++) {
        constexpr Rgb COLOURS[] = {Hex(0xe8582a), Hex(0xf79a2e), Hex(0xffe27a)};
        for (int i = 0; i < 5 - layer; i++) {
            // The tongues are centred for each layer: the first runs from -18 to 18, the last from
            // -9 to 9. The phase goes through one whole sine wave, so the last frame leads back to
            // the first.
            const double x = (i - (4 - layer) / 2.0) * 9, flicker = std::sin(phase * 2 * M_PI + i * 2.1 + layer);
            const double height = (40 - std::abs(x) * 1.1 + flicker * 8) * (1 - layer * 0.27), width = 9 - layer * 2;
            // The tip sways with the flicker while the foot stays in place, and two curves that
            // mirror each other at the foot close the tongue.
            cairo_move_to(pen, x + flicker * 3, -height);
            cairo_curve_to(pen, x + width * 1.5, -height * 0.4, x + width, 0, x, 2);
            cairo_curve_to(pen, x - width, 0, x - width * 1.5, -height * 0.4, x + flicker * 3, -height);
            Fill(pen, COLOURS[layer]);
        }
    }
}

// A white flash that turns into fire and then into smoke.
void Explosion(cairo_t* pen, double phase) {
    constexpr Rgb WHITE_HOT = Hex(0xfffbe6), YELLOW = Hex(0xffd24a), ORANGE = Hex(0xf07a22), SOOT = Hex(0x4a4340);
    // The square root makes the blast grow quickly at first: 30 at phase 0, 59 at 0.25 and 88 at
    // 1. `late` stays 0 until phase 0.35 and then climbs to 1; it drives the rise, the soot and
    // the fading.
    const double size = 30 + 58 * std::sqrt(phase), late = std::max(0.0, (phase - 0.35) / 0.65);
    const double fade = 1 - late * late;
    // Both halves meet at phase 0.35, so no colour jumps there: the outer one is halfway to soot,
    // and the inner one has just become orange.
    const Rgb outer = phase < 0.35 ? Mix(ORANGE, SOOT, phase / 0.35 * 0.5) : Mix(ORANGE, SOOT, 0.5 + late * 0.5);
    const Rgb inner = phase < 0.35 ? Mix(YELLOW, ORANGE, phase / 0.35) : Mix(ORANGE, SOOT, late);
    // The layers go from back to front: outer fire, inner fire, the white core and last the
    // sparks.
    for (int i = 0; i < 11; i++) {
        const double angle = i * 2 * M_PI / 11 + Jitter(i, 5), reach = size * (0.4 + Jitter(i, 6) * 0.3);
        FireBall(pen, std::cos(angle) * reach, std::sin(angle) * reach * 0.8 - 26 * late,
                 size * (0.42 + 0.2 * Jitter(i, 7)), Fade(Lit(outer, 1.1), fade), Fade(outer, fade), 0.55);
    }
    for (int i = 0; i < 5; i++) {
        const double angle = i * 2 * M_PI / 5 + 0.6, reach = size * 0.24;
        FireBall(pen, std::cos(angle) * reach, std::sin(angle) * reach * 0.8 - 12 * late, size * 0.5 * (1 - late * 0.5),
                 Fade(Lit(inner, 1.12), fade), Fade(inner, fade), 0.5);
    }
    const double core = 1 - phase / 0.55;
    // The core shrinks to nothing at phase 0.55. The test also keeps a negative number out of the
    // square root.
    if (core > 0) FireBall(pen, 0, 0, size * 0.75 * std::sqrt(core), WHITE_HOT, YELLOW, 0.5);
    for (int i = 0; i < 10; i++) {
        const double angle = Jitter(i, 8) * 2 * M_PI, reach = size * (0.6 + phase * 0.7);
        // Sparks fly outwards in a shallow arc, whose lift is greatest, 5 pixels, at phase 0.5.
        Disc(pen, std::cos(angle) * reach, std::sin(angle) * reach - 20 * phase * (1 - phase), 3.2 - phase,
             Fade(phase < 0.4 ? YELLOW : SOOT, fade));
    }
}

// Half a turn is enough for the loop, because both faces look alike. The width is 1 at phase 0 and
// 0 at phase 0.5, where the constants added to it leave a thin edge to see. The rim moves aside by
// up to 2 pixels as the coin turns, which makes it look thick.
void Coin(cairo_t* pen, double phase) {
    const double width = std::abs(std::cos(phase * M_PI));
    Oval(pen, 2 * (1 - width), 0, 18 * width + 2.5, 18, Hex(0xb9801c));
    Oval(pen, 0, 0, 18 * width + 1, 17, Hex(0xf4c33a));
    Oval(pen, 0, 0, 12 * width + 0.5, 11.5, Hex(0xffdf76));
}

// Changes the pen's transformation and leaves it so, which does no harm as each frame has a pen of
// its own.
void Confetto(cairo_t* pen, double phase, Rgb colour) {
    cairo_rotate(pen, phase * 2 * M_PI);
    // Tumbling is shown by squeezing the paper to between a quarter and the whole of its height.
    // It must not reach zero, since cairo cannot work with a matrix that has no inverse.
    cairo_scale(pen, 1, 0.25 + std::abs(std::cos(phase * 2 * M_PI)) * 0.75);
    cairo_rectangle(pen, -7, -5, 14, 10);
    Fill(pen, Lit(colour, 0.9 + 0.25 * std::abs(std::cos(phase * 2 * M_PI))));
}

// Makes a single picture under the plain name, or numbered pictures (`coin_0`, `coin_1`) and a
// clip that lists them in order. Whatever is drawn must fit within 180 pixels of the origin on
// each side, or the canvas cuts it off.
PictureGroup Animated(const std::string& name, int frames, double speed, const char* wrap, const Draw& draw) {
    PictureGroup group;
    Clip clip{name, {}, speed, wrap};
    for (int i = 0; i < frames; i++) {
        Drawing drawing(frames > 1 ? fmt::format("{}_{}", name, i) : name, 360, 360, 180, 180);
        cairo_translate(drawing.Pen(), 180, 180);
        // A clip that plays once is sampled in the middle of each step, so five frames get 0.1,
        // 0.3, 0.5, 0.7 and 0.9 and none is spent on an empty start or end. A loop of five gets 0,
        // 0.2 up to 0.8; a frame at 1 would show the first one twice.
        draw(drawing.Pen(), wrap == std::string("once") ? (i + 0.5) / frames : double(i) / frames);
        drawing.Trim();
        // The name must be copied before the drawing is moved away.
        clip.frames.push_back(drawing.name);
        group.pictures.push_back(std::move(drawing));
    }
    if (frames > 1) group.clips.push_back(std::move(clip));
    return group;
}

// The shaft is centred on the origin and the tip goes beyond it. With length 40 and width 3 the
// shaft runs from -20 to 20 and the tip from 18 to 27.2; the overlap of 2 hides the joint.
void Projectile(cairo_t* pen, double length, Rgb shaft, Rgb tip, double width) {
    cairo_move_to(pen, -length / 2, 0);
    cairo_line_to(pen, length / 2, 0);
    Stroke(pen, shaft, width);
    cairo_move_to(pen, length / 2 + width * 2.4, 0);
    cairo_line_to(pen, length / 2 - 2, -width * 1.5);
    cairo_line_to(pen, length / 2 - 2, width * 1.5);
    cairo_close_path(pen);
    Fill(pen, tip);
}

// Diamonds on the ground: where something stands, may stand or may not.
Drawing CellMark(const std::string& name, int cells, Rgb colour, double fill) {
    constexpr int MARGIN = 10;
    // Half the size of the diamond and a margin, which puts the origin in the middle of the
    // canvas.
    const double x = cells * CELL_WIDTH / 2 + MARGIN, y = cells * CELL_HEIGHT / 2 + MARGIN;
    Drawing drawing(name, int(2 * x), int(2 * y), x, y);
    cairo_translate(drawing.Pen(), drawing.originX, drawing.originY);
    Iso(drawing.Pen()).OnGround({}, [&](cairo_t* pen) {
        RoundedPath(pen, -cells / 2.0 + 0.04, -cells / 2.0 + 0.04, cells - 0.08, cells - 0.08, 0.12);
        FillAndKeep(pen, Fade(colour, fill));
        Stroke(pen, Fade(colour, 0.95), 0.05);
    });
    drawing.Trim();
    return drawing;
}

// One cell of a footprint, which the game makes green or red. Its rim lies outside, or the building would hide it.
Drawing FootprintCell() {
    // The line is RIM wide and centred on a square of side 1.13, so it covers 0.5 to 0.63 from the
    // middle: its inner edge is just the edge of the cell. Changing one of the two numbers alone
    // would break this.
    constexpr double RIM = 0.13, SIDE = 1 + RIM;
    Drawing drawing("footprint_cell", int(2 * CELL_WIDTH), int(2 * CELL_HEIGHT), CELL_WIDTH, CELL_HEIGHT);
    cairo_translate(drawing.Pen(), drawing.originX, drawing.originY);
    Iso(drawing.Pen()).OnGround({}, [&](cairo_t* pen) {
        RoundedPath(pen, -SIDE / 2, -SIDE / 2, SIDE, SIDE, 0.16);
        FillAndKeep(pen, Fade(WHITE, 0.2));
        Stroke(pen, Fade(Hex(0xe6e6e6), 0.85), RIM);
    });
    drawing.Trim();
    return drawing;
}

Drawing SelectionCircle() {
    constexpr double RADIUS = 78;
    Drawing drawing("selection_circle", 180, 140, 90, 70);
    cairo_t* pen = drawing.Pen();
    cairo_translate(pen, drawing.originX, drawing.originY);
    // The fill comes before the pen is flattened, as its height is already flattened by hand;
    // after the scaling it would be flattened twice.
    Oval(pen, 0, 0, RADIUS, RADIUS * GROUND_FLATNESS, Fade(WHITE, 0.16));
    cairo_scale(pen, 1, GROUND_FLATNESS);
    cairo_arc(pen, 0, 0, RADIUS, 0, 2 * M_PI);
    Stroke(pen, Fade(WHITE, 0.9), 5);
    drawing.Trim();
    return drawing;
}

// Lies under a figure that fights, in the colour of its side. It is drawn for a foot soldier.
Drawing SideMark() {
    constexpr double RADIUS = 23;
    Drawing drawing("side_mark", 60, 50, 30, 25);
    cairo_t* pen = drawing.Pen();
    cairo_translate(pen, drawing.originX, drawing.originY);
    cairo_scale(pen, 1, GROUND_FLATNESS);
    cairo_arc(pen, 0, 0, RADIUS, 0, 2 * M_PI);
    FillAndKeep(pen, Fade(WHITE, 0.42));
    Stroke(pen, WHITE, 3.2);
    drawing.Trim();
    return drawing;
}

// How far something reaches: the game stretches the circle, which is drawn for this many cells.
Drawing RangeCircle() {
    // On the ground a circle is widest along the diagonal between the axes. One cell along an axis
    // goes half a cell's width sideways, so a radius of one cell reaches 1/√2 of that width on the
    // screen.
    constexpr double CELLS = 3.5, RADIUS = CELLS * CELL_WIDTH / M_SQRT2;
    constexpr int MARGIN = 6;
    const double x = RADIUS + MARGIN, y = RADIUS * GROUND_FLATNESS + MARGIN;
    Drawing drawing("range_radius", int(2 * x), int(2 * y), x, y);
    cairo_t* pen = drawing.Pen();
    cairo_translate(pen, drawing.originX, drawing.originY);
    cairo_scale(pen, 1, GROUND_FLATNESS);
    cairo_arc(pen, 0, 0, RADIUS, 0, 2 * M_PI);
    FillAndKeep(pen, Fade(WHITE, 0.1));
    Stroke(pen, Fade(WHITE, 0.85), 5);
    // Halved and not trimmed: the canvas already fits the circle, with a margin of 6 for the 2.5
    // pixels of line outside it.
    drawing.Halve();
    return drawing;
}

// Points up; the game turns it towards what the player is to touch.
void BigArrow(cairo_t* pen) {
    constexpr double SHAPE[][2] = {{0, -74}, {56, -10}, {24, -10}, {24, 60}, {-24, 60}, {-24, -10}, {-56, -10}};
    for (const auto& [x, y] : SHAPE) cairo_line_to(pen, x, y);
    cairo_close_path(pen);
    cairo_set_line_join(pen, CAIRO_LINE_JOIN_ROUND);
    // The order makes the borders. The brown line reaches 9 pixels outwards, the white one covers
    // the inner 4.5 of these, and the fill hides the halves of both lines that lie inside.
    StrokeAndKeep(pen, Hex(0x8a4a12), 18);
    StrokeAndKeep(pen, WHITE, 9);
    FillDown(pen, -74, Hex(0xffdf6a), 60, Hex(0xf0a52c));
}

// Each size gets its own pictures, because stretching one would thicken its line, which is 0.05 of
// a cell at every size.
PictureGroup Marks() {
    PictureGroup group;
    group.pictures.push_back(SelectionCircle());
    group.pictures.push_back(SideMark());
    group.pictures.push_back(RangeCircle());
    group.pictures.push_back(FootprintCell());
    for (int cells = 1; cells <= 5; cells++) {
        group.pictures.push_back(CellMark(fmt::format("mark_selected_{}", cells), cells, Hex(0xffffff), 0.14));
        group.pictures.push_back(CellMark(fmt::format("mark_free_{}", cells), cells, Hex(0x8df06a), 0.34));
        group.pictures.push_back(CellMark(fmt::format("mark_blocked_{}", cells), cells, Hex(0xf0503f), 0.38));
    }
    return group;
}

}  // namespace

// Lies on the ground and points along one of its axes: up, or down, to the right. The game mirrors it.
void MoveArrow(cairo_t* pen, double up) {
    constexpr double ACROSS = 64, DOWN = 46.8;  // half a cell
    constexpr double SHAPE[][2] = {{0.44, 0},     {0.06, 0.38},  {0.06, 0.16}, {-0.3, 0.16},
                                   {-0.3, -0.16}, {0.06, -0.16}, {0.06, -0.38}};
    // Turns a place on the ground into one on the screen. The tip at 0.44 along the axis lands at
    // 28 to the right and 21 up; with `up` at -1 it is 21 down, and left and right stay as they
    // are.
    for (const auto& [along, aside] : SHAPE) cairo_line_to(pen, (along - aside) * ACROSS, -(along + aside) * DOWN * up);
    cairo_close_path(pen);
    StrokeAndKeep(pen, Fade(Hex(0x24465c), 0.8), 7);
    Fill(pen, WHITE);
}

// Calls are run in order and each `add` makes one group, so the list has a fixed order with the
// marks at its end. Names must differ, or pictures and clips could not be told apart.
std::vector<PictureGroup> EffectPictures() {
    std::vector<PictureGroup> groups;
    const auto add = [&](const std::string& name, int frames, double speed, const char* wrap, const Draw& draw) {
        groups.push_back(Animated(name, frames, speed, wrap, draw));
    };
    add("smoke", 8, 8, "loop", [](cairo_t* pen, double t) { Smoke(pen, t, Hex(0xf2efe8), 60, 20); });
    add("smoke_dark", 8, 8, "loop", [](cairo_t* pen, double t) { Smoke(pen, t, Hex(0x4a4644), 66, 26); });
    add("dust", 6, 12, "once", [](cairo_t* pen, double t) { Puff(pen, t, Hex(0xd9c49a), 14, 70); });
    add("fire", 6, 10, "loop", Flames);
    add("explosion", 8, 16, "once", Explosion);
    add("coin", 6, 12, "loop", Coin);
    add("splash", 5, 12, "once", [](cairo_t* pen, double t) {
        for (int i = 0; i < 9; i++) {
            // Nine drops fan out over the upper half circle, from 10 degrees above the left to 10
            // above the right. Their height shrinks while they fly out: the middle drop is 15
            // pixels up at phase 0.1, 20 at 0.5 and 14 at 0.9, so the water rises and falls back.
            const double angle = M_PI + (i + 0.5) * M_PI / 9, reach = 12 + 42 * t;
            Disc(pen, std::cos(angle) * reach, std::sin(angle) * reach * (1 - t * 0.8), 5 * (1.1 - t),
                 Fade(Hex(0xbfe8fa), 1 - t * 0.6));
        }
    });
    add("spark", 4, 16, "loop",
        [](cairo_t* pen, double t) { Star(pen, 20 - 9 * std::abs(t - 0.5) * 2, 0.22, 4, Hex(0xfff0a8)); });
    add("gold_star", 1, 0, "loop", [](cairo_t* pen, double) {
        Star(pen, 24, 0.5, 5, Hex(0xc78a1c));
        Star(pen, 20, 0.5, 5, Hex(0xffd95e));
    });
    add("soft", 1, 0, "loop", [](cairo_t* pen, double) {
        // Sixteen faint discs add up towards the middle, where together they cover about 69 per
        // cent.
        for (int r = 32; r > 0; r -= 2) Disc(pen, 0, 0, r, Fade(WHITE, 0.07));
    });
    add("heart", 1, 0, "loop", [](cairo_t* pen, double) {
        cairo_move_to(pen, 0, 18);
        cairo_curve_to(pen, -34, -6, -16, -28, 0, -10);
        cairo_curve_to(pen, 16, -28, 34, -6, 0, 18);
        Fill(pen, Hex(0xe8506a));
    });
    add("leaf", 1, 0, "loop", [](cairo_t* pen, double) {
        cairo_move_to(pen, -12, 0);
        cairo_curve_to(pen, -4, -11, 8, -9, 13, 0);
        cairo_curve_to(pen, 8, 9, -4, 9, -12, 0);
        Fill(pen, Hex(0x7cc04a));
    });
    constexpr std::pair<const char*, Rgb> CONFETTI[] = {{"red", Hex(0xe8503f)},
                                                        {"gold", Hex(0xf6c63c)},
                                                        {"green", Hex(0x6cc04f)},
                                                        {"blue", Hex(0x55ace8)},
                                                        {"purple", Hex(0xa274d0)}};
    // The lambda gets a copy under a new name, because before C++20 it could not capture a name
    // from a structured binding.
    for (const auto& [name, colour] : CONFETTI)
        add(std::string("confetti_") + name, 6, 12, "loop",
            [c = colour](cairo_t* pen, double t) { Confetto(pen, t, c); });
    constexpr std::pair<const char*, Rgb> FLAGS[] = {{"red", Hex(0xd0402f)},
                                                     {"blue", Hex(0x2f72c4)},
                                                     {"green", Hex(0x3f9a58)},
                                                     {"gold", Hex(0xe8b83a)},
                                                     {"white", Hex(0xf4f0e6)}};
    for (const auto& [name, colour] : FLAGS)
        add(std::string("banner_") + name, 6, 8, "loop", [c = colour](cairo_t* pen, double t) {
            // A prop called `flag` has to exist, as its drawing is used without further ado. The
            // phase is handed on to it, so that it can draw each frame differently.
            FindProp("flag")->draw(Iso(pen), {{}, 1.3, c, t});
        });
    add("move_up", 1, 0, "loop", [](cairo_t* pen, double) { MoveArrow(pen, 1); });
    add("move_down", 1, 0, "loop", [](cairo_t* pen, double) { MoveArrow(pen, -1); });

    add("ftue_arrow", 1, 0, "loop", [](cairo_t* pen, double) { BigArrow(pen); });

    // Projectiles point to the right; the game turns them.
    add("arrow", 1, 0, "loop", [](cairo_t* pen, double) {
        Projectile(pen, 40, Hex(0x8a5f3a), Hex(0xdfe4e8), 3);
        Projectile(pen, 0, Hex(0xf5efe2), Hex(0xf5efe2), 0.1);
        for (const double y : {-3.5, 3.5})
            cairo_move_to(pen, -14, 0), cairo_line_to(pen, -21, y), Stroke(pen, Hex(0xf5efe2), 3);
    });
    add("stone", 1, 0, "loop", [](cairo_t* pen, double) { Iso(pen).Ball({}, 0.13, Hex(0x9c9ca2)); });
    add("cannonball", 1, 0, "loop", [](cairo_t* pen, double) { Iso(pen).Ball({}, 0.1, Hex(0x4d5661)); });
    add("bullet", 1, 0, "loop",
        [](cairo_t* pen, double) { Projectile(pen, 26, Fade(Hex(0xfff0a8), 0.8), Hex(0xffffff), 3); });
    add("beam", 1, 0, "loop",
        [](cairo_t* pen, double) { Projectile(pen, 34, Fade(Hex(0x58d0f0), 0.6), Hex(0xe0fbff), 6); });
    add("missile", 1, 0, "loop", [](cairo_t* pen, double) {
        // The fins are drawn first, so that the body covers their roots.
        for (const double y : {-8.0, 8.0})
            cairo_move_to(pen, -22, 0), cairo_line_to(pen, -30, y), Stroke(pen, Hex(0xc8452f), 5);
        Projectile(pen, 46, Hex(0xe6e9ec), Hex(0xc8452f), 9);
        Star(pen, 1, 1, 3, WHITE);
    });

    // White, so that effects can colour them. The ring has a radius of two cells.
    add("ring", 1, 0, "loop", [](cairo_t* pen, double) {
        cairo_scale(pen, 1, GROUND_FLATNESS);
        cairo_arc(pen, 0, 0, 174, 0, 2 * M_PI);
        FillAndKeep(pen, Fade(WHITE, 0.18));
        Stroke(pen, WHITE, 7);
    });
    add("plus", 1, 0, "loop", [](cairo_t* pen, double) {
        // Both bars belong to one path and run the same way round, so the place where they cross
        // is filled once and leaves no hole.
        cairo_rectangle(pen, -13, -4.5, 26, 9);
        cairo_rectangle(pen, -4.5, -13, 9, 26);
        Fill(pen, WHITE);
    });
    add("air_shadow", 1, 0, "loop", [](cairo_t* pen, double) { Oval(pen, 0, 0, 52, 28, Fade(INK, 0.22)); });
    groups.push_back(Marks());
    return groups;
}

}  // namespace databuilder
