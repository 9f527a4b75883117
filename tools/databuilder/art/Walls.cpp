/*
 * Draws the two visible walls of a building: a plain box first, then the details of each wall on
 * top. DrawWall works on a flat rectangle whose x runs along the wall and whose y runs down from
 * its upper edge, and Iso's wall functions supply the pen for it. The Facade says what a wall has,
 * such as a door, windows or a sign, and the Age decides how these look. Everything is painted in
 * layers, from the material through windows, door, banners and sign to the shading, so the order
 * of the calls matters.
 */
#include "art/Walls.h"

#include <algorithm>
#include <cmath>

#include "art/Drawing.h"

namespace databuilder {
namespace {

constexpr double UNDER_EAVES = 0.13;  // so much of a wall is hidden by its roof

void Rect(cairo_t* pen, double x, double y, double width, double height, Rgb colour) {
    cairo_rectangle(pen, x, y, width, height);
    Fill(pen, colour);
}

void Line(cairo_t* pen, double x0, double y0, double x1, double y1, Rgb colour, double width) {
    cairo_move_to(pen, x0, y0);
    cairo_line_to(pen, x1, y1);
    Stroke(pen, colour, width);
}

void Bricks(cairo_t* pen, double width, double height, double brickWidth, double brickHeight, double strength) {
    int row = 0;
    // Courses are laid from the ground up, so one that doesn't fit is cut off at the top. Every
    // other course has its joints shifted by half a brick.
    for (double y = height; y > 0; y -= brickHeight, row++) {
        Line(pen, 0, y, width, y, Fade(BLACK, strength), 0.012);
        for (double x = (row % 2 ? 0.5 : 1) * brickWidth; x < width; x += brickWidth)
            Line(pen, x, y, x, std::max(0.0, y - brickHeight), Fade(BLACK, strength), 0.012);
    }
    // A few stones differ, so that the wall isn't a grid.
    for (int i = 0; i < int(width * height * 9); i++) {
        const double x = std::fmod(i * 0.618 * width + 0.1, width), y = std::fmod(i * 0.377 * height + 0.2, height);
        // Finds the top of the course around y, counted from the ground: at height 1 with courses
        // of 0.17, y = 0.5 lies in the third, whose top is at 1 - 0.51 = 0.49.
        Rect(pen, std::floor(x / brickWidth) * brickWidth, height - std::ceil((height - y) / brickHeight) * brickHeight,
             brickWidth, brickHeight, i % 2 ? Fade(BLACK, strength * 0.5) : Fade(WHITE, strength * 0.8));
    }
}

void Material(cairo_t* pen, double width, double height, const Age& age) {
    const Rgb trim = age.trim;
    switch (age.wallKind) {
        case WallKind::Wattle:
            for (double x = 0.08; x < width; x += 0.13) Line(pen, x, 0, x, height, Fade(BLACK, 0.10), 0.025);
            for (double y = 0.15; y < height; y += 0.25) Line(pen, 0, y, width, y, Fade(trim, 0.5), 0.03);
            break;
        case WallKind::Mudbrick:
            Bricks(pen, width, height, 0.26, 0.13, 0.07);
            break;
        case WallKind::Timber:
            for (double y = 0.12; y < height; y += 0.12) Line(pen, 0, y, width, y, Fade(BLACK, 0.16), 0.018);
            for (const double x : {0.03, width - 0.03}) Line(pen, x, 0, x, height, trim, 0.07);
            break;
        case WallKind::Marble:
            // Aims at a column every 0.32 and stretches the step so that a whole number fits: a
            // width of 1 gives 3 columns, 0.333 apart. The step is at least 0.25.
            for (double x = 0.06; x < width; x += std::max(0.25, width / std::round(width / 0.32)) * 0.999) {
                Line(pen, x, 0.07, x, height, Fade(WHITE, 0.65), 0.075);
                Line(pen, x + 0.045, 0.07, x + 0.045, height, Fade(BLACK, 0.13), 0.02);
            }
            Rect(pen, 0, 0, width, 0.08, Fade(trim, 0.8));
            break;
        case WallKind::HalfTimber: {
            const int fields = std::max(2, int(std::round(width / 0.42)));
            for (int i = 0; i <= fields; i++) Line(pen, width * i / fields, 0, width * i / fields, height, trim, 0.045);
            for (const double y : {0.03, height * 0.5, height - 0.02}) Line(pen, 0, y, width, y, trim, 0.045);
            // Visits only the first and the last field. Their braces mirror each other, each
            // running from the outer edge at half height inwards to the ground.
            for (int i = 0; i < fields; i += std::max(1, fields - 1))
                Line(pen, width * (i + (i ? 1 : 0)) / fields, height * 0.5, width * (i + (i ? 0 : 1)) / fields, height,
                     trim, 0.035);
            break;
        }
        case WallKind::Stone:
            Bricks(pen, width, height, 0.3, 0.17, 0.11);
            break;
        case WallKind::Plaster:
            // Corner stones of 0.11 with gaps of 0.07, counted from the ground on both edges.
            for (const double x : {0.0, width - 0.08})
                for (double y = height; y > 0.05; y -= 0.18) Rect(pen, x, y - 0.11, 0.08, 0.11, Fade(trim, 0.75));
            Rect(pen, 0, height - 0.1, width, 0.1, Fade(BLACK, 0.10));
            break;
        case WallKind::Brick:
            Bricks(pen, width, height, 0.18, 0.09, 0.09);
            Rect(pen, 0, height * 0.5 - 0.02, width, 0.04, Fade(trim, 0.8));
            break;
        case WallKind::Concrete:
            for (double x = 0.5; x < width; x += 0.5) Line(pen, x, 0, x, height, Fade(BLACK, 0.12), 0.014);
            Rect(pen, 0, height - 0.08, width, 0.08, Fade(BLACK, 0.14));
            break;
        case WallKind::Panel:
            for (double x = 0.34; x < width; x += 0.34) Line(pen, x, 0, x, height, Fade(BLACK, 0.09), 0.012);
            Rect(pen, 0, height - 0.09, width, 0.09, Fade(trim, 0.9));
            break;
        case WallKind::Glass:
            for (double y = 0.2; y < height; y += 0.2) Line(pen, 0, y, width, y, Fade(WHITE, 0.18), 0.014);
            for (double x = 0.2; x < width; x += 0.2) Line(pen, x, 0, x, height, Fade(WHITE, 0.14), 0.012);
            // Slanted reflections that end 0.26 further left at the foot. On a wall 1 wide the
            // first one reaches -0.06, where the clip in DrawWall cuts it off.
            for (const double x : {width * 0.2, width * 0.62}) {
                cairo_move_to(pen, x, 0);
                cairo_line_to(pen, x + 0.16, 0);
                cairo_line_to(pen, x - 0.10, height);
                cairo_line_to(pen, x - 0.26, height);
                Fill(pen, Fade(WHITE, 0.13));
            }
            break;
    }
}

void Pane(cairo_t* pen, double x, double y, double width, double height, const Age& age) {
    Rect(pen, x, y, width, height, age.light);
    // Shades the upper 30 percent of the pane; the slanted gleam begins right below it.
    Rect(pen, x, y, width, height * 0.3, Fade(BLACK, 0.25));
    cairo_move_to(pen, x + width * 0.15, y + height);
    cairo_line_to(pen, x + width * 0.65, y + height * 0.3);
    cairo_line_to(pen, x + width * 0.9, y + height * 0.3);
    cairo_line_to(pen, x + width * 0.4, y + height);
    Fill(pen, Fade(WHITE, 0.22));
}

// A window around x, hanging from y.
void Window(cairo_t* pen, double x, double y, const Age& age, Rgb accent) {
    // The frame is a larger rectangle beneath the pane, of which 0.022 stays visible on each side.
    const auto framed = [&](double width, double height) {
        Rect(pen, x - width / 2 - 0.022, y - 0.022, width + 0.044, height + 0.044, age.trim);
        Pane(pen, x - width / 2, y, width, height, age);
    };
    switch (age.window) {
        case WindowKind::Hole:
            Rect(pen, x - 0.06, y + 0.03, 0.12, 0.13, Fade(INK, 0.75));
            break;
        case WindowKind::Slit:
            Rect(pen, x - 0.035, y, 0.07, 0.22, Fade(INK, 0.8));
            if (age.number >= INFORMATION_AGE) Rect(pen, x - 0.018, y + 0.02, 0.036, 0.18, age.light);
            break;
        case WindowKind::Arch:
            // As y points down, the arc from pi to 2 pi is the upper half. The fill follows the
            // stroke and covers its inner half, so about 0.022 of trim remains outside.
            cairo_arc(pen, x, y + 0.09, 0.085, M_PI, 2 * M_PI);
            cairo_line_to(pen, x + 0.085, y + 0.27);
            cairo_line_to(pen, x - 0.085, y + 0.27);
            cairo_close_path(pen);
            StrokeAndKeep(pen, age.trim, 0.045);
            Fill(pen, age.light);
            break;
        case WindowKind::Shutter:
            framed(0.14, 0.2);
            Rect(pen, x - 0.15, y, 0.065, 0.2, Lit(accent, 0.9));
            Rect(pen, x + 0.085, y, 0.065, 0.2, Lit(accent, 0.9));
            break;
        case WindowKind::Cross:
        case WindowKind::Sash:
            framed(0.17, 0.24);
            Line(pen, x, y, x, y + 0.24, age.trim, 0.018);
            Line(pen, x - 0.085, y + 0.1, x + 0.085, y + 0.1, age.trim, 0.018);
            if (age.window == WindowKind::Sash) Rect(pen, x - 0.125, y + 0.25, 0.25, 0.035, age.trim);
            break;
        case WindowKind::Wide:
            framed(0.3, 0.22);
            for (const double dx : {-0.05, 0.05}) Line(pen, x + dx, y, x + dx, y + 0.22, age.trim, 0.016);
            break;
        // DrawWall passes Ribbon and the kinds after it to Ribbons, so they aren't drawn here.
        default:
            break;
    }
}

void Ribbons(cairo_t* pen, double width, double height, const Age& age, int floors) {
    for (int floor = 0; floor < floors; floor++) {
        // The glass takes 42 percent of a storey but at most 0.2: a storey of 0.62 would allow
        // 0.26 and gets 0.2.
        const double y = height * (floor + 0.28) / floors, tall = std::min(0.2, height / floors * 0.42);
        if (age.window == WindowKind::Neon) {
            Rect(pen, 0.06, y, width - 0.12, 0.12, Fade(INK, 0.75));
            Rect(pen, 0.06, y + 0.11, width - 0.12, 0.035, age.light);
            Rect(pen, 0.06, y + 0.145, width - 0.12, 0.06, Fade(age.light, 0.25));
        } else {
            Rect(pen, 0.07, y - 0.015, width - 0.14, tall + 0.03, Fade(age.trim, 0.9));
            Pane(pen, 0.09, y, width - 0.18, tall, age);
            for (double x = 0.28; x < width - 0.15; x += 0.2) Line(pen, x, y, x, y + tall, age.trim, 0.014);
        }
    }
}

void Door(cairo_t* pen, double x, double height, const Age& age, Rgb accent) {
    // A low wall gets a lower door, so that some wall remains above it: at height 0.5 it is 0.36
    // tall.
    const double tall = std::min(0.42, height * 0.72), half = 0.13;
    if (age.number >= ATOMIC_AGE) {  // glass doors below a small roof
        Rect(pen, x - 0.2, height - tall, 0.4, tall, age.trim);
        Pane(pen, x - 0.17, height - tall + 0.03, 0.16, tall - 0.03, age);
        Pane(pen, x + 0.01, height - tall + 0.03, 0.16, tall - 0.03, age);
        Rect(pen, x - 0.25, height - tall - 0.06, 0.5, 0.07, accent);
        return;
    }
    const bool arched = age.number >= CLASSICAL_AGE && age.number != INDUSTRIAL_AGE;
    cairo_move_to(pen, x - half, height);
    // The arc is joined to the current point by a straight line, which makes the left door post.
    if (arched)
        cairo_arc(pen, x, height - tall + half, half, M_PI, 2 * M_PI);
    else {
        cairo_line_to(pen, x - half, height - tall);
        cairo_line_to(pen, x + half, height - tall);
    }
    // The outline stays open at the foot, so no trim runs along the ground. Filling closes it by
    // itself.
    cairo_line_to(pen, x + half, height);
    StrokeAndKeep(pen, age.trim, 0.06);
    Fill(pen, age.number < IRON_AGE ? Hex(0x3c2c22) : Hex(0x6b4428));
    if (age.number >= IRON_AGE) {
        Line(pen, x, height - tall + 0.03, x, height, Fade(BLACK, 0.3), 0.014);
        Disc(pen, x + 0.035, height - tall * 0.45, 0.014, Hex(0xe8c860));
    }
}

void Banner(cairo_t* pen, double x, double y, Rgb colour) {
    cairo_move_to(pen, x - 0.07, y);
    cairo_line_to(pen, x + 0.07, y);
    cairo_line_to(pen, x + 0.07, y + 0.3);
    cairo_line_to(pen, x, y + 0.24);
    cairo_line_to(pen, x - 0.07, y + 0.3);
    cairo_close_path(pen);
    Fill(pen, colour);
    Rect(pen, x - 0.09, y - 0.02, 0.18, 0.03, Hex(0xe8c860));
    Disc(pen, x, y + 0.12, 0.03, Fade(CREAM, 0.9));
}

void DrawWall(cairo_t* pen, double width, double height, Side side, const Facade& facade, const Age& age,
              const Emblems& emblems) {
    // Keeps bricks, reflections and banners within the wall. The clip is still set when this
    // returns.
    cairo_rectangle(pen, 0, 0, width, height);
    cairo_clip(pen);
    cairo_set_line_cap(pen, CAIRO_LINE_CAP_BUTT);
    Material(pen, width, height, age);
    const bool left = side == Side::Left, door = left ? facade.doorLeft : facade.doorRight;
    const bool sign = left && !facade.emblem.empty();
    const double clear = height - UNDER_EAVES;
    // A size given by the facade comes first, but none may exceed the part below the eaves. A wall
    // 2 wide and 1 high would allow 1.05 and gets 0.87.
    const double size = std::min(clear, facade.sign > 0 ? facade.sign : std::min(width * 0.62, 1.05));
    // Sign and door share the wall if it has both; either one alone stands in the middle.
    const double signX = door ? width * 0.30 : width / 2, doorX = sign ? width * 0.76 : width / 2;
    // A storey is about 0.62 high, and there is at least one: a height of 0.8 gives one floor, 1.0
    // gives two.
    const int floors = std::max(1, int(std::round(height / 0.62)));
    // Relies on the order of WindowKind, with the kinds that run across the whole wall at the end.
    // Door and sign are painted over them.
    if (facade.windows && age.window >= WindowKind::Ribbon) {
        Ribbons(pen, width, height, age, floors);
    } else if (facade.windows) {
        const int count = std::max(1, int(std::floor(width / 0.42)));
        for (int floor = 0; floor < floors; floor++)
            for (int i = 0; i < count; i++) {
                const double x = width * (i + 0.5) / count, y = height * (floor + 0.24) / floors;
                // A sign clears the windows near it on every floor, a door only on the lowest,
                // which is the last as y runs down. On a wall 2 wide, windows stand at 0.25, 0.75,
                // 1.25 and 1.75, and a door at 1 removes the middle two.
                if (sign && std::abs(x - signX) < size / 2 + 0.1) continue;
                if (door && std::abs(x - doorX) < 0.28 && floor == floors - 1) continue;
                Window(pen, x, y, age, facade.colour);
            }
    }
    if (door) Door(pen, doorX, height, age, facade.colour);
    if (facade.banners && age.number < ATOMIC_AGE)
        for (const double x : {width * 0.25, width * 0.75}) Banner(pen, x, height * 0.2, facade.colour);
    // Centred in the part that the roof leaves visible, not in the whole wall.
    if (sign) DrawSign(pen, signX, UNDER_EAVES + clear / 2, size, facade.emblem, facade.colour, emblems);
    // The comma expression adds the rectangle to the path before FillDown receives the pen and
    // fills it from one shade to the other.
    FillDown((cairo_rectangle(pen, 0, 0, width, 0.2), pen), 0, Fade(INK, 0.34), 0.2, Fade(INK, 0));  // below the eaves
    FillDown((cairo_rectangle(pen, 0, height - 0.16, width, 0.16), pen), height - 0.16, Fade(INK, 0), height,
             Fade(INK, 0.16));
    if (!left) Rect(pen, 0, 0, width, height, Fade(Hex(0x2a2448), 0.10));  // details lie in the shade as well
}

}  // namespace

void DrawSign(cairo_t* pen, double x, double y, double size, const std::string& emblem, Rgb colour,
              const Emblems& emblems) {
    // The size is roughly the diameter. The disc below is shifted to the lower right as a shadow,
    // and the coloured one on top leaves a cream ring of 0.05 of the size.
    Disc(pen, x + size * 0.02, y + size * 0.03, size * 0.5, Fade(INK, 0.3));
    Disc(pen, x, y, size * 0.49, CREAM);
    Disc(pen, x, y, size * 0.44, Lit(colour, 0.86));
    emblems.Draw(pen, emblem, x, y, size * 0.68, CREAM);
}

void DrawWalls(const Iso& iso, const Facade& facade, const Age& age, const Emblems& emblems) {
    const P3 low = facade.low, high = facade.high;
    // The box has to come first, as the details are painted over its plain faces.
    iso.Box(low, high, age.wall, age.wall);
    const double height = high.z - low.z;
    // Each wall starts at its upper left corner as the viewer sees it. This one runs along x to
    // the corner nearest the viewer, where the right wall starts and runs back along y.
    iso.OnLeftWall({low.x, high.y, high.z},
                   [&](cairo_t* pen) { DrawWall(pen, high.x - low.x, height, Side::Left, facade, age, emblems); });
    iso.OnRightWall({high.x, high.y, high.z},
                    [&](cairo_t* pen) { DrawWall(pen, high.y - low.y, height, Side::Right, facade, age, emblems); });
}

}  // namespace databuilder
