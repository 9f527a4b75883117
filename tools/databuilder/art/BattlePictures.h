#pragma once
#include <filesystem>

#include "art/Atlas.h"
#include "art/Emblems.h"
#include "build/Entry.h"

namespace databuilder {

// The pictures of battle.xml. The small pictures share the first group; clouds and maps have one each.
std::vector<PictureGroup> BattlePictures(const std::filesystem::path& file, const std::filesystem::path& campaignsFile,
                                         const Emblems& emblems, Problems& problems);

// `look` is the map's entry in battle.xml, `campaign` its element of the configuration.
Drawing CampaignMap(const Entry& look, const Entry& campaign, const Emblems& emblems);

}  // namespace databuilder
