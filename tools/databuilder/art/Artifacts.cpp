/*
 * Draws the pieces of a museum from a list of entries. A category becomes one sheet with a column
 * for each piece and a row for each quality, while a legendary piece becomes a picture of its own.
 * Both end in DrawArtifact, which lays light, rays and the shaded emblem on top of each other and
 * expects the pen to count from the middle of the cell.
 */
#include "art/Artifacts.h"

#include <fmt/format.h>

#include <cmath>

#include "build/Entry.h"

namespace databuilder {
namespace {

constexpr int CELL = 192, QUALITIES = 6;
constexpr double CELL_MIDDLE = CELL / 2.0;

// How a quality shows: the colour of its light, how bright the piece itself is, and its rays.
struct QualityLook {
    Rgb light;
    double freshness;  // 0: grey with dust
    int rays;
};
// The index is also the row in a category's sheet, so a new order here moves the rows there.
constexpr QualityLook QUALITY_LOOKS[QUALITIES] = {{Hex(0x8d8576), 0.15, 0}, {Hex(0x5f9e56), 0.55, 0},
                                                  {Hex(0x3f86c6), 0.8, 0},  {Hex(0x9457c8), 0.95, 8},
                                                  {Hex(0xe0812e), 1.0, 12}, {Hex(0xf3c22f), 1.1, 16}};

void DrawRays(cairo_t* pen, int count, Rgb colour) {
    for (int i = 0; i < count; i++) {
        // A ray is as wide as the gap beside it: 8 rays stand 45 degrees apart, and each reaches
        // 11.25 degrees to both sides.
        const double angle = 2 * M_PI * i / count, half = M_PI / count / 2;
        cairo_move_to(pen, 0, 0);
        cairo_line_to(pen, 90 * std::cos(angle - half), 90 * std::sin(angle - half));
        cairo_line_to(pen, 90 * std::cos(angle + half), 90 * std::sin(angle + half));
        cairo_close_path(pen);
    }
    if (count > 0) Fill(pen, colour);
}

// Light that fades towards the cell's edges.
void DrawLight(cairo_t* pen, Rgb colour) {
    // Ends at 92 of the 96 pixels to the cell's edge, so that no light spills into the
    // neighbouring cell.
    cairo_pattern_t* light = cairo_pattern_create_radial(0, 0, 10, 0, 0, 92);
    for (const auto& [stop, alpha] : {std::pair(0.0, 0.95), {0.6, 0.6}, {1.0, 0.0}})
        cairo_pattern_add_color_stop_rgba(light, stop, colour.r, colour.g, colour.b, alpha);
    cairo_set_source(pen, light);
    cairo_arc(pen, 0, 0, 92, 0, 2 * M_PI);
    cairo_fill(pen);
    cairo_pattern_destroy(light);
}

// The emblem with light from above, a dark rim and a shadow on the ground.
void DrawPiece(cairo_t* pen, const std::string& emblem, Rgb colour, const Emblems& emblems) {
    constexpr double SIZE = 118;
    Drawing shape("shape", CELL, CELL, CELL_MIDDLE, CELL_MIDDLE);
    emblems.Draw(shape.Pen(), emblem, CELL_MIDDLE, CELL_MIDDLE, SIZE, WHITE);
    // Paints the pen's current source through the emblem's shape, so its white never shows and one
    // drawing serves both the rim and the piece.
    const auto stamp = [&](double x, double y) {
        cairo_mask_surface(pen, shape.Surface(), x - CELL_MIDDLE, y - CELL_MIDDLE);
    };
    Oval(pen, 0, 66, 52, 9, Fade(INK, 0.35));
    SetColour(pen, Lit(colour, 0.25));
    // Twelve stamps on a circle of 4.5, moved down by 1.5, make the rim: it stands out by 3 above
    // and by 6 below.
    for (int i = 0; i < 12; i++) stamp(4.5 * std::cos(i * M_PI / 6), 4.5 * std::sin(i * M_PI / 6) + 1.5);
    const Rgb top = Lit(colour, 1.5), bottom = Lit(colour, 0.72);
    cairo_pattern_t* metal = cairo_pattern_create_linear(0, -SIZE / 2, 0, SIZE / 2);
    // Between 0.45 and 0.55 the tint climbs quickly from plain to brighter, which puts an edge of
    // shine about 12 pixels high across the middle.
    for (const auto& [stop, tint] : {std::pair(0.0, top), {0.45, colour}, {0.55, Lit(colour, 1.2)}, {1.0, bottom}})
        cairo_pattern_add_color_stop_rgb(metal, stop, tint.r, tint.g, tint.b);
    cairo_set_source(pen, metal);
    stamp(0, 0);
    cairo_pattern_destroy(metal);
}

void DrawArtifact(cairo_t* pen, const Entry& piece, const QualityLook& look, const Emblems& emblems) {
    const std::string emblem = piece.Text("emblem");
    if (!emblems.Has(emblem))
        piece.Complain(fmt::format("emblem: expected a name out of emblems.json, found '{}'", emblem));
    const Rgb colour = piece.Colour("colour");
    DrawLight(pen, look.light);
    DrawRays(pen, look.rays, Fade(WHITE, 0.22));
    // Below 1, freshness mixes the colour with a dusty grey; from 1 on it brightens the colour, as
    // 1.15 does for legendary pieces.
    DrawPiece(pen, emblem,
              look.freshness < 1 ? Mix(Hex(0x8b8378), colour, look.freshness) : Lit(colour, look.freshness), emblems);
}

Drawing DrawCategory(const Entry& category, const Emblems& emblems) {
    const std::vector<Entry>& pieces = category.Children();
    Drawing sheet("artifacts_" + category.Id(), CELL * static_cast<int>(pieces.size()), CELL * QUALITIES, 0, 0);
    for (size_t column = 0; column < pieces.size(); column++) {
        pieces[column].Allow({"emblem", "colour"});
        for (int quality = 0; quality < QUALITIES; quality++) {
            // The pen is put back after each cell, because translations add up. The piece in
            // column 2 at quality 3 has its middle at 480, 672.
            cairo_save(sheet.Pen());
            cairo_translate(sheet.Pen(), CELL * (static_cast<double>(column) + 0.5), CELL * (quality + 0.5));
            DrawArtifact(sheet.Pen(), pieces[column], QUALITY_LOOKS[quality], emblems);
            cairo_restore(sheet.Pen());
        }
    }
    return sheet;
}

}  // namespace

ArtifactPictures DrawArtifacts(const std::filesystem::path& file, const Emblems& emblems, Problems& problems) {
    ArtifactPictures pictures;
    for (const Entry& entry : ReadEntries(file, problems)) {
        if (entry.Kind() == "category") {
            entry.Allow({});
            pictures.categories.push_back(DrawCategory(entry, emblems));
        } else if (entry.Kind() == "legendary") {
            entry.Allow({"emblem", "colour"});
            Drawing& drawing = pictures.legendary.pictures.emplace_back("artifact_" + entry.Id(), CELL, CELL,
                                                                        CELL_MIDDLE, CELL_MIDDLE);
            cairo_translate(drawing.Pen(), CELL_MIDDLE, CELL_MIDDLE);
            DrawArtifact(drawing.Pen(), entry, {Hex(0xf25f3a), 1.15, 20}, emblems);
        } else {
            entry.Complain("expected category or legendary");
        }
    }
    return pictures;
}

}  // namespace databuilder
