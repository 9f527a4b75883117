#pragma once

#include <cstdint>
#include <span>
#include <vector>

#include "engine/Texture.h"

namespace engine {

// Bytes that one level of such a picture takes.
size_t PixelDataSize(PixelFormat format, int width, int height);

// To red, green, blue, alpha bytes in the same order of rows; empty if there are too few bytes.
std::vector<uint8_t> DecodePixels(PixelFormat format, int width, int height, std::span<const uint8_t> bytes);

// Colour times alpha, so that filtering leaves no dark seams and one blend mode serves for all.
void PremultiplyAlpha(std::span<uint8_t> rgba);

using PixelLevel = std::vector<uint8_t>;  // premultiplied, the lowest row first
// The picture as the graphics side takes it, and if wanted its smaller copies down to one pixel.
std::vector<PixelLevel> DecodeLevels(const Picture& picture, bool withSmaller);

}  // namespace engine
