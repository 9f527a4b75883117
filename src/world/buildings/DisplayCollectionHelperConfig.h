#pragma once

#include <memory>
#include <string>
#include <vector>

#include "core/collections/SmallerDictionary.h"

namespace game {

struct BXmlNode;
struct DisplayAssetConfig;

// Pictures of a kind by the name of their collection: what a land expansion is overgrown with.
class DisplayCollectionHelperConfig {
  public:
    using Assets = std::vector<std::shared_ptr<DisplayAssetConfig>>;
    explicit DisplayCollectionHelperConfig(const BXmlNode& node);
    SmallerDictionary<std::string, Assets> assetConfigs;
};

}  // namespace game
