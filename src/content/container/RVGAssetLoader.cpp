/*
 * Turns the records of one container into engine textures and sprite collections on demand. Make
 * picks the entry, LoadObject returns the shared object or has BuildObject build it, and the
 * finished object goes into m_objects under the entry's place. Builders call back for what they
 * need: an animation loads complex atlases through LoadObject, and atlases get their texture
 * through NeedTexture, which may join colours with a separate alpha. A failed build gives null and
 * isn't stored, so the next request tries again.
 */
#include "content/container/RVGAssetLoader.h"

#include <algorithm>
#include <cmath>
#include <optional>

#include "content/bundles/UtilShaders.h"
#include "core/log/DBG.h"
#include "engine/graphics/PixelFormats.h"
#include "engine/graphics/SpriteCollection.h"
#include "engine/graphics/Texture.h"

namespace game {
namespace {

// A sprite 64 pixels wide measures 32 interface units. The frame rate is the highest that a clip
// may have, itself included.
constexpr float PIXELS_PER_INTERFACE_UNIT = 2, MOST_FRAMES_PER_SECOND = 1000;
constexpr const char* SEPARATE_ALPHA = "_SeparateAlpha";  // ends the names of such shaders and textures

// The formats that this engine supports. The others are for other devices.
std::optional<engine::PixelFormat> GetEngineFormat(RVGTextureAsset::TextureFormat format) {
    using From = RVGTextureAsset::TextureFormat;
    using To = engine::PixelFormat;
    // A format without a row here gives no texture and no pixels. A new row needs a format that
    // both Texture::FromPixels and DecodePixels can take.
    constexpr std::pair<From, To> FORMATS[] = {{From::RGBA32, To::RGBA32},  {From::RGB24, To::RGB24},
                                               {From::RGBA16, To::RGBA16},  {From::A8, To::A8},
                                               {From::DXT1_RGB4, To::DXT1}, {From::DXT5_RGBA8, To::DXT5}};
    for (const auto& [from, to] : FORMATS)
        if (from == format) return to;
    return std::nullopt;
}

engine::TextureOptions GetEngineOptions(const RVGTextureAsset& record) {
    using Mode = RVGTextureAsset::TextureFilterMode;
    // Bilinear and Clamp also take in any mode that isn't named here.
    return {record.FilterMode == Mode::Point       ? engine::Filter::Point
            : record.FilterMode == Mode::Trilinear ? engine::Filter::Trilinear
                                                   : engine::Filter::Bilinear,
            record.WrapMode == RVGTextureAsset::TextureWrapMode::Repeat ? engine::Wrap::Repeat : engine::Wrap::Clamp};
}

// JoinAlpha counts on four bytes a pixel here, whatever the format of the record. Empty when the
// format isn't supported.
std::vector<uint8_t> PixelsOf(const RVGTextureAsset& record) {
    const auto format = GetEngineFormat(record.Format);
    return format ? engine::DecodePixels(*format, record.Width, record.Height, record.Data) : std::vector<uint8_t>();
}

// Some formats have no alpha: it comes as a second texture, of any size, which is grey or has nothing but alpha. The
// engine draws from one texture.
engine::TexturePtr JoinAlpha(const RVGTextureAsset& colours, const RVGTextureAsset& alpha) {
    std::vector<uint8_t> pixels = PixelsOf(colours);
    const std::vector<uint8_t> mask = PixelsOf(alpha);
    if (pixels.empty() || mask.empty()) return nullptr;
    // The mask lies in the fourth byte for A8. Grey has the same value in each colour channel, so
    // the first byte does for the rest.
    const size_t channel = alpha.Format == RVGTextureAsset::TextureFormat::A8 ? 3 : 0;
    for (size_t y = 0; y < colours.Height; ++y) {
        // Takes the nearest mask row, rounded down. The division must come before the last
        // product, or the result wouldn't be the start of a row: with a mask of 2 by 2 over 4 rows
        // of colours, y = 3 gives 3 * 2 / 4 = 1, times 2 = 2, where mask row 1 starts.
        const size_t maskRow = y * alpha.Height / colours.Height * alpha.Width;
        for (size_t x = 0; x < colours.Width; ++x)
            pixels[(y * colours.Width + x) * 4 + 3] = mask[(maskRow + x * alpha.Width / colours.Width) * 4 + channel];
    }
    // The pixels are decoded by now, so the format is RGBA32 even if the colours came as DXT1.
    // Filter and wrap follow the colours; those of the alpha are ignored.
    return engine::Texture::FromPixels(colours.Width, colours.Height, engine::PixelFormat::RGBA32, pixels,
                                       GetEngineOptions(colours));
}

// Whole pixels, as widgets have them.
engine::SpriteFrame MakeInterfaceFrame(const RVGSimpleAtlasAsset::Sprite& sprite, float width, float height) {
    const auto pixels = [&](const RVGSimpleAtlasAsset::Vector4& parts) {
        return RVGSimpleAtlasAsset::Vector4{std::trunc(parts[0] * width), std::trunc(parts[1] * height),
                                            std::trunc(parts[2] * width), std::trunc(parts[3] * height)};
    };
    const auto [left, top, right, bottom] = pixels(sprite.Rect);
    const auto border = pixels(sprite.Border), padding = pixels(sprite.Padding);
    constexpr float SCALE = 1 / PIXELS_PER_INTERFACE_UNIT;
    engine::SpriteFrame frame;
    frame.name = sprite.Name;
    // The engine counts v from the bottom, so the lower edge becomes the origin: a bottom of 128
    // in a height of 128 gives 0.
    frame.uv = {left / width, 1 - bottom / height, (right - left) / width, (bottom - top) / height};
    // The full size includes the padding, the transparent margin that isn't in the atlas; uv
    // leaves it out.
    frame.pixels = {right - left + padding[0] + padding[2], bottom - top + padding[1] + padding[3]};
    frame.size = frame.pixels * SCALE;
    // Placed from the middle of the padded size. A left padding of 4 pixels beside 64 drawn ones
    // gives a size of 34 units and a left edge of 2 - 17 = -15. The bottom padding, index 3,
    // counts for y because y grows upwards here.
    frame.area = {padding[0] * SCALE - frame.size.x / 2, padding[3] * SCALE - frame.size.y / 2, (right - left) * SCALE,
                  (bottom - top) * SCALE};
    // The frame wants left, bottom, right, top, so the second and fourth values change places.
    frame.border[0] = border[0] * SCALE;
    frame.border[1] = border[3] * SCALE;
    frame.border[2] = border[2] * SCALE;
    frame.border[3] = border[1] * SCALE;
    return frame;
}

// The smallest upright rectangle around the points, in whatever order they come: (1, 2), (4, 0)
// and (3, 5) give {1, 0, 3, 5}. Starting from the first point rather than from 0 keeps it right
// for points that are all negative or all positive.
engine::Rect BoundsOf(const std::vector<engine::Vector2>& points) {
    if (points.empty()) return {};
    engine::Vector2 low = points[0], high = points[0];
    for (const engine::Vector2& point : points) {
        low = {std::min(low.x, point.x), std::min(low.y, point.y)};
        high = {std::max(high.x, point.x), std::max(high.y, point.y)};
    }
    return {low.x, low.y, high.x - low.x, high.y - low.y};
}

}  // namespace

std::shared_ptr<RVGAssetLoader> RVGAssetLoader::Open(const std::string& path) {
    auto bundle = RVGBundle::FromFile(path);
    return bundle ? std::make_shared<RVGAssetLoader>(std::move(*bundle)) : nullptr;
}

std::shared_ptr<void> RVGAssetLoader::Make(std::type_index kind, std::string_view name) {
    if (kind == typeid(engine::Texture)) return LoadObject(name, AssetType::Texture);
    if (kind != typeid(engine::SpriteCollection)) return nullptr;
    // The order decides when entries of different types share a name: an animation hides the
    // atlases. The first entry found is final, so if it can't be built the result is null and no
    // other type is tried.
    for (const AssetType type : {AssetType::Animation, AssetType::ComplexAtlas, AssetType::SimpleAtlas})
        if (m_bundle.Find(name, type) != -1) return LoadObject(name, type);
    return nullptr;
}

void RVGAssetLoader::Unload(std::string_view name, AssetType type) {
    // An unknown name gives -1, which is never a key, so nothing happens. Collections already
    // built from a texture stay in the map and go on using the old one; they need unloading too if
    // they are to get the new one.
    m_objects.erase(m_bundle.Find(name, type));
}

// The place in the container stands for name and type together, so a texture and an atlas of one
// name don't collide. The result has lost its type: a caller may cast it back only to what
// BuildObject makes for the type it asked for.
std::shared_ptr<void> RVGAssetLoader::LoadObject(std::string_view name, AssetType type) {
    const int32_t index = m_bundle.Find(name, type);
    if (const auto known = m_objects.find(index); known != m_objects.end()) return known->second;
    const std::unique_ptr<RVGAsset> record = m_bundle.LoadAsset(index);
    std::shared_ptr<void> object = record ? BuildObject(*record) : nullptr;
    // Stored after building, since BuildObject may itself come back here and add the textures and
    // atlases that it needs.
    if (object) m_objects[index] = object;
    return object;
}

// The casts rely on each record's Type matching its class. Binary records have no engine object
// and give null.
std::shared_ptr<void> RVGAssetLoader::BuildObject(const RVGAsset& record) {
    switch (record.Type) {
        case AssetType::Texture:
            return BuildTexture(static_cast<const RVGTextureAsset&>(record));
        case AssetType::SimpleAtlas:
            return BuildUIAtlas(static_cast<const RVGSimpleAtlasAsset&>(record));
        case AssetType::ComplexAtlas:
            return BuildKit2dCollection(static_cast<const RVGComplexAtlasAsset&>(record));
        case AssetType::Animation:
            return BuildKit2dAnimation(static_cast<const RVGAnimationAsset&>(record));
        case AssetType::Binary:
            break;
    }
    return nullptr;
}

// The bytes go to the engine in their own format, without the decoding that JoinAlpha needs.
engine::TexturePtr RVGAssetLoader::BuildTexture(const RVGTextureAsset& record) {
    const auto format = GetEngineFormat(record.Format);
    if (!format) {
        DBG::Log("The texture \"{0}\" is made for other devices", DBG::ERROR, DBG::Main, record.Name);
        return nullptr;
    }
    // The engine makes the smaller levels itself.
    return engine::Texture::FromPixels(record.Width, record.Height, *format, record.Data, GetEngineOptions(record));
}

std::unique_ptr<RVGAsset> RVGAssetLoader::LoadSeparateAlpha(const RVGAsset& atlas, std::string textureName) const {
    // A complex atlas first tries one alpha texture under a fixed name, and turns to the name of
    // its own texture when the container has none.
    if (atlas.Type == AssetType::ComplexAtlas)
        if (auto shared = m_bundle.LoadAsset("atlas0_SeparateAlpha", AssetType::Texture)) return shared;
    // Takes out every "_SD", so "hero_SD" looks for "hero_SeparateAlpha". The name is a copy;
    // NeedTexture still loads the colours under the full name.
    for (size_t at; (at = textureName.find("_SD")) != textureName.npos;) textureName.erase(at, 3);
    return m_bundle.LoadAsset(textureName + SEPARATE_ALPHA, AssetType::Texture);
}

engine::TexturePtr RVGAssetLoader::NeedTexture(const RVGAsset& record, const std::string& name,
                                               std::string_view shader) {
    engine::TexturePtr texture;
    // A joined texture doesn't enter m_objects: it belongs to the atlas that asked, and another
    // atlas with the same texture name joins its own.
    if (const auto alpha = shader.ends_with(SEPARATE_ALPHA) ? LoadSeparateAlpha(record, name) : nullptr)
        if (const auto colours = m_bundle.LoadAsset(name, AssetType::Texture))
            texture = JoinAlpha(static_cast<RVGTextureAsset&>(*colours), static_cast<RVGTextureAsset&>(*alpha));
    // Reached for other shaders, and also when the alpha or the colours are missing or can't be
    // decoded. The atlas then draws with the plain texture, which is shared through m_objects.
    if (!texture) texture = std::static_pointer_cast<engine::Texture>(LoadObject(name, AssetType::Texture));
    if (!texture)
        DBG::Log("\"{0}\" needs the texture \"{1}\", which its container lacks", DBG::ERROR, DBG::Main, record.Name,
                 name);
    return texture;
}

std::shared_ptr<engine::SpriteCollection> RVGAssetLoader::BuildUIAtlas(const RVGSimpleAtlasAsset& record) {
    const engine::TexturePtr texture = NeedTexture(record, record.TextureName, record.ShaderName);
    // MakeInterfaceFrame divides by the record's width and height.
    if (!texture || record.Width == 0 || record.Height == 0) return nullptr;
    Util::ReassignShader(record.Name, record.ShaderName);  // the interface draws all alike
    std::vector<engine::SpriteFrame> frames;
    for (const auto& sprite : record.Sprites) frames.push_back(MakeInterfaceFrame(sprite, record.Width, record.Height));
    return std::make_shared<engine::SpriteCollection>(record.Name, std::vector{texture}, std::move(frames),
                                                      std::vector<engine::SpriteClip>());
}

std::shared_ptr<engine::SpriteCollection> RVGAssetLoader::BuildKit2dCollection(const RVGComplexAtlasAsset& record) {
    const engine::TexturePtr texture = NeedTexture(record, record.TextureName, record.ShaderName);
    if (!texture) return nullptr;
    // The answer is one for the whole atlas, so every frame gets the same.
    const bool isAdditive = Util::ReassignShader(record.Name, record.ShaderName);
    std::vector<engine::SpriteFrame> frames;
    for (const auto& sprite : record.Sprites) {
        engine::SpriteFrame& frame = frames.emplace_back();
        frame.isAdditive = isAdditive;
        frame.name = sprite.Name;
        // Positions are taken as they are, without the interface scale. Only the bounds of the
        // mesh are kept, so each sprite is drawn as a rectangle.
        frame.area = BoundsOf(sprite.Positions);
        frame.uv = BoundsOf(sprite.UVs);
        frame.size = {frame.area.width, frame.area.height};
        // A uv width of 0.25 in a texture 512 wide makes 128 pixels.
        frame.pixels = {frame.uv.width * static_cast<float>(texture->Width()),
                        frame.uv.height * static_cast<float>(texture->Height())};
    }
    return std::make_shared<engine::SpriteCollection>(record.Name, std::vector{texture}, std::move(frames),
                                                      std::vector<engine::SpriteClip>());
}

// A collection of the frames that the clips show, out of all atlases.
std::shared_ptr<engine::SpriteCollection> RVGAssetLoader::BuildKit2dAnimation(const RVGAnimationAsset& record) {
    std::vector<engine::TexturePtr> textures;
    std::vector<engine::SpriteFrame> frames;
    // Names run in parallel: sprite i comes from atlas i, so AtlasNames must be no shorter than
    // SpriteNames. One missing atlas fails the whole animation.
    for (size_t i = 0; i < record.SpriteNames.size(); ++i) {
        const auto atlas = std::static_pointer_cast<engine::SpriteCollection>(
            LoadObject(record.AtlasNames[i], AssetType::ComplexAtlas));
        if (!atlas || atlas->FrameCount() == 0) {
            DBG::Log("\"{0}\" needs the atlas \"{1}\", which its container lacks", DBG::ERROR, DBG::Main, record.Name,
                     record.AtlasNames[i]);
            return nullptr;
        }
        // An unknown sprite is replaced by the atlas's first frame instead of being left out,
        // because clips refer to frames by place. The check above makes sure that there is a first
        // one. It's a copy, so the shared atlas keeps its own texture number.
        engine::SpriteFrame frame = atlas->Frame(std::max(atlas->FindFrame(record.SpriteNames[i]), 0));
        // Must be asked before frame.texture changes: until then the number counts in the atlas's
        // list, afterwards in this collection's.
        const engine::TexturePtr& texture = atlas->TextureOf(frame);
        const auto known = std::ranges::find(textures, texture);
        // For a new texture this is the current size, the place that push_back then fills. Atlases
        // A, B, A give 0, 1, 0 and two textures.
        frame.texture = static_cast<int>(known - textures.begin());
        if (known == textures.end()) textures.push_back(texture);
        frames.push_back(std::move(frame));
    }
    std::vector<engine::SpriteClip> clips;
    for (const auto& saved : record.Clips) {
        // Checked before the cast to WrapMode and before anything uses the frame numbers as
        // indices. A rate of 0 and a clip without frames pass.
        const bool isSound = std::ranges::all_of(saved.Frames, [&](size_t frame) { return frame < frames.size(); }) &&
                             saved.WrapMode <= static_cast<uint8_t>(engine::WrapMode::Single) && saved.Framerate >= 0 &&
                             saved.Framerate <= MOST_FRAMES_PER_SECOND;
        if (!isSound) {
            DBG::Log("The clip \"{0}\" of \"{1}\" is damaged", DBG::ERROR, DBG::Main, saved.Name, record.Name);
            // Leaves out this clip alone, so later ones move up: if the second of three is
            // damaged, the third gets index 1.
            continue;
        }
        clips.push_back({saved.Name,
                         {saved.Frames.begin(), saved.Frames.end()},
                         saved.Framerate,
                         0,
                         static_cast<engine::WrapMode>(saved.WrapMode)});
    }
    return std::make_shared<engine::SpriteCollection>(record.Name, std::move(textures), std::move(frames),
                                                      std::move(clips));
}

}  // namespace game
