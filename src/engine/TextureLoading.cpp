/*
 * Decodes pictures on background threads and hands them to OpenGL in small parts, so that no frame
 * waits for a large one. A job first rests in m_resting. Wake gives its texture a transparent
 * pixel and queues the job, DecodeWaiting turns it into pixel levels, and Finish uploads them
 * piece by piece into a new GL texture that replaces the pixel at the end. OpenGL is used from
 * Wake, Finish and Stop, never from the decoding threads. The queues between both sides are
 * guarded by m_lock.
 */
#include "engine/TextureLoading.h"

#include <malloc.h>

#include <algorithm>
#include <chrono>
#include <condition_variable>
#include <deque>
#include <fstream>
#include <mutex>
#include <optional>
#include <thread>
#include <unordered_map>
#include <utility>

#include "engine/Gl.h"
#include "engine/PixelFormats.h"
#include "engine/Renderer.h"

// Pictures of large atlases take longer to decode than a frame may last.
namespace engine {
namespace {

using PixelLevel = std::vector<uint8_t>;  // premultiplied, the lowest row first

// Half as large: the mean of four pixels each.
PixelLevel HalvePixels(const PixelLevel& source, int width, int height) {
    const int w = std::max(1, width / 2), h = std::max(1, height / 2);
    PixelLevel half(static_cast<size_t>(w) * h * 4);
    // For a side of one pixel the step is 0, so that pixel is counted twice instead of reading
    // past the edge.
    const size_t row = static_cast<size_t>(width) * 4, right = width > 1 ? 4 : 0, up = height > 1 ? row : 0;
    for (int y = 0; y < h; ++y) {
        const uint8_t* from = &source[static_cast<size_t>(y) * 2 * up];
        uint8_t* to = &half[static_cast<size_t>(y) * w * 4];
        for (int i = 0; i < w * 4; ++i) {
            // i / 4 is the pixel and i % 4 its channel. With an odd width the last column is left
            // out: 5 pixels become 2, made from the first 4.
            const uint8_t* pixel = from + static_cast<size_t>(i / 4) * 2 * right + i % 4;
            // Adding 2 rounds to the nearest: 0, 0, 1, 1 gives 4 / 4 = 1 instead of 0.
            to[i] = static_cast<uint8_t>((pixel[0] + pixel[right] + pixel[up] + pixel[right + up] + 2) / 4);
        }
    }
    return half;
}

std::vector<PixelLevel> DecodeLevels(const Picture& picture, bool withSmaller) {
    if (picture.IsEmpty()) return {};  // reported
    const int width = picture.width, height = picture.height;
    const size_t row = static_cast<size_t>(width) * 4;
    std::vector<PixelLevel> levels(1, PixelLevel(picture.pixels.size()));
    // Turns the rows over, so that the lowest comes first.
    for (int y = 0; y < height; ++y) std::copy_n(&picture.pixels[row * y], row, &levels[0][row * (height - 1 - y)]);
    // Comes before halving, so that the colour of transparent pixels doesn't bleed into the
    // smaller levels.
    PremultiplyAlpha(levels[0]);
    // Goes on down to a single pixel: 4 x 2 gives 2 x 1 and 1 x 1, three levels in all.
    for (int w = width, h = height; withSmaller && (w > 1 || h > 1); w = std::max(1, w / 2), h = std::max(1, h / 2))
        levels.push_back(HalvePixels(levels.back(), w, h));
    return levels;
}

bool ReadPngSizeOf(const std::string& path, int& width, int& height) {
    std::vector<uint8_t> head(64);
    std::ifstream file(path, std::ios::binary);
    file.read(reinterpret_cast<char*>(head.data()), static_cast<std::streamsize>(head.size()));
    // Keeps what was really read: less for a short file, nothing for one that can't be opened.
    head.resize(static_cast<size_t>(file.gcount()));
    return ReadPngSize(head, width, height);
}

}  // namespace

// Two threads at most decode; they end when nothing waits.
class TextureLoader {
  public:
    static TextureLoader& Get() {
        static auto* loader = new TextureLoader;  // its threads may outlive the program's end
        return *loader;
    }

    // What decoding takes goes back to the system at once.
    TextureLoader() { ::mallopt(M_MMAP_THRESHOLD, 1 << 20); }

    // From the bytes, or from the file of that name when there are none. It rests until somebody draws it: of an atlas
    // with many pages most are never seen.
    TexturePtr Load(const std::string& name, std::vector<uint8_t> bytes, int width, int height,
                    TextureOptions options) {
        TexturePtr texture(new Texture(width, height, options));
        texture->m_device = GlDevice();
        // The map holds weak pointers, so entries of textures that nobody kept are cleared out
        // here.
        std::erase_if(m_resting, [](const auto& entry) { return entry.second.texture.expired(); });
        m_resting[texture.get()] = {texture, name, std::move(bytes), options.filter == Filter::Trilinear, {}};
        return texture;
    }

