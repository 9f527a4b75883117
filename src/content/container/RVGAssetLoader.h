#pragma once

#include <map>
#include <memory>
#include <string>
#include <string_view>
#include <typeindex>

#include "content/container/RVGBundle.h"
#include "engine/Assets.h"

namespace engine {
class SpriteCollection;
}  // namespace engine

namespace game {

// The assets of one container, for the engine:
//
//   Texture            a texture
//   SpriteCollection   an animation, with the sprites that it needs; else a complex atlas; else a simple one
//
// Each is built when it is first asked for, and then shared; so is what it needs from the same container. Whoever holds
// one keeps it, whatever is unloaded here. Main thread only.
class RVGAssetLoader final : public engine::AssetSource {
  public:
    using AssetType = RVGAsset::AssetType;

    static std::shared_ptr<RVGAssetLoader> Open(const std::string& path);  // nothing, logged, for anything else
    explicit RVGAssetLoader(RVGBundle bundle) : m_bundle(std::move(bundle)) {}

    // The next load builds it anew. Whoever holds the old one owns it from now on.
    void Unload(std::string_view name, AssetType type);
    void UnloadAll() { m_objects.clear(); }

  private:
    bool Has(const std::string&) const override { return false; }
    bool Read(const std::string&, std::vector<uint8_t>&) const override { return false; }
    std::shared_ptr<void> Make(std::type_index kind, std::string_view name) override;

    std::shared_ptr<void> LoadObject(std::string_view name, AssetType type);
    std::shared_ptr<void> BuildObject(const RVGAsset& record);
    std::shared_ptr<engine::Texture> BuildTexture(const RVGTextureAsset& record);
    std::shared_ptr<engine::SpriteCollection> BuildUIAtlas(const RVGSimpleAtlasAsset& record);
    std::shared_ptr<engine::SpriteCollection> BuildKit2dCollection(const RVGComplexAtlasAsset& record);
    std::shared_ptr<engine::SpriteCollection> BuildKit2dAnimation(const RVGAnimationAsset& record);
    std::shared_ptr<engine::Texture> NeedTexture(const RVGAsset& record, const std::string& name,
                                                 std::string_view shader);
    std::unique_ptr<RVGAsset> LoadSeparateAlpha(const RVGAsset& atlas, std::string textureName) const;

    RVGBundle m_bundle;
    std::map<int32_t, std::shared_ptr<void>> m_objects;  // by the place in the container
};

}  // namespace game
