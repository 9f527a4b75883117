#pragma once
#include <filesystem>

#include "art/Atlas.h"
#include "art/Emblems.h"
#include "art/Figure.h"

namespace databuilder {

// The framed pictures of troops, tactics and technologies, as portraits.xml lists them.
PictureGroup PortraitPictures(const std::filesystem::path& file, const std::vector<Unit>& units, const Emblems& emblems,
                              Problems& problems);

}  // namespace databuilder
