/*
 * Turns PNG and JPEG bytes into top-down RGBA pictures, and writes such pictures as PNG. Load
 * reads a file and hands it to Decode, which tells the format by the first bytes, checks the size
 * in the head, and only then has SDL_image decode the pixels and SDL bring them into one format.
 * What fails while decoding is reported and comes back as an empty picture, so callers test
 * IsEmpty.
 */
#include "engine/graphics/Picture.h"

#include <SDL.h>
#include <SDL_image.h>
#include <fmt/format.h>

#include <cstring>
#include <memory>

#include "engine/Files.h"
#include "engine/Report.h"

namespace engine {
namespace {

struct SurfaceFree {
    void operator()(SDL_Surface* surface) const { SDL_FreeSurface(surface); }
};
using SurfacePtr = std::unique_ptr<SDL_Surface, SurfaceFree>;

struct StreamClose {
    void operator()(SDL_RWops* stream) const { SDL_RWclose(stream); }
};
using StreamPtr = std::unique_ptr<SDL_RWops, StreamClose>;

// Each byte is widened before the shift, so ReadBigEndian32 can shift the result on by 16 without
// losing bits. The bytes 0x01 0x02 give 258.
uint32_t ReadBigEndian16(const uint8_t* p) {
    return uint32_t{p[0]} << 8 | uint32_t{p[1]};
}
uint32_t ReadBigEndian32(const uint8_t* p) {
    return ReadBigEndian16(p) << 16 | ReadBigEndian16(p + 2);
}

// Compared while still unsigned: a side of 2^31 or more would turn negative as an int and pass for
// a small one. The limit keeps four bytes per pixel within 16384 * 16384 * 4, which is 1 GiB.
bool IsPictureSize(uint32_t width, uint32_t height) {
    return width != 0 && height != 0 && width <= MAX_PICTURE_SIDE && height <= MAX_PICTURE_SIDE;
}

// Follows the segments up to the frame header, which has the size. Whatever the decoder might read in another way is
// refused.
bool IsJpegSizeAllowed(std::span<const uint8_t> bytes) {
    // Marker (2 bytes), length (2), sample precision (1), height (2) and width (2). The loop asks
    // for this many bytes at each segment, which covers all reads in its body.
    constexpr size_t FRAME_SIZE_END = 9;
    // Decode has seen the two bytes of the start marker, so the first segment is at 2.
    for (size_t at = 2; at + FRAME_SIZE_END <= bytes.size() && bytes[at] == 0xff;) {
        const uint8_t marker = bytes[at + 1];
        if (marker == 0xff) {  // padding
            ++at;
            continue;
        }
        // Markers from 0xd0 to 0xd9 stand alone. Without a length there is no telling where the
        // next segment is.
        const bool hasLength = marker >= 0xc0 && (marker < 0xd0 || marker > 0xd9);
        if (!hasLength) return false;
        // In this range 0xc4 and 0xcc hold tables and 0xc8 is reserved; the others are frame
        // headers.
        const bool isFrame = marker < 0xd0 && marker != 0xc4 && marker != 0xc8 && marker != 0xcc;
        if (isFrame) return IsPictureSize(ReadBigEndian16(&bytes[at + 7]), ReadBigEndian16(&bytes[at + 5]));
        // The length counts its own two bytes but not the marker's: a segment at 2 with length 16
        // is followed by one at 20. Even a length of 0 moves on, so the loop ends.
        at += 2 + ReadBigEndian16(&bytes[at + 2]);
    }
    return false;
}

Picture FailedPicture(const std::string& name, std::string_view why) {
    Report(Severity::Error, fmt::format("Can't read the picture \"{}\": {}", name, why));
    return {};
}

}  // namespace

bool ReadPngSize(std::span<const uint8_t> bytes, int& width, int& height) {
    static constexpr uint8_t SIGNATURE[] = {0x89, 'P', 'N', 'G', '\r', '\n', 0x1a, '\n'};
    // 33 bytes are the signature (8) and the whole IHDR chunk (25), which has to come first. Width
    // and height are only written on success.
    if (bytes.size() < 33 || std::memcmp(bytes.data(), SIGNATURE, 8) != 0 || std::memcmp(&bytes[12], "IHDR", 4) != 0)
        return false;
    const uint32_t w = ReadBigEndian32(&bytes[16]), h = ReadBigEndian32(&bytes[20]);
    if (!IsPictureSize(w, h)) return false;
    width = static_cast<int>(w);
    height = static_cast<int>(h);
    return true;
}

Picture Picture::Decode(std::span<const uint8_t> bytes, const std::string& name) {
    const bool png = bytes.size() >= 4 && std::memcmp(bytes.data(), "\x89PNG", 4) == 0;
    const bool jpeg = bytes.size() >= 3 && std::memcmp(bytes.data(), "\xff\xd8\xff", 3) == 0;
    int width = 0, height = 0;
    if (!png && !jpeg) return FailedPicture(name, "neither PNG nor JPEG");
    // Checked before decoding, so that a tiny file can't make the decoder allocate gigabytes.
    if (png ? !ReadPngSize(bytes, width, height) : !IsJpegSizeAllowed(bytes))
        return FailedPicture(name, "broken head, or too large");
    // The stream reads from the caller's bytes without a copy, so they have to stay until decoding
    // is over.
    const StreamPtr stream(SDL_RWFromConstMem(bytes.data(), static_cast<int>(bytes.size())));
    // Not IMG_LoadTyped_RW, which would try the decoders of all other formats on a damaged file.
    const SurfacePtr read(png ? IMG_LoadPNG_RW(stream.get()) : IMG_LoadJPG_RW(stream.get()));
    if (!read) return FailedPicture(name, IMG_GetError());
    // RGBA32 names the order of bytes in memory, the same on little-endian and big-endian
    // machines.
    const SurfacePtr surface(SDL_ConvertSurfaceFormat(read.get(), SDL_PIXELFORMAT_RGBA32, 0));
    if (!surface) return FailedPicture(name, SDL_GetError());

    Picture picture{surface->w, surface->h, {}};
    const size_t row = static_cast<size_t>(picture.width) * 4;
    picture.pixels.resize(row * picture.height);
    // Rows of a surface may be padded and are pitch bytes apart, while ours follow each other
    // closely.
    for (int y = 0; y < picture.height; ++y)
        std::memcpy(&picture.pixels[row * y], static_cast<const uint8_t*>(surface->pixels) + y * surface->pitch, row);
    return picture;
}

Picture Picture::Load(const std::string& path) {
    std::vector<uint8_t> bytes;
    if (!ReadFile(path, bytes)) return {};
    return Decode(bytes, path);
}

bool Picture::SavePng(const std::string& path) const {
    if (IsEmpty()) {
        Report(Severity::Error, fmt::format("No picture to write to \"{}\"", path));
        return false;
    }
    // The surface only borrows the pixels: freeing it leaves them alone. The cast is needed
    // because SDL takes no const pointer; writing the file just reads them.
    const SurfacePtr surface(SDL_CreateRGBSurfaceWithFormatFrom(const_cast<uint8_t*>(pixels.data()), width, height, 32,
                                                                width * 4, SDL_PIXELFORMAT_RGBA32));
    if (surface && IMG_SavePNG(surface.get(), path.c_str()) == 0) return true;
    Report(Severity::Error, fmt::format("Can't write the picture \"{}\": {}", path, SDL_GetError()));
    return false;
}

}  // namespace engine
