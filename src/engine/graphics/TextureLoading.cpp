#include "engine/graphics/TextureLoading.h"

#include <malloc.h>

#include <algorithm>
#include <chrono>
#include <fstream>
#include <optional>
#include <unordered_map>
#include <utility>

#include "engine/Camera.h"
#include "engine/graphics/Gl.h"
#include "engine/graphics/PictureDecoder.h"

namespace engine {

bool IsPictureWanted();  // App.cpp

namespace {

bool ReadPngSizeOf(const std::string& path, int& width, int& height) {
    std::vector<uint8_t> head(64);
    std::ifstream file(path, std::ios::binary);
    file.read(reinterpret_cast<char*>(head.data()), static_cast<std::streamsize>(head.size()));
    head.resize(static_cast<size_t>(file.gcount()));
    return ReadPngSize(head, width, height);
}

size_t RoomOf(const Texture& texture) {
    const size_t largest = PixelDataSize(PixelFormat::RGBA32, texture.Width(), texture.Height());
    return texture.Options().filter == Filter::Trilinear ? largest / 3 * 4 : largest;
}

}  // namespace

// Textures are uploaded on first draw and evicted when unused: each is decoded in the background when it is first
// wanted, uploaded in parts, and released when it hasn't been wanted for long and memory is short.
class TextureLoader {
  public:
    using Time = std::chrono::steady_clock;
    using Presence = Texture::Presence;

    static TextureLoader& Get() {
        static auto* loader = new TextureLoader;  // its threads may outlive the program's end
        return *loader;
    }

    TextureLoader() {
        // Decoding buffers are returned to the system immediately.
        ::mallopt(M_MMAP_THRESHOLD, 1 << 20);
        // The software driver allocates some megabytes in each frame. Returning them to the system each time cost a
        // quarter of the drawing time.
        ::mallopt(M_TRIM_THRESHOLD, 16 << 20);
    }

    TexturePtr Load(PictureDecoder::Source source, int width, int height, TextureOptions options) {
        TexturePtr texture(new Texture(width, height, options));
        texture->m_device = GlDevice();
        texture->m_presence = Presence::Resting;
        source.texture = texture;
        m_sources[texture.get()] = {std::move(source), {}};
        return texture;
    }

    void Want(const Texture& texture) {
        texture.m_lastWanted = m_frame;
        if (texture.m_presence != Presence::Resting) return;
        const auto entry = m_sources.find(&texture);
        if (entry == m_sources.end()) return;  // of a renderer that has stopped
        Fetch(texture, entry->second);
        if (!entry->second.group) return;
        for (const std::weak_ptr<const Texture>& member : *entry->second.group) {
            const auto other = member.lock();
            if (other && other->m_presence == Presence::Resting) Fetch(*other, m_sources.at(other.get()));
        }
    }

    void SeeTogether(std::span<const TexturePtr> textures) {
        const auto group = std::make_shared<const Group>(textures.begin(), textures.end());
        for (const TexturePtr& texture : textures)
            if (const auto entry = m_sources.find(texture.get()); entry != m_sources.end()) entry->second.group = group;
    }

    void Await(const Texture& texture) {
        if (texture.m_presence != Presence::Coming || RoomOf(texture) > LARGEST_TO_AWAIT) return;
        const Time::time_point end = std::min(Time::now() + m_patience, m_lastMomentToWait);
        while (texture.m_presence == Presence::Coming && Time::now() < end && HandOverNext(end)) {
        }
        m_patience = std::max(Time::duration(), end - Time::now());
    }

    void BeginFrame(bool all) {
        m_frameStart = Time::now();
        while (all && HandOverNext(m_frameStart + std::chrono::hours(1))) {
        }
        m_patience = PATIENCE_OF_FRAME;
        m_lastMomentToWait = m_frameStart + LONGEST_FRAME_TO_WAIT_IN;
        // While a window hides the world, its textures don't age: they are needed at once when the window closes.
        const Camera* world = Camera::Main();
        if (world && world->CullingMask() == 0) return;
        if (++m_frame % FRAMES_BETWEEN_CHECKS == 0) KeepWithinRoom();
    }

