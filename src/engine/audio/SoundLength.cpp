// Finds out how long a sound is without decoding it.
#include <algorithm>
#include <cstring>
#include <string_view>

#include "engine/audio/Audio.h"

namespace engine {
namespace {

// ReadSoundLength turns anything longer into 0, which makes the clip broken.
constexpr double MAX_SOUND_SECONDS = 3600;

// The caller checks that sizeof(T) bytes follow the offset. Each byte is widened to T before the
// shift, so 64-bit values keep their upper half. The bytes 44 AC 00 00 (hex) give 44100.
template <class T>
T ReadLittleEndian(std::span<const uint8_t> bytes, size_t offset) {
    T value = 0;
    for (size_t i = 0; i < sizeof(T); ++i) value |= static_cast<T>(T{bytes[offset + i]} << (8 * i));
    return value;
}

bool HasSign(std::span<const uint8_t> bytes, size_t offset, std::string_view sign) {
    return offset + sign.size() <= bytes.size() && std::memcmp(&bytes[offset], sign.data(), sign.size()) == 0;
}

// Walks the chunks after the 12-byte RIFF head; each has a 4-byte name, a 4-byte size and its
// content. The length is the data size over the byte rate: 352800 bytes at 176400 per second are 2
// seconds. Data without a byte rate before it gives 0.
double WavLength(std::span<const uint8_t> bytes) {
    uint32_t bytesPerSecond = 0;
    for (size_t offset = 12; offset + 8 <= bytes.size();) {
        const uint32_t size = ReadLittleEndian<uint32_t>(bytes, offset + 4);
        const size_t content = offset + 8;
        if (HasSign(bytes, offset, "fmt ") && content + 16 <= bytes.size())
            bytesPerSecond = ReadLittleEndian<uint32_t>(bytes, content + 8);
        if (HasSign(bytes, offset, "data"))
            return bytesPerSecond ? static_cast<double>(std::min<size_t>(size, bytes.size() - content)) / bytesPerSecond
                                  : 0;
        // Chunks are padded to an even size: content of 5 bytes takes up 6.
        offset = content + size + (size & 1);
    }
    return 0;
}

// An Ogg page counts the samples up to its end; the last page's count is the length.
double OggLength(std::span<const uint8_t> bytes) {
    const std::string_view text(reinterpret_cast<const char*>(bytes.data()), bytes.size());
    const size_t vorbis = text.substr(0, 512).find("\x01vorbis");
    const bool opus = text.substr(0, 512).find("OpusHead") != std::string_view::npos;
    // Opus counts its samples at 48 kHz, whatever the rate of the source.
    uint32_t rate = opus ? 48000 : 0;
    if (vorbis != std::string_view::npos && vorbis + 16 <= bytes.size())
        rate = ReadLittleEndian<uint32_t>(bytes, vorbis + 12);
    const size_t lastPage = text.rfind("OggS");
    if (rate == 0 || lastPage == std::string_view::npos || lastPage + 14 > bytes.size()) return 0;
    const auto samples = ReadLittleEndian<uint64_t>(bytes, lastPage + 6);
    // A page on which no packet ends has all bits of its count set; the limit turns that into 0
    // rather than a huge length.
    return samples < uint64_t{1} << 40 ? static_cast<double>(samples) / rate : 0;
}

}  // namespace

double ReadSoundLength(std::span<const uint8_t> bytes) {
    double length = 0;
    if (HasSign(bytes, 0, "RIFF") && HasSign(bytes, 8, "WAVE")) length = WavLength(bytes);
    if (HasSign(bytes, 0, "OggS")) length = OggLength(bytes);
    return length <= MAX_SOUND_SECONDS ? length : 0;
}

}  // namespace engine
