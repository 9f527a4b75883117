#pragma once
#include <cairo.h>

#include <functional>
#include <string>
#include <vector>

#include "art/Colour.h"
#include "art/Iso.h"

namespace databuilder {

// The eight directions as they look on the screen, clockwise from the right.
constexpr int DIRECTIONS = 8;
constexpr const char* DIRECTION_NAMES[DIRECTIONS] = {"e", "se", "s", "sw", "w", "nw", "n", "ne"};

// A body's own places, in pixels: forward, to its right, up.
struct Spot {
    double forward = 0, right = 0, up = 0;
    Spot operator+(Spot o) const { return {forward + o.forward, right + o.right, up + o.up}; }
};

// Collects a body's parts for one direction and draws the far ones first.
class Figure {
  public:
    Figure(cairo_t* pen, int direction);
    P2 At(Spot spot) const;
    // How near a spot is to the viewer.
    double Depth(Spot spot) const;
    bool FacesViewer() const { return m_forward.y > -0.1; }

    void Limb(Spot from, Spot to, double width, Rgb colour, double nearer = 0);
    void Ball(Spot centre, double radius, Rgb colour, double nearer = 0);
    void Add(double depth, std::function<void(cairo_t*)> draw);
    void Draw();

  private:
    struct Part {
        double depth;
        std::function<void(cairo_t*)> draw;
    };
    cairo_t* m_pen;
    P2 m_forward, m_right;
    std::vector<Part> m_parts;
};

enum class Action { Idle, Walk, Attack, Die, Salute };
enum class Hat { None, Cap, Straw, Helmet, Crest, Horned, Hood, Turban, Shako, Steel, Beret, Visor, Crown };
enum class Tool { None, Hammer, Basket, Sword, Spear, Bow, Axe, Musket, Rifle, Bazooka, Staff, Blaster, Bell };
enum class Body { Human, Horse, Beast, Vehicle };

struct VehiclePart {
    enum class Kind { Box, Track, Wheel, Barrel, Arm, Rotor, Wing, Fin } kind = Kind::Box;
    P3 at, size;  // in cells: forward, right, up
    Rgb colour;
};

struct Unit {
    std::string id;
    Body body = Body::Human;
    Rgb skin, hair, cloth, legs, coat;
    Hat hat = Hat::None;
    Tool tool = Tool::None;
    bool shield = false;
    double size = 1;
    double neck = 1, height = 1;  // of a beast
    bool horns = false, tusks = false;
    double flies = 0;   // a vehicle's height above the ground, in cells
    double turned = 0;  // eighths of a circle, clockwise, that a vehicle is drawn further round
    bool parachute = false;
    std::vector<VehiclePart> parts;

    bool IsAircraft() const { return flies >= 0.5; }
};

void AddHuman(Figure& figure, const Unit& unit, Action action, double phase, Spot seat, bool rides);
void AddBeast(Figure& figure, const Unit& unit, Action action, double phase);
void DrawVehicle(cairo_t* pen, const Unit& unit, double direction, Action action, double phase);

}  // namespace databuilder
