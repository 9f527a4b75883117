/*
 * Projects the parts of a body onto the screen and stores them as drawing functions with a depth.
 * Places are worked out when a part is added; the pen is first used in Draw, which sorts the
 * parts.
 */
#include "art/Figure.h"

#include <algorithm>
#include <cmath>

#include "art/Drawing.h"

namespace databuilder {

// The screen's y points down, so angles grow clockwise: direction 2 faces the viewer, with the
// body's right on the screen's left.
Figure::Figure(cairo_t* pen, int direction) : m_pen(pen) {
    const double angle = direction * M_PI / 4;
    m_forward = {std::cos(angle), std::sin(angle)};
    m_right = {-std::sin(angle), std::cos(angle)};
}

P2 Figure::At(Spot s) const {
    return {m_forward.x * s.forward + m_right.x * s.right,
            (m_forward.y * s.forward + m_right.y * s.right) * 0.5 - s.up};
}

double Figure::Depth(Spot s) const {
    return m_forward.y * s.forward + m_right.y * s.right;
}

void Figure::Add(double depth, std::function<void(cairo_t*)> draw) {
    m_parts.push_back({depth, std::move(draw)});
}

void Figure::Limb(Spot from, Spot to, double width, Rgb colour, double nearer) {
    const P2 a = At(from), b = At(to);
    Add((Depth(from) + Depth(to)) / 2 + nearer, [=](cairo_t* pen) {
        const auto line = [&](double dx, double w, Rgb tint) {
            // The tiny offset gives a limb some length even when both ends coincide.
            cairo_move_to(pen, a.x + dx, a.y);
            cairo_line_to(pen, b.x + dx + 0.01, b.y);
            Stroke(pen, tint, w);
        };
        line(0, width, Lit(colour, 0.78));
        line(-width * 0.13, width * 0.74, colour);
    });
}

void Figure::Ball(Spot centre, double radius, Rgb colour, double nearer) {
    const P2 at = At(centre);
    Add(Depth(centre) + nearer, [=](cairo_t* pen) {
        Disc(pen, at.x, at.y, radius, Lit(colour, 0.80));
        Disc(pen, at.x - radius * 0.13, at.y - radius * 0.10, radius * 0.86, colour);
    });
}

void Figure::Draw() {
    // Parts of equal depth keep the order in which they were added.
    std::stable_sort(m_parts.begin(), m_parts.end(), [](const Part& a, const Part& b) { return a.depth < b.depth; });
    for (const auto& part : m_parts) part.draw(m_pen);
}

}  // namespace databuilder
