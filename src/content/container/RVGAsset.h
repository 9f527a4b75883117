#pragma once

#include <array>
#include <cstdint>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "engine/Math.h"

namespace game {

class RVGReader;
class RVGWriter;

// One record of an asset container (see content/container/RVGBundle.h), as plain data.
class RVGAsset {
  public:
    enum class AssetType : int32_t { Binary, Texture, SimpleAtlas, ComplexAtlas, Animation };

    virtual ~RVGAsset() = default;
    // Reads the record at the reader's position. Logs and returns null if it is invalid.
    static std::unique_ptr<RVGAsset> Create(std::string name, AssetType type, RVGReader& input);

    virtual bool Load(RVGReader& input) = 0;
    virtual bool Save(RVGWriter& output) const = 0;  // false, with a message, when its parts don't fit together

    std::string Name;
    const AssetType Type;

  protected:
    explicit RVGAsset(AssetType type) : Type(type) {}
};

// Raw pixels: all levels, the largest first, in the engine's order of rows.
class RVGTextureAsset final : public RVGAsset {
  public:
    static constexpr size_t NATIVE_BUFFER_CAPACITY = 5592453;  // the most bytes that a texture may have
    enum class TextureFormat : uint8_t {
        RGBA32,
        RGB24,
        RGBA16,
        A8,
        ETC_RGB4,
        DXT1_RGB4,
        DXT5_RGBA8,
        ATC_RGB4,
        ATC_RGBA8,
        PVRTC_RGB2,
        PVRTC_RGBA2,
        PVRTC_RGB4,
        PVRTC_RGBA4,
    };
    enum class TextureWrapMode : uint8_t { Clamp, Repeat };
    enum class TextureFilterMode : uint8_t { Bilinear, Trilinear, Point };

    RVGTextureAsset() : RVGAsset(AssetType::Texture) {}
    bool Load(RVGReader& input) override;
    bool Save(RVGWriter& output) const override;
    size_t CalculateSize() const;  // of the pixels; 0 for a format that nobody reads

    uint16_t Width = 0, Height = 0;
    uint8_t MipLevels = 1;
    TextureFormat Format{};
    TextureWrapMode WrapMode{};
    TextureFilterMode FilterMode{};
    std::vector<uint8_t> Data;
};

// Rectangles for the interface. All numbers are parts of the texture's width and height: left, top, right, bottom.
class RVGSimpleAtlasAsset final : public RVGAsset {
  public:
    using Vector4 = std::array<float, 4>;
    struct Sprite {
        std::string Name;
        Vector4 Rect{}, Border{}, Padding{};
    };
    RVGSimpleAtlasAsset() : RVGAsset(AssetType::SimpleAtlas) {}
    bool Load(RVGReader& input) override;
    bool Save(RVGWriter& output) const override;

    std::string TextureName, ShaderName;
    uint16_t Width = 0, Height = 0;  // of the texture, in pixels
    std::vector<Sprite> Sprites;
};

// Meshes for the world.
class RVGComplexAtlasAsset final : public RVGAsset {
  public:
    struct Sprite {
        std::string Name;
        std::vector<engine::Vector2> Positions, UVs;
    };
    RVGComplexAtlasAsset() : RVGAsset(AssetType::ComplexAtlas) {}
    bool Load(RVGReader& input) override;
    bool Save(RVGWriter& output) const override;

    std::string TextureName, ShaderName;
    std::vector<Sprite> Sprites;
};

// Clips over the sprites of complex atlases.
class RVGAnimationAsset final : public RVGAsset {
  public:
    struct Clip {
        std::string Name;
        float Framerate = 0;
        uint8_t WrapMode = 0;  // as engine::WrapMode
        std::vector<uint16_t> Frames;
    };
    RVGAnimationAsset() : RVGAsset(AssetType::Animation) {}
    bool Load(RVGReader& input) override;
    bool Save(RVGWriter& output) const override;

    std::vector<std::string> SpriteNames, AtlasNames;  // of each frame
    std::vector<Clip> Clips;
};

}  // namespace game
