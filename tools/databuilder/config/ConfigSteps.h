#pragma once
#include <filesystem>
#include <vector>

#include "build/Step.h"

namespace databuilder {

// The signed configuration, as the client downloads it.
std::vector<Step> ConfigSteps(const std::filesystem::path& data, const std::filesystem::path& output);

}  // namespace databuilder
