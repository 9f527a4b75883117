#pragma once

#include <memory>
#include <string>
#include <vector>

#include "core/collections/SmallerDictionary.h"

namespace game {

struct BXmlNode;
struct DisplayAssetConfig;

// A kind's pictures by collection name, for example the trees of a land expansion.
class DisplayCollectionHelperConfig {
  public:
    using Assets = std::vector<std::shared_ptr<DisplayAssetConfig>>;
    explicit DisplayCollectionHelperConfig(const BXmlNode& node);
    SmallerDictionary<std::string, Assets> assetConfigs;
};

}  // namespace game
