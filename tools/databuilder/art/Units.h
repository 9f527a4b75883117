#pragma once
#include <string>
#include <vector>

#include "art/Atlas.h"
#include "art/Figure.h"
#include "build/Entry.h"

namespace databuilder {

std::vector<Unit> ReadUnits(const std::string& file, Problems& problems);

// Clips such as soldier_walk_se, soldier_idle_se, soldier_attack_se and soldier_die.
PictureGroup UnitPictures(const Unit& unit);

}  // namespace databuilder
