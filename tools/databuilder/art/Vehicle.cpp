/*
 * Draws a vehicle from its list of parts. A Workshop is set up for one moment of an action: it
 * makes a rotation from the direction and a slight bobbing from the phase, and Turned applies both
 * to the points of a part before they are projected. Parts are measured from the vehicle itself,
 * with x forward and y to its right. DrawVehicle sorts the parts of ground vehicles from back to
 * front, since later parts simply cover earlier ones.
 */
#include <algorithm>
#include <cmath>

#include "art/Drawing.h"
#include "art/Figure.h"

namespace databuilder {
namespace {

// Draws parts that are placed by a vehicle's own measures: forward and to its right.
class Workshop {
  public:
    Workshop(cairo_t* pen, const Unit& unit, double direction, Action action, double phase)
        : m_pen(pen), m_iso(pen), m_action(action), m_phase(phase) {
        // Direction 1 gives the angle 0 and each further step adds 45 degrees. Fractions such as
        // 6.5 work as well.
        const double angle = direction * M_PI / 4 - M_PI / 4;  // the world's x runs to the lower right
        m_cos = std::cos(angle);
        m_sin = std::sin(angle);
        const double sway = std::sin(phase * 2 * M_PI);
        // Aircraft have a fixed height of 0.1, while other units take theirs from "flies".
        // Whatever flies bobs by 0.02, and the rest by 0.008 while moving.
        m_lift = (unit.IsAircraft() ? 0.1 : unit.flies) + (unit.flies > 0           ? sway * 0.02
                                                           : action == Action::Walk ? sway * 0.008
                                                                                    : 0);
    }

    // Adds the lift too, so it suits points but not differences. That is why Box adds "up" after
    // turning.
    P3 Turned(P3 p) const { return {p.x * m_cos - p.y * m_sin, p.x * m_sin + p.y * m_cos, p.z + m_lift}; }
    double Depth(const VehiclePart& part) const {
        const P3 at = Turned(part.at);
        // The sum x + y grows towards the viewer, and height counts so that a part is drawn after
        // the one it stands on. A box 0.5 tall on the ground gets 0.25 * 1.6 = 0.4, and one 0.3
        // tall on top of it 0.65 * 1.6 = 1.04.
        return at.x + at.y + (part.at.z + part.size.z / 2) * 1.6;
    }

    void Draw(const VehiclePart& part) const {
        switch (part.kind) {
            case VehiclePart::Kind::Box:
                Box(part);
                break;
            case VehiclePart::Kind::Track:
                Track(part);
                break;
            case VehiclePart::Kind::Wheel:
                // A wheel's "tall" is its diameter, and the other two sizes go unused.
                Wheel(part.at, part.size.z / 2, part.colour);
                break;
            case VehiclePart::Kind::Barrel:
                Barrel(part);
                break;
            case VehiclePart::Kind::Arm:
                Arm(part);
                break;
            case VehiclePart::Kind::Rotor:
                Rotor(part);
                break;
            case VehiclePart::Kind::Wing:
                Wing(part);
                break;
            case VehiclePart::Kind::Fin:
                Fin(part);
                break;
        }
    }

  private:
    void Box(const VehiclePart& part) const {
        const P3 half = part.size * 0.5, up{0, 0, part.size.z};
        const P3 ring[] = {Turned(part.at + P3{-half.x, -half.y, 0}), Turned(part.at + P3{half.x, -half.y, 0}),
                           Turned(part.at + P3{half.x, half.y, 0}), Turned(part.at + P3{-half.x, half.y, 0})};
        for (int i = 0; i < 4; i++)
            m_iso.Face({ring[(i + 1) % 4] + up, ring[i] + up, ring[i], ring[(i + 1) % 4]}, part.colour);
        m_iso.Face({ring[0] + up, ring[1] + up, ring[2] + up, ring[3] + up}, Lit(part.colour, 1.08));
    }

    bool FacesViewer(P3 normal) const {
        // Subtracting the turned origin takes the lift out again. In direction 2 the vehicle comes
        // straight at the viewer, both sides give 0, and no wheels are drawn on them.
        const P3 turned = Turned(normal) - Turned({});
        return turned.x + turned.y > 0.1;
    }

