/*
 * Converts pictures and sprite collections into the container records that the Save methods write.
 * An atlas record covers one texture of a collection: its builder walks all frames and keeps those
 * on that texture. Interface sprites become rectangles in fractions of the texture, world sprites
 * meshes with four corners. CreateAnimationAsset refers to frames by sprite name and atlas name,
 * so the names passed to it must be those given to the complex atlases.
 */
#include "content/container/RVGAssetBuilder.h"

#include "core/collections/SmallerDictionary.h"
#include "core/log/DBG.h"
#include "engine/graphics/Picture.h"
#include "engine/graphics/SpriteCollection.h"

namespace game {
namespace {

// The borders of frames come in units that each span this many pixels of the texture.
constexpr float UI_PIXELS_PER_UNIT = 2;

// Turns the vertical axis over, because uv counts from the bottom and the record from the top: y
// 0.5 with a height of 0.25 gives top 0.25 and bottom 0.5. The border is reordered to left, top,
// right, bottom; 8 units on a texture 256 pixels wide become 8 * 2 / 256 = 0.0625. Padding stays
// zero.
RVGSimpleAtlasAsset::Sprite MakeInterfaceSprite(const engine::SpriteFrame& frame, float width, float height) {
    const engine::Rect& uv = frame.uv;  // from the lower left corner
    const auto& border = frame.border;  // left, bottom, right, top
    const float perX = UI_PIXELS_PER_UNIT / width, perY = UI_PIXELS_PER_UNIT / height;
    return {frame.name,
            {uv.x, 1 - uv.YMax(), uv.XMax(), 1 - uv.y},
            {border[0] * perX, border[3] * perY, border[2] * perX, border[1] * perY},
            {}};
}

// Positions and UVs list the corners in the same order, so entry i of both belongs to one vertex.
RVGComplexAtlasAsset::Sprite MakeWorldSprite(const engine::SpriteFrame& frame) {
    const auto corners = [](const engine::Rect& rect) {
        return std::vector<engine::Vector2>{
            {rect.x, rect.y}, {rect.XMax(), rect.y}, {rect.XMax(), rect.YMax()}, {rect.x, rect.YMax()}};
    };
    return {frame.name, corners(frame.area), corners(frame.uv)};
}

}  // namespace

// The Save methods of the records report here too, so a tool that sets ErrorLogger also gets their
// messages.
void RVGAssetBuilder::LogError(const std::string& text) {
    if (ErrorLogger)
        ErrorLogger(text);
    else
        DBG::Log(text, DBG::ERROR);
}

RVGTextureAsset::TextureFilterMode RVGAssetBuilder::GetRVGFilterMode(engine::Filter filter) {
    using Mode = RVGTextureAsset::TextureFilterMode;
    return filter == engine::Filter::Point       ? Mode::Point
           : filter == engine::Filter::Trilinear ? Mode::Trilinear
                                                 : Mode::Bilinear;
}

RVGTextureAsset::TextureWrapMode RVGAssetBuilder::GetRVGWrapMode(engine::Wrap wrap) {
    using Mode = RVGTextureAsset::TextureWrapMode;
    return wrap == engine::Wrap::Repeat ? Mode::Repeat : Mode::Clamp;
}

// Format and MipLevels keep their defaults, RGBA32 and one level, hence four bytes a pixel. A
// picture of 3 by 2 pixels gives 2 rows of 12 bytes, the 24 that CalculateSize expects. Width and
// height must fit into 16 bits.
std::unique_ptr<RVGTextureAsset> RVGAssetBuilder::CreateTextureAsset(const std::string& name,
                                                                     const engine::Picture& picture,
                                                                     engine::TextureOptions options) {
    auto asset = std::make_unique<RVGTextureAsset>();
    asset->Name = name;
    asset->Width = static_cast<uint16_t>(picture.width);
    asset->Height = static_cast<uint16_t>(picture.height);
    asset->FilterMode = GetRVGFilterMode(options.filter);
    asset->WrapMode = GetRVGWrapMode(options.wrap);
    const size_t row = static_cast<size_t>(picture.width) * 4;
    for (int y = picture.height - 1; y >= 0; --y)  // the engine's textures begin with the lowest row
        asset->Data.insert(asset->Data.end(), picture.At(0, y), picture.At(0, y) + row);
    return asset;
}

std::unique_ptr<RVGSimpleAtlasAsset> RVGAssetBuilder::CreateSimpleAtlasAsset(const engine::SpriteCollection& atlas,
                                                                             int texture,
                                                                             const std::string& textureName) {
    auto asset = std::make_unique<RVGSimpleAtlasAsset>();
    asset->Name = atlas.Name();
    asset->TextureName = textureName;
    asset->ShaderName = "Unlit/Transparent Colored";
    for (int i = 0; i < atlas.FrameCount(); ++i) {
        const engine::SpriteFrame& frame = atlas.Frame(i);
        if (frame.texture != texture) continue;
        const engine::Texture& pixels = *atlas.TextureOf(frame);
        // Set by each frame that is kept; if there is none, the size stays 0 by 0.
        asset->Width = static_cast<uint16_t>(pixels.Width());
        asset->Height = static_cast<uint16_t>(pixels.Height());
        asset->Sprites.push_back(
            MakeInterfaceSprite(frame, static_cast<float>(pixels.Width()), static_cast<float>(pixels.Height())));
    }
    return asset;
}

std::unique_ptr<RVGComplexAtlasAsset> RVGAssetBuilder::CreateComplexAtlasAsset(const engine::SpriteCollection& atlas,
                                                                               int texture, const std::string& name,
                                                                               const std::string& textureName) {
    auto asset = std::make_unique<RVGComplexAtlasAsset>();
    asset->Name = name;
    asset->TextureName = textureName;
    for (int i = 0; i < atlas.FrameCount(); ++i) {
        const engine::SpriteFrame& frame = atlas.Frame(i);
        if (frame.texture != texture) continue;
        // ReassignShader must recognise the additive name by its replacement: this one becomes
        // "Shaders/AdditiveVertexColor_ZDepth2", which contains "Additive".
        if (asset->Sprites.empty())  // an atlas has one shader, that of its first frame
            asset->ShaderName = frame.isAdditive ? "kit2d/Additive_ZDepth2" : "kit2d/BlendVertexColor";
        asset->Sprites.push_back(MakeWorldSprite(frame));
    }
    return asset;
}

std::unique_ptr<RVGAnimationAsset> RVGAssetBuilder::CreateAnimationAsset(const engine::SpriteCollection& library,
                                                                         const std::vector<std::string>& atlasNames) {
    auto asset = std::make_unique<RVGAnimationAsset>();
    asset->Name = library.Name();
    // Lets a frame enter the lists once, however often clips show it: the frames 7, 9, 7 are saved
    // as 0, 1, 0, with two entries in each list.
    SmallerDictionary<int32_t, uint16_t> places;  // in the list of frames
    const auto placeOf = [&](int id) -> uint16_t {
        const engine::SpriteFrame& frame = library.Frame(id);
        // A negative texture turns into a huge number here, so the one comparison with the size of
        // atlasNames covers it too.
        const auto texture = static_cast<size_t>(frame.texture);
        if (id < 0 || id >= library.FrameCount() || texture >= atlasNames.size()) return 0;
        if (const uint16_t* known = places.Find(id)) return *known;
        // Both lists must grow together, since Save refuses them when their lengths differ.
        asset->SpriteNames.push_back(frame.name);
        asset->AtlasNames.push_back(atlasNames[texture]);
        return places.Add(id, static_cast<uint16_t>(asset->SpriteNames.size() - 1));
    };
    for (const engine::SpriteClip& clip : library.Clips()) {
        RVGAnimationAsset::Clip& saved = asset->Clips.emplace_back();
        saved.Name = clip.name;
        saved.Framerate = clip.framesPerSecond;
        saved.WrapMode = static_cast<uint8_t>(clip.wrap);
        for (const int frame : clip.frames) saved.Frames.push_back(placeOf(frame));
    }
    return asset;
}

}  // namespace game
