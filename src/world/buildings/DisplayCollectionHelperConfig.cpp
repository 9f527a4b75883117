/*
 * Reads a kind's picture lists from its config node: a "collection" child names a list, and its
 * "asset" children fill that list with image entries.
 */
#include "world/buildings/DisplayCollectionHelperConfig.h"

#include "config/bxml/BXmlNode.h"
#include "presentation/display/DisplayConfig.h"
#include "world/entity/HelperTypes.h"

namespace game {

DisplayCollectionHelperConfig::DisplayCollectionHelperConfig(const BXmlNode& node) {
    for (const BXmlNode& collection : node.FindChildren("collection")) {
        // GetOrAdd lets two collection nodes with the same name fill one list, in document order.
        Assets& assets = assetConfigs.GetOrAdd(std::string(collection.FindAttributeValue("name")));
        for (const BXmlNode& asset : collection.FindChildren("asset")) {
            auto picture = std::make_shared<DisplayAssetConfig>();
            picture->hasImage = true;
            picture->assetName = asset.FindAttributeValue("name");
            assets.push_back(std::move(picture));
        }
    }
}

REGISTER_HELPER_CONFIG(DisplayCollectionHelperConfig);

}  // namespace game