    // A belt with its wheels on the side that is seen, and its links on the end that is seen.
    void Track(const VehiclePart& part) const {
        constexpr int WHEELS = 4;
        const P3 half = part.size * 0.5;
        Box(part);
        for (const double side : {-1.0, 1.0}) {
            for (int i = 0; i < WHEELS && FacesViewer({0, side, 0}); i++) {
                // Places the four wheels at -0.345, -0.115, 0.115 and 0.345 of the length,
                // measured from the middle.
                const double forward = part.size.x * ((i + 0.5) / WHEELS - 0.5) * 0.92;
                Wheel(part.at + P3{forward, side * half.y, part.size.z * 0.1}, part.size.z * 0.38, Hex(0x85887c));
            }
            for (const double height : {0.2, 0.5, 0.8}) {
                // Here "side" means the front or rear end.
                if (!FacesViewer({side, 0, 0})) continue;
                const P3 middle = part.at + P3{side * half.x, 0, part.size.z * height};
                m_iso.Beam(Turned(middle - P3{0, half.y * 0.85, 0}), Turned(middle + P3{0, half.y * 0.85, 0}), 0.018,
                           Hex(0x85887c));
            }
        }
    }

    void Wheel(P3 foot, double radius, Rgb colour) const {
        const P2 centre = Project(Turned(foot + P3{0, 0, radius})),
                 ahead = Project(Turned(foot + P3{radius, 0, radius}));
        const double width = ahead.x - centre.x, height = radius * CELL_RISE;
        // At a width of 0 the matrix below couldn't be inverted, which cairo treats as an error,
        // so a thick line takes its place.
        if (std::abs(width) < 2) {  // seen from its edge
            cairo_move_to(m_pen, centre.x, centre.y - height + 3);
            cairo_line_to(m_pen, centre.x, centre.y + height - 3);
            Stroke(m_pen, Hex(0x2f2d30), 6);
            return;
        }
        cairo_save(m_pen);
        // Maps a unit circle onto the slanted wheel: one unit forward lands on "ahead", one unit
        // up on its top. Lengths below are therefore fractions of the radius.
        const cairo_matrix_t matrix{width, ahead.y - centre.y, 0, -height, centre.x, centre.y};
        cairo_transform(m_pen, &matrix);
        Disc(m_pen, 0, 0, 1, Hex(0x2f2d30));
        Disc(m_pen, 0, 0, 0.66, colour);
        for (int i = 0; i < 2; i++) {
            // Two crossed spokes look the same after a quarter turn, so that is all a cycle needs
            // to repeat without a jump.
            const double angle = (m_phase + i) * M_PI / 2, x = std::cos(angle) * 0.6, y = std::sin(angle) * 0.6;
            cairo_move_to(m_pen, x, y);
            cairo_line_to(m_pen, -x, -y);
            Stroke(m_pen, Hex(0x2f2d30), 0.14);
        }
        cairo_restore(m_pen);
    }

    void Barrel(const VehiclePart& part) const {
        const double recoil = m_action == Action::Attack ? std::sin(m_phase * M_PI) * 0.09 : 0;
        m_iso.Beam(Turned(part.at - P3{recoil, 0, 0}), Turned(part.at + P3{part.size.x - recoil, 0, part.size.z}),
                   part.size.y, part.colour);
        // Of four attack frames, at phases 0, 0.25, 0.5 and 0.75, the second and third show the
        // flash. It stays ahead of the resting muzzle while the barrel recoils.
        if (m_action != Action::Attack || m_phase < 0.2 || m_phase > 0.6) return;
        const P2 flash = Project(Turned(part.at + P3{part.size.x + 0.06, 0, part.size.z}));
        Disc(m_pen, flash.x, flash.y, 12, Fade(Hex(0xffb03a), 0.85));
        Disc(m_pen, flash.x, flash.y, 7, Hex(0xfff0b0));
    }

    // Lies back, and swings up to throw.
    void Arm(const VehiclePart& part) const {
        // The angle goes from 0.45 to 1.65 radians at phase 0.5, just past upright at 1.57, and
        // back again.
        const double throws = m_action == Action::Attack ? std::sin(m_phase * M_PI) : 0, angle = 0.45 + throws * 1.2;
        const P3 end = part.at + P3{-std::cos(angle), 0, std::sin(angle)} * part.size.x;
        m_iso.Beam(Turned(part.at), Turned(end), part.size.y, part.colour);
        m_iso.Ball(Turned(end + P3{0, 0, 0.03}), 0.065, throws > 0.6 ? part.colour : Hex(0x8d8d92));
    }

