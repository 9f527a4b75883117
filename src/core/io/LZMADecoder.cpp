/*
 * Unpacks LZMA data with liblzma as it arrives and writes the result to a stream. Start sets up
 * the decoder, Decode gathers the 13 bytes of the header, checks the size they claim and hands
 * header and data to Run, and Finish has Run drain what is left. A failure leaves an error text,
 * which keeps Run from decoding until the next Start.
 */
#include "core/io/LZMADecoder.h"

#include <lzma.h>

#include <algorithm>
#include <array>
#include <cstring>

namespace game {

namespace {

constexpr size_t LZMA_PROPERTIES_SIZE = 5, LZMA_HEADER_SIZE = 13;
constexpr uint64_t LZMA_SIZE_UNKNOWN = UINT64_MAX;
// A dictionary is allocated as large as the file claims. Ours take a quarter of a megabyte.
constexpr uint64_t LZMA_MEMORY_LIMIT = 160u << 20;

}  // namespace

struct LZMADecoder::Coder {
    lzma_stream stream = LZMA_STREAM_INIT;
    std::array<uint8_t, 65536> output;
    ~Coder() { lzma_end(&stream); }
};

LZMADecoder::LZMADecoder() : m_coder(std::make_unique<Coder>()) {}
// Defined here, because deleting a Coder needs its full type.
LZMADecoder::~LZMADecoder() = default;

// Keeps only a pointer, so the stream must live until decoding is over.
void LZMADecoder::Start(std::ostream& output) {
    m_output = &output;
    m_header.clear();
    m_error.clear();
    m_unpacked = 0;
    m_hasEnded = false;
    // The memory of the last decoding is used again.
    if (lzma_alone_decoder(&m_coder->stream, LZMA_MEMORY_LIMIT) != LZMA_OK) Fail("Out of memory for the LZMA decoder");
}

size_t LZMADecoder::Decode(std::string_view input) {
    size_t taken = 0;
    if (m_header.size() < LZMA_HEADER_SIZE) {
        // The header may come in parts: after a piece of 10 bytes, 3 bytes of the next complete
        // it, and the rest goes to Run.
        taken = std::min(input.size(), LZMA_HEADER_SIZE - m_header.size());
        m_header.append(input, 0, taken);
        if (m_header.size() < LZMA_HEADER_SIZE || !ReadHeader()) return taken;
        // The decoder reads the header too. Its bytes are in taken already, so the result isn't
        // added.
        Run(m_header, false);
    }
    return taken + Run(input.substr(taken), false);
}

bool LZMADecoder::ReadHeader() {
    uint64_t size;
    std::memcpy(&size, m_header.data() + LZMA_PROPERTIES_SIZE, sizeof size);
    // An unknown size passes here, so Run counts the output as well.
    if (size <= MAX_UNPACKED_SIZE || size == LZMA_SIZE_UNKNOWN) return true;
    Fail("Requested output size over 1GB!");
    return false;
}

bool LZMADecoder::Finish() {
    if (m_header.size() < LZMA_PROPERTIES_SIZE) {
        Fail("Properties of LZMA file is too short (should be 5 bytes)");
    } else if (m_header.size() < LZMA_HEADER_SIZE) {
        Fail("Unable to parse decompressed size");
    } else if (!m_hasEnded && !HasFailed()) {
        Run({}, true);
    }
    return !HasFailed();
}

size_t LZMADecoder::Run(std::string_view input, bool isLast) {
    lzma_stream& stream = m_coder->stream;
    stream.next_in = reinterpret_cast<const uint8_t*>(input.data());
    stream.avail_in = input.size();
    while (!m_hasEnded && !HasFailed()) {
        stream.next_out = m_coder->output.data();
        stream.avail_out = m_coder->output.size();
        const lzma_ret result = lzma_code(&stream, isLast ? LZMA_FINISH : LZMA_RUN);
        const size_t count = m_coder->output.size() - stream.avail_out;
        m_unpacked += count;
        if (m_unpacked > MAX_UNPACKED_SIZE) {
            Fail("Requested output size over 1GB!");
            break;
        }
        if (count > 0 && !m_output->write(reinterpret_cast<const char*>(m_coder->output.data()), count)) {
            Fail("Can't write the decoded data");
        }
        if (result == LZMA_STREAM_END) {
            m_hasEnded = true;
        } else if (result != LZMA_OK && (result != LZMA_BUF_ERROR || isLast)) {
            // Lack of input is an error only at the end; before that, LZMA_BUF_ERROR just means to
            // wait for more.
            Fail(result == LZMA_MEMLIMIT_ERROR ? "LZMA dictionary too large"
                 : result == LZMA_BUF_ERROR    ? "LZMA data ends early"
                                               : "LZMA data error");
        } else if (stream.avail_in == 0 && stream.avail_out > 0 && !isLast) {
            // A full output buffer could mean that more is waiting, so only spare room ends the
            // loop.
            break;
        }
    }
    return input.size() - stream.avail_in;
}

}  // namespace game
