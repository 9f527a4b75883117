#pragma once

#include <string>
#include <string_view>

#include "core/io/BitSerializer.h"

namespace game {

// Keeps the bits as text, six to a character, the first of them lowest. The text looks like Base64 and isn't: there is
// no padding, and the last two letters are "_" and "-", in this order.
class Base64BitSerializer : public BitSerializer {
  public:
    static constexpr std::string_view BASE64_CODES = "ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789_-";
    static constexpr int32_t BITS_PER_ENCODED_BYTE = 6;

    explicit Base64BitSerializer(std::string_view input) : BitSerializer(Mode::Reading), mInput(input) {}
    // The text is complete after Dispose, or when the serializer has gone.
    explicit Base64BitSerializer(std::string* output) : BitSerializer(Mode::Writing), mOutput(output) {}
    ~Base64BitSerializer() override { Dispose(); }

    int32_t GetBitsRemaining() const override;

  protected:
    void FlushWrite() override;
    void WriteByte(int32_t b) override;
    void WriteBit(bool bit) override;
    int32_t ReadByte() override;
    int32_t ReadBit() override;

  private:
    uint32_t ReadBase64Byte();
    void Push(uint32_t bits, int32_t count);
    uint32_t Pull(int32_t count);

    std::string mInput;
    std::string* mOutput = nullptr;
    size_t mInputReadIndex = 0;
    uint32_t mBitBuffer = 0;  // the oldest bit is the lowest
    int32_t mBitsInBuffer = 0;
};

}  // namespace game
