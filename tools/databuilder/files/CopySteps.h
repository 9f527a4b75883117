#pragma once
#include <filesystem>
#include <vector>

#include "build/Step.h"

namespace databuilder {

// What the client reads as it stands in the sources: window templates and starting maps.
std::vector<Step> CopySteps(const std::filesystem::path& data);

}  // namespace databuilder
