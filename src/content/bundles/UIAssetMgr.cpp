/*
 * Turns the name of an interface asset into a path and loads what lies there. GetAssetPath is the
 * hub: a name that the game configuration lists leads to its graphics bundle, another name to the
 * built-in folder of its type. SquelchErrors decides whether a failed load of an atlas, picture or
 * font is logged. The current language's replacement font outranks the font that is asked for.
 * AddRef ties a bundle to an object, and RefreshDependencies walks a tree of objects to fetch
 * atlases and pictures anew.
 */
#include "content/bundles/UIAssetMgr.h"

#include <array>

#include "app/Main.h"
#include "app/MainContext.h"
#include "config/bxml/BXmlNode.h"
#include "config/bxml/UtilBXml.h"
#include "config/settings/PresentationSettings.h"
#include "content/bundles/BundleMgr.h"
#include "content/gameconfig/GameConfig.h"
#include "content/texts/LocMgr.h"
#include "core/Enums.h"
#include "core/io/UtilAssets.h"
#include "core/log/DBG.h"
#include "engine/SceneObject.h"
#include "engine/graphics/SpriteCollection.h"
#include "engine/graphics/Texture.h"
#include "engine/text/Font.h"
#include "engine/ui/Atlas.h"
#include "engine/ui/Image.h"
#include "engine/ui/Templates.h"

