/*
 * Builds sprite collections from atlas indexes in JSON that may span several pages. Load reads the
 * pages from a folder and AssetType's Read takes them from an asset source, but both pass each
 * page to one AtlasReader and end with its Finish. The reader gathers textures, frames and clips
 * across the pages, so pages must come in order: a clip can name only frames that were read before
 * it. One bad page gives up the whole atlas, and Finish then returns an empty collection.
 */
#include "engine/graphics/SpriteCollection.h"

#include <rapidjson/document.h>
#include <rapidjson/error/en.h>

#include <filesystem>
#include <functional>
#include <span>

#include "engine/Files.h"
#include "engine/Report.h"
#include "engine/graphics/TextureLoading.h"

namespace engine {
namespace {

// Holds what the pages read so far have given. A frame's id is its place in `frames`, and its
// texture is a place in `textures`, both counted over all pages.
struct AtlasReader {
    std::vector<TexturePtr> textures;
    std::vector<SpriteFrame> frames;
    std::vector<SpriteClip> clips;
    std::unordered_map<std::string, int> frameIds;
    int pages = 0;
    std::string path;
    std::string problem;

    using Value = rapidjson::Value;

    static float Number(const Value& entry, const char* key, float fallback = 0) {
        const auto found = entry.FindMember(key);
        return found != entry.MemberEnd() && found->value.IsNumber() ? found->value.GetFloat() : fallback;
    }
    static std::string Text(const Value& entry, const char* key) {
        const auto found = entry.FindMember(key);
        return found != entry.MemberEnd() && found->value.IsString() ? found->value.GetString() : "";
    }
    // A missing or mistyped list becomes a shared empty array, so callers can loop over the result
    // without a check. It is static because a reference to it is returned.
    static const Value& List(const Value& entry, const char* key) {
        static const Value none(rapidjson::kArrayType);
        const auto found = entry.FindMember(key);
        return found != entry.MemberEnd() && found->value.IsArray() ? found->value : none;
    }

    // Loads a page's texture by its name, from the folder of the index.
    using TextureLoader = std::function<TexturePtr(const std::string& name)>;

    bool ReadPage(const std::string& indexPath, std::string_view text, const TextureLoader& loadTexture) {
        // Finish names this path when it reports a problem.
        path = indexPath;
        rapidjson::Document page;
        page.Parse(text.data(), text.size());
        if (page.HasParseError() || !page.IsObject()) {
            problem = page.HasParseError() ? rapidjson::GetParseError_En(page.GetParseError()) : "expected an object";
            return false;
        }
        const float scale = Number(page, "pixelsPerUnit", 1);
        // Texture numbers in an index count from the page's own first texture. If page 1 brought
        // two textures, `first` is 2 on page 2, and its texture 1 is number 3 in the collection.
        const size_t first = textures.size();
        std::vector<Vector2> sizes;
        bool good = scale > 0 && ReadTexture(page, sizes, loadTexture);
        // After a failure `good` short-circuits, so no further textures are loaded.
        for (const Value& more : List(page, "moreTextures").GetArray())
            good = good && more.IsObject() && ReadTexture(more, sizes, loadTexture);
        if (!good) {
            problem = "expected width, height, pixelsPerUnit and the name of a texture beside the index";
            return false;
        }
        if (sizes.size() > 1) SeeTogether(std::span(textures).subspan(first));
        ++pages;
        for (const Value& entry : List(page, "frames").GetArray()) {
            if (!entry.IsObject()) continue;
            const float texture = Number(entry, "texture");
            // This must precede the cast to size_t below, as converting a negative float to an
            // unsigned type is undefined.
            if (!(texture >= 0 && texture < static_cast<float>(sizes.size()))) {
                problem = "frame \"" + Text(entry, "name") + "\" is on a texture that the index doesn't name";
                return false;
            }
            const auto place = static_cast<size_t>(texture);
            ReadFrame(entry, sizes[place], static_cast<int>(first + place), scale);
        }
        for (const Value& entry : List(page, "clips").GetArray()) {
            if (entry.IsObject() && !ReadClip(entry)) return false;
        }
        return true;
    }

    bool ReadTexture(const Value& entry, std::vector<Vector2>& sizes, const TextureLoader& loadTexture) {
        const Vector2 size(Number(entry, "width"), Number(entry, "height"));
        const std::string texture = Text(entry, "texture");
        // A name with a slash is refused, which keeps textures in the folder of the index.
        if (size.x <= 0 || size.y <= 0 || texture.empty() || texture.find('/') != std::string::npos) return false;
        // Sizes and textures grow together, so sizes[i] belongs to textures[first + i]. The size
        // comes from the index because the texture may not be decoded yet.
        sizes.push_back(size);
        textures.push_back(loadTexture(texture));
        return true;
    }

