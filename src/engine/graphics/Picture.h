#pragma once

#include <cstdint>
#include <span>
#include <string>
#include <vector>

namespace engine {

// A picture in memory: red, green, blue and alpha bytes, straight alpha, the top row first, as in files.
struct Picture {
    int width = 0, height = 0;
    std::vector<uint8_t> pixels;

    bool IsEmpty() const { return pixels.empty(); }
    const uint8_t* At(int x, int y) const { return &pixels[(static_cast<size_t>(y) * width + x) * 4]; }

    // PNG or JPEG. What can't be read is reported with its name and gives an empty picture.
    static Picture Decode(std::span<const uint8_t> bytes, const std::string& name);
    static Picture Load(const std::string& path);
    bool SavePng(const std::string& path) const;
};

// Width and height from a PNG's head, without decoding it; false if it isn't one of a size we take.
bool ReadPngSize(std::span<const uint8_t> bytes, int& width, int& height);

inline constexpr int MAX_PICTURE_SIDE = 16384;

}  // namespace engine