    void Wake(const Texture& drawn) {
        // Taking the entry out makes a second call for the same texture do nothing.
        auto found = m_resting.extract(&drawn);
        const TexturePtr texture = found ? found.mapped().texture.lock() : nullptr;
        if (!texture) return;
        // Uses OpenGL, so it is done here on the caller's thread before the job goes to another
        // one.
        ShowNothing(*texture);
        std::lock_guard guard(m_lock);
        m_waiting.push_back(std::move(found.mapped()));
        // Counts jobs that wait, are being decoded or are decoded, until TakeDecoded takes them.
        ++m_unfinished;
        if (m_threads == MOST_THREADS) return m_changed.notify_all();
        // Counted under the lock before the thread begins, so Stop can't miss a thread that has
        // yet to run.
        ++m_threads;
        std::thread([this] { DecodeWaiting(); }).detach();
    }

    // Hands over as much as a frame has time for, or everything.
    void Finish(bool all) {
        constexpr auto SHARE_OF_FRAME = std::chrono::milliseconds(6);
        const auto end = std::chrono::steady_clock::now() + SHARE_OF_FRAME;
        // A picture begun in an earlier frame goes on before the next one is taken.
        while (m_handingOver || TakeDecoded(all)) {
            if (HandOverPart()) m_handingOver.reset();
            // Looked at after each part, so even a late frame makes some progress.
            if (!all && std::chrono::steady_clock::now() > end) return;
        }
    }

    void Stop() {
        m_resting.clear();
        m_handingOver.reset();
        std::unique_lock guard(m_lock);
        // With nothing waiting, the threads leave their loop after the picture they are at.
        m_waiting.clear();
        m_changed.notify_all();
        // The threads are detached and can't be joined, so their count tells when the last is
        // done. Only then is m_decoded cleared, since each may still add its last job.
        m_changed.wait(guard, [this] { return m_threads == 0; });
        m_decoded.clear();
        m_unfinished = 0;
    }

  private:
    struct Job {
        std::weak_ptr<Texture> texture;
        std::string name;
        std::vector<uint8_t> bytes;
        // Trilinear filtering needs the smaller levels too.
        bool withSmaller;
        std::vector<PixelLevel> levels;
    };
    static constexpr int MOST_THREADS = 2;
    // Limits when a thread may begin another picture. Two threads that began together can still
    // leave two here.
    static constexpr size_t MOST_DECODED = 1;

    void DecodeWaiting() {
        std::unique_lock guard(m_lock);
        while (true) {
            // Decoded pictures are large: they must not pile up.
            m_changed.wait(guard, [this] { return m_waiting.empty() || m_decoded.size() < MOST_DECODED; });
            if (m_waiting.empty()) break;
            Job job = std::move(m_waiting.front());
            m_waiting.pop_front();
            // Decoding runs without the lock, so Wake and Finish aren't held up by it.
            guard.unlock();
            if (!job.texture.expired()) Decode(job);
            guard.lock();
            // Jobs whose texture is gone come here as well, undecoded, because TakeDecoded has to
            // count them off.
            m_decoded.push_back(std::move(job));
            m_changed.notify_all();
        }
        // The lock is held since the queue was seen empty, so Wake never relies on a thread that
        // is about to end.
        --m_threads;
        m_changed.notify_all();
    }

    static void Decode(Job& job) {
        // No bytes means that the file is read here, on the decoding thread.
        const Picture picture = job.bytes.empty() ? Picture::Load(job.name) : Picture::Decode(job.bytes, job.name);
        job.bytes = {};
        job.levels = DecodeLevels(picture, job.withSmaller);
    }

    static void ShowNothing(Texture& texture) {
        // The size is 1 x 1 just for the upload and then put back, so whoever asks for the size
        // gets the real one from the start. The filter is swapped as well, as one pixel comes
        // without smaller levels.
        const int width = std::exchange(texture.m_width, 1), height = std::exchange(texture.m_height, 1);
        const TextureOptions options = std::exchange(texture.m_options, {Filter::Bilinear, texture.m_options.wrap});
        static constexpr uint8_t TRANSPARENT[4] = {};
        texture.Upload(TRANSPARENT);
        texture.m_width = width;
        texture.m_height = height;
        texture.m_options = options;
    }

    // A decoded picture on its way to the graphics side. Large ones take longer than a frame may last.
    struct HandOver {
        explicit HandOver(Job job) : job(std::move(job)) {}
        ~HandOver() {
            // After a finished hand-over this is the old transparent pixel, otherwise the
            // unfinished texture. A handle from an earlier device means nothing in the present one
            // and is left alone.
            if (handle && Gl() && device == GlDevice()) Gl()->DeleteTextures(1, &handle);
        }
        HandOver(const HandOver&) = delete;
        HandOver& operator=(const HandOver&) = delete;

