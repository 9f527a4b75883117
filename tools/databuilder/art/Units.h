#pragma once
#include <string>
#include <vector>

#include "art/Atlas.h"
#include "art/Figure.h"
#include "build/Entry.h"

namespace databuilder {

std::vector<Unit> ReadUnits(const std::string& file, Problems& problems);
VehiclePart ReadVehiclePart(const Entry& entry);

// With its feet at the pen's origin, turned to the lower right or in another of the eight directions.
void DrawStandingUnit(cairo_t* pen, const Unit& unit, int direction = 1);

// Clips such as soldier_walk_se, soldier_idle_se, soldier_attack_se and soldier_die.
PictureGroup UnitPictures(const Unit& unit);

}  // namespace databuilder
