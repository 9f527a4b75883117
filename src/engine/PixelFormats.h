#pragma once

#include <cstdint>
#include <memory>
#include <span>
#include <string>
#include <vector>

#include "engine/Texture.h"

namespace engine {

// Bytes that one level of such a picture takes.
size_t PixelDataSize(PixelFormat format, int width, int height);

// To red, green, blue, alpha bytes in the same order of rows; empty if there are too few bytes.
std::vector<uint8_t> DecodePixels(PixelFormat format, int width, int height, std::span<const uint8_t> bytes);

// Colour times alpha, so that filtering leaves no dark seams and one blend mode serves for all.
void PremultiplyAlpha(std::span<uint8_t> rgba);

// A picture as the graphics side takes it: premultiplied, the lowest row first. The memory isn't cleared: for large
// pictures that would take longer than decoding them.
class PixelLevel {
  public:
    PixelLevel(int width, int height)
        : m_size(static_cast<size_t>(width) * height * 4), m_bytes(std::make_unique_for_overwrite<uint8_t[]>(m_size)) {}
    size_t size() const { return m_size; }
    uint8_t* data() { return m_bytes.get(); }
    const uint8_t* data() const { return m_bytes.get(); }

  private:
    size_t m_size;
    std::unique_ptr<uint8_t[]> m_bytes;
};

// The picture in a PNG or JPEG file, and if wanted its smaller copies down to one pixel. What can't be read is reported
// with its name and gives none.
std::vector<PixelLevel> DecodeLevels(std::span<const uint8_t> bytes, const std::string& name, bool withSmaller);

}  // namespace engine
