#include "art/Ground.h"

#include <cmath>

#include "art/Iso.h"
#include "build/Entry.h"

namespace databuilder {
namespace {

constexpr int COLUMNS = 8, ROWS = 20;  // of diamonds, the rows half a diamond apart
constexpr int WIDTH = COLUMNS * int(CELL_WIDTH), HEIGHT = int(ROWS * CELL_HEIGHT / 2 + 0.5);  // 1024 × 936

constexpr Rgb SUNLIT = Hex(0xc8dc6a);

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
            if (px < -reach || px > WIDTH + reach || py < -reach || py > HEIGHT + reach) continue;
            cairo_save(pen);
            cairo_translate(pen, px, py);
            draw();
            cairo_restore(pen);
        }
}

enum class Mark { Grass, Pebbles, Waves };

void DrawBlossoms(cairo_t* pen, Rgb colour) {
    for (const P2 at : {P2{6, -7}, P2{-9, -3}, P2{14, 3}, P2{-1, 6}}) Disc(pen, at.x, at.y, 2.7, Fade(colour, 0.8));
}

void DrawMark(cairo_t* pen, Mark mark, int i, Rgb colour) {
    if (mark == Mark::Waves) {
        cairo_move_to(pen, -16, 0);
        cairo_curve_to(pen, -8, -6, -4, -6, 0, 0);
        cairo_curve_to(pen, 4, -6, 8, -6, 16, 0);
        Stroke(pen, Fade(colour, 0.35), 2.4);
    } else if (mark == Mark::Pebbles) {
        Oval(pen, 0, 0, 5 + i % 3, 3, Fade(colour, 0.4));
        Oval(pen, 0, -0.8, 4 + i % 3, 2, Fade(WHITE, 0.2));
    } else {
        for (const double lean : {-3.5, 1.0, 5.0}) {
            cairo_move_to(pen, lean * 0.3, 0);
            cairo_curve_to(pen, lean * 0.3, -4, lean * 0.6, -7, lean, -10 + std::abs(lean));
            Stroke(pen, Fade(colour, 0.34), 1.8);
        }
        if (i % 11 == 0) DrawBlossoms(pen, i % 2 ? Hex(0xfff6d8) : Hex(0xf6dc6a));
    }
}

Drawing Ground(const std::string& id, Rgb colour, Rgb dark, Rgb blade, Mark mark) {
    Drawing drawing("ground_" + id, WIDTH, HEIGHT, 0, 0);
    cairo_t* pen = drawing.Pen();
    SetColour(pen, colour);
    cairo_paint(pen);
    for (int i = 0; i < 26; i++) {  // large soft patches
        // Evenly spread: where several met, the ground would be seen to repeat.
        const double x = std::fmod(i * 0.7549, 1.0) * WIDTH, y = std::fmod(i * 0.5698, 1.0) * HEIGHT;
        const double size = 90 + Noise(i, 3, 0) * 130;
        const Rgb tint = i < 13 ? Fade(SUNLIT, 0.016) : Fade(dark, 0.035);
        Everywhere(pen, x, y, size, [&] {
            for (double part = 1; part > 0.2; part -= 0.16)
                Oval(pen, 0, 0, size * part, size * part * GROUND_FLATNESS, tint);
        });
    }
    // Darker diamonds in loose clusters.
    for (int row = 0; row < ROWS; row++)
        for (int column = 0; column < COLUMNS; column++) {
            const double cluster =
                std::sin((column + row % 2 * 0.5) * 2 * M_PI / COLUMNS * 2 + 1) + std::sin(row * 2 * M_PI / ROWS * 3);
            if (Noise(column, row, 7) > 0.30 + cluster * 0.13) continue;
            const double strength = 0.12 + Noise(column, row, 9) * 0.14;
            Everywhere(pen, (column + row % 2 * 0.5) * CELL_WIDTH, row * CELL_HEIGHT / 2, CELL_WIDTH, [&] {
                cairo_move_to(pen, 0, -CELL_HEIGHT / 2);
                cairo_line_to(pen, CELL_WIDTH / 2, 0);
                cairo_line_to(pen, 0, CELL_HEIGHT / 2);
                cairo_line_to(pen, -CELL_WIDTH / 2, 0);
                cairo_close_path(pen);
                Fill(pen, Fade(dark, strength));
            });
        }
    for (int i = 0; i < 130; i++) {
        const double x = Noise(i, 4, 0) * WIDTH, y = Noise(i, 5, 0) * HEIGHT;
        Everywhere(pen, x, y, 30, [&] { DrawMark(pen, mark, i, blade); });
    }
    return drawing;
}

}  // namespace

std::vector<Drawing> GroundTextures(const std::filesystem::path& file, Problems& problems) {
    std::vector<Drawing> textures;
    for (const auto& entry : ReadEntries(file, problems)) {
        entry.Allow({"colour", "dark", "blade", "marks"});
        textures.push_back(Ground(entry.Id(), entry.Colour("colour"), entry.Colour("dark"), entry.Colour("blade"),
                                  Mark(entry.Choice("marks", {"grass", "pebbles", "waves"}, 0))));
    }
    return textures;
}

}  // namespace databuilder