    void ReadFrame(const Value& entry, Vector2 whole, int texture, float scale) {
        const float x = Number(entry, "x"), y = Number(entry, "y"), w = Number(entry, "w"), h = Number(entry, "h");
        // The origin is in pixels from the frame's upper left corner and defaults to the middle.
        const float originX = Number(entry, "originX", w / 2), originY = Number(entry, "originY", h / 2);
        scale = Number(entry, "pixelsPerUnit", scale);
        // The frame is left out without a report, but a clip that names it will then fail the
        // atlas.
        if (scale <= 0) return;
        SpriteFrame frame;
        frame.name = Text(entry, "name");
        // The index counts y downward from the top, while uv counts upward. A frame with y 16 and
        // h 32 in a texture 128 high starts at 1 - 48 / 128 = 0.625.
        frame.uv = {x / whole.x, 1 - (y + h) / whole.y, w / whole.x, h / whole.y};
        // A frame of 32 by 32 pixels at 16 pixels per unit, with its origin in the middle, covers
        // -1 to 1 on both axes. An originY equal to h puts the lower edge at 0.
        frame.area = {-originX / scale, (originY - h) / scale, w / scale, h / scale};
        frame.size = {w / scale, h / scale};
        frame.pixels = {w, h};
        frame.texture = texture;
        const Value& border = List(entry, "border");
        // SpriteFrame wants left, bottom, right, top, so 4 - i swaps places 1 and 3 while 0 and 2
        // stay.
        for (rapidjson::SizeType i = 0; i < 4 && i < border.Size(); ++i) {
            // The index lists left, top, right, bottom.
            if (border[i].IsNumber()) frame.border[i % 2 ? 4 - i : i] = border[i].GetFloat() / scale;
        }
        const auto anchors = entry.FindMember("anchors");
        if (anchors != entry.MemberEnd() && anchors->value.IsObject()) {
            for (const auto& [name, at] : anchors->value.GetObject()) {
                if (!at.IsArray() || at.Size() < 2 || !at[0].IsNumber() || !at[1].IsNumber()) continue;
                // The y is negated because the index counts it downward from the origin.
                frame.anchors.emplace_back(name.GetString(),
                                           Vector2{at[0].GetFloat() / scale, -at[1].GetFloat() / scale});
            }
        }
        // If a name repeats, clips read from here on get the later frame.
        frameIds[frame.name] = static_cast<int>(frames.size());
        frames.push_back(std::move(frame));
    }

    bool ReadClip(const Value& entry) {
        SpriteClip clip;
        clip.name = Text(entry, "name");
        clip.framesPerSecond = Number(entry, "fps", 30);
        clip.loopStart = static_cast<int>(Number(entry, "loopStart"));
        const std::string wrap = Text(entry, "wrap");
        // A missing or unknown mode becomes a loop.
        clip.wrap = wrap == "once"       ? WrapMode::Once
                    : wrap == "pingpong" ? WrapMode::PingPong
                    : wrap == "section"  ? WrapMode::LoopSection
                                         : WrapMode::Loop;
        for (const Value& name : List(entry, "frames").GetArray()) {
            // Names are turned into ids at once, so ReadPage must read a page's frames before its
            // clips. An entry that isn't a string counts as a missing frame.
            const auto found = name.IsString() ? frameIds.find(name.GetString()) : frameIds.end();
            if (found == frameIds.end()) {
                problem = "clip \"" + clip.name + "\" names a frame that the atlas doesn't have";
                return false;
            }
            clip.frames.push_back(found->second);
        }
        clips.push_back(std::move(clip));
        return true;
    }

