#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <string>
#include <string_view>

#include "core/collections/SmallerDictionary.h"

namespace engine {
struct Atlas;
struct FontFiles;
class SceneObject;
class Texture;
}  // namespace engine

namespace game {

struct BXmlNode;
struct BXmlNodeIterator;

// An asset of the interface that lies in a graphics bundle.
struct UIAssetConfig {
    enum class AssetType : int32_t { atlas, image, font, Template, loadingScreen };

    AssetType type{};
    std::string name, bundle;

    static std::shared_ptr<const UIAssetConfig> GetByXml(const BXmlNode& node);
    static SmallerDictionary<std::string, std::shared_ptr<const UIAssetConfig>> GetManyByXml(
        const BXmlNodeIterator& nodes);
};

// Where the interface gets its atlases, pictures, fonts and templates: from the graphics bundle that the configuration
// names, else from what is built in. What is missing is logged, unless it may still be on its way.
struct UIAssetMgr {
    using AssetType = UIAssetConfig::AssetType;
    using TexturePtr = std::shared_ptr<engine::Texture>;

    // The atlas that is searched when a picture's configuration names none.
    static constexpr std::string_view HUD_ATLAS = "HUD_Atlas_HD";

    static std::string GetAssetPath(std::string_view assetName, AssetType type);
    static bool IsAssetBundled(std::string_view assetName, AssetType type);
    static bool SquelchErrors();

    static std::shared_ptr<engine::Atlas> LoadAtlas(std::string_view atlasName);
    static TexturePtr LoadImage(std::string_view imageName);
    static TexturePtr LoadLoadingScreen(std::string_view imageName);
    // The file of a font; never none.
    static std::string LoadFont(std::string_view fontName);
    static std::optional<std::string> GetReplacementFont();  // for the player's language
    static void UseFontsOfLanguage();                        // its replacement for all texts, or the usual ones
    // An inactive object to copy; none, logged, when there is no such template.
    static engine::SceneObject* LoadTemplate(std::string_view templateName);
    // An inactive copy of it, which keeps its bundle loaded.
    static engine::SceneObject* Instantiate(std::string_view templateName, engine::SceneObject* parent);

    // Keeps the bundle of the asset loaded as long as the owner lives.
    static void AddRef(std::string_view assetName, AssetType type, engine::SceneObject& owner, bool purgeOldRefs);
    // Lets the widgets below an object look for their assets again.
    static void RefreshDependencies(engine::SceneObject& object);
};

}  // namespace game
