#pragma once
#include <filesystem>
#include <pugixml.hpp>
#include <vector>

#include "build/Step.h"

namespace databuilder {

// Packs the atlases that data/config/bundles.xml names, as the client downloads them. Comes after the pictures.
std::vector<Step> BundleSteps(const std::filesystem::path& data, const std::filesystem::path& output);
// The pictures of live events, a bundle for each.
Step SplashStep(const std::filesystem::path& data, const std::filesystem::path& emblems);

// That step's output: the versions and sizes of the bundles.
std::filesystem::path BundleVersions(const std::filesystem::path& output);
// Enters them in the configuration.
void AddBundleVersions(pugi::xml_node config, const std::filesystem::path& output, Problems& problems);

}  // namespace databuilder