    // Moves the lists out of the reader, so it can be called just once. When a page's file
    // couldn't be read, `problem` is empty and nothing is reported here.
    std::shared_ptr<SpriteCollection> Finish(const std::string& name, bool good) {
        if (!good && !problem.empty()) Report(Severity::Error, path + ": " + problem);
        if (!good)
            return std::make_shared<SpriteCollection>(name, decltype(textures)(), decltype(frames)(),
                                                      decltype(clips)());
        // A single page is preloaded. Larger atlases load on demand, as most of their pages are never drawn.
        if (pages == 1) WantTextureSoon(*textures.front());
        return std::make_shared<SpriteCollection>(name, std::move(textures), std::move(frames), std::move(clips));
    }
};

constexpr TextureOptions ATLAS_TEXTURE{Filter::Trilinear, Wrap::Clamp};

// The texture of an atlas page. Unlike a texture that is loaded by itself, it isn't decoded before it is wanted.
struct AtlasTexture {
    TexturePtr texture;
};

// Page 1 of "hero" is "hero" and page 2 is "hero_2".
std::string NameOfPage(const std::string& name, int page) {
    return page == 1 ? name : name + "_" + std::to_string(page);
}

}  // namespace

template <>
struct AssetType<AtlasTexture> {
    static constexpr std::string_view EXTENSIONS[] = {".png"};
    // The bytes are moved along because the decoding comes later and needs them then.
    static std::shared_ptr<AtlasTexture> Read(std::vector<uint8_t> bytes, const std::string& name) {
        return std::make_shared<AtlasTexture>(
            AtlasTexture{DecodeTextureWhenWanted(std::move(bytes), name, ATLAS_TEXTURE)});
    }
};

SpriteCollectionPtr SpriteCollection::Load(const std::string& folder, const std::string& name) {
    const auto loadTexture = [&](const std::string& texture) {
        return LoadTextureWhenWanted(folder + "/" + texture, ATLAS_TEXTURE);
    };
    AtlasReader reader;
    bool good = true;
    for (int page = 1; good; ++page) {
        const std::string path = folder + "/" + NameOfPage(name, page) + ".json";
        // Only a later page may be absent, which ends the atlas normally. A missing first page
        // fails in ReadFile and gives the empty collection.
        if (page > 1 && !std::filesystem::exists(path)) break;
        std::string text;
        good = ReadFile(path, text) && reader.ReadPage(path, text, loadTexture);
    }
    return reader.Finish(name, good);
}

std::shared_ptr<SpriteCollection> AssetType<SpriteCollection>::Read(std::vector<uint8_t> bytes, const std::string& name,
                                                                    AssetSource& source) {
    // "units/hero.json" gives the base "units/hero", the folder "units/" and the collection name
    // "hero". Without a slash, rfind gives npos, and npos + 1 wraps to 0, so the folder is empty.
    const std::string base = name.substr(0, name.size() - EXTENSIONS[0].size());
    const std::string folder = base.substr(0, base.rfind('/') + 1);
    const auto loadTexture = [&](const std::string& texture) {
        const auto loaded = source.Load<AtlasTexture>(folder + texture);
        return loaded ? loaded->texture : Texture::Broken();
    };
    AtlasReader reader;
    bool good = reader.ReadPage(name, {reinterpret_cast<const char*>(bytes.data()), bytes.size()}, loadTexture);
    for (int page = 2; good; ++page) {
        const std::string next = NameOfPage(base, page) + ".json";
        const auto text = source.Load<std::string>(next);
        if (!text) break;
        good = reader.ReadPage(next, *text, loadTexture);
    }
    return reader.Finish(base.substr(folder.size()), good);
}

SpriteCollection::SpriteCollection(std::string name, std::vector<TexturePtr> textures, std::vector<SpriteFrame> frames,
                                   std::vector<SpriteClip> clips)
    : m_name(std::move(name)), m_textures(std::move(textures)), m_frames(std::move(frames)), m_clips(std::move(clips)) {
    // With emplace, the first of several equal names is the one that is found.
    for (size_t i = 0; i < m_frames.size(); ++i) m_frameIds.emplace(m_frames[i].name, static_cast<int>(i));
    for (size_t i = 0; i < m_clips.size(); ++i) m_clipIds.emplace(m_clips[i].name, static_cast<int>(i));
}

const SpriteFrame& SpriteCollection::Frame(int id) const {
    static const SpriteFrame invisible;
    return id >= 0 && id < FrameCount() ? m_frames[static_cast<size_t>(id)] : invisible;
}

int SpriteCollection::FindFrame(std::string_view name) const {
    const auto found = m_frameIds.find(name);
    return found == m_frameIds.end() ? -1 : found->second;
}

int SpriteCollection::FindClip(std::string_view name) const {
    const auto found = m_clipIds.find(name);
    return found == m_clipIds.end() ? -1 : found->second;
}

const TexturePtr& SpriteCollection::TextureOf(const SpriteFrame& frame) const {
    // A negative number becomes a huge one in this cast, so the single comparison below catches
    // both ends of the range.
    const auto index = static_cast<size_t>(frame.texture);
    return index < m_textures.size() ? m_textures[index] : Texture::White();
}

}  // namespace engine
