#pragma once
#include "art/Age.h"
#include "art/Iso.h"

namespace databuilder {

struct RoofPlan {
    P3 low, high;  // the walls below it
    RoofKind kind = RoofKind::Age;
    Rgb colour, wall, trim;
    double pitch = 1;
    Surface surface = Surface::Rows;
};

// Draws the roof and returns its highest point, where a flag can stand.
P3 DrawRoof(const Iso& iso, const RoofPlan& plan);

}  // namespace databuilder