    // Uploads as much as the frame has time for. A busy frame leaves it to the next one.
    void HandOver() {
        const Time::time_point now = Time::now();
        m_isLeftToNext = !m_isLeftToNext && now > m_frameStart + BUSY_FRAME;
        if (m_isLeftToNext) return;
        while (HandOverNext(now) && Time::now() < now + SHARE_OF_FRAME) {
        }
    }

    void Stop() {
        m_sources.clear();
        m_handingOver.reset();
        m_decoder.Stop();
    }

  private:
    static constexpr std::chrono::milliseconds SHARE_OF_FRAME{6}, PATIENCE_OF_FRAME{16}, BUSY_FRAME{10};
    // A frame that already takes long, such as when an army lands, doesn't wait for textures too.
    static constexpr std::chrono::milliseconds LONGEST_FRAME_TO_WAIT_IN{24};
    static constexpr size_t LARGEST_TO_AWAIT = 4 << 20;  // a larger one wouldn't be there in time
    static constexpr uint32_t FRAMES_BETWEEN_CHECKS = 60;

    // A decoded picture that is being uploaded. A large one takes longer than a frame may last.
    struct HandingOver {
        explicit HandingOver(PictureDecoder::Job job) : job(std::move(job)) {}
        ~HandingOver() {
            if (handle && Gl() && device == GlDevice()) Gl()->DeleteTextures(1, &handle);
        }
        HandingOver(const HandingOver&) = delete;
        HandingOver& operator=(const HandingOver&) = delete;

        PictureDecoder::Job job;
        uint32_t handle = 0, device = GlDevice();
        size_t level = 0;
        int row = 0;
    };

    using Group = std::vector<std::weak_ptr<const Texture>>;
    struct Entry {
        PictureDecoder::Source source;
        std::shared_ptr<const Group> group;  // seen together; may be missing
    };

    void Fetch(const Texture& texture, const Entry& entry) {
        texture.m_presence = Presence::Coming;
        m_decoder.Add({entry.source, texture.m_options.filter == Filter::Trilinear, {}});
    }

    // Uploads one part. Returns false when there is nothing to upload by the deadline.
    bool HandOverNext(Time::time_point deadline) {
        if (!m_handingOver) {
            std::optional<PictureDecoder::Job> decoded = m_decoder.Take(deadline);
            if (!decoded) return false;
            m_handingOver.emplace(std::move(*decoded));
        }
        const TexturePtr texture = m_handingOver->job.source.texture.lock();
        if (texture && !HandOverPart(*texture, *m_handingOver)) return true;
        if (texture) texture->m_presence = Presence::There;
        m_handingOver.reset();
        return true;
    }

    // Returns whether that was the last part.
    static bool HandOverPart(Texture& texture, HandingOver& next) {
        const GlFunctions* gl = Gl();
        const std::vector<PixelLevel>& levels = next.job.levels;
        if (!gl || texture.m_device != GlDevice() || levels.empty()) return true;
        // The file may have been replaced since its size was read.
        if (levels[0].size() != static_cast<size_t>(texture.m_width) * texture.m_height * 4) return true;
        if (next.handle)
            SendRows(*gl, texture, next);
        else
            MakeRoom(*gl, texture, next);
        ForgetGlBindings();
        if (next.level < levels.size()) return false;
        std::swap(texture.m_handle, next.handle);
        MarkTextureChanged(texture.m_handle);
        return true;
    }

    static void MakeRoom(const GlFunctions& gl, const Texture& texture, HandingOver& next) {
        gl.GenTextures(1, &next.handle);
        gl.BindTexture(GL_TEXTURE_2D, next.handle);
        ApplyTextureOptions(gl, texture.m_options);
        for (size_t i = 0; i < next.job.levels.size(); ++i)
            gl.TexImage2D(GL_TEXTURE_2D, static_cast<GLint>(i), GL_RGBA, std::max(1, texture.m_width >> i),
                          std::max(1, texture.m_height >> i), 0, GL_RGBA, GL_UNSIGNED_BYTE, nullptr);
    }

