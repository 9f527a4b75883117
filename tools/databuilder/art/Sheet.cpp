/*
 * Writes many pictures onto one sheet for viewing side by side. The same layout runs twice, first
 * to measure the height and then to paint, so the two can't disagree.
 */
#include "art/Sheet.h"

#include <algorithm>

namespace databuilder {

void WriteSheet(const std::filesystem::path& file, const std::vector<Drawing>& pictures, int width, double scale) {
    constexpr int GAP = 8;
    const auto layOut = [&](const auto& place) {
        double x = GAP, y = GAP, row = 0;
        for (const auto& picture : pictures) {
            const double w = picture.Width() * scale, h = picture.Height() * scale;
            // Starts a new row when the picture and its gap would pass the edge: pictures 100 wide
            // on a sheet of 300 sit at 8 and 116, and the third would need 332. One wider than the
            // sheet is still placed, and cut off.
            if (x + w + GAP > width) x = GAP, y += row + GAP, row = 0;
            place(picture, x, y);
            x += w + GAP;
            row = std::max(row, h);
        }
        return y + row + GAP;
    };
    const int height = int(layOut([](const Drawing&, double, double) {}));
    Drawing sheet("sheet", width, height, 0, 0);
    SetColour(sheet.Pen(), Hex(0x62a04c));
    cairo_paint(sheet.Pen());
    layOut([&](const Drawing& picture, double x, double y) {
        cairo_save(sheet.Pen());
        cairo_translate(sheet.Pen(), x, y);
        cairo_scale(sheet.Pen(), scale, scale);
        cairo_set_source_surface(sheet.Pen(), picture.Surface(), 0, 0);
        cairo_pattern_set_filter(cairo_get_source(sheet.Pen()), CAIRO_FILTER_GOOD);
        cairo_paint(sheet.Pen());
        cairo_restore(sheet.Pen());
        return 0;
    });
    cairo_surface_write_to_png(sheet.Surface(), file.c_str());
}

}  // namespace databuilder
