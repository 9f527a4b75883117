#pragma once
#include <filesystem>

#include "art/Atlas.h"
#include "art/Emblems.h"

namespace databuilder {

// The museum's pieces, as artifacts.xml lists them. Each category is a texture: a column for each piece, and a row for
// each quality, the lowest first. Legendary pieces look the same in every quality, and are pictures of an atlas.
struct ArtifactPictures {
    std::vector<Drawing> categories;
    PictureGroup legendary;
};
ArtifactPictures DrawArtifacts(const std::filesystem::path& file, const Emblems& emblems, Problems& problems);

}  // namespace databuilder
