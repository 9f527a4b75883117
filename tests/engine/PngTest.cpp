/*
 * Builds small PNG and JPEG files byte by byte and checks how they are decoded. For PNG, the
 * levels that DecodeLevels makes for a texture are compared with the pixels of Picture::Decode,
 * after these are brought into the same form. Since the files are written here, each kind of pixel
 * can be tested without pictures on disk. Damaged files must give an empty result and a report
 * with their name.
 */
#include <gtest/gtest.h>
#include <zlib.h>

#include <algorithm>

#include "engine/graphics/PixelFormats.h"
#include "support/Reports.h"

namespace engine {
namespace {

using Bytes = std::vector<uint8_t>;

void AppendBigEndian(Bytes& to, uint32_t value) {
    for (int shift = 24; shift >= 0; shift -= 8) to.push_back(static_cast<uint8_t>(value >> shift));
}

// Writes length, name, content and checksum. The length counts the content alone, while the
// checksum covers name and content, which is why start is taken after the length has been written.
void AppendChunk(Bytes& png, std::string_view name, const Bytes& content) {
    AppendBigEndian(png, static_cast<uint32_t>(content.size()));
    const size_t start = png.size();
    png.insert(png.end(), name.begin(), name.end());
    png.insert(png.end(), content.begin(), content.end());
    AppendBigEndian(png, static_cast<uint32_t>(::crc32(0, &png[start], static_cast<uInt>(png.size() - start))));
}

// The caller must give the bytes of a row to match depth and colour type: two pixels of four 16
// bit channels take 16, and two of 2 bits still take one whole byte.
struct Png {
    const char* kind;
    uint8_t depth, colorType;
    Bytes palette, transparency;
    size_t rowBytes;

    // Two pixels wide and three high, of bytes that count up.
    Bytes Write() const {
        Bytes png{0x89, 'P', 'N', 'G', '\r', '\n', 0x1a, '\n'};
        AppendChunk(png, "IHDR", {0, 0, 0, 2, 0, 0, 0, 3, depth, colorType, 0, 0, 0});
        if (!palette.empty()) AppendChunk(png, "PLTE", palette);
        if (!transparency.empty()) AppendChunk(png, "tRNS", transparency);
        // The largest kind has 3 rows of 16 bytes and a filter byte each, 51 in all, so 200 leaves
        // enough room for the compressed form.
        Bytes rows, packed(200);
        for (size_t y = 0; y < 3; ++y) {
            rows.push_back(0);  // unfiltered
            // The cast lets the values wrap at 256. With the 2 bit palette the rows are 16, 39 and
            // 62, whose leading pairs of bits are 0 1, 0 2 and 0 3, so all four colours are used.
            for (size_t i = 0; i < rowBytes; ++i) rows.push_back(static_cast<uint8_t>(0x10 + 23 * (y * rowBytes + i)));
        }
        // Goes in as the room available and comes back as the length written.
        uLongf size = packed.size();
        EXPECT_EQ(::compress(packed.data(), &size, rows.data(), rows.size()), Z_OK);
        packed.resize(size);
        AppendChunk(png, "IDAT", packed);
        AppendChunk(png, "IEND", {});
        return png;
    }
};

// The quick way to a texture's pixels gives what the slow one does.
TEST(Png, EveryKindIsDecodedAlike) {
    const Bytes colors{200, 0, 0, 0, 200, 0, 0, 0, 200, 9, 99, 199};
    const Png kinds[] = {
        {"grey", 8, 0, {}, {}, 2},
        {"grey of one bit", 1, 0, {}, {}, 1},
        {"grey and alpha", 8, 4, {}, {}, 4},
        {"colour", 8, 2, {}, {}, 6},
        {"colour and alpha", 8, 6, {}, {}, 8},
        {"16 bits", 16, 6, {}, {}, 16},
        {"palette", 2, 3, colors, {}, 1},
        {"transparent palette", 2, 3, colors, {255, 100, 0, 30}, 1},
    };
    for (const Png& kind : kinds) {
        SCOPED_TRACE(kind.kind);
        const Bytes png = kind.Write();
        const Picture picture = Picture::Decode(png, kind.kind);
        const std::vector<PixelLevel> levels = DecodeLevels(png, kind.kind, true);
        // Two by three pixels halve to one by one, so there are two levels, and the second is a
        // single pixel of 4 bytes.
        ASSERT_EQ(levels.size(), 2u);
        Bytes expected;
        // A Picture starts with its top row, a level with its lowest, so the rows are taken in
        // reverse. Two pixels are 8 bytes.
        for (int y = 2; y >= 0; --y) expected.insert(expected.end(), picture.At(0, y), picture.At(0, y) + 8);
        PremultiplyAlpha(expected);
        EXPECT_TRUE(
            std::equal(expected.begin(), expected.end(), levels[0].data(), levels[0].data() + levels[0].size()));
        EXPECT_EQ(levels[1].size(), 4u);
    }
}

TEST(Png, ACutFileIsReported) {
    tests::Reports reports;
    Bytes png = Png{"cut", 8, 6, {}, {}, 8}.Write();
    // The end chunk takes 12 bytes and the checksum before it 4, so 14 bytes of the compressed
    // pixels are lost too.
    png.resize(png.size() - 30);
    EXPECT_TRUE(DecodeLevels(png, "cut.png", false).empty());
    EXPECT_TRUE(reports.Mention("cut.png"));
}

// Eight grey pixels in each row.
Bytes WriteJpeg(uint8_t height) {
    // The length 67 counts its own two bytes, one for the table's number and 64 factors. The file
    // has data for a single block of 8 by 8, so the height must be from 1 to 8.
    Bytes jpeg{0xff, 0xd8, 0xff, 0xdb, 0, 67, 0};
    jpeg.insert(jpeg.end(), 64, 1);  // the factors of the 64 frequencies
    const auto append = [&jpeg](std::initializer_list<uint8_t> bytes) { jpeg.insert(jpeg.end(), bytes); };
    append({0xff, 0xc0, 0, 11, 8, 0, height, 0, 8, 1, 1, 0x11, 0});
    for (const uint8_t table : {uint8_t{0x00}, uint8_t{0x10}}) {
        append({0xff, 0xc4, 0, 20, table, 1});
        jpeg.insert(jpeg.end(), 16, 0);
    }
    append({0xff, 0xda, 0, 8, 1, 1, 0, 0, 63, 0, 0x3f, 0xff, 0xd9});
    return jpeg;
}

TEST(Jpeg, NoOtherDecoderReadsADamagedFile) {
    const Picture picture = Picture::Decode(WriteJpeg(5), "grey.jpg");
    EXPECT_EQ(picture.width, 8);
    EXPECT_EQ(picture.height, 5);
    tests::Reports reports;
    // Begins like a JPEG but goes on as a valid SVG of 8 by 5. A decoder that searched for
    // something it knows would return a picture here.
    Bytes damaged{0xff, 0xd8, 0xff};
    for (const char c : std::string_view("<svg width='8' height='5'></svg>"))
        damaged.push_back(static_cast<uint8_t>(c));
    EXPECT_TRUE(Picture::Decode(damaged, "damaged.jpg").IsEmpty());
    EXPECT_TRUE(reports.Mention("damaged.jpg"));
}

}  // namespace
}  // namespace engine
