/*
 * Puts configured images, portraits and text on widgets, and wraps text in label markup. Image ids
 * are resolved through UIImageConfig to a sprite name and, for atlas sprites, a collection that
 * names the atlas. Functions that load a texture or switch an atlas also register the widget's
 * object with the matching asset manager through AddRef.
 */
#include "ui/toolkit/ExtensionsWidgets.h"

#include "content/bundles/BundleMgr.h"
#include "content/bundles/UIAssetMgr.h"
#include "core/io/UtilAssets.h"
#include "core/log/DBG.h"
#include "engine/graphics/Texture.h"
#include "engine/ui/Arrangement.h"
#include "engine/ui/Atlas.h"
#include "engine/ui/Image.h"
#include "engine/ui/Label.h"
#include "ui/toolkit/UIImageConfig.h"
#include "ui/toolkit/UIMarkup.h"

namespace game::Extensions {
namespace {

// Switches the sprite to another atlas, and updates the atlases' reference counts for sprites that use them.
bool MoveToAtlas(engine::Image& sprite, const std::string& name) {
    const engine::AtlasPtr old = sprite.GetAtlas();
    // Returning before the counts are touched keeps a repeated call for the same atlas from
    // counting the sprite twice.
    if (old && old->name == name) return true;
    const engine::AtlasPtr atlas = engine::Atlases::Find(name);
    const bool isLoaded = atlas && atlas->sprites && atlas->sprites->FrameCount() > 0;
    // An atlas that is missing or has no frames is refused before anything on the sprite changes.
    // The HUD atlas is exempt and may go on as null, which is why the later increment checks the
    // pointer again.
    if (!isLoaded && name != UIAssetMgr::HUD_ATLAS) return false;
    // The old atlas gives up its count here and the new one gains it below, both only for sprites
    // flagged as memory managed, so the two counts stay in step.
    if (sprite.usesMemoryManagedAtlas && old) --old->refCount;
    sprite.SetAtlas(atlas);  // none: the interface's atlases are all searched for the name
    UIAssetMgr::AddRef(name, UIAssetMgr::AssetType::atlas, sprite.Object(), false);
    if (sprite.usesMemoryManagedAtlas && atlas) ++atlas->refCount;
    return true;
}

}  // namespace

void TrySetText(engine::Label* label, std::string_view text) {
    if (label) label->SetText(text);
}

std::vector<engine::SceneObject*> GetItems(const engine::Arrangement& grid) {
    std::vector<engine::SceneObject*> items;
    for (engine::SceneObject* child : grid.Object().Children()) {
        // Inactive children are skipped only if the grid hides them. Of five children with two
        // inactive, a grid with hideInactive yields three, and one without it yields all five.
        if (child->IsActiveSelf() || !grid.hideInactive) items.push_back(child);
    }
    return items;
}

// Returns true only when both the name and the atlas are in place. A null sprite, an unknown id or
// an unavailable atlas gives false, and is logged unless squelch is set. In the last case the
// sprite already has its new name but keeps its old atlas.
bool SetUISpriteNameUsingXmlId(engine::Image* sprite, const std::string& imageId, bool squelch) {
    const auto image = UIImageConfig::Get(imageId);
    if (sprite && image) {
        sprite->SetSpriteName(image->spriteName);
        // An image without a collection belongs to the HUD atlas.
        const std::string atlas = image->collection.empty() ? std::string(UIAssetMgr::HUD_ATLAS) : image->collection;
        if (MoveToAtlas(*sprite, atlas)) return true;
    }
    if (!squelch) {
        DBG::LogWithFields("unhandled_exception", {{"SetUISpriteNameUsingXmlId_error", imageId}}, DBG::ERROR,
                           DBG::Main);
    }
    return false;
}

void SetUnitPortrait(engine::TextureView& texture, const std::string& imageId) {
    const auto image = UIImageConfig::Get(imageId);
    // An unknown id leaves the texture as it was, with no log entry.
    if (!image) return;
    const std::string path = "Images/ui/unit_portraits/" + image->spriteName;
    texture.assetName.clear();
    texture.SetTexture(Util::LoadResourceAndCacheBundle<engine::Texture>(path, ".png"));
    BundleMgr::AddRef(path, texture.Object(), false);
}

void SetUnitSpritePortrait(engine::Image& sprite, const std::string& imageId) {
    // Changes the name only, so the sprite must already use an atlas that contains the portraits.
    if (const auto image = UIImageConfig::Get(imageId)) sprite.SetSpriteName(image->spriteName);
}

void SetArtifactTexture(engine::TextureView& texture, const std::string& imageName) {
    texture.assetName = imageName;
    texture.SetTexture(UIAssetMgr::LoadImage(imageName));
    UIAssetMgr::AddRef(imageName, UIAssetMgr::AssetType::image, texture.Object(), false);
}

// colorCode is inserted as it stands, so it must be a complete markup tag. With ignoreUiLabelColor
// the outer pair is opened before the colour and closed after the end markup, which keeps the two
// properly nested.
std::string Colorized(std::string_view text, std::string_view colorCode, bool ignoreUiLabelColor) {
    std::string result = ignoreUiLabelColor ? "[c]" : "";
    result.append(colorCode).append(text).append(UIMarkup::endMarkup);
    if (ignoreUiLabelColor) result += "[/c]";
    return result;
}

std::string Bolded(std::string_view text) {
    return "[b]" + std::string(text) + "[/b]";
}

}  // namespace game::Extensions
