/*
 * Converts stored pixel formats to RGBA bytes, and makes from PNG or JPEG files the levels that a
 * texture takes. For the first, DecodePixels compares the data with PixelDataSize once, and the
 * block and pixel decoders rely on that without checks of their own. For the second, DecodeLevels
 * tries libpng and then the general decoder; both paths give one level with the lowest row first,
 * which is premultiplied and then halved again and again.
 */
#include "engine/graphics/PixelFormats.h"

#include <algorithm>
#include <array>

#include "engine/graphics/PngRows.h"

namespace engine {
namespace {

using Rgba = std::array<uint8_t, 4>;

// The highest bits are repeated at the low end, so that the full range is reached: 31 becomes 248
// | 7 = 255, and 0 stays 0.
Rgba FromRgb565(unsigned value) {
    const unsigned r = value >> 11 & 31, g = value >> 5 & 63, b = value & 31;
    return {static_cast<uint8_t>(r << 3 | r >> 2), static_cast<uint8_t>(g << 2 | g >> 4),
            static_cast<uint8_t>(b << 3 | b >> 2), 255};
}

// Works in int, where the products fit, and rounds down. 255 and 0 mixed 2 to 1 give 170.
Rgba MixColors(const Rgba& a, const Rgba& b, int weightA, int weightB) {
    Rgba result;
    for (int i = 0; i < 4; ++i)
        result[i] = static_cast<uint8_t>((a[i] * weightA + b[i] * weightB) / (weightA + weightB));
    return result;
}

// 4 × 4 texels from two colours and sixteen 2-bit choices between them.
void DecodeColorBlock(const uint8_t* block, bool mayBeTransparent, std::array<Rgba, 16>& texels) {
    const unsigned first = block[0] | block[1] << 8, second = block[2] | block[3] << 8;
    std::array<Rgba, 4> palette{FromRgb565(first), FromRgb565(second)};
    // The order of the two colours selects the mode: with the first one larger there are two mixed
    // colours, otherwise one and a transparent texel. Blocks with alpha of their own use the first
    // mode in either order.
    if (first > second || !mayBeTransparent) {
        palette[2] = MixColors(palette[0], palette[1], 2, 1);
        palette[3] = MixColors(palette[0], palette[1], 1, 2);
    } else {
        palette[2] = MixColors(palette[0], palette[1], 1, 1);
        palette[3] = {0, 0, 0, 0};
    }
    // One byte for each row, the leftmost texel in the lowest bits: texel 6 takes bits 4 and 5 of
    // block[5].
    for (int i = 0; i < 16; ++i) texels[i] = palette[block[4 + i / 4] >> (i % 4 * 2) & 3];
}

void DecodeAlphaBlock(const uint8_t* block, std::array<Rgba, 16>& texels) {
    const int first = block[0], second = block[1];
    // Again the order selects the mode: six values in between, or four and then 0 and 255. From
    // 210 and 0 the first value in between is 210 * 6 / 7 = 180.
    const int steps = first > second ? 7 : 5;
    std::array<uint8_t, 8> palette{static_cast<uint8_t>(first), static_cast<uint8_t>(second)};
    for (int i = 1; i < steps; ++i) palette[i + 1] = static_cast<uint8_t>((first * (steps - i) + second * i) / steps);
    if (steps == 5) {
        palette[6] = 0;
        palette[7] = 255;
    }
    // The 3-bit choices cross byte borders (texel 2 has bits 6 to 8), so all 48 bits are gathered
    // in one number first.
    uint64_t choices = 0;
    for (int i = 0; i < 6; ++i) choices |= uint64_t{block[2 + i]} << (8 * i);
    for (int i = 0; i < 16; ++i) texels[i][3] = palette[choices >> (3 * i) & 7];
}

void DecodeBlocks(PixelFormat format, int width, int height, const uint8_t* block, uint8_t* rgba) {
    const bool withAlpha = format == PixelFormat::DXT5;
    std::array<Rgba, 16> texels;
    for (int y = 0; y < height; y += 4) {
        for (int x = 0; x < width; x += 4) {
            // Colour comes first because it writes all four channels; the alpha block then
            // replaces the fourth. In memory the alpha block is the one in front.
            DecodeColorBlock(block + (withAlpha ? 8 : 0), !withAlpha, texels);
            if (withAlpha) DecodeAlphaBlock(block, texels);
            block += withAlpha ? 16 : 8;
            // Blocks at the edges may reach beyond the picture. At a width of 6 the second block
            // gives only two columns.
            for (int row = 0; row < std::min(4, height - y); ++row)
                for (int column = 0; column < std::min(4, width - x); ++column)
                    std::copy_n(texels[row * 4 + column].data(), 4,
                                rgba + ((static_cast<size_t>(y) + row) * width + x + column) * 4);
        }
    }
}

Rgba DecodePixel(PixelFormat format, const uint8_t* p) {
    switch (format) {
        case PixelFormat::RGB24:
            return {p[0], p[1], p[2], 255};
        case PixelFormat::A8:
            return {255, 255, 255, p[0]};
        case PixelFormat::RGBA16: {  // four bits each, red highest, in a little-endian word
            // Times 17 repeats the four bits: 15 becomes 255.
            const auto wide = [](int nibble) { return static_cast<uint8_t>(nibble * 17); };
            return {wide(p[1] >> 4), wide(p[1] & 15), wide(p[0] >> 4), wide(p[0] & 15)};
        }
        default:
            return {p[0], p[1], p[2], p[3]};
    }
}

// Half as large: the mean of four pixels each.
PixelLevel HalvePixels(const PixelLevel& source) {
    const int width = source.Width(), height = source.Height();
    const int w = std::max(1, width / 2), h = std::max(1, height / 2);
    PixelLevel half(w, h);
    // Where a side is 1 the step is 0, so the same pixel counts twice and nothing outside is read.
    // Of an odd side the last row or column is left out: a width of 5 gives 2, from columns 0 to
    // 3.
    const size_t row = static_cast<size_t>(width) * 4, right = width > 1 ? 4 : 0, up = height > 1 ? row : 0;
    for (int y = 0; y < h; ++y) {
        const uint8_t* from = source.data() + static_cast<size_t>(y) * 2 * up;
        uint8_t* to = half.data() + static_cast<size_t>(y) * w * 4;
        for (int i = 0; i < w * 4; ++i) {
            const uint8_t* pixel = from + static_cast<size_t>(i / 4) * 2 * right + i % 4;
            // Adding 2 rounds to the nearest value instead of down.
            to[i] = static_cast<uint8_t>((pixel[0] + pixel[right] + pixel[up] + pixel[right + up] + 2) / 4);
        }
    }
    return half;
}

// Returns nothing if it can't: the general decoder then has to try.
std::vector<PixelLevel> DecodePng(std::span<const uint8_t> bytes) {
    int width = 0, height = 0;
    std::vector<PixelLevel> levels;
    if (!ReadPngSize(bytes, width, height)) return levels;
    levels.emplace_back(width, height);
    const size_t row = static_cast<size_t>(width) * 4;
    std::vector<uint8_t*> rows(static_cast<size_t>(height));
    // The file starts with the top row and the level with the lowest, so the row pointers run
    // backwards and no row has to be moved later.
    for (size_t y = 0; y < rows.size(); ++y) rows[y] = levels[0].data() + row * (rows.size() - 1 - y);
    if (!ReadPngRows(bytes, rows)) levels.clear();
    return levels;
}

std::vector<PixelLevel> TurnUpward(const Picture& picture) {
    std::vector<PixelLevel> levels;
    if (picture.IsEmpty()) return levels;  // reported
    levels.emplace_back(picture.width, picture.height);
    const size_t row = static_cast<size_t>(picture.width) * 4;
    for (int y = 0; y < picture.height; ++y)
        std::copy_n(&picture.pixels[row * y], row, levels[0].data() + row * (picture.height - 1 - y));
    return levels;
}

}  // namespace

size_t PixelDataSize(PixelFormat format, int width, int height) {
    if (width <= 0 || height <= 0) return 0;
    const size_t pixels = static_cast<size_t>(width) * height;
    // Blocks at the edges are stored whole: 5 × 5 pixels take 2 × 2 blocks, which is 32 bytes in
    // DXT1.
    const size_t blocks = (static_cast<size_t>(width) + 3) / 4 * ((static_cast<size_t>(height) + 3) / 4);
    switch (format) {
        case PixelFormat::RGB24:
            return pixels * 3;
        case PixelFormat::RGBA16:
            return pixels * 2;
        case PixelFormat::A8:
            return pixels;
        case PixelFormat::DXT1:
            return blocks * 8;
        case PixelFormat::DXT5:
            return blocks * 16;
        default:
            return pixels * 4;
    }
}

std::vector<uint8_t> DecodePixels(PixelFormat format, int width, int height, std::span<const uint8_t> bytes) {
    const size_t size = PixelDataSize(format, width, height);
    // A size of 0 stands for a side that isn't positive. Leaving here also keeps the division by
    // count below from dividing by zero.
    if (size == 0 || bytes.size() < size) return {};
    if (format == PixelFormat::RGBA32) return {bytes.begin(), bytes.begin() + static_cast<ptrdiff_t>(size)};
    const size_t count = static_cast<size_t>(width) * height;
    std::vector<uint8_t> rgba(count * 4);
    if (format == PixelFormat::DXT1 || format == PixelFormat::DXT5) {
        DecodeBlocks(format, width, height, bytes.data(), rgba.data());
        return rgba;
    }
    const size_t step = size / count;
    for (size_t i = 0; i < count; ++i) std::copy_n(DecodePixel(format, &bytes[i * step]).data(), 4, &rgba[i * 4]);
    return rgba;
}

void PremultiplyAlpha(std::span<uint8_t> rgba) {
    for (size_t i = 0; i + 3 < rgba.size(); i += 4) {
        const unsigned alpha = rgba[i + 3];
        // Opaque pixels would come out unchanged. For the others 127 is added to round: 200 at
        // alpha 128 gives 25727 / 255 = 100.
        if (alpha == 255) continue;
        for (size_t channel = i; channel < i + 3; ++channel)
            rgba[channel] = static_cast<uint8_t>((rgba[channel] * alpha + 127) / 255);
    }
}

std::vector<PixelLevel> DecodeLevels(std::span<const uint8_t> bytes, const std::string& name, bool withSmaller) {
    std::vector<PixelLevel> levels = DecodePng(bytes);
    // Takes JPEG files and PNG files that the first attempt gave up on. That attempt was silent,
    // so errors are reported here, and only once.
    if (levels.empty()) levels = TurnUpward(Picture::Decode(bytes, name));
    if (levels.empty()) return levels;
    // Before halving, so that the colour of transparent pixels doesn't bleed into the smaller
    // levels. These are made from premultiplied pixels and need no such step.
    PremultiplyAlpha({levels[0].data(), levels[0].size()});
    // Each level is made from the one before: 5 × 2, 2 × 1, 1 × 1.
    while (withSmaller && (levels.back().Width() > 1 || levels.back().Height() > 1))
        levels.push_back(HalvePixels(levels.back()));
    return levels;
}

}  // namespace engine
