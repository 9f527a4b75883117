#pragma once
#include <cairo.h>

#include <array>
#include <initializer_list>
#include <map>
#include <memory>
#include <string>

#include "art/Colour.h"

namespace databuilder {

// The interface is drawn at twice the size of its units.
constexpr double PIXELS_PER_UNIT = 2;

// One picture with all that the client must know of it. Lengths are in pixels.
class Drawing {
  public:
    Drawing() = default;
    Drawing(std::string name, int width, int height, double originX, double originY);

    cairo_t* Pen() const { return m_pen.get(); }
    cairo_surface_t* Surface() const { return m_surface.get(); }
    int Width() const { return m_width; }
    int Height() const { return m_height; }
    // Cuts transparent margins away; the origin stays at its place in the picture.
    void Trim();
    // Half as many pixels, for what is seen seldom or briefly.
    void Halve();

    std::string name;
    double originX = 0, originY = 0;
    double pixelsPerUnit = PIXELS_PER_UNIT;
    std::array<int, 4> border{};  // left, top, right, bottom: what a nine-slice picture keeps unstretched
    std::map<std::string, std::array<double, 2>> anchors;  // places for effects, from the origin

  private:
    void Reset(cairo_surface_t* surface, int width, int height);
    int m_width = 0, m_height = 0;
    std::shared_ptr<cairo_surface_t> m_surface;
    std::shared_ptr<cairo_t> m_pen;
};

// Blurs the surface, all channels, by about `radius` pixels.
void Blur(cairo_surface_t* surface, int radius);

void SetColour(cairo_t* pen, Rgb colour);
void RoundedPath(cairo_t* pen, double x, double y, double width, double height, double radius);
void Fill(cairo_t* pen, Rgb colour);
void FillAndKeep(cairo_t* pen, Rgb colour);
void Stroke(cairo_t* pen, Rgb colour, double width);
void StrokeAndKeep(cairo_t* pen, Rgb colour, double width);
void Disc(cairo_t* pen, double x, double y, double radius, Rgb colour);
void Oval(cairo_t* pen, double x, double y, double radiusX, double radiusY, Rgb colour);
struct ColourStop {
    double at;  // 0 in the middle, 1 at the edge
    Rgb colour;
};
void SoftDisc(cairo_t* pen, double x, double y, double radius, std::initializer_list<ColourStop> stops);
// A fill that runs from one colour at y0 to another at y1.
void FillDown(cairo_t* pen, double y0, Rgb top, double y1, Rgb bottom);

}  // namespace databuilder
