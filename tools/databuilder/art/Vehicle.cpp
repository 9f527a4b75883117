#include <algorithm>
#include <cmath>

#include "art/Drawing.h"
#include "art/Figure.h"

namespace databuilder {
namespace {

// Turns a vehicle's own places into the world's: x forward, y to its right.
class Turned {
  public:
    Turned(int direction, double lift) : m_lift(lift) {
        const double angle = direction * M_PI / 4 - M_PI / 4;  // the world's x runs to the lower right
        m_cos = std::cos(angle);
        m_sin = std::sin(angle);
    }
    P3 operator()(P3 p) const { return {p.x * m_cos - p.y * m_sin, p.x * m_sin + p.y * m_cos, p.z + m_lift}; }

  private:
    double m_cos, m_sin, m_lift;
};

void TurnedBox(const Iso& iso, const Turned& turned, P3 low, P3 high, Rgb colour) {
    const auto corner = [&](bool x, bool y, bool z) {
        return turned({x ? high.x : low.x, y ? high.y : low.y, z ? high.z : low.z});
    };
    const P3 ring[] = {corner(0, 0, 0), corner(1, 0, 0), corner(1, 1, 0), corner(0, 1, 0)};
    const P3 up{0, 0, high.z - low.z};
    for (int i = 0; i < 4; i++) {
        const P3 a = ring[i], b = ring[(i + 1) % 4];
        iso.Face({b + up, a + up, a, b}, colour);
    }
    iso.Face({ring[0] + up, ring[1] + up, ring[2] + up, ring[3] + up}, Lit(colour, 1.08));
}

}  // namespace

void DrawVehicle(cairo_t* pen, const Unit& unit, int direction, Action action, double phase) {
    const Iso iso(pen);
    const double shake = action == Action::Walk ? std::sin(phase * 2 * M_PI) * 0.008 : 0;
    const double hover = unit.flies > 0 ? std::sin(phase * 2 * M_PI) * 0.02 : 0;
    const Turned turned(direction, unit.flies + hover + shake);
    std::vector<const VehiclePart*> order;
    for (const auto& part : unit.parts) order.push_back(&part);
    const auto depth = [&](const VehiclePart* part) {
        const P3 at = turned(part->at);
        return at.x + at.y + (part->at.z + part->size.z / 2) * 1.6;
    };
    std::stable_sort(order.begin(), order.end(), [&](const auto* a, const auto* b) { return depth(a) < depth(b); });
    const double recoil = action == Action::Attack ? std::sin(phase * M_PI) * 0.09 : 0;
    for (const auto* part : order) {
        const P3 at = part->at, half = part->size * 0.5;
        switch (part->kind) {
            case VehiclePart::Kind::Box:
                TurnedBox(iso, turned, {at.x - half.x, at.y - half.y, at.z},
                          {at.x + half.x, at.y + half.y, at.z + part->size.z}, part->colour);
                break;
            case VehiclePart::Kind::Wheel: {
                const P2 centre = Project(turned(at + P3{0, 0, half.z}));
                const P2 ahead = Project(turned(at + P3{half.z, 0, half.z}));
                cairo_save(pen);
                const cairo_matrix_t matrix{ahead.x - centre.x,  ahead.y - centre.y, 0,
                                            -half.z * CELL_RISE, centre.x,           centre.y};
                cairo_transform(pen, &matrix);
                if (std::abs(matrix.xx * matrix.yy) > 4) {
                    Disc(pen, 0, 0, 1, Hex(0x2f2d30));
                    Disc(pen, 0, 0, 0.62, part->colour);
                    const double spin = phase * M_PI / 2;
                    for (int i = 0; i < 2; i++) {
                        cairo_move_to(pen, std::cos(spin + i * M_PI / 2) * 0.6, std::sin(spin + i * M_PI / 2) * 0.6);
                        cairo_line_to(pen, -std::cos(spin + i * M_PI / 2) * 0.6, -std::sin(spin + i * M_PI / 2) * 0.6);
                        Stroke(pen, Hex(0x2f2d30), 0.14);
                    }
                }
                cairo_restore(pen);
                break;
            }
            case VehiclePart::Kind::Barrel: {
                const P3 from = turned(at - P3{recoil, 0, 0}),
                         to = turned(at + P3{part->size.x - recoil, 0, part->size.z});
                iso.Beam(from, to, part->size.y, part->colour);
                if (action == Action::Attack && phase > 0.2 && phase < 0.6) {
                    const P2 flash = Project(turned(at + P3{part->size.x + 0.06, 0, part->size.z}));
                    Disc(pen, flash.x, flash.y, 12, Fade(Hex(0xffb03a), 0.85));
                    Disc(pen, flash.x, flash.y, 7, Hex(0xfff0b0));
                }
                break;
            }
            case VehiclePart::Kind::Rotor: {
                const P2 hub = Project(turned(at));
                const double reach = half.x * CELL_WIDTH * std::sqrt(0.5);
                Oval(pen, hub.x, hub.y, reach, reach / 2, Fade(WHITE, 0.16));
                for (int i = 0; i < 2; i++) {
                    const double angle = phase * M_PI + i * M_PI / 2;
                    cairo_move_to(pen, hub.x - std::cos(angle) * reach, hub.y - std::sin(angle) * reach / 2);
                    cairo_line_to(pen, hub.x + std::cos(angle) * reach, hub.y + std::sin(angle) * reach / 2);
                    Stroke(pen, part->colour, 4);
                }
                break;
            }
            case VehiclePart::Kind::Sail: {
                const P3 a = turned(at + P3{0, -half.y, 0}), b = turned(at + P3{0, half.y, 0}), up{0, 0, part->size.z};
                if (!iso.Face({a + up, b + up, b, a}, part->colour)) iso.Face({b + up, a + up, a, b}, part->colour);
                break;
            }
        }
    }
}

}  // namespace databuilder
