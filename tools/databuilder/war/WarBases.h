#pragma once
#include <filesystem>
#include <vector>

#include "art/Drawing.h"
#include "art/Emblems.h"

namespace databuilder {

// What stands on a territory of the war's map: WorldWar_Age1 … 16, each also as _Damage, and WorldWar_Destroyed.
std::vector<Drawing> WarBases(const std::filesystem::path& data, const Emblems& emblems, Problems& problems);

}  // namespace databuilder
