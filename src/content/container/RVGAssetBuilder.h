#pragma once

#include <functional>
#include <memory>
#include <string>

#include "content/container/RVGAsset.h"
#include "engine/graphics/Texture.h"

namespace engine {
class SpriteCollection;
struct Picture;
}  // namespace engine

namespace game {

// Makes the records of asset containers from pictures and atlases. For content tools: RVGBundle::BuildBundle writes
// what these give.
struct RVGAssetBuilder {
    static inline std::function<void(const std::string&)> ErrorLogger;  // none: the log
    static void LogError(const std::string& text);

    static std::unique_ptr<RVGTextureAsset> CreateTextureAsset(const std::string& name, const engine::Picture& picture,
                                                               engine::TextureOptions options);
    // The frames of one texture of a collection, as rectangles for widgets or as meshes for the world.
    static std::unique_ptr<RVGSimpleAtlasAsset> CreateSimpleAtlasAsset(const engine::SpriteCollection& atlas,
                                                                       int texture, const std::string& textureName);
    static std::unique_ptr<RVGComplexAtlasAsset> CreateComplexAtlasAsset(const engine::SpriteCollection& atlas,
                                                                         int texture, const std::string& name,
                                                                         const std::string& textureName);
    // The collection's clips; atlasNames has the complex atlas of each of its textures.
    static std::unique_ptr<RVGAnimationAsset> CreateAnimationAsset(const engine::SpriteCollection& library,
                                                                   const std::vector<std::string>& atlasNames);

    static RVGTextureAsset::TextureFilterMode GetRVGFilterMode(engine::Filter filter);
    static RVGTextureAsset::TextureWrapMode GetRVGWrapMode(engine::Wrap wrap);
};

}  // namespace game
