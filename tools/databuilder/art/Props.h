#pragma once
#include <string_view>
#include <vector>

#include "art/Iso.h"

namespace databuilder {

struct PropPlan {
    P3 at;             // its foot's centre
    double size = 1;   // 1 is its natural size
    Rgb colour;        // of the building's use
    double phase = 0;  // 0 to 1, for what moves
};

using DrawProp = void (*)(const Iso&, const PropPlan&);

struct PropKind {
    std::string_view name;
    DrawProp draw;
    double radius, height;  // of its shadow
};

// Everything that stands beside and on buildings, in a table for each topic.
const PropKind* FindProp(std::string_view name);
std::vector<std::string_view> PropNames();

extern const std::vector<PropKind> PLANT_PROPS, YARD_PROPS, MACHINE_PROPS, MONUMENT_PROPS, WONDER_PROPS, MARVEL_PROPS,
    DEFENCE_PROPS;

}  // namespace databuilder
