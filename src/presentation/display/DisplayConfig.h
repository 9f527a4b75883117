#pragma once

#include <memory>
#include <string>
#include <utility>
#include <vector>

#include "config/tags/TagEnum.h"
#include "core/collections/SmallerDictionary.h"
#include "engine/Math.h"

namespace game {

struct BXmlNode;
struct BXmlNodeIterator;
struct ImageConfig;

// One sprite of a display state.
struct DisplayAssetConfig {
    std::string state;
    std::string layer;  // gives the depth
    std::string type;   // "static" is placed by its offset, "footprint_grid" becomes a grid of cells
    std::string assetName;
    int size = 1;  // of a grid: cells to each side of the middle one
    bool blinks = false, blips = false, random = false;
    engine::Vector3 offset;  // cells
    bool flipH = false;
    float depthSortOffset = 0;  // its place among the kind's assets: later ones are a little nearer
    bool hasImage = false;
    std::shared_ptr<const ImageConfig> imageConfig;

    static std::shared_ptr<DisplayAssetConfig> GetByXml(const BXmlNode& node);
    static std::vector<std::shared_ptr<DisplayAssetConfig>> GetManyByXml(const BXmlNodeIterator& nodes);
};

// The visuals of a kind in each of its states. Shared by all entities of the kind.
class DisplayConfig {
  public:
    using Assets = std::vector<std::shared_ptr<DisplayAssetConfig>>;
    using ImagePerLevel = std::vector<std::pair<int, std::string>>;

    explicit DisplayConfig(const BXmlNode& component);

    // Some buildings change their look with the age even after their last level. Changes a level's state to that of the
    // age, and returns whether there is one.
    bool ChangeToStateOfAge(std::string& state, int age) const;
    std::string GetShadow(int level) const;  // an image, or empty
    std::string GetVehicleDust(int level) const;
    const DisplayAssetConfig* GetFillAssetConfig(int level) const;
    const DisplayAssetConfig* GetFillBack(int level) const;

    bool hasShadow = false;
    std::string shadowAsset;      // of all levels
    std::string homeShadowAsset;  // outside attacks
    ImagePerLevel shadowAssets;
    bool sixteenDirections = false;
    int sixteenDirectionsLevel = -1;
    bool hasGeneralGlow = false;
    bool northSouthAssets = false, eastWestAssets = true;
    Assets assets;
    SmallerDictionary<std::string, Assets> states;
    std::string glowType, highlightType, disarmHighlightType;
    bool hasVehicleDust = false, isFillable = false;
    ImagePerLevel vehicleDustAssets;
    Assets fillAssets, fillAssetsBack;
    float rangeRadiusGraphicY = 0;
    TagEnum tneBuffEffect{}, altInvulnerableEffect{};
};

}  // namespace game
