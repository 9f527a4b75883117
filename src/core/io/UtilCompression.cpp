/*
 * Packs and unpacks gzip in memory with zlib, and LZMA from stream to stream with liblzma and
 * LZMADecoder; it also gives a CRC-32 as text. The gzip pair shares GrowByGzipStep, which enlarges
 * the result before each library call, while the LZMA pair passes its data through fixed chunks.
 * The file functions open both files and leave the work to the stream functions. FailCompression
 * logs a failure and hands back the value that the caller returns for it.
 */
#include "core/io/UtilCompression.h"

#include <fmt/format.h>
#include <lzma.h>
#include <zlib.h>

#include <algorithm>
#include <array>
#include <filesystem>
#include <memory>
#include <thread>

#include "core/io/IOUtil.h"
#include "core/io/LZMADecoder.h"
#include "core/log/DBG.h"

namespace game::Util {

namespace {

constexpr int GZIP_WINDOW = MAX_WBITS + 16;  // the 16 asks zlib for gzip's head and check
constexpr size_t COMPRESSION_CHUNK = 65536;

void SetGzipInput(z_stream& stream, std::string_view bytes) {
    // zlib declares next_in without const by default, but only reads from it.
    stream.next_in = reinterpret_cast<Bytef*>(const_cast<char*>(bytes.data()));
    // The field is narrower than size_t on 64-bit platforms, so callers refuse more than INT32_MAX
    // bytes beforehand.
    stream.avail_in = static_cast<uInt>(bytes.size());
}

// Runs one step into room at the end of the text, which grows by what came.
template <class Step>
int GrowByGzipStep(z_stream& stream, std::string& text, Step step) {
    const size_t before = text.size();
    // Adds 64 KiB at first, then doubles the text, but by at most 64 MiB a call, which also fits
    // avail_out.
    text.resize(before + std::clamp(before, COMPRESSION_CHUNK, size_t{1} << 26));
    // Set anew at each step, since resize may have moved the text.
    stream.next_out = reinterpret_cast<Bytef*>(text.data() + before);
    stream.avail_out = static_cast<uInt>(text.size() - before);
    const int result = step(&stream);
    // Cuts off the room that the step didn't fill, so the text ends at its last real byte.
    text.resize(text.size() - stream.avail_out);
    return result;
}

// T follows from the result, so one call can log and return an empty string, nullopt, false or -1.
template <class T>
T FailCompression(const char* what, std::string_view error, T result) {
    DBG::Log("{0}: {1}", DBG::ERROR, DBG::Main, what, error);
    return result;
}

}  // namespace

std::string CompressGZIP(std::string_view bytes) {
    z_stream stream{};
    if (bytes.size() > INT32_MAX ||
        deflateInit2(&stream, Z_DEFAULT_COMPRESSION, Z_DEFLATED, GZIP_WINDOW, 8, Z_DEFAULT_STRATEGY) != Z_OK) {
        return FailCompression("CompressGZIP", "too large", std::string());
    }
    SetGzipInput(stream, bytes);
    std::string packed;
    // Z_OK means that the room ran out before the end. The same call is repeated with more room
    // until deflate reports Z_STREAM_END.
    while (GrowByGzipStep(stream, packed, [](z_stream* s) { return deflate(s, Z_FINISH); }) == Z_OK) {
    }
    deflateEnd(&stream);
    return packed;
}

std::optional<std::string> DecompressGZIP(std::string_view bytes, size_t mostBytes) {
    z_stream stream{};
    if (bytes.size() > INT32_MAX || inflateInit2(&stream, GZIP_WINDOW) != Z_OK) {
        return FailCompression("DecompressGZIP", "too large", std::nullopt);
    }
    SetGzipInput(stream, bytes);
    std::string text;
    int result = Z_OK;
    // The size is checked between steps, so the text may pass mostBytes by up to one step's growth
    // before the loop stops. The check after the loop then refuses it.
    while (result == Z_OK && text.size() <= mostBytes) {
        result = GrowByGzipStep(stream, text, [](z_stream* s) { return inflate(s, Z_NO_FLUSH); });
        // A gzip file may have several members, one after the other.
        if (result == Z_STREAM_END && stream.avail_in > 1 && stream.next_in[0] == 0x1F && stream.next_in[1] == 0x8B) {
            // These two bytes open another member, so inflate starts over and its output is
            // appended. Other bytes after a member are ignored, and the result stays Z_STREAM_END.
            result = inflateReset(&stream);
        }
    }
    // Input that is cut short ends the loop with Z_BUF_ERROR, for which zlib leaves no message.
    const std::string error = stream.msg ? stream.msg : "the data ends early";
    inflateEnd(&stream);
    if (text.size() > mostBytes) return FailCompression("DecompressGZIP", "too large when unpacked", std::nullopt);
    if (result != Z_STREAM_END) return FailCompression("DecompressGZIP", error, std::nullopt);
    return text;
}

std::string Checksum(std::string_view bytes) {
    // Padded to eight digits, so a small value keeps its leading zeros: no bytes at all give
    // "00000000".
    return fmt::format("{:08x}", crc32_z(0, reinterpret_cast<const Bytef*>(bytes.data()), bytes.size()));
}

bool CompressLZMA(std::istream& input, std::ostream& output, uint32_t dictionarySize) {
    lzma_options_lzma options{};
    // Gives the options that aren't set below a valid value, so it has to come before them.
    lzma_lzma_preset(&options, LZMA_PRESET_DEFAULT);
    options.dict_size = dictionarySize;
    options.lc = 3;
    options.lp = 0;
    options.pb = 2;
    options.mode = LZMA_MODE_NORMAL;
    options.nice_len = 128;
    options.mf = LZMA_MF_BT4;
    lzma_stream stream = LZMA_STREAM_INIT;
    // Frees the encoder's memory on each way out, the early return included.
    const std::unique_ptr<lzma_stream, void (*)(lzma_stream*)> closer(&stream, lzma_end);
    // This is the older .lzma format with its 13-byte head, not .xz.
    if (lzma_alone_encoder(&stream, &options) != LZMA_OK) return FailCompression("CompressLZMA", "bad settings", false);

    std::array<char, COMPRESSION_CHUNK> in, out;
    lzma_ret result = LZMA_OK;
    while (result == LZMA_OK) {
        // Refilled only when the encoder has used up the chunk, because next_in points into it.
        if (stream.avail_in == 0 && input) {
            input.read(in.data(), in.size());
            stream.next_in = reinterpret_cast<uint8_t*>(in.data());
            stream.avail_in = static_cast<size_t>(input.gcount());
        }
        stream.next_out = reinterpret_cast<uint8_t*>(out.data());
        stream.avail_out = out.size();
        // The read that meets the end may still bring bytes, and they go in with LZMA_FINISH. For
        // 100000 bytes, 65536 go in with LZMA_RUN and the other 34464 with LZMA_FINISH.
        result = lzma_code(&stream, input ? LZMA_RUN : LZMA_FINISH);
        output.write(out.data(), static_cast<std::streamsize>(out.size() - stream.avail_out));
    }
    output.flush();
    // At the end of the data the input has its eof and fail bits set, so only bad() tells of a
    // real read error.
    if (result != LZMA_STREAM_END || input.bad() || !output) {
        return FailCompression("CompressLZMA", "can't read or write the data", false);
    }
    return true;
}

bool DecompressLZMA(std::istream& input, std::ostream& output, bool shouldSleep) {
    LZMADecoder decoder;
    decoder.Start(output);
    std::array<char, COMPRESSION_CHUNK> chunk;
    // A short last chunk makes read fail although bytes came, hence the look at gcount. Reading
    // stops early once the decoder has ended or failed.
    while (!decoder.HasEnded() && !decoder.HasFailed() &&
           (input.read(chunk.data(), chunk.size()) || input.gcount() > 0)) {
        decoder.Decode({chunk.data(), static_cast<size_t>(input.gcount())});
        if (shouldSleep) std::this_thread::yield();
    }
    output.flush();
    // Asked before the output's state, so the decoder's own error is the one logged when both
    // failed.
    if (!decoder.Finish()) return FailCompression("DecompressLZMA", decoder.GetError(), false);
    if (!output) return FailCompression("DecompressLZMA", "can't write the data", false);
    return true;
}

int64_t CompressFileLZMA(const std::string& inFile, const std::string& outFile) {
    std::ifstream input = IOUtil::OpenRead(inFile);
    if (!input) return FailCompression("Can't read", inFile, int64_t{-1});
    IOUtil::FileWriter output = IOUtil::OpenWrite(outFile);
    // The output is closed before its size is taken, since bytes still in a buffer wouldn't be
    // counted.
    if (!CompressLZMA(input, output) || !output.Close()) return -1;
    std::error_code error;
    const auto length = std::filesystem::file_size(outFile, error);
    return error ? -1 : static_cast<int64_t>(length);
}

bool DecompressFileLZMA(const std::string& inFile, const std::string& outFile) {
    std::ifstream input = IOUtil::OpenRead(inFile);
    std::error_code error;
    const auto length = std::filesystem::file_size(inFile, error);
    if (!input || error) return FailCompression("Can't read", inFile, false);
    // The head has 5 bytes of settings and then 8 for the unpacked length. The two checks tell
    // which part is cut off.
    if (length < 5) return FailCompression("DecompressFileLZMA", "input .lzma is too short", false);
    if (length < 13) return FailCompression("DecompressFileLZMA", "Can't Read 1", false);
    // Opened only after the checks, so a missing or too short input leaves outFile alone.
    IOUtil::FileWriter output = IOUtil::OpenWrite(outFile);
    return DecompressLZMA(input, output) && output.Close();
}

}  // namespace game::Util
