#pragma once
#include "build/Step.h"

namespace databuilder {

// The alliance war: its maps with their templates, the sea, and the bases of all ages.
Step WarStep(const std::filesystem::path& data, const std::filesystem::path& emblems);

}  // namespace databuilder
