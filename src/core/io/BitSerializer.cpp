/*
 * Checks values against their bit width and cuts them into bytes and single bits, which a derived
 * class stores or supplies. The Sync functions choose the direction by mode; signed numbers become
 * plain bit patterns before they join the unsigned path. The first error is kept, and the read and
 * write loops stop on it.
 */
#include "core/io/BitSerializer.h"

#include <fmt/format.h>

#include <cmath>

namespace game {

namespace {

constexpr bool IsBitWidth(int32_t bits) {
    return bits >= 1 && bits <= 32;
}

std::string DescribeBitMisfit(int32_t bits, int64_t value) {
    return fmt::format("Value does not fall within the expected range. bits={}, value={}", bits, value);
}

}  // namespace

void BitSerializer::Fail(std::string error) {
    // Later errors are mostly consequences, so the first one stays.
    if (!HasFailed()) m_error = std::move(error);
}

void BitSerializer::Dispose() {
    // The flag keeps a second call, such as the one from a derived destructor, from flushing
    // again.
    if (IsWriting() && !m_isDisposed && !HasFailed()) FlushWrite();
    m_isDisposed = true;
}

int32_t BitSerializer::SyncSignedInt(int32_t bits, int32_t value) {
    if (IsReading()) return ReadInt(bits);
    WriteInt(bits, value);
    return value;
}

uint32_t BitSerializer::SyncUnsignedInt(int32_t bits, uint32_t value) {
    if (IsReading()) return ReadUnsignedInt(bits);
    WriteUnsignedInt(bits, value);
    return value;
}

bool BitSerializer::SyncBit(bool value) {
    return SyncUnsignedInt(1, uint32_t{value}) == 1;
}

// With 4 and 4 bits, 1.3 is scaled by 16 to 20.8, stored as 21 and returned as 1.3125. When
// reading, the value passed in doesn't matter, so one that is out of range fails only a writer. A
// NaN fails both comparisons and is treated as out of range.
float BitSerializer::SyncFixed(int32_t intBits, int32_t fracBits, float value) {
    const float scale = std::ldexp(1.0f, fracBits);
    const double rounded = std::nearbyint(static_cast<double>(scale * value));  // halves to even
    int32_t number = 0;
    if (rounded >= INT32_MIN && rounded <= INT32_MAX) {
        number = static_cast<int32_t>(rounded);
    } else if (IsWriting()) {
        Fail(fmt::format("Value does not fall within the expected range. bits={}, value={}", intBits + fracBits,
                         rounded));
    }
    return static_cast<float>(SyncSignedInt(intBits + fracBits, number)) / scale;
}

int32_t BitSerializer::ReadInt(int32_t bits) {
    const auto value = static_cast<int32_t>(ReadUnsignedInt(bits));
    return HasFailed() ? 0 : SignExpand(bits, value);
}

void BitSerializer::WriteInt(int32_t bits, int32_t value) {
    // For 8 bits the limit is 128, which allows -128 to 127. A bad width shifts by 0, because a
    // negative or too large shift is undefined.
    const int64_t limit = int64_t{1} << (IsBitWidth(bits) ? bits - 1 : 0);
    if (!IsBitWidth(bits) || value < -limit || value >= limit) return Fail(DescribeBitMisfit(bits, value));
    WriteBits(bits, static_cast<uint32_t>(SignContract(bits, value)));
}

void BitSerializer::WriteUnsignedInt(int32_t bits, uint32_t value) {
    // Widened to 64 bits because shifting a 32-bit value by 32 is undefined.
    if (!IsBitWidth(bits) || uint64_t{value} >> bits != 0) return Fail(DescribeBitMisfit(bits, value));
    WriteBits(bits, value);
}

// The 12 bits of 0xABC go out as the byte 0xBC, then 0xA as the bits 0, 1, 0, 1. ReadUnsignedInt
// must take them in the same order.
void BitSerializer::WriteBits(int32_t bits, uint32_t value) {
    if (HasFailed()) return;
    for (; bits >= BITS_PER_BYTE; bits -= BITS_PER_BYTE, value >>= BITS_PER_BYTE) WriteByte(value & 255);
    for (; bits > 0; --bits, value >>= 1) WriteBit(value & 1);
}

uint32_t BitSerializer::ReadUnsignedInt(int32_t bits) {
    if (!IsBitWidth(bits)) Fail(fmt::format("Value does not fall within the expected range. bits={}", bits));
    uint32_t result = 0;
    int32_t shift = 0;
    for (; bits - shift >= BITS_PER_BYTE && !HasFailed(); shift += BITS_PER_BYTE) {
        result |= static_cast<uint32_t>(ReadByte()) << shift;
    }
    for (; shift < bits && !HasFailed(); ++shift) result |= static_cast<uint32_t>(ReadBit()) << shift;
    return HasFailed() ? 0 : result;
}

// Four bits holding 13 have the sign bit 8 set: 13 without it is 5, and 5 - 8 gives -3.
int32_t BitSerializer::SignExpand(int32_t bits, int32_t value) {
    const uint32_t sign = 1u << (bits - 1);
    const auto pattern = static_cast<uint32_t>(value);
    return static_cast<int32_t>(pattern & sign ? (pattern & ~sign) - sign : pattern);
}

int32_t BitSerializer::SignContract(int32_t bits, int32_t value) {
    const uint32_t sign = 1u << (bits - 1);
    const auto pattern = static_cast<uint32_t>(value);
    // Keeps the low bits of a negative number: -3 in four bits becomes 13. The mask is built from
    // the sign bit so that it also works for 32 bits, where 1u << bits would be undefined.
    return static_cast<int32_t>(pattern & sign ? pattern & (sign | (sign - 1)) : pattern);
}

}  // namespace game
