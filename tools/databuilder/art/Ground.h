#pragma once
#include <filesystem>

#include "art/Drawing.h"
#include "build/Step.h"

namespace databuilder {

// Textures that repeat without a seam in both directions: 8 diamonds wide and 16 high.
std::vector<Drawing> GroundTextures(const std::filesystem::path& file, Problems& problems);

}  // namespace databuilder