    void Rotor(const VehiclePart& part) const {
        const P2 hub = Project(Turned(part.at));
        const double reach = part.size.x / 2 * CELL_WIDTH * std::sqrt(0.5);
        Oval(m_pen, hub.x, hub.y, reach, reach * GROUND_FLATNESS, Fade(WHITE, 0.1));
        // The blades don't go round: they swing between 0.2 and 0.7 radians, each the mirror image
        // of the other.
        const double turn = 0.45 + 0.25 * std::sin(m_phase * 2 * M_PI);  // upright blades would look like a cross
        for (const double angle : {turn, M_PI - turn}) {
            const double x = std::cos(angle) * reach, y = std::sin(angle) * reach * GROUND_FLATNESS;
            cairo_move_to(m_pen, hub.x - x, hub.y - y);
            cairo_line_to(m_pen, hub.x + x, hub.y + y);
            Stroke(m_pen, Fade(part.colour, 0.5), 2.4);
        }
        Disc(m_pen, hub.x, hub.y, 3, part.colour);
    }

    // Both wings, narrower and further back (by "tall") at their tips, with a stripe near them.
    void Wing(const VehiclePart& part) const {
        const double chord = part.size.x / 2, span = part.size.y / 2, back = part.size.z;
        const auto strip = [&](double from, double to, Rgb colour) {
            const auto at = [&](double part01, double side, double edge) {
                // Runs from the body at 0 to the tip at 1, where half the chord is left: 0.2
                // becomes 0.1.
                const double half = chord * (1 - 0.5 * std::abs(part01));
                return Turned(part.at + P3{edge * half - back * std::abs(part01), side * span * std::abs(part01), 0});
            };
            for (const double side : {-1.0, 1.0}) {
                m_iso.Path({at(from, side, 1), at(to, side, 1), at(to, side, -1), at(from, side, -1)});
                FillAndKeep(m_pen, colour);
                Stroke(m_pen, colour, 1);
            }
        };
        cairo_save(m_pen);
        // The darker copy lies slightly lower and has to come first, so that only its edge shows
        // below the wing.
        cairo_translate(m_pen, 0, 2.5);
        strip(0, 1, Lit(part.colour, 0.66));
        cairo_restore(m_pen);
        strip(0, 1, Lit(part.colour, 1.05));
        strip(0.62, 0.78, Hex(0xc8452f));
    }

    void Fin(const VehiclePart& part) const {
        const P3 front = Turned(part.at + P3{part.size.x / 2, 0, 0}),
                 back = Turned(part.at - P3{part.size.x / 2, 0, 0});
        // The tip lies at -0.65 of the length and the base ends at -0.5, so the fin leans back
        // beyond its foot.
        const P3 tip = Turned(part.at + P3{-part.size.x * 0.65, 0, part.size.z}),
                 top = Turned(part.at + P3{-part.size.x * 0.1, 0, part.size.z});
        m_iso.Path({front, top, tip, back});
        FillAndKeep(m_pen, part.colour);
        Stroke(m_pen, Lit(part.colour, 0.8), 2.5);
    }

    cairo_t* m_pen;
    Iso m_iso;
    Action m_action;
    double m_phase, m_cos, m_sin, m_lift;
};

}  // namespace

void DrawVehicle(cairo_t* pen, const Unit& unit, double direction, Action action, double phase) {
    const Workshop workshop(pen, unit, direction, action, phase);
    // Sorting pointers leaves the unit's own list as it is. The sort is stable, so parts of equal
    // depth keep their listed order.
    std::vector<const VehiclePart*> order;
    for (const auto& part : unit.parts) order.push_back(&part);
    // Aircraft are seen from above and drawn in the listed order.
    if (!unit.IsAircraft())
        std::stable_sort(order.begin(), order.end(),
                         [&](const auto* a, const auto* b) { return workshop.Depth(*a) < workshop.Depth(*b); });
    for (const auto* part : order) workshop.Draw(*part);
}

}  // namespace databuilder
