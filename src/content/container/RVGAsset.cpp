/*
 * Reads and writes the records of an asset container in binary form. Create picks the class by the
 * type, names the record and lets it load itself; only after that does it ask whether the reader
 * is still good. Load and Save of a class must treat the same fields in the same order and widths,
 * as nothing in the data marks a field. Counts come before their lists, and the loops over
 * records' parts stop as soon as the reader is no longer good.
 */
#include "content/container/RVGAsset.h"

#include <cmath>

#include "content/container/RVGAssetBuilder.h"
#include "content/container/RVGStream.h"
#include "core/log/DBG.h"

namespace game {
namespace {

// Pixels are stored in square blocks of blockWidth pixels a side; plain formats have blocks of one
// pixel. Zero bits mark a format that isn't read, for which CalculateSize gives 0.
struct RVGPixelLayout {
    int bitsPerPixel = 0, blockWidth = 0;
};

// By RVGTextureAsset::TextureFormat. The two ATC formats are gone.
constexpr RVGPixelLayout RVG_PIXEL_LAYOUTS[] = {{32, 1}, {24, 1}, {16, 1}, {8, 1}, {4, 4}, {4, 4}, {8, 4},
                                                {},      {},      {2, 8},  {2, 8}, {4, 8}, {4, 8}};

template <class Record>
std::unique_ptr<RVGAsset> MakeRecord() {
    return std::make_unique<Record>();
}

}  // namespace

std::unique_ptr<RVGAsset> RVGAsset::Create(std::string name, AssetType type, RVGReader& input) {
    std::unique_ptr<RVGAsset> asset;
    switch (type) {
        case AssetType::Texture:
            asset = MakeRecord<RVGTextureAsset>();
            break;
        case AssetType::SimpleAtlas:
            asset = MakeRecord<RVGSimpleAtlasAsset>();
            break;
        case AssetType::ComplexAtlas:
            asset = MakeRecord<RVGComplexAtlasAsset>();
            break;
        case AssetType::Animation:
            asset = MakeRecord<RVGAnimationAsset>();
            break;
        // Binary has a place in the enum but no record class, so it ends here too.
        default:
            DBG::Log("Tried to create RVGAsset of unknown type", DBG::ERROR);
            return nullptr;
    }
    // Set before Load, whose messages quote the name.
    asset->Name = std::move(name);
    if (!asset->Load(input)) return nullptr;
    // Load may return true for a record that was cut short, since its loops just stop, so this
    // test is what rejects such a record.
    if (input.IsGood()) return asset;
    DBG::Log("The asset \"{0}\" goes on beyond its container's end", DBG::ERROR, DBG::Main, asset->Name);
    return nullptr;
}

// Adds up all levels, each half as wide and high as the one before, counting partial blocks as
// whole. ETC_RGB4 at 10 by 6 pixels with two levels: level 0 has 3 by 2 blocks of 64 bits, so 48
// bytes; level 1 is 5 by 3 pixels, so 2 by 1 blocks and 16 bytes; 64 in all. No levels, or a side
// of 0 pixels, also gives 0.
size_t RVGTextureAsset::CalculateSize() const {
    const auto format = static_cast<size_t>(Format);
    if (format >= std::size(RVG_PIXEL_LAYOUTS)) return 0;
    const auto [bits, block] = RVG_PIXEL_LAYOUTS[format];
    if (bits == 0) return 0;
    size_t size = 0;
    for (int level = 0; level < MipLevels; ++level) {
        const float scale = std::ldexp(1.0f, level);
        // Rounds up only once, at the end, so a small level still takes a whole block: 1 pixel at
        // level 2 is 0.25, which becomes 1.
        const auto blocks = [&](uint16_t pixels) {
            return static_cast<size_t>(std::ceil(static_cast<float>(pixels) / scale / static_cast<float>(block)));
        };
        size += static_cast<size_t>(bits * block * block) * blocks(Width) * blocks(Height) / 8;
    }
    return size;
}

bool RVGTextureAsset::Load(RVGReader& input) {
    Width = input.Read<uint16_t>();
    Height = input.Read<uint16_t>();
    MipLevels = input.Read<uint8_t>();
    Format = input.Read<TextureFormat>();
    WrapMode = input.Read<TextureWrapMode>();
    FilterMode = input.Read<TextureFilterMode>();
    // The record doesn't store the length of its pixels. It follows from the size, levels and
    // format, so these must be read first.
    const size_t size = CalculateSize();
    if (size == 0) {
        DBG::Log("Encountered unknown format while loading RVGTextureAsset", DBG::ERROR);
        return false;
    }
    if (size > NATIVE_BUFFER_CAPACITY) {
        DBG::Log("Texture is too large to fit in native buffer: \"{0}\" has {1} bytes", DBG::ERROR, DBG::Main, Name,
                 size);
        return false;
    }
    Data = input.ReadList<uint8_t>(static_cast<int64_t>(size));
    return true;
}

bool RVGTextureAsset::Save(RVGWriter& output) const {
    output.Write(Width);
    output.Write(Height);
    output.Write(MipLevels);
    output.Write(Format);
    output.Write(WrapMode);
    output.Write(FilterMode);
    // Load derives the length from the header alone, so pixels of another length would shift
    // everything after them. The header is already written by now, and a false result leaves it in
    // the output.
    if (CalculateSize() != Data.size()) {
        RVGAssetBuilder::LogError("Unable to save RVGTextureAsset due to invalid data size");
        return false;
    }
    output.Write(std::string_view(reinterpret_cast<const char*>(Data.data()), Data.size()));
    return true;
}

bool RVGSimpleAtlasAsset::Load(RVGReader& input) {
    const int count = input.Read<uint16_t>();
    TextureName = input.ReadShortText();
    ShaderName = input.ReadShortText();
    Width = input.Read<uint16_t>();
    Height = input.Read<uint16_t>();
    for (int i = 0; i < count && input.IsGood(); ++i) {
        Sprite& sprite = Sprites.emplace_back();
        sprite.Name = input.ReadShortText();
        for (Vector4* value : {&sprite.Rect, &sprite.Border, &sprite.Padding}) *value = input.Read<Vector4>();
    }
    return true;
}

bool RVGSimpleAtlasAsset::Save(RVGWriter& output) const {
    output.Write(static_cast<uint16_t>(Sprites.size()));
    output.WriteShortText(TextureName);
    output.WriteShortText(ShaderName);
    output.Write(Width);
    output.Write(Height);
    for (const Sprite& sprite : Sprites) {
        output.WriteShortText(sprite.Name);
        for (const Vector4* value : {&sprite.Rect, &sprite.Border, &sprite.Padding})
            for (const float number : *value) output.Write(number);
    }
    return true;
}

bool RVGComplexAtlasAsset::Load(RVGReader& input) {
    const int count = input.Read<uint16_t>();
    TextureName = input.ReadShortText();
    ShaderName = input.ReadShortText();
    for (int i = 0; i < count && input.IsGood(); ++i) {
        Sprite& sprite = Sprites.emplace_back();
        // The number of vertices stands before the name and serves both lists.
        const auto vertices = input.Read<int32_t>();
        sprite.Name = input.ReadShortText();
        sprite.Positions = input.ReadList<engine::Vector2>(vertices);
        sprite.UVs = input.ReadList<engine::Vector2>(vertices);
    }
    return true;
}

bool RVGComplexAtlasAsset::Save(RVGWriter& output) const {
    output.Write(static_cast<uint16_t>(Sprites.size()));
    output.WriteShortText(TextureName);
    output.WriteShortText(ShaderName);
    for (const Sprite& sprite : Sprites) {
        // One count is written for both lists, so they must be equally long. Sprites before this
        // one are already in the output when the test fails.
        if (sprite.UVs.size() != sprite.Positions.size()) {
            RVGAssetBuilder::LogError("Unable to save RVGAtlasAsset due to invalid data size");
            return false;
        }
        output.Write(static_cast<int32_t>(sprite.Positions.size()));
        output.WriteShortText(sprite.Name);
        for (const auto* list : {&sprite.Positions, &sprite.UVs}) {
            for (const engine::Vector2& point : *list) {
                output.Write(point.x);
                output.Write(point.y);
            }
        }
    }
    return true;
}

bool RVGAnimationAsset::Load(RVGReader& input) {
    // SpriteNames and AtlasNames run in parallel: entry i of both describes frame i, and the
    // numbers in a clip's Frames are such positions.
    const int frames = input.Read<uint16_t>();
    for (int i = 0; i < frames && input.IsGood(); ++i) {
        SpriteNames.push_back(input.ReadShortText());
        AtlasNames.push_back(input.ReadShortText());
    }
    const int clips = input.Read<uint16_t>();
    for (int i = 0; i < clips && input.IsGood(); ++i) {
        Clip& clip = Clips.emplace_back();
        clip.Name = input.ReadShortText();
        clip.Framerate = input.Read<float>();
        clip.WrapMode = input.Read<uint8_t>();
        clip.Frames = input.ReadList<uint16_t>(input.Read<uint16_t>());
    }
    return true;
}

bool RVGAnimationAsset::Save(RVGWriter& output) const {
    // Tested before anything is written, so a failure leaves the output as it was.
    if (AtlasNames.size() != SpriteNames.size()) {
        RVGAssetBuilder::LogError("Unable to save RVGAnimationAsset due to invalid data size");
        return false;
    }
    output.Write(static_cast<uint16_t>(SpriteNames.size()));
    for (size_t i = 0; i < SpriteNames.size(); ++i) {
        output.WriteShortText(SpriteNames[i]);
        output.WriteShortText(AtlasNames[i]);
    }
    output.Write(static_cast<uint16_t>(Clips.size()));
    for (const Clip& clip : Clips) {
        output.WriteShortText(clip.Name);
        output.Write(clip.Framerate);
        output.Write(clip.WrapMode);
        output.Write(static_cast<uint16_t>(clip.Frames.size()));
        for (const uint16_t frame : clip.Frames) output.Write(frame);
    }
    return true;
}

}  // namespace game
