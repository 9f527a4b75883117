#pragma once

#include <cstdint>
#include <memory>
#include <span>
#include <string>
#include <vector>

#include "engine/graphics/Texture.h"

namespace engine {

// Bytes that one level of such a picture takes.
size_t PixelDataSize(PixelFormat format, int width, int height);

// To red, green, blue, alpha bytes in the same order of rows; empty if there are too few bytes.
std::vector<uint8_t> DecodePixels(PixelFormat format, int width, int height, std::span<const uint8_t> bytes);

// Colour times alpha, so that filtering leaves no dark seams and one blend mode serves for all.
void PremultiplyAlpha(std::span<uint8_t> rgba);

// A picture as the GPU takes it: premultiplied, the lowest row first. The memory isn't cleared: for large pictures that
// would take longer than decoding them.
class PixelLevel {
  public:
    PixelLevel(int width, int height)
        : m_width(width), m_height(height), m_bytes(std::make_unique_for_overwrite<uint8_t[]>(size())) {}
    int Width() const { return m_width; }
    int Height() const { return m_height; }
    size_t size() const { return static_cast<size_t>(m_width) * m_height * 4; }
    uint8_t* data() { return m_bytes.get(); }
    const uint8_t* data() const { return m_bytes.get(); }

  private:
    int m_width, m_height;
    std::unique_ptr<uint8_t[]> m_bytes;
};

// The picture in a PNG or JPEG file, and if wanted its smaller copies down to one pixel. What can't be read is reported
// with its name and gives none.
std::vector<PixelLevel> DecodeLevels(std::span<const uint8_t> bytes, const std::string& name, bool withSmaller);

}  // namespace engine
