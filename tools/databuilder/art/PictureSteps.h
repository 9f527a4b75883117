#pragma once
#include <filesystem>
#include <string>
#include <vector>

#include "build/Step.h"

namespace databuilder {

// The steps that draw: ground, buildings, units, effects and the interface.
std::vector<Step> PictureSteps(const std::filesystem::path& data, const std::filesystem::path& emblems);

// For whoever draws: contact sheets of all pictures and a whole city, as PNG files to look at.
void DrawSheets(const std::filesystem::path& data, const std::filesystem::path& emblems,
                const std::filesystem::path& folder, Problems& problems);

}  // namespace databuilder