    static void SendRows(const GlFunctions& gl, const Texture& texture, HandingOver& next) {
        constexpr int BYTES_AT_ONCE = 1 << 20;
        const int width = std::max(1, texture.m_width >> next.level);
        const int height = std::max(1, texture.m_height >> next.level);
        const int rows = std::min(std::max(1, BYTES_AT_ONCE / 4 / width), height - next.row);
        gl.BindTexture(GL_TEXTURE_2D, next.handle);
        gl.TexSubImage2D(GL_TEXTURE_2D, static_cast<GLint>(next.level), 0, next.row, width, rows, GL_RGBA,
                         GL_UNSIGNED_BYTE,
                         next.job.levels[next.level].data() + static_cast<size_t>(next.row) * width * 4);
        next.row += rows;
        if (next.row == height) next.row = 0, ++next.level;
    }

    // Evicts the textures that were wanted longest ago first.
    void KeepWithinRoom() {
        std::erase_if(m_sources, [](const auto& entry) { return entry.second.source.texture.expired(); });
        std::vector<TexturePtr>& present = m_present;
        present.clear();
        size_t taken = 0;
        for (const auto& [address, entry] : m_sources) {
            TexturePtr texture = entry.source.texture.lock();
            if (!texture->Handle()) continue;
            if (entry.group)
                for (const std::weak_ptr<const Texture>& member : *entry.group)
                    if (const auto other = member.lock())
                        texture->m_lastWanted = std::max(texture->m_lastWanted, other->m_lastWanted);
            taken += RoomOf(*texture);
            present.push_back(std::move(texture));
        }
        std::ranges::sort(present, {}, [](const TexturePtr& texture) { return texture->m_lastWanted; });
        for (const TexturePtr& texture : present) {
            if (taken <= ROOM_FOR_TEXTURES || m_frame - texture->m_lastWanted < FRAMES_TO_KEEP_TEXTURES) break;
            taken -= RoomOf(*texture);
            texture->Release();
            texture->m_presence = Presence::Resting;
        }
        present.clear();
    }

    std::unordered_map<const Texture*, Entry> m_sources;
    std::optional<HandingOver> m_handingOver;
    PictureDecoder m_decoder;
    std::vector<TexturePtr> m_present;  // kept, so that a check doesn't allocate
    uint32_t m_frame = 0;
    Time::duration m_patience = PATIENCE_OF_FRAME;  // time left to wait in this frame
    Time::time_point m_frameStart, m_lastMomentToWait = Time::time_point::max();
    bool m_isLeftToNext = false;
};

TexturePtr Texture::LoadLater(const std::string& path, TextureOptions options) {
    TexturePtr texture = LoadTextureWhenWanted(path, options);
    WantTextureSoon(*texture);
    return texture;
}

TexturePtr LoadTextureWhenWanted(const std::string& path, TextureOptions options) {
    int width = 0, height = 0;
    if (!ReadPngSizeOf(path, width, height)) return Texture::Load(path, options);
    if (!Gl()) return Texture::Unfilled(width, height, options);
    return TextureLoader::Get().Load({{}, path, nullptr}, width, height, options);
}

TexturePtr DecodeTextureWhenWanted(std::vector<uint8_t> bytes, const std::string& name, TextureOptions options) {
    int width = 0, height = 0;
    if (!Gl() || !ReadPngSize(bytes, width, height)) return Texture::Decode(bytes, name, options);
    auto kept = std::make_shared<const std::vector<uint8_t>>(std::move(bytes));
    return TextureLoader::Get().Load({{}, name, std::move(kept)}, width, height, options);
}

void HandOverTextures() {
    TextureLoader::Get().HandOver();
}

void SeeTogether(std::span<const TexturePtr> textures) {
    TextureLoader::Get().SeeTogether(textures);
}

void WantTexture(const Texture& texture) {
    TextureLoader::Get().Want(texture);
}

void WantTextureSoon(const Texture& texture) {
    if (IsPictureWanted()) WantTexture(texture);
}

void AwaitTexture(const Texture& texture) {
    TextureLoader::Get().Await(texture);
}

void Texture::FinishLoading(bool all) {
    TextureLoader::Get().BeginFrame(all);
}

void Texture::StopLoading() {
    TextureLoader::Get().Stop();
}

}  // namespace engine
