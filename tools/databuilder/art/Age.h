#pragma once
#include <string>
#include <vector>

#include "art/Iso.h"
#include "build/Entry.h"

namespace databuilder {

enum class WallKind { Wattle, Mudbrick, Timber, Marble, HalfTimber, Stone, Plaster, Brick, Concrete, Panel, Glass };
enum class WindowKind { Hole, Slit, Arch, Shutter, Cross, Sash, Wide, Ribbon, Glass, Neon };
enum class RoofKind { Age, Hip, Gable, Mansard, Flat, Cone, Dome, Spire, Battlements, Parapet, None };

// The ages that bring something which ages.xml doesn't describe.
constexpr int IRON_AGE = 4, CLASSICAL_AGE = 5, MEDIEVAL_AGE = 6, INDUSTRIAL_AGE = 9, ATOMIC_AGE = 11, SPACE_AGE = 13,
              INFORMATION_AGE = 15;

// How an age builds.
struct Age {
    std::string id;
    int number = 0;
    Rgb wall, trim, roofTint, light;
    double roofTintPart = 0, pitch = 1, rise = 1;  // rise: how much higher walls are than in the first age
    WallKind wallKind = WallKind::Plaster;
    WindowKind window = WindowKind::Hole;
    RoofKind roof = RoofKind::Hip;
    Surface surface = Surface::Rows;
    bool chimneys = false;
};

extern const std::vector<std::string_view> ROOF_NAMES;

std::vector<Age> ReadAges(const std::string& file, Problems& problems);

}  // namespace databuilder
