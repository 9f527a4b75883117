/*
 * Reads named lists of pictures from the XML node into assetConfigs, one picture for each asset
 * element, in file order. The list is fetched by name with GetOrAdd, so elements that repeat a
 * collection name add to one list.
 */
#include "world/DisplayCollectionHelperConfig.h"

#include "config/BXmlNode.h"
#include "presentation/DisplayConfig.h"

namespace game {

DisplayCollectionHelperConfig::DisplayCollectionHelperConfig(const BXmlNode& node) {
    for (const BXmlNode& collection : node.FindChildren("collection")) {
        Assets& assets = assetConfigs.GetOrAdd(std::string(collection.FindAttributeValue("name")));
        for (const BXmlNode& asset : collection.FindChildren("asset")) {
            auto picture = std::make_shared<DisplayAssetConfig>();
            picture->hasImage = true;
            picture->assetName = asset.FindAttributeValue("name");
            assets.push_back(std::move(picture));
        }
    }
}

}  // namespace game
