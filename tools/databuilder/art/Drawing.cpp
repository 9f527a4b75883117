/*
 * Keeps a picture's pixels together with the pen that draws on them, and offers the shapes and
 * fills from which pictures are painted. The constructor, Trim and Halve all go through Reset,
 * which replaces both surface and pen, so a pen fetched earlier must not be used after them. Trim
 * and Halve copy the old pixels over and correct the origin to stay on the same spot. The free
 * functions work on whichever pen they get, and those that fill or stroke without keeping leave
 * its path empty.
 */
#include "art/Drawing.h"

#include <algorithm>
#include <cmath>
#include <vector>

namespace databuilder {

Drawing::Drawing(std::string pictureName, int width, int height, double x, double y)
    : name(std::move(pictureName)), originX(x), originY(y) {
    Reset(cairo_image_surface_create(CAIRO_FORMAT_ARGB32, width, height), width, height);
}

void Drawing::Reset(cairo_surface_t* surface, int width, int height) {
    m_width = width;
    m_height = height;
    // Takes over the surface, which is destroyed with its last owner. The new pen starts without
    // the old one's transformation, colour or dashes.
    m_surface.reset(surface, cairo_surface_destroy);
    m_pen.reset(cairo_create(surface), cairo_destroy);
    cairo_set_line_join(m_pen.get(), CAIRO_LINE_JOIN_ROUND);
    cairo_set_line_cap(m_pen.get(), CAIRO_LINE_CAP_ROUND);
}

void Drawing::Trim() {
    cairo_surface_flush(Surface());
    const unsigned char* data = cairo_image_surface_get_data(Surface());
    const int stride = cairo_image_surface_get_stride(Surface());
    // The box starts inside out, so the first visible pixel sets all four sides. Right and bottom
    // lie one past the last pixel.
    int left = m_width, top = m_height, right = 0, bottom = 0;
    for (int y = 0; y < m_height; y++) {
        const auto* row = reinterpret_cast<const uint32_t*>(data + size_t(y) * stride);
        for (int x = 0; x < m_width; x++) {
            // The top byte is alpha; a trace of 1 or 2 in 255 counts as empty.
            if (row[x] >> 24 < 3) continue;
            left = std::min(left, x);
            right = std::max(right, x + 1);
            top = std::min(top, y);
            bottom = std::max(bottom, y + 1);
        }
    }
    // A picture with nothing visible becomes one pixel, not a surface without size.
    if (left >= right) left = top = 0, right = bottom = 1;
    // Holds on to the old pixels, which Reset would otherwise release before they are copied.
    const std::shared_ptr<cairo_surface_t> whole = m_surface;
    Reset(cairo_image_surface_create(CAIRO_FORMAT_ARGB32, right - left, bottom - top), right - left, bottom - top);
    cairo_set_source_surface(Pen(), whole.get(), -left, -top);
    cairo_paint(Pen());
    originX -= left;
    originY -= top;
}

void Drawing::Halve() {
    const std::shared_ptr<cairo_surface_t> whole = m_surface;
    // Whole pixels of the half-sized picture must lie on the origin, or the picture would shake against its neighbours.
    const int left = int(originX) % 2, top = int(originY) % 2;
    // Rounds up so that an odd last column or row is kept. With a width of 11 and an origin at 5,
    // left is 1, the new width 6 and the new origin (5 + 1) / 2 = 3.
    const int width = (m_width + left + 1) / 2, height = (m_height + top + 1) / 2;
    Reset(cairo_image_surface_create(CAIRO_FORMAT_ARGB32, width, height), width, height);
    cairo_scale(Pen(), 0.5, 0.5);
    // Set after the scale, so the offsets count in pixels of the full-sized picture.
    cairo_set_source_surface(Pen(), whole.get(), left, top);
    cairo_pattern_set_filter(cairo_get_source(Pen()), CAIRO_FILTER_GOOD);
    cairo_paint(Pen());
    originX = (originX + left) / 2;
    originY = (originY + top) / 2;
    pixelsPerUnit /= 2;
    // Anchors are merely halved, without the shift, as they count from the origin.
    for (auto& [name, at] : anchors) at = {at[0] / 2, at[1] / 2};
}

// Three passes of a running mean are close to a Gaussian.
void Blur(cairo_surface_t* surface, int radius) {
    cairo_surface_flush(surface);
    unsigned char* data = cairo_image_surface_get_data(surface);
    const int width = cairo_image_surface_get_width(surface), height = cairo_image_surface_get_height(surface);
    const int stride = cairo_image_surface_get_stride(surface);
    const int channels = cairo_image_surface_get_format(surface) == CAIRO_FORMAT_A8 ? 1 : 4;
    // Even a radius of 0 averages over 3 pixels. A radius of 4 gives a reach of 2 and a span of 5:
    // a lone value of 100 becomes 20 on five pixels after one pass.
    const int reach = std::max(1, radius / 2), span = 2 * reach + 1;
    std::vector<unsigned char> line(std::max(width, height));
    // Slides a sum along one row or column, adding the value ahead and dropping the one behind.
    // Results wait in line because the sum still needs the old values. What lies outside counts as
    // 0, so the picture fades at its edges.
    const auto smooth = [&](unsigned char* first, int count, int step) {
        int sum = 0;
        const auto at = [&](int i) { return i < 0 || i >= count ? 0 : int(first[size_t(i) * step]); };
        for (int i = -reach; i < reach; i++) sum += at(i);
        for (int i = 0; i < count; i++) {
            sum += at(i + reach);
            line[i] = static_cast<unsigned char>(sum / span);
            sum -= at(i - reach);
        }
        for (int i = 0; i < count; i++) first[size_t(i) * step] = line[i];
    };
    for (int pass = 0; pass < 3; pass++) {
        for (int y = 0; y < height; y++)
            for (int channel = 0; channel < channels; channel++)
                smooth(data + size_t(y) * stride + channel, width, channels);
        // Runs over bytes, not pixels, which covers every channel of a column.
        for (int x = 0; x < width * channels; x++) smooth(data + x, height, stride);
    }
    cairo_surface_mark_dirty(surface);
}

void SetColour(cairo_t* pen, Rgb colour) {
    cairo_set_source_rgba(pen, colour.r, colour.g, colour.b, colour.a);
}

void RoundedPath(cairo_t* pen, double x, double y, double width, double height, double radius) {
    // A larger radius would make the corners overlap: 20 on a shape of 24 by 36 becomes 12, a
    // pill.
    const double r = std::min({radius, width / 2, height / 2});
    cairo_new_sub_path(pen);
    cairo_arc(pen, x + width - r, y + r, r, -M_PI / 2, 0);
    cairo_arc(pen, x + width - r, y + height - r, r, 0, M_PI / 2);
    cairo_arc(pen, x + r, y + height - r, r, M_PI / 2, M_PI);
    cairo_arc(pen, x + r, y + r, r, M_PI, 3 * M_PI / 2);
    cairo_close_path(pen);
}

void FillAndKeep(cairo_t* pen, Rgb colour) {
    SetColour(pen, colour);
    cairo_fill_preserve(pen);
}

void Fill(cairo_t* pen, Rgb colour) {
    FillAndKeep(pen, colour);
    cairo_new_path(pen);
}

void StrokeAndKeep(cairo_t* pen, Rgb colour, double width) {
    SetColour(pen, colour);
    cairo_set_line_width(pen, width);
    cairo_stroke_preserve(pen);
}

void Stroke(cairo_t* pen, Rgb colour, double width) {
    StrokeAndKeep(pen, colour, width);
    cairo_new_path(pen);
}

void Disc(cairo_t* pen, double x, double y, double radius, Rgb colour) {
    Oval(pen, x, y, radius, radius, colour);
}

// Scales a unit circle, then restores the pen before filling; the path survives the restore, as
// cairo does not count it as saved state. Neither radius may be 0, which cairo rejects as a scale,
// leaving the pen in error. A path left over from before would be filled too.
void Oval(cairo_t* pen, double x, double y, double radiusX, double radiusY, Rgb colour) {
    cairo_save(pen);
    cairo_translate(pen, x, y);
    cairo_scale(pen, radiusX, radiusY);
    cairo_new_sub_path(pen);
    cairo_arc(pen, 0, 0, 1, 0, 2 * M_PI);
    cairo_restore(pen);
    Fill(pen, colour);
}

// Stops run from 0 in the middle to 1 at the rim.
void SoftDisc(cairo_t* pen, double x, double y, double radius, std::initializer_list<ColourStop> stops) {
    cairo_pattern_t* gradient = cairo_pattern_create_radial(x, y, 0, x, y, radius);
    for (const auto& [at, colour] : stops)
        cairo_pattern_add_color_stop_rgba(gradient, at, colour.r, colour.g, colour.b, colour.a);
    cairo_new_path(pen);
    cairo_arc(pen, x, y, radius, 0, 2 * M_PI);
    cairo_set_source(pen, gradient);
    cairo_fill(pen);
    cairo_pattern_destroy(gradient);
}

// Fills the current path and clears it. Above y0 and below y1 the end colours simply go on.
void FillDown(cairo_t* pen, double y0, Rgb top, double y1, Rgb bottom) {
    cairo_pattern_t* gradient = cairo_pattern_create_linear(0, y0, 0, y1);
    cairo_pattern_add_color_stop_rgba(gradient, 0, top.r, top.g, top.b, top.a);
    cairo_pattern_add_color_stop_rgba(gradient, 1, bottom.r, bottom.g, bottom.b, bottom.a);
    cairo_set_source(pen, gradient);
    cairo_fill(pen);
    cairo_pattern_destroy(gradient);
}

}  // namespace databuilder
