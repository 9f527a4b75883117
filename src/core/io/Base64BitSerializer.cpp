/*
 * Packs bits into text characters and unpacks them again. Push and Pull share one small buffer:
 * Push adds bits above those waiting and emits a character for every six, Pull refills from the
 * input until it has enough and takes the lowest.
 */
#include "core/io/Base64BitSerializer.h"

#include <algorithm>

namespace game {

int32_t Base64BitSerializer::GetBitsRemaining() const {
    if (IsWriting()) return 0;
    // Includes the filler bits of the last character: after one byte is read from two characters,
    // 12 - 8 = 4 remain.
    return mBitsInBuffer + static_cast<int32_t>(mInput.size() - mInputReadIndex) * BITS_PER_ENCODED_BYTE;
}

void Base64BitSerializer::FlushWrite() {
    // The missing high bits of the last character are zeros.
    if (mBitsInBuffer > 0) *mOutput += BASE64_CODES[mBitBuffer];
    mBitBuffer = 0;
    mBitsInBuffer = 0;
}

void Base64BitSerializer::WriteByte(int32_t b) {
    Push(static_cast<uint32_t>(b) & 255, BITS_PER_BYTE);
}
void Base64BitSerializer::WriteBit(bool bit) {
    Push(bit, 1);
}
int32_t Base64BitSerializer::ReadByte() {
    return static_cast<int32_t>(Pull(BITS_PER_BYTE));
}
int32_t Base64BitSerializer::ReadBit() {
    return static_cast<int32_t>(Pull(1));
}

uint32_t Base64BitSerializer::ReadBase64Byte() {
    if (mInputReadIndex >= mInput.size()) {
        Fail("Index was outside the bounds of the array.");
        return 0;
    }
    const size_t code = BASE64_CODES.find(mInput[mInputReadIndex++]);
    if (code != std::string_view::npos) return static_cast<uint32_t>(code);
    Fail("Invalid Base64 string");
    return 0;
}

// At most 5 bits wait between calls, so a byte makes 13 at most. Writing 255 into an empty buffer
// emits code 63, "-", and keeps the value 3 in 2 bits, which FlushWrite turns into "D".
void Base64BitSerializer::Push(uint32_t bits, int32_t count) {
    mBitBuffer |= bits << mBitsInBuffer;
    mBitsInBuffer += count;
    for (; mBitsInBuffer >= BITS_PER_ENCODED_BYTE; mBitsInBuffer -= BITS_PER_ENCODED_BYTE) {
        *mOutput += BASE64_CODES[mBitBuffer & 63];
        mBitBuffer >>= BITS_PER_ENCODED_BYTE;
    }
}

uint32_t Base64BitSerializer::Pull(int32_t count) {
    for (; mBitsInBuffer < count && !HasFailed(); mBitsInBuffer += BITS_PER_ENCODED_BYTE) {
        mBitBuffer |= ReadBase64Byte() << mBitsInBuffer;
    }
    const uint32_t bits = mBitBuffer & ((1u << count) - 1);
    mBitBuffer >>= count;
    mBitsInBuffer -= count;
    return bits;
}

}  // namespace game
