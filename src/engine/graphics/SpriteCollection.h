#pragma once

#include <memory>
#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

#include "engine/Assets.h"
#include "engine/Math.h"
#include "engine/Ref.h"

namespace engine {

class Texture;
using TexturePtr = std::shared_ptr<Texture>;

// One picture of an atlas. `area` is where it stands relative to its origin, in units of the scene, without the
// transparent margin that the atlas leaves out; `size` is the whole picture's.
struct SpriteFrame {
    std::string name;
    Rect uv;  // 0 to 1, from the texture's lower left corner
    Rect area;
    Vector2 size;
    Vector2 pixels;                  // of the whole picture, at its natural size
    float border[4] = {0, 0, 0, 0};  // left, bottom, right, top in units: what a sliced picture doesn't stretch
    int texture = 0;
    bool isAdditive = false;                               // adds its light to what is behind
    std::vector<std::pair<std::string, Vector2>> anchors;  // named places on the picture, relative to its origin
};

enum class WrapMode : uint8_t { Loop, LoopSection, Once, PingPong, RandomFrame, RandomLoop, Single };

struct SpriteClip {
    std::string name;
    std::vector<int> frames;
    float framesPerSecond = 30;
    int loopStart = 0;
    WrapMode wrap = WrapMode::Loop;
    float Seconds() const { return framesPerSecond > 0 ? static_cast<float>(frames.size()) / framesPerSecond : 0; }
};

// Frames and clips over one or more textures. Shared and never changed once it is in use.
class SpriteCollection {
  public:
    // From an atlas index as the data builder writes it: NAME.json with its texture, then NAME_2.json and so on. A
    // broken one is reported and gives an empty collection.
    static std::shared_ptr<const SpriteCollection> Load(const std::string& folder, const std::string& name);

    SpriteCollection(std::string name, std::vector<TexturePtr> textures, std::vector<SpriteFrame> frames,
                     std::vector<SpriteClip> clips);

    const std::string& Name() const { return m_name; }
    int FrameCount() const { return static_cast<int>(m_frames.size()); }
    const SpriteFrame& Frame(int id) const;      // an invisible one when out of range
    int FindFrame(std::string_view name) const;  // -1 when missing
    int FindClip(std::string_view name) const;
    const SpriteClip& Clip(int id) const { return m_clips[static_cast<size_t>(id)]; }
    const std::vector<SpriteClip>& Clips() const { return m_clips; }
    const TexturePtr& TextureOf(const SpriteFrame& frame) const;

  private:
    struct TextHash {
        using is_transparent = void;
        size_t operator()(std::string_view text) const { return std::hash<std::string_view>{}(text); }
    };
    using Names = std::unordered_map<std::string, int, TextHash, std::equal_to<>>;

    std::string m_name;
    std::vector<TexturePtr> m_textures;
    std::vector<SpriteFrame> m_frames;
    std::vector<SpriteClip> m_clips;
    Names m_frameIds, m_clipIds;
};
using SpriteCollectionPtr = std::shared_ptr<const SpriteCollection>;

// The same from any source of assets.
template <>
struct AssetType<SpriteCollection> {
    static constexpr std::string_view EXTENSIONS[] = {".json"};
    static std::shared_ptr<SpriteCollection> Read(std::vector<uint8_t> bytes, const std::string& name,
                                                  AssetSource& source);
};

}  // namespace engine
