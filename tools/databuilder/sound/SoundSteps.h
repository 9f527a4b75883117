#pragma once
#include <filesystem>
#include <vector>

#include "build/Step.h"

namespace databuilder {

// Effects as WAV files, music and long ambient loops as OGG files, in Audio/.
std::vector<Step> SoundSteps(const std::filesystem::path& data);

}  // namespace databuilder
