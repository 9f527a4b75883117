#pragma once
#include <filesystem>

#include "art/Atlas.h"

namespace databuilder {

// Roads, walls and gates, which join their neighbours. A piece's number adds up where it goes on:
// 1 to the lower right, 2 to the lower left, 4 to the upper left, 8 to the upper right (road_sand_5).
std::vector<PictureGroup> NetworkPictures(const std::filesystem::path& file, Problems& problems);

}  // namespace databuilder
