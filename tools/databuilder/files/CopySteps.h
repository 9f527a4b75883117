#pragma once
#include <filesystem>
#include <vector>

#include "build/Step.h"

namespace databuilder {

// Files that the client reads unchanged: window templates, starting maps, and
// for a game that runs by itself the parts of the configuration.
std::vector<Step> CopySteps(const std::filesystem::path& data);

}  // namespace databuilder
