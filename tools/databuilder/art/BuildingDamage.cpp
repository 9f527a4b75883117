/*
 * Turns a finished picture of a building into a damaged one, on the same canvas. Soot and holes
 * are confined to pixels already painted, then rubble is set along the two front edges. Places and
 * sizes come from a fixed scatter, so repeated runs give the same damage. The building must be
 * drawn first, with the pen moved to the origin.
 */
#include <cmath>

#include "art/Buildings.h"

namespace databuilder {
namespace {

// Numbers from 0 to 1 that look random and never change.
double Scatter(int i, int salt) {
    const double x = std::sin(i * 12.9898 + salt * 78.233) * 43758.5453;
    // Taking off the floor also works below zero: -3.25 gives 0.75.
    return x - std::floor(x);
}

void Hole(cairo_t* pen, double x, double y, double size, int salt) {
    for (const double halo : {2.1, 1.7, 1.35}) Oval(pen, x, y, size * halo, size * halo * 0.8, Fade(INK, 0.12));
    for (int corner = 0; corner < 11; corner++) {
        const double angle = corner * 2 * M_PI / 11, reach = size * (0.72 + 0.5 * Scatter(corner, salt));
        cairo_line_to(pen, x + std::cos(angle) * reach, y + std::sin(angle) * reach * 0.8);
    }
    cairo_close_path(pen);
    // The outline is kept because the clip below needs it; without the clip the beams would stick
    // out of the hole.
    FillAndKeep(pen, Hex(0x2b2220));
    cairo_save(pen);
    cairo_clip(pen);
    for (int beam = -1; beam <= 1; beam++) {  // what held the roof shows in the hole
        cairo_move_to(pen, x - size * 1.2, y + beam * size * 0.6 - size * 0.6);
        cairo_rel_line_to(pen, size * 2.4, size * 1.2);
        Stroke(pen, Hex(0x6b4a32), size * 0.16);
    }
    cairo_restore(pen);
}

}  // namespace

// Soot, holes and rubble, laid over whatever the picture shows.
void DrawDamage(const Drawing& drawing, const Building& building) {
    cairo_t* pen = drawing.Pen();
    const int cells = building.cellsX + building.cellsY;
    cairo_save(pen);
    // ATOP paints only where the picture already has something, so the soot leaves the empty
    // surroundings transparent.
    cairo_set_operator(pen, CAIRO_OPERATOR_ATOP);
    SetColour(pen, Fade(Hex(0x3a2c26), 0.26));
    cairo_paint(pen);
    const auto top = drawing.anchors.find("top");
    // Screen y grows downwards, so the anchor is negative above the ground and is turned round
    // here.
    const double height = top == drawing.anchors.end() ? 70 : -top->second[1];
    for (int i = 0; i < 2 + cells; i++) {
        // Holes crowd to the middle higher up: with 6 cells they spread 138 to each side at the
        // bottom and 69 at the top.
        const double side = Scatter(i, 1) - 0.5, up = Scatter(i, 2);
        Hole(pen, side * cells * 46 * (1 - up * 0.5),
             cells * 8 - up * (height * 0.8 + cells * 8) + std::abs(side) * -20, 8 + Scatter(i, 3) * (4 + cells * 1.4),
             i);
    }
    cairo_restore(pen);
    const double edge = 0.36;
    for (int i = 0; i < cells; i++) {
        const double along = (Scatter(i, 4) - 0.5) * 1.4;
        const bool left = i % 2 == 0;
        FindProp("rubble")->draw(Iso(pen), {{left ? along * building.cellsX / 2 : building.cellsX / 2.0 - edge,
                                             left ? building.cellsY / 2.0 - edge : along * building.cellsY / 2, 0},
                                            0.55,
                                            {},
                                            0});
    }
}

}  // namespace databuilder
