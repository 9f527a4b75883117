/*
 * Packs generated text with GZIP and LZMA, unpacks it again through strings, files and a stream
 * fed in pieces, and compares the results. Broken input is made by cutting or patching a valid
 * packed text, and must be refused with a definite message or an empty result. The last test
 * covers hashes, the display of sizes and the form of folder names.
 */
#include <gtest/gtest.h>

#include <fstream>
#include <sstream>

#include "core/DataFolder.h"
#include "core/io/LZMADecoderStream.h"
#include "core/io/UtilCompression.h"
#include "core/io/UtilFiles.h"

namespace game {
namespace {

class CompressionTest : public DataFolder {
  protected:
    // The same count gives the same text, so a test can make it anew for comparison. As 7919 and
    // 1000 share no factor, the numbers repeat only after 1000 lines. Beyond about 271,000 lines
    // the product would overflow an int.
    static std::string Sample(int lines) {
        std::string text;
        for (int i = 0; i < lines; ++i) text += "line " + std::to_string(i * 7919 % 1000) + "\n";
        return text;
    }
    static std::string Pack(const std::string& text) {
        std::istringstream in(text);
        std::ostringstream out;
        EXPECT_TRUE(Util::CompressLZMA(in, out));
        return out.str();
    }
    // Returns what was written even if decoding failed; whether it succeeded is left in
    // m_unpacked, which the next call overwrites.
    std::string Unpack(const std::string& packed) {
        std::istringstream in(packed);
        std::ostringstream out;
        m_unpacked = Util::DecompressLZMA(in, out);
        return out.str();
    }
    // A view without a copy: the text must outlive the span. A temporary lasts until the end of
    // the full expression, which is enough for a direct call.
    static std::span<const uint8_t> BytesOf(std::string_view text) {
        return {reinterpret_cast<const uint8_t*>(text.data()), text.size()};
    }
    bool m_unpacked = false;
};

TEST_F(CompressionTest, GzipThereAndBack) {
    for (const std::string& text : {std::string(), Sample(1), Sample(50000)}) {
        const std::string packed = Util::CompressGZIP(text);
        EXPECT_EQ(Util::DecompressGZIP(packed), text);
        // Two packed texts in a row count as one file and give both texts.
        EXPECT_EQ(Util::DecompressGZIP(packed + packed), text + text);
        // A gzip file ends with a 4-byte checksum and a 4-byte length, so cutting 5 bytes takes
        // the length and part of the checksum. The text itself would still be whole, but is
        // refused.
        EXPECT_EQ(Util::DecompressGZIP(packed.substr(0, packed.size() - 5)), std::nullopt);
    }
    EXPECT_EQ(Util::DecompressGZIP("no gzip"), std::nullopt);
    // No input at all is an error, unlike the packed form of an empty text, which gives "".
    EXPECT_EQ(Util::DecompressGZIP(""), std::nullopt);
}

TEST_F(CompressionTest, LzmaFilesHaveTheStandardHead) {
    const std::string in = m_folder + "/in", out = m_folder + "/out", back = m_folder + "/back";
    std::ofstream(in) << Sample(20000);
    EXPECT_EQ(Util::CompressFileLZMA(in, out), static_cast<int64_t>(std::filesystem::file_size(out)));
    // The 13 bytes are a properties byte, the dictionary size with the low byte first (0x00040000
    // is 262144) and eight FF for an unknown length. The view needs its explicit size, as a C
    // string would end at the first zero.
    EXPECT_TRUE(
        IOUtil::ReadTextFile(out)->starts_with(std::string_view("\x5D\0\0\x04\0\xFF\xFF\xFF\xFF\xFF\xFF\xFF\xFF", 13)));
    EXPECT_TRUE(Util::DecompressFileLZMA(out, back));
    EXPECT_EQ(Util::CalculateFileSHA1(back), Util::CalculateStringSHA1(Sample(20000)));
    std::ofstream(in, std::ios::trunc) << "four";
    // The input now holds four bytes, fewer than the head needs. The failure must leave the
    // earlier output alone.
    EXPECT_FALSE(Util::DecompressFileLZMA(in, back));
    EXPECT_EQ(CountLines("input .lzma is too short"), 1);
    EXPECT_EQ(Util::CalculateFileSHA1(back), Util::CalculateStringSHA1(Sample(20000))) << "the old file stays";
    EXPECT_EQ(Util::CompressFileLZMA(m_folder + "/none", out), -1);
    EXPECT_EQ(Util::CalculateFileSHA1(m_folder + "/none"), "");
}

TEST_F(CompressionTest, LzmaRefusesWhatItCannotTrust) {
    const std::string packed = Pack(Sample(1000));
    EXPECT_EQ(Unpack(packed), Sample(1000));
    const auto withSize = [&](uint64_t size) {
        std::string file = packed;
        // The length lies in bytes 5 to 12, low byte first. Sample(1000) has 8890 bytes, 0x22BA,
        // so byte 5 becomes BA, byte 6 becomes 22 and the rest 0.
        for (int i = 0; i < 8; ++i) file[5 + i] = static_cast<char>(size >> (8 * i));
        return file;
    };
    EXPECT_EQ(Unpack(withSize(Sample(1000).size())), Sample(1000));
    EXPECT_TRUE(m_unpacked);
    struct Case {
        std::string file;
        const char* error;
    };
    std::string hugeDictionary = packed;
    // Byte 4 is the highest of the dictionary size, which thus grows to more than two billion
    // bytes.
    hugeDictionary[4] = '\x7F';
    std::string damaged = packed;
    // Lies behind the 13-byte head, so the head still reads well and the error shows up in the
    // data.
    damaged[60] ^= 0x55;
    // Four bytes are one short of the properties, and eight leave three of the eight length bytes.
    // The third case asks for a single byte more than 1GB.
    for (const Case& c : {Case{packed.substr(0, 4), "Properties of LZMA file is too short (should be 5 bytes)"},
                          Case{packed.substr(0, 8), "Unable to parse decompressed size"},
                          Case{withSize((1u << 30) + 1), "Requested output size over 1GB!"},
                          Case{packed.substr(0, packed.size() / 2), "LZMA data ends early"},
                          Case{hugeDictionary, "LZMA"}, Case{damaged, "LZMA data"}}) {
        // Short texts such as "LZMA" also occur in messages of earlier cases, so the growth of the
        // count is what matters.
        const int before = CountLines(c.error);
        Unpack(c.file);
        EXPECT_FALSE(m_unpacked) << c.error;
        EXPECT_EQ(CountLines(c.error), before + 1) << c.error;
    }
}

TEST_F(CompressionTest, ADownloadIsDecodedWhileItArrives) {
    const std::string text = Sample(30000), packed = Pack(text);
    LZMADecoderStream stream;
    EXPECT_FALSE(stream.WriteByte(1));
    EXPECT_EQ(stream.GetError(), "Invalid decoder state.  Please call SetOutputStream().");
    // One byte at a time splits the head and the data at every possible place; the largest size
    // hands over the whole file at once.
    for (const size_t chunk : {1u, 100u, 5000u, 1000000u}) {
        std::ostringstream output;
        // Makes the same decoder ready for another file: the counters below match a single file in
        // each round.
        stream.SetOutputStream(output);
        for (size_t i = 0; i < packed.size(); i += chunk) {
            ASSERT_TRUE(stream.Write(BytesOf(std::string_view(packed).substr(i, chunk)))) << stream.GetError();
        }
        EXPECT_TRUE(stream.Flush()) << stream.GetError();
        EXPECT_EQ(output.str(), text);
        EXPECT_EQ(stream.DownloadedBytes, static_cast<int64_t>(packed.size()));
        EXPECT_EQ(stream.ProcessedBytes, static_cast<int64_t>(packed.size()));
        EXPECT_EQ(std::string(stream.DataPreview().begin(), stream.DataPreview().end()), packed.substr(0, 256));
        // The stream was finished by the first Flush(), so a second one fails.
        EXPECT_FALSE(stream.Flush());
    }
    std::ostringstream output;
    stream.SetOutputStream(output);
    EXPECT_FALSE(stream.Write(BytesOf(packed + std::string(128, 'x'))));
    EXPECT_EQ(stream.GetError(), "The Decoder ended before all data was processed.");
    stream.SetOutputStream(output);
    // It's enough that one of the two refuses, since a wrong head need not show before the end of
    // the data.
    EXPECT_FALSE(stream.Write(BytesOf("<html>the page of a proxy</html>")) && stream.Flush());
}

TEST_F(CompressionTest, HashesAndSizes) {
    EXPECT_EQ(Util::CalculateStringSHA1("abc"), "A9993E364706816ABA3E25717850C26C9CD0D89D");
    std::string hash;
    int32_t seed = 0;
    Util::GetHashForFile("{\"entities\":[é]}", hash, seed);
    // The check holds just for the same text, hash and seed together; the next two lines change
    // one of them each.
    EXPECT_TRUE(Util::CheckHashForFile("{\"entities\":[é]}", hash, seed));
    EXPECT_FALSE(Util::CheckHashForFile("{\"entities\":[1]}", hash, seed));
    EXPECT_FALSE(Util::CheckHashForFile("{\"entities\":[é]}", hash, seed + 1));
    struct Case {
        int64_t bytes;
        const char* text;
    };
    // 512 bytes are already shown as half a KB, while 5.00 has two decimals and 10.0 has one. GB
    // is kept even for 2048 of them, with a comma for the thousands.
    for (const Case& c : {Case{0, "0.00B"}, Case{5, "5.00B"}, Case{-100, "-100.0B"}, Case{512, "0.50KB"},
                          Case{10240, "10.0KB"}, Case{int64_t{2048} << 30, "2,048.0GB"}}) {
        EXPECT_EQ(Util::FormatBytes(c.bytes), c.text);
    }
    // Backslashes become slashes, a leading slash goes and a closing one is added. A lone slash
    // gives the empty name, not a slash.
    for (const auto& [name, folder] : std::initializer_list<std::pair<const char*, const char*>>{
             {"a\\b", "a/b/"}, {"/x", "x/"}, {"", ""}, {"/", ""}}) {
        EXPECT_EQ(Util::EnsureSubdirFormat(name), folder);
    }
}

}  // namespace
}  // namespace game
