/*
 * Turns a path and the name of a clip or frame into an atlas and a sprite name that a window's
 * image can show. Both GetUISprite overloads end in ConvertSprite, which gets the atlas from
 * GetUIAtlas and touches the widget only once a frame is found. The atlases wrap the collections
 * of Util::FindSprites and stay in one table, shared by all callers, until ClearCache.
 */
#include "presentation/sprites/SpriteConversionMgr.h"

#include "core/collections/SmallerDictionary.h"
#include "core/log/DBG.h"
#include "engine/ui/Image.h"
#include "presentation/sprites/ImageConfig.h"
#include "presentation/sprites/SpriteConfig.h"
#include "presentation/sprites/UtilSprites.h"

namespace game {

namespace {

SmallerDictionary<std::string, engine::AtlasPtr>& ConvertedAtlases() {
    static SmallerDictionary<std::string, engine::AtlasPtr> m_ConvertedAtlases;  // by path
    return m_ConvertedAtlases;
}

// Below 0 when there is neither such a clip nor such a frame.
int FirstFrameOf(const engine::SpriteCollection& sprites, const std::string& name) {
    // A clip wins over a frame of the same name. A clip without frames falls through to the search
    // by frame name.
    const int clip = sprites.FindClip(name);
    return clip >= 0 && !sprites.Clip(clip).frames.empty() ? sprites.Clip(clip).frames.front()
                                                           : sprites.FindFrame(name);
}

bool ConvertSprite(const std::string& path, const std::string& name, engine::Image& destination) {
    const engine::AtlasPtr atlas = SpriteConversionMgr::GetUIAtlas(path);
    const int frame = atlas ? FirstFrameOf(*atlas->sprites, name) : -1;
    if (frame < 0) {
        DBG::Log("A window can't show {0}: {1} has no such picture", DBG::WARN, DBG::System, name, path);
        return false;
    }
    destination.SetAtlas(atlas);
    // The widget gets the name of the frame, not the name that was asked for, which may be a
    // clip's.
    destination.SetSpriteName(atlas->sprites->Frame(frame).name);
    return true;
}

}  // namespace

void SpriteConversionMgr::ClearCache() {
    ConvertedAtlases().Clear();
}

bool SpriteConversionMgr::GetUISprite(const std::string& imageId, engine::Image& destination) {
    const auto image = ImageConfig::Require(imageId);
    // Require has already logged an unknown id, so null needs no message here.
    if (!image || image->type == TagEnum::static_prefab) return false;
    return ConvertSprite(image->collection, image->collectionId, destination);
}

bool SpriteConversionMgr::GetUISprite(const SpriteConfig& config, engine::Image& destination) {
    return config.HasPath() && ConvertSprite(*config.Path, config.Animation.value_or(""), destination);
}

engine::AtlasPtr SpriteConversionMgr::GetUIAtlas(const std::string& path) {
    if (const engine::AtlasPtr* known = ConvertedAtlases().Find(path)) return *known;
    engine::SpriteCollectionPtr sprites = Util::FindSprites(path);
    // A failed path isn't stored, so the next request for it searches again.
    if (!sprites) return nullptr;
    // The atlas shares the collection, so Util::UnloadUnusedSprites can't drop a unit's figure
    // while this table holds it.
    return ConvertedAtlases().Add(path, std::make_shared<engine::Atlas>(engine::Atlas{path, std::move(sprites)}));
}

void SpriteConversionMgr::CopySprite(const engine::Image& source, engine::Image& destination) {
    destination.SetAtlas(source.GetAtlas());
    destination.SetSpriteName(source.SpriteName());
}

}  // namespace game
