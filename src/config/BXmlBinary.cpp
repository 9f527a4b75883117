/*
 * Writes and reads the basic pieces of the binary format: raw bytes, 32-bit integers, integers of
 * one to five bytes, and texts with their length in front. The writer hands everything to a stream
 * through WriteBytes. The reader moves a position through a buffer, and a failure sticks: Fail
 * puts the position at the end, so callers can read on and check once afterwards.
 */
#include "config/BXmlBinary.h"

#include <bit>
#include <cstring>
#include <ostream>
#include <utility>

namespace game {
namespace {

// Integers are copied as they lie in memory, and the eight bytes read together must have the first
// one lowest.
static_assert(std::endian::native == std::endian::little);

constexpr uint64_t BXML_TOP_BITS = 0x8080808080808080u;

}  // namespace

void BXmlBinaryWriter::WriteBytes(const void* bytes, size_t size) {
    m_output.write(static_cast<const char*>(bytes), static_cast<std::streamsize>(size));
}

void BXmlBinaryWriter::WriteInt32(int32_t value) {
    WriteBytes(&value, sizeof value);
}

void BXmlBinaryWriter::Write7BitEncoded(int32_t value) {
    uint8_t bytes[5];
    size_t size = 0;
    uint32_t rest = static_cast<uint32_t>(value);
    // Lowest seven bits first, with the top bit set while more follow: 300 becomes AC 02. A
    // negative value takes all five bytes.
    for (; rest >= 0x80; rest >>= 7) bytes[size++] = static_cast<uint8_t>(rest | 0x80);
    bytes[size++] = static_cast<uint8_t>(rest);
    WriteBytes(bytes, size);
}

void BXmlBinaryWriter::WriteText(std::string_view text) {
    Write7BitEncoded(static_cast<int32_t>(text.size()));
    WriteBytes(text.data(), text.size());
}

int32_t BXmlBinaryReader::Fail() {
    m_failed = true;
    m_position = m_end;
    return 0;
}

const char* BXmlBinaryReader::ReadBytes(size_t size) {
    // Compared with what is left, since adding a huge size to the position could leave the buffer.
    if (size > Left()) {
        Fail();
        return nullptr;
    }
    return std::exchange(m_position, m_position + size);
}

int32_t BXmlBinaryReader::ReadInt32() {
    int32_t value = 0;
    if (const char* bytes = ReadBytes(sizeof value)) std::memcpy(&value, bytes, sizeof value);
    return value;
}

int32_t BXmlBinaryReader::Read7BitEncoded() {
    uint32_t value = 0;
    for (int shift = 0; shift < 35; shift += 7) {
        if (m_position == m_end) return Fail();
        const auto byte = static_cast<uint8_t>(*m_position++);
        // Of the fifth byte only the low four bits still fit; the shift drops the others.
        value |= static_cast<uint32_t>(byte & 0x7F) << shift;
        if (byte < 0x80) return static_cast<int32_t>(value);
    }
    return Fail();
}

std::string_view BXmlBinaryReader::ReadText() {
    const size_t size = static_cast<uint32_t>(Read7BitEncoded());
    const char* const text = ReadBytes(size);
    return text ? std::string_view(text, size) : std::string_view();
}

void BXmlBinaryReader::Read7BitEncoded(int32_t* values, int32_t count) {
    int32_t* const end = values + count;
    // Most values take one byte, so eight bytes are looked at together.
    while (end - values >= 8 && Left() >= 8) {
        uint64_t bytes;
        std::memcpy(&bytes, m_position, sizeof bytes);
        const uint64_t ends = ~bytes & BXML_TOP_BITS;
        if (ends == BXML_TOP_BITS) {
            for (int i = 0; i < 8; ++i) values[i] = static_cast<uint8_t>(m_position[i]);
            values += 8;
            m_position += 8;
            continue;
        }
        // The first value alone: its bytes up to the one without a top bit, pushed together.
        const uint64_t last = ends & -ends;
        // No value ends within these eight bytes, or the first one is longer than five.
        if (last == 0 || last > uint64_t{0x80} << 32) {
            Fail();
            return;
        }
        // For AC 02, `last` is 0x8000 and `bytes` becomes 0x02AC; the masks then take 0x2C and
        // 0x100, together 300.
        bytes &= last - 1;
        *values++ = static_cast<int32_t>((bytes & 0x7F) | (bytes >> 1 & 0x3F80) | (bytes >> 2 & 0x1FC000) |
                                         (bytes >> 3 & 0xFE00000) | (bytes >> 4 & 0xF0000000));
        m_position += (std::countr_zero(last) >> 3) + 1;
    }
    while (values != end) *values++ = Read7BitEncoded();
}

}  // namespace game
