/*
 * Draws the artwork of live events from a list of entries. Each entry gives colours, an emblem and
 * optional props, and yields a large image and a small icon. DrawSplash paints the image in layers
 * from back to front: sky, hills, props, bunting and medallion. The icon is the medallion alone,
 * drawn by the same function at a smaller radius.
 */
#include "art/Splashes.h"

#include <cmath>

#include "build/Entry.h"

namespace databuilder {
namespace {

constexpr int WIDTH = 784, HEIGHT = 868;
constexpr double MIDDLE = WIDTH / 2.0, EMBLEM_Y = 360;

struct SplashColours {
    Rgb main, second, horizon, sky, hill;
};

void DrawSky(cairo_t* pen, const SplashColours& colours) {
    // Each ray is 10 degrees wide with a gap of 10 degrees after it. The radius is the full
    // height, which is more than the distance from the emblem to the farthest corner, so no ray
    // ends inside the picture.
    constexpr int RAYS = 18;
    cairo_rectangle(pen, 0, 0, WIDTH, HEIGHT);
    FillDown(pen, 0, colours.sky, HEIGHT * 0.7, colours.horizon);
    for (int i = 0; i < RAYS; ++i) {
        const double angle = 2 * M_PI * i / RAYS;
        cairo_move_to(pen, MIDDLE, EMBLEM_Y);
        cairo_arc(pen, MIDDLE, EMBLEM_Y, HEIGHT, angle, angle + M_PI / RAYS);
        Fill(pen, Fade(WHITE, 0.14));
    }
}

// The middles lie below the lower edge, so only the tops show. The last hill is the nearest and
// the lightest.
void DrawHills(cairo_t* pen, Rgb hill) {
    Oval(pen, WIDTH * 0.16, HEIGHT + 40, 460, 330, Lit(hill, 0.86));
    Oval(pen, WIDTH * 0.86, HEIGHT + 60, 470, 330, Lit(hill, 0.95));
    Oval(pen, WIDTH * 0.5, HEIGHT + 120, 640, 290, Lit(hill, 1.08));
}

// Two strings of pennants that hang from the upper corners.
void DrawBunting(cairo_t* pen, const SplashColours& colours) {
    constexpr int PENNANTS = 13;
    constexpr double SAG = 110, HALF = 24, LENGTH = 62;
    for (const double top : {26.0, -34.0}) {
        // A parabola that is at its top at both ends and hangs down by SAG in the middle: the
        // first string goes from 26 to 136 and back. The second starts above the edge, at -34.
        const auto height = [top](double share) { return top + SAG * (1 - std::pow(2 * share - 1, 2)); };
        cairo_move_to(pen, 0, height(0));
        for (int i = 1; i <= 40; ++i) cairo_line_to(pen, WIDTH * i / 40.0, height(i / 40.0));
        Stroke(pen, Fade(INK, 0.7), 4);
        for (int i = 0; i < PENNANTS; ++i) {
            // Half a share of offset centres the row. Pennants are about 60 apart and 48 wide, so
            // they don't touch.
            const double share = (i + 0.5) / PENNANTS, x = share * WIDTH, y = height(share);
            cairo_move_to(pen, x - HALF, y);
            cairo_line_to(pen, x + HALF, y);
            cairo_line_to(pen, x, y + LENGTH);
            cairo_close_path(pen);
            Fill(pen, i % 3 == 0 ? CREAM : i % 3 == 1 ? colours.main : colours.second);
        }
    }
}

// All measures are parts of the radius, so that image and icon keep the same proportions.
void DrawMedallion(cairo_t* pen, double x, double y, double radius, const SplashColours& colours,
                   const std::string& emblem, const Emblems& emblems) {
    constexpr int SCALLOPS = 24;
    Disc(pen, x, y + radius * 0.09, radius * 1.08, Fade(INK, 0.35));
    for (int i = 0; i < SCALLOPS; ++i) {
        const double angle = 2 * M_PI * i / SCALLOPS;
        // Neighbouring discs are about 0.26 radii apart and 0.32 wide, so they overlap into a
        // closed scalloped rim. The cream disc then covers their inner halves.
        Disc(pen, x + std::cos(angle) * radius, y + std::sin(angle) * radius, radius * 0.16, colours.second);
    }
    Disc(pen, x, y, radius, CREAM);
    cairo_arc(pen, x, y, radius * 0.88, 0, 2 * M_PI);
    FillDown(pen, y - radius, Lit(colours.main, 1.2), y + radius, Lit(colours.main, 0.85));
    emblems.Draw(pen, emblem, x, y + radius * 0.04, radius * 1.25, Fade(INK, 0.35));
    emblems.Draw(pen, emblem, x, y, radius * 1.25, WHITE);
}

Splash DrawSplash(const Entry& entry, const Emblems& emblems) {
    constexpr int ICON = 128;
    entry.Allow({"id", "emblem", "colour", "second", "sky", "high", "hill"});
    // Goes by the order of the fields in SplashColours: the entry's "sky" is the horizon and its
    // "high" the top of the sky.
    const SplashColours colours{entry.Colour("colour"), entry.Colour("second"), entry.Colour("sky"),
                                entry.Colour("high"), entry.Colour("hill")};
    const std::string emblem = entry.Text("emblem");
    if (!emblems.Has(emblem)) entry.Complain("there is no such emblem");
    Splash splash{entry.Id(), Drawing("image", WIDTH, HEIGHT, 0, 0), Drawing("hud_icon", ICON, ICON, 0, 0)};
    cairo_t* pen = splash.image.Pen();
    DrawSky(pen, colours);
    DrawHills(pen, colours.hill);
    for (const Entry& prop : entry.Children()) {
        prop.Allow({"emblem", "x", "y", "size"});
        // Props are placed from the middle of the image, and the ranges keep their centres inside
        // it.
        const double x = MIDDLE + prop.Number("x", -MIDDLE, MIDDLE), size = prop.Number("size", 10, 400);
        const double y = HEIGHT / 2.0 + prop.Number("y", -HEIGHT / 2.0, HEIGHT / 2.0);
        emblems.Draw(pen, prop.Text("emblem"), x, y + 5, size, Fade(INK, 0.25));
        emblems.Draw(pen, prop.Text("emblem"), x, y, size, Lit(colours.hill, 0.55));
    }
    DrawBunting(pen, colours);
    DrawMedallion(pen, MIDDLE, EMBLEM_Y, 190, colours, emblem, emblems);
    // Raised by 3 to leave room for the shadow, which reaches down to about 120 of the 128 pixels.
    DrawMedallion(splash.icon.Pen(), ICON / 2.0, ICON / 2.0 - 3, 50, colours, emblem, emblems);
    return splash;
}

}  // namespace

std::vector<Splash> DrawSplashes(const std::filesystem::path& list, const Emblems& emblems, Problems& problems) {
    std::vector<Splash> splashes;
    for (const Entry& entry : ReadEntries(list, problems)) splashes.push_back(DrawSplash(entry, emblems));
    return splashes;
}

}  // namespace databuilder