namespace game {
namespace {

using UIAssetType = UIAssetConfig::AssetType;

// The rows stand in the order of the AssetType enum, because a row's position serves as the type's
// number.
struct UIAssetKind {
    std::string_view name;    // in the configuration
    std::string_view folder;  // where the built-in ones lie
};
constexpr std::array<UIAssetKind, 5> UI_ASSET_KINDS{{{"atlas", "UI/Source/UI_atlases/"},
                                                     {"image", "UI/Source/Textures/"},
                                                     {"font", "UI/Source/fonts/Dynamic/"},
                                                     {"template", "UI/Templates/"},
                                                     {"loadingScreen", "UI/Source/"}}};

// Takes the name or the number of a type, so "font" and "2" both give AssetType::font. Letter case
// counts. Other text, an empty one too, throws, and GetManyByXml then gives no dictionary at all.
UIAssetType ReadUIAssetType(std::string_view text) {
    for (size_t i = 0; i < UI_ASSET_KINDS.size(); ++i)
        if (text == UI_ASSET_KINDS[i].name || text == std::to_string(i)) return static_cast<UIAssetType>(i);
    throw ArgumentError("\"" + std::string(text) + "\" is no kind of asset");
}

const std::shared_ptr<const UIAssetConfig>* FindBundledAsset(std::string_view name) {
    return Main::gameConfig().uiBundles.Find(std::string(name));
}

bool IsWeakDevice() {
    return BundleMgr::GetDeviceVariant().Quality == BundleUtil::Quality::SD;
}

// Weak devices may have a smaller picture instead.
std::shared_ptr<engine::Texture> LoadUITexture(const std::string& path) {
    auto texture = Util::LoadResourceAndCacheBundle<engine::Texture>(path);
    // Even a weak device tries the plain path first; "_SD" is only the second choice.
    if (!texture && IsWeakDevice()) texture = Util::LoadResourceAndCacheBundle<engine::Texture>(path + "_SD");
    if (!texture && !UIAssetMgr::SquelchErrors())
        DBG::Log("Failed to dynamically load UI texture " + path, DBG::SEVERE);
    return texture;
}

}  // namespace

std::shared_ptr<const UIAssetConfig> UIAssetConfig::GetByXml(const BXmlNode& node) {
    auto asset = std::make_shared<UIAssetConfig>();
    asset->name = Util::BXmlString(node, "name", "");
    asset->bundle = Util::BXmlString(node, "bundle", "");
    asset->type = ReadUIAssetType(node.FindAttributeValue("type"));
    return asset;
}

SmallerDictionary<std::string, std::shared_ptr<const UIAssetConfig>> UIAssetConfig::GetManyByXml(
    const BXmlNodeIterator& nodes) {
    SmallerDictionary<std::string, std::shared_ptr<const UIAssetConfig>> assets;
    for (const BXmlNode node : nodes) {
        auto asset = GetByXml(node);
        assets.Set(std::string(asset->name), asset);
    }
    return assets;
}

// An entry named "Shop" in bundle "town" gives "UI/town/Shop", whatever the type. Without an
// entry, the type image gives "UI/Source/Textures/Shop". A type beyond the table gives an empty
// path.
std::string UIAssetMgr::GetAssetPath(std::string_view assetName, AssetType type) {
    if (const auto* asset = FindBundledAsset(assetName)) return "UI/" + (*asset)->bundle + "/" + (*asset)->name;
    const auto kind = static_cast<size_t>(type);
    if (kind >= UI_ASSET_KINDS.size()) return {};
    return std::string(UI_ASSET_KINDS[kind].folder) + std::string(assetName);
}

bool UIAssetMgr::IsAssetBundled(std::string_view assetName, AssetType) {
    return FindBundledAsset(assetName) != nullptr;
}

// True while bundles are in use but not yet ready for the off_rails gate. With bundles disabled
// there is nothing to wait for, so failures are logged at once.
bool UIAssetMgr::SquelchErrors() {
    return !Main::Context().disableAssetBundles && !BundleMgr::IsReady(LoadingGate::off_rails);
}

std::shared_ptr<engine::Atlas> UIAssetMgr::LoadAtlas(std::string_view atlasName) {
    const std::string path = GetAssetPath(atlasName, AssetType::atlas);
    const auto sprites = Util::LoadResourceAndCacheBundle<engine::SpriteCollection>(path);
    if (sprites) return std::make_shared<engine::Atlas>(engine::Atlas{std::string(atlasName), sprites});
    if (!SquelchErrors()) DBG::Log("Failed to dynamically load UI atlas " + path, DBG::SEVERE);
    return nullptr;
}

UIAssetMgr::TexturePtr UIAssetMgr::LoadImage(std::string_view imageName) {
    if (imageName == "Default-Particle") imageName = "default_particle";
    return LoadUITexture(GetAssetPath(imageName, AssetType::image));
}

UIAssetMgr::TexturePtr UIAssetMgr::LoadLoadingScreen(std::string_view imageName) {
    return LoadUITexture(GetAssetPath(imageName, AssetType::loadingScreen));
}

// The game's own fonts. The system's fonts supply the characters that these lack.
static engine::FontFiles UsualFonts() {
    engine::FontFiles files;
    const std::string regular = engine::Assets::Resolve("fonts/regular.ttf");
    const std::string bold = engine::Assets::Resolve("fonts/bold.ttf");
    // The two files count as a pair: if either is missing, the defaults of FontFiles stay as they
    // are.
    if (regular.empty() || bold.empty()) return files;
    // This must come before files.regular is overwritten: the default font moves to the front of
    // the fallbacks instead of being lost.
    files.fallbacks.insert(files.fallbacks.begin(), files.regular);
    files.regular = regular;
    files.bold = bold;
    return files;
}

// The language's replacement wins over the requested name. "Arial" stands for the usual regular
// font and isn't searched for. A font whose file can't be resolved ends at that same font.
std::string UIAssetMgr::LoadFont(std::string_view fontName) {
    const std::string builtIn = UsualFonts().regular;
    const std::string name = GetReplacementFont().value_or(std::string(fontName));
    if (name == "Arial") return builtIn;
    const std::string file = engine::Assets::Resolve(GetAssetPath(name, AssetType::font) + ".ttf");
    if (!file.empty()) return file;
    if (!SquelchErrors()) DBG::Log("Failed to dynamically load UI font " + name, DBG::SEVERE);
    return builtIn;
}

std::optional<std::string> UIAssetMgr::GetReplacementFont() {
    const auto* font = GlobalVars::FontReplacements.Find(LocMgr::GetCurrentLanguage());
    return font ? std::optional(*font) : std::nullopt;
}

void UIAssetMgr::UseFontsOfLanguage() {
    engine::FontFiles files = UsualFonts();
    // Regular and bold both get the one replacement file, while the fallbacks stay those of
    // UsualFonts.
    if (const auto font = GetReplacementFont()) files.regular = files.bold = LoadFont(*font);
    if (files != engine::CurrentFontFiles()) engine::SetFontFiles(files);
}

engine::SceneObject* UIAssetMgr::LoadTemplate(std::string_view templateName) {
    engine::SceneObject* found = engine::Templates::Find(templateName);
    // Logged even while SquelchErrors holds, unlike in the other loaders. The path serves the
    // message only; the search goes by the bare name.
    if (!found)
        DBG::Log("Failed to dynamically load UI template " + GetAssetPath(templateName, AssetType::Template),
                 DBG::SEVERE);
    return found;
}

engine::SceneObject* UIAssetMgr::Instantiate(std::string_view templateName, engine::SceneObject* parent) {
    if (!LoadTemplate(templateName)) return nullptr;
    engine::SceneObject* copy = engine::Templates::Instantiate(templateName, parent);
    AddRef(templateName, AssetType::Template, *copy, false);
    return copy;
}

void UIAssetMgr::AddRef(std::string_view assetName, AssetType type, engine::SceneObject& owner, bool purgeOldRefs) {
    const std::string path = GetAssetPath(assetName, type);
    const bool found = BundleMgr::AddRef(path, owner, purgeOldRefs);
    // Follows LoadUITexture: when the plain path isn't found, a weak device may be showing the
    // "_SD" picture, so that one is referenced. Purging is asked of the first call only.
    if (type == AssetType::image && !found && IsWeakDevice()) BundleMgr::AddRef(path + "_SD", owner, false);
}

// Handles the object itself, then its children, depth first. Images search by their atlas's name,
// texture views by assetName; a widget without either is left alone.
void UIAssetMgr::RefreshDependencies(engine::SceneObject& object) {
    if (auto* image = object.GetComponent<engine::Image>(); image && image->GetAtlas())
        image->SetAtlas(engine::Atlases::Find(image->GetAtlas()->name));
    if (auto* view = object.GetComponent<engine::TextureView>(); view && !view->assetName.empty())
        view->SetTexture(LoadImage(view->assetName));
    for (int i = 0; i < object.ChildCount(); ++i) RefreshDependencies(*object.Child(i));
}

}  // namespace game
