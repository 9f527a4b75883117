/*
 * Paints one repeating ground texture for each entry of a file: a plain colour, then soft patches,
 * clusters of marks and single marks. Places and sizes come from fixed formulas, so the same entry
 * gives the same picture again. Whatever is scattered goes through Everywhere, which keeps the
 * edges matching.
 */
#include "art/Ground.h"

#include <cmath>

#include "art/Iso.h"
#include "build/Entry.h"

namespace databuilder {
namespace {

constexpr int WIDTH = 1024, HEIGHT = 936;  // 8 × 10 cells

// Gives a fraction from 0 to 1 that looks random and depends on the arguments alone.
double Noise(int x, int y, int salt) {
    const double value = std::sin(x * 127.1 + y * 311.7 + salt * 74.7) * 43758.5453;
    return value - std::floor(value);
}

// Draws whatever crosses an edge on the other side as well.
template <typename Draw>
void Everywhere(cairo_t* pen, double x, double y, double reach, const Draw& draw) {
    for (int dx = -1; dx <= 1; dx++)
        for (int dy = -1; dy <= 1; dy++) {
            const double px = x + dx * WIDTH, py = y + dy * HEIGHT;
            // Skips copies that cannot touch the canvas. With x at 10 and a reach of 30, the
            // copies at 10 and 1034 are drawn and the one at -1014 is not. `reach` must cover the
            // whole shape, or a missing copy leaves a seam.
            if (px < -reach || px > WIDTH + reach || py < -reach || py > HEIGHT + reach) continue;
            cairo_save(pen);
            cairo_translate(pen, px, py);
            draw();
            cairo_restore(pen);
        }
}

enum class Mark { Grass, Pebbles, Waves };

void DrawPebble(cairo_t* pen, int i, Rgb colour, double strength) {
    const double size = 3.5 + i % 4;
    Oval(pen, 0.6, 1, size + 0.6, size * 0.62, Fade(BLACK, 0.12 * strength));
    Oval(pen, 0, 0, size, size * 0.6, Fade(colour, strength));
    Oval(pen, -size * 0.2, -size * 0.16, size * 0.5, size * 0.26, Fade(WHITE, 0.3 * strength));
}

// Draws mark `i` of a cluster. The number of the cluster decides what grows there.
void DrawMark(cairo_t* pen, Mark mark, int cluster, int i, Rgb colour) {
    if (mark == Mark::Waves) {
        cairo_move_to(pen, -16, 0);
        cairo_curve_to(pen, -8, -6, -4, -6, 0, 0);
        cairo_curve_to(pen, 4, -6, 8, -6, 16, 0);
        Stroke(pen, Fade(colour, 0.3), 2.4);
        return;
    }
    if (mark == Mark::Pebbles) return DrawPebble(pen, i, colour, 0.55);
    constexpr Rgb BLOSSOMS[] = {Hex(0xfff6d8), Hex(0xf6dc6a), Hex(0xf2b8c6)};
    // In a texture of grass, clusters 3, 10, 17 and 24 become stones.
    if (cluster % 7 == 3) return DrawPebble(pen, i, Hex(0xb9b8a6), 0.75);
    for (const double lean : {-3.5, 1.0, 5.0}) {
        cairo_move_to(pen, lean * 0.3, 0);
        cairo_curve_to(pen, lean * 0.3, -4, lean * 0.6, -7, lean, -10 + std::abs(lean));
        Stroke(pen, Fade(colour, 0.4), 1.8);
    }
    // Flowers grow on every other tuft of clusters 0, 5, 15, 20 and 25; cluster 10 would match
    // too, but has already become stones.
    if (cluster % 5 == 0 && i % 2 == 0) {
        Disc(pen, 1, -9, 2.9, Fade(BLOSSOMS[cluster / 5 % 3], 0.95));
        Disc(pen, 1, -9, 1.1, Hex(0xe0a030));
    }
}

// Fades out towards its edge, so that no patch has an outline.
void DrawPatch(cairo_t* pen, double width, double height, Rgb colour) {
    // The scaling turns the round gradient into an ellipse. It ends with the restore in
    // Everywhere.
    cairo_scale(pen, width, height);
    SoftDisc(pen, 0, 0, 1, {{0, colour}, {0.4, Fade(colour, 0.75)}, {0.7, Fade(colour, 0.3)}, {1, Fade(colour, 0)}});
}

Drawing Ground(const std::string& id, Rgb colour, Rgb dark, Rgb blade, Mark mark) {
    Drawing drawing("ground_" + id, WIDTH, HEIGHT, 0, 0);
    cairo_t* pen = drawing.Pen();
    SetColour(pen, colour);
    cairo_paint(pen);
    // Evenly spread: where several met, the ground would be seen to repeat.
    const auto placeOf = [](int i, double salt) {
        // Steps by fixed fractions and wraps around, which spreads the points without gaps or
        // heaps. With salt 0, point 1 is at 773, 533 and point 2 at 522, 131. Another salt shifts
        // the whole pattern.
        return P2{std::fmod(i * 0.7549 + salt, 1.0) * WIDTH, std::fmod(i * 0.5698 + salt, 1.0) * HEIGHT};
    };
    constexpr int PATCHES = 56, SUNLIT = 22;
    for (int i = 0; i < PATCHES; i++) {
        const bool isSunlit = i < SUNLIT;
        // The first 22 patches are light and the other 34 dark; each kind counts from 0 in a
        // pattern of its own.
        const P2 at = placeOf(isSunlit ? i : i - SUNLIT, isSunlit ? 0.47 : 0);
        const double size = 45 + Noise(i, 3, 0) * 95;
        const Rgb tint = isSunlit ? Fade(Lit(colour, 1.3), 0.16) : Fade(dark, 0.14 + 0.16 * Noise(i, 8, 0));
        // Two that overlap look less like a disc.
        for (const double side : {-0.4, 0.4})
            Everywhere(pen, at.x + side * size, at.y + side * size * (Noise(i, 9, 0) - 0.5), size,
                       [&] { DrawPatch(pen, size, size * GROUND_FLATNESS * (0.6 + 0.4 * Noise(i, 10, 0)), tint); });
    }
    constexpr int CLUSTERS = 26, SINGLE = 40;
    for (int i = 0; i < CLUSTERS; i++) {
        const P2 middle = placeOf(i, 0.31);
        const int count = 4 + int(Noise(i, 11, 0) * 8);
        for (int j = 0; j < count; j++) {
            // Each mark turns by about 137 degrees and the reach grows with the square root, so a
            // cluster fills evenly from its middle.
            const double angle = j * 2.4, reach = 17 * std::sqrt(j + 0.3) + 8 * Noise(i, j, 12);
            Everywhere(pen, middle.x + std::cos(angle) * reach * 1.3, middle.y + std::sin(angle) * reach * 0.8, 30,
                       [&] { DrawMark(pen, mark, i, j, blade); });
        }
    }
    for (int i = 0; i < SINGLE; i++)
        Everywhere(pen, Noise(i, 4, 0) * WIDTH, Noise(i, 5, 0) * HEIGHT, 30, [&] { DrawMark(pen, mark, 1, i, blade); });
    return drawing;
}

}  // namespace

std::vector<Drawing> GroundTextures(const std::filesystem::path& file, Problems& problems) {
    std::vector<Drawing> textures;
    for (const auto& entry : ReadEntries(file, problems)) {
        entry.Allow({"colour", "dark", "blade", "marks"});
        // The words must stand in the order of the enum Mark, because their index is cast to it.
        textures.push_back(Ground(entry.Id(), entry.Colour("colour"), entry.Colour("dark"), entry.Colour("blade"),
                                  Mark(entry.Choice("marks", {"grass", "pebbles", "waves"}, 0))));
    }
    return textures;
}

}  // namespace databuilder
