#include "config/bxml/BXmlBinary.h"

#include <algorithm>
#include <bit>
#include <cstring>
#include <ostream>
#include <utility>

namespace game {
namespace {

static_assert(std::endian::native == std::endian::little);

constexpr int BXML_BLOCK = 64;

// Returns a bit for each byte of a block: 1 if the byte ends a value, which means that its top bit is clear.
uint64_t FindValueEnds(const char* bytes) {
    uint64_t ends = 0;
    for (int i = 0; i < BXML_BLOCK; i += 8) {
        uint64_t word;
        std::memcpy(&word, bytes + i, sizeof word);
        const uint64_t lowBits = ~word >> 7 & 0x0101010101010101u;
        ends |= lowBits * 0x0102040810204080u >> 56 << i;
    }
    return ends;
}

// Decodes a value of up to three bytes. Always reads four.
uint32_t JoinSevenBits(const char* bytes, size_t count) {
    constexpr uint32_t BITS[] = {0, 0x7F, 0x7F7F, 0x7F7F7F};
    uint32_t bits;
    std::memcpy(&bits, bytes, sizeof bits);
    bits &= BITS[count];
    return bits - ((bits & 0x7F7F00) >> 1) - ((bits & 0x7F0000) >> 2);  // closes the gap of one bit, then of two
}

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

const uint8_t* BXmlBinaryReader::ReadSingleBytes(int32_t count) {
    if (static_cast<size_t>(count) > Left()) return nullptr;
    const auto* const bytes = reinterpret_cast<const uint8_t*>(m_position);
    uint8_t bits = 0;
    for (int32_t i = 0; i < count; ++i) bits |= bytes[i];
    if (bits & 0x80) return nullptr;
    m_position += count;
    return bytes;
}

void BXmlBinaryReader::Read7BitEncoded(uint32_t* values, int32_t count) {
    // Decodes a block at a time, while a whole word can be read from each of its bytes. The ends of all values are
    // found first, so that decoding one doesn't wait for the length of the one before.
    uint32_t* const end = values + count;
    while (end - values >= BXML_BLOCK && Left() >= BXML_BLOCK + sizeof(uint64_t)) {
        uint64_t ends = FindValueEnds(m_position);
        if (ends == ~uint64_t{0}) {
            for (int i = 0; i < BXML_BLOCK; ++i) values[i] = static_cast<uint8_t>(m_position[i]);
            values += BXML_BLOCK;
            m_position += BXML_BLOCK;
            continue;
        }
        if (~(ends | ends >> 1 | ends >> 2) << 2) {
            *values++ = static_cast<uint32_t>(Read7BitEncoded());  // one of them is longer than three bytes
            continue;
        }
        size_t start = 0;
        for (; ends; ends &= ends - 1) {
            const size_t next = static_cast<size_t>(__builtin_ctzll(ends)) + 1;
            *values++ = JoinSevenBits(m_position + start, next - start);
            start = next;
        }
        m_position += start;
    }
    while (values != end) *values++ = static_cast<uint32_t>(Read7BitEncoded());
}

}  // namespace game