        Job job;
        uint32_t handle = 0, device = GlDevice();
        size_t level = 0;
        int row = 0;
    };

    bool TakeDecoded(bool wait) {
        std::unique_lock guard(m_lock);
        // Without this, waiting with no job left would never end.
        if (m_unfinished == 0) return false;
        if (wait) m_changed.wait(guard, [this] { return !m_decoded.empty(); });
        if (m_decoded.empty()) return false;
        m_handingOver.emplace(std::move(m_decoded.front()));
        m_decoded.pop_front();
        --m_unfinished;
        // A thread may be waiting for room in m_decoded.
        m_changed.notify_all();
        return true;
    }

    // Answers whether that was the last part.
    bool HandOverPart() {
        HandOver& next = *m_handingOver;
        const TexturePtr texture = next.job.texture.lock();
        const GlFunctions* gl = Gl();
        const std::vector<PixelLevel>& levels = next.job.levels;
        // True drops the job: the texture is gone, can't be drawn or its picture failed to decode.
        // In the last case it stays transparent.
        if (!texture || !gl || !texture->Handle() || levels.empty()) return true;
        // The file may have been replaced since its size was read.
        if (levels[0].size() != static_cast<size_t>(texture->m_width) * texture->m_height * 4) return true;
        if (!next.handle) {
            // Making room is a part of its own; the first rows follow in the next call.
            MakeRoom(*gl, *texture, next);
        } else {
            constexpr int BYTES_AT_ONCE = 1 << 20;
            const int width = std::max(1, texture->m_width >> next.level);
            const int height = std::max(1, texture->m_height >> next.level);
            // One part is about a megabyte: at a width of 4096 that is 262144 / 4096 = 64 rows.
            // Wider rows than fit still go one at a time.
            const int rows = std::min(std::max(1, BYTES_AT_ONCE / 4 / width), height - next.row);
            gl->BindTexture(GL_TEXTURE_2D, next.handle);
            gl->TexSubImage2D(GL_TEXTURE_2D, static_cast<GLint>(next.level), 0, next.row, width, rows, GL_RGBA,
                              GL_UNSIGNED_BYTE, &levels[next.level][static_cast<size_t>(next.row) * width * 4]);
            next.row += rows;
            if (next.row == height) next.row = 0, ++next.level;
        }
        // The calls above bound textures directly, so remembered bindings no longer hold.
        ForgetGlBindings();
        if (next.level < levels.size()) return false;
        // Swapped only once each level is complete, so a half-filled picture is never drawn. The
        // old handle goes to the HandOver, which deletes it.
        std::swap(texture->m_handle, next.handle);
        return true;
    }

    static void MakeRoom(const GlFunctions& gl, const Texture& texture, HandOver& next) {
        gl.GenTextures(1, &next.handle);
        gl.BindTexture(GL_TEXTURE_2D, next.handle);
        ApplyTextureOptions(gl, texture.m_options);
        // Null pixels reserve the memory of each level without filling it.
        for (size_t i = 0; i < next.job.levels.size(); ++i)
            gl.TexImage2D(GL_TEXTURE_2D, static_cast<GLint>(i), GL_RGBA, std::max(1, texture.m_width >> i),
                          std::max(1, texture.m_height >> i), 0, GL_RGBA, GL_UNSIGNED_BYTE, nullptr);
    }

    std::unordered_map<const Texture*, Job> m_resting;  // the main thread's, as is the next
    std::optional<HandOver> m_handingOver;
    std::mutex m_lock;
    // Threads wait on it for room, Finish for a picture and Stop for the threads' end, hence
    // notify_all throughout.
    std::condition_variable m_changed;
    std::deque<Job> m_waiting, m_decoded;
    int m_threads = 0, m_unfinished = 0;
};

TexturePtr Texture::LoadLater(const std::string& path, TextureOptions options) {
    int width = 0, height = 0;
    // Without a size from a PNG header there is nothing to promise yet, so the file is loaded at
    // once.
    if (!ReadPngSizeOf(path, width, height)) return Load(path, options);
    // Without OpenGL the texture has just its size.
    if (!Gl()) return TexturePtr(new Texture(width, height, options));
    TexturePtr texture = TextureLoader::Get().Load(path, {}, width, height, options);
    StartDecoding(*texture);
    return texture;
}

TexturePtr DecodeTextureLater(std::vector<uint8_t> bytes, const std::string& name, TextureOptions options) {
    int width = 0, height = 0;
    if (!Gl() || !ReadPngSize(bytes, width, height)) return Texture::Decode(bytes, name, options);
    return TextureLoader::Get().Load(name, std::move(bytes), width, height, options);
}

void StartDecoding(const Texture& texture) {
    TextureLoader::Get().Wake(texture);
}

void Texture::FinishLoading(bool all) {
    TextureLoader::Get().Finish(all);
}

void Texture::StopLoading() {
    TextureLoader::Get().Stop();
}

}  // namespace engine
