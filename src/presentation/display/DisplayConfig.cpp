/*
 * Turns the XML description of a kind's looks into lists that are later searched by state or
 * level. The constructor takes the component's attributes first, because some of them decide which
 * child lists are read at all, and then groups the assets by state. The getters only search the
 * finished lists and change nothing. Shadows and vehicle dust fall back on the nearest lower
 * level, while fills need an asset for exactly the level asked for.
 */
#include "presentation/display/DisplayConfig.h"

#include "config/bxml/BXmlNode.h"
#include "config/bxml/UtilBXml.h"
#include "core/log/DBG.h"
#include "presentation/sprites/ImageConfig.h"

namespace game {

namespace {

// Keeps the order of the XML. An entry without a level gets 0, which BestImage passes over, since
// it only takes levels above 0.
DisplayConfig::ImagePerLevel ReadImagePerLevel(const BXmlNode& list, std::string_view child, std::string_view image) {
    DisplayConfig::ImagePerLevel images;
    for (const BXmlNode& node : list.FindChildren(child))
        images.emplace_back(Util::BXmlInt(node, "level", 0), node.FindAttributeValue(image));
    return images;
}

// Returns the image of the highest level up to `level`. If that level has several, the first one counts.
std::string BestImage(const DisplayConfig::ImagePerLevel& images, int level) {
    int best = 0;
    std::string image;
    for (const auto& [from, candidate] : images) {
        // The entries may stand in any order. With entries for levels 1, 4 and 8, a call for level
        // 6 skips 8 as too high and ends with the image of 4.
        if (from > level || from <= best) continue;
        best = from;
        image = candidate;
    }
    return image;
}

// Needs an exact match of the state, such as "level_3", and returns null if there is none. Of
// several matches the last one counts, unlike in BestImage. The pointer belongs to the list, so it
// is valid only as long as the list keeps the asset.
const DisplayAssetConfig* LastOfLevel(const DisplayConfig::Assets& assets, int level) {
    const std::string state = "level_" + std::to_string(level);
    const DisplayAssetConfig* last = nullptr;
    for (const auto& asset : assets)
        if (asset->state == state) last = asset.get();
    return last;
}

}  // namespace

std::shared_ptr<DisplayAssetConfig> DisplayAssetConfig::GetByXml(const BXmlNode& node) {
    auto asset = std::make_shared<DisplayAssetConfig>();
    asset->state = node.FindAttributeValue("state");
    asset->layer = node.FindAttributeValue("layer");
    asset->type = node.FindAttributeValue("type");
    asset->assetName = node.FindAttributeValue("assetName");
    asset->size = Util::BXmlInt(node, "size", 1);
    asset->offset = {Util::BXmlFloat(node, "offsetX", 0), Util::BXmlFloat(node, "offsetY", 0), 0};
    asset->flipH = Util::BXmlBool(node, "flipH", false);
    asset->random = Util::BXmlBool(node, "random", false);
    asset->blinks = Util::BXmlBool(node, "blinks", false);
    asset->blips = Util::BXmlBool(node, "blips", false);
    // This only tells that a name was given. With an unknown name the asset is logged and kept,
    // with hasImage true and imageConfig null, so code that needs the image must check imageConfig
    // itself.
    asset->hasImage = !asset->assetName.empty();
    if (asset->hasImage) {
        asset->imageConfig = ImageConfig::Get(asset->assetName);
        if (!asset->imageConfig)
            DBG::Log("A display of the configuration names the unknown image {0}", DBG::ERROR, DBG::System,
                     asset->assetName);
    }
    return asset;
}

std::vector<std::shared_ptr<DisplayAssetConfig>> DisplayAssetConfig::GetManyByXml(const BXmlNodeIterator& nodes) {
    std::vector<std::shared_ptr<DisplayAssetConfig>> assets;
    for (const BXmlNode& node : nodes) assets.push_back(GetByXml(node));
    return assets;
}

DisplayConfig::DisplayConfig(const BXmlNode& component) {
    // An attribute that is absent leaves the default of the header in place, for example true for
    // eastWestAssets. If both highlightType and spyHighlightType are given, the later one wins.
    for (const BXmlAttribute& attribute : component.Attributes()) {
        const std::string_view name = attribute.Name(), value = attribute.Value();
        // clang-format off
        if (name == "shadow") hasShadow = Util::ParseBool(value, false);
        else if (name == "shadowAsset") shadowAsset = value;
        else if (name == "homeShadowAsset") homeShadowAsset = value;
        else if (name == "sixteenDirections") sixteenDirections = Util::ParseBool(value, false);
        else if (name == "sixteenDirectionsLevel") sixteenDirectionsLevel = Util::ParseInt(value, -1);
        else if (name == "generalGlow") hasGeneralGlow = Util::ParseBool(value, false);
        else if (name == "northSouthAssets") northSouthAssets = Util::ParseBool(value, false);
        else if (name == "eastWestAssets") eastWestAssets = Util::ParseBool(value, true);
        else if (name == "glowType") glowType = value;
        else if (name == "highlightType" || name == "spyHighlightType") highlightType = value;
        else if (name == "spyDisarmHighlightType") disarmHighlightType = value;
        else if (name == "vehicleDust") hasVehicleDust = Util::ParseBool(value, false);
        else if (name == "isFillable") isFillable = Util::ParseBool(value, false);
        else if (name == "rangeRadiusGraphicY") rangeRadiusGraphicY = Util::ParseFloat(value, 0);
        else if (name == "tneBuffEffect") tneBuffEffect = Util::ParseTagEnumNoEdit(value);
        else if (name == "altInvulnerableEffect") altInvulnerableEffect = Util::ParseTagEnumNoEdit(value);
        // clang-format on
    }
    const auto readAssets = [&](std::string_view list, std::string_view child) {
        return DisplayAssetConfig::GetManyByXml(component.FindChild(list).FindChildren(child));
    };
    assets = readAssets("assets", "asset");
    // A single shadowAsset serves all levels, so the list per level is read only without it.
    // GetShadow makes the same choice.
    if (shadowAsset.empty())
        shadowAssets = ReadImagePerLevel(component.FindChild("shadowAssets"), "shadow", "shadowAsset");
    if (hasVehicleDust)
        vehicleDustAssets = ReadImagePerLevel(component.FindChild("vehicleDustAssets"), "vehicleDust", "dustAsset");
    // If the kind isn't fillable, both lists stay empty and the two fill getters return null.
    if (isFillable) {
        fillAssets = readAssets("fillAssets", "fillAsset");
        fillAssetsBack = readAssets("fillAssetsBack", "fillAsset");
    }
    // The place in the whole list becomes the depth offset, so the third asset gets 2 whatever its
    // state is. The groups in states hold the same objects as assets, and a change to one shows in
    // both.
    for (size_t i = 0; i < assets.size(); ++i) {
        assets[i]->depthSortOffset = static_cast<float>(i);
        states.GetOrAdd(assets[i]->state).push_back(assets[i]);
    }
}

bool DisplayConfig::ChangeToStateOfAge(std::string& state, int age) const {
    // For "level_12" and age 3 this looks for "level_12_age_3". The caller's state is overwritten
    // only if that one exists.
    std::string ofAge = state + "_age_" + std::to_string(age);
    const bool exists = states.ContainsKey(ofAge);
    if (exists) state = std::move(ofAge);
    return exists;
}

std::string DisplayConfig::GetShadow(int level) const {
    // Levels below 1 count as 1, as BestImage finds nothing for them.
    level = std::max(level, 1);
    std::string image = shadowAsset.empty() ? BestImage(shadowAssets, level) : shadowAsset;
    if (image.empty()) DBG::Log("No valid shadow found for: Level {0}", DBG::ERROR, DBG::System, level);
    return image;
}

std::string DisplayConfig::GetVehicleDust(int level) const {
    // An empty result is passed on without a log, and the level isn't raised to 1 as it is for
    // shadows.
    return BestImage(vehicleDustAssets, level);
}

const DisplayAssetConfig* DisplayConfig::GetFillAssetConfig(int level) const {
    return LastOfLevel(fillAssets, level);
}

const DisplayAssetConfig* DisplayConfig::GetFillBack(int level) const {
    return LastOfLevel(fillAssetsBack, level);
}

}  // namespace game
