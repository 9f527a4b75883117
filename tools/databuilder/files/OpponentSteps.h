#pragma once
#include "build/Step.h"

namespace databuilder {

// Has tools/cities/opponents.py generate the cities of data/opponents: the campaigns' maps, which get their digests
// here, and the rivals of the local server.
Step OpponentsStep(const std::filesystem::path& data);

}  // namespace databuilder
