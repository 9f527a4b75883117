#pragma once
#include <filesystem>
#include <vector>

#include "art/Drawing.h"
#include "art/Emblems.h"

namespace databuilder {

// What a client downloads for a live event.
struct Splash {
    std::string name;
    Drawing image, icon;  // for its window and for the HUD's button
};

std::vector<Splash> DrawSplashes(const std::filesystem::path& list, const Emblems& emblems, Problems& problems);

}  // namespace databuilder
