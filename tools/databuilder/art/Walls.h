#pragma once
#include "art/Age.h"
#include "art/Emblems.h"
#include "art/Iso.h"

namespace databuilder {

enum class Side { Left, Right };

// The features on a block's front walls.
struct Facade {
    P3 low, high;
    std::string emblem;  // a round sign on the left wall
    double sign = 0;     // its size; 0 chooses one
    bool doorLeft = false, doorRight = false, windows = true;
    Rgb colour;
    bool banners = false;
};

// Draws a block's two visible walls with their material, openings and sign.
void DrawWalls(const Iso& iso, const Facade& facade, const Age& age, const Emblems& emblems);
// A round sign in the colour of the building's use; drawn in a wall's or the ground's coordinates.
void DrawSign(cairo_t* pen, double x, double y, double size, const std::string& emblem, Rgb colour,
              const Emblems& emblems);

}  // namespace databuilder
