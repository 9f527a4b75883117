#pragma once

#include <cstdint>
#include <string>

namespace game {

// Describes a record of bits once, for writing and for reading: each Sync call stores its value, or ignores it and
// returns the one read. The lowest byte of a value goes first, then its remaining high bits, the lowest first.
//
// A value that doesn't fit its width, or input that ends early, fails the serializer for good: it then stores nothing
// and reads zeros, and whoever uses the record looks at HasFailed.
class BitSerializer {
  public:
    enum class Mode { Reading = 0, Writing = 1 };
    static constexpr int32_t BITS_PER_BYTE = 8;

    explicit BitSerializer(Mode mode) : mMode(mode) {}
    virtual ~BitSerializer() = default;
    BitSerializer(const BitSerializer&) = delete;
    BitSerializer& operator=(const BitSerializer&) = delete;

    bool IsReading() const { return mMode == Mode::Reading; }
    bool IsWriting() const { return mMode == Mode::Writing; }
    bool HasFailed() const { return !m_error.empty(); }
    const std::string& GetError() const { return m_error; }
    // Completes what was written. Not needed for reading.
    void Dispose();

    int32_t SyncSignedInt(int32_t bits, int32_t value);
    uint32_t SyncUnsignedInt(int32_t bits, uint32_t value);
    int32_t SyncUnsignedInt(int32_t bits, int32_t value) {
        return static_cast<int32_t>(SyncUnsignedInt(bits, static_cast<uint32_t>(value)));
    }
    bool SyncBit(bool value);
    // A fixed-point number. Writing returns it as it will be read back.
    float SyncFixed(int32_t intBits, int32_t fracBits, float value);

    int32_t ReadInt(int32_t bits);
    void WriteInt(int32_t bits, int32_t value);
    uint32_t ReadUnsignedInt(int32_t bits);
    void WriteUnsignedInt(int32_t bits, uint32_t value);

    static int32_t SignExpand(int32_t bits, int32_t value);
    static int32_t SignContract(int32_t bits, int32_t value);

    virtual int32_t GetBitsRemaining() const = 0;

  protected:
    virtual void FlushWrite() = 0;
    virtual void WriteByte(int32_t b) = 0;
    virtual void WriteBit(bool bit) = 0;
    virtual int32_t ReadByte() = 0;
    virtual int32_t ReadBit() = 0;
    void Fail(std::string error);

  private:
    void WriteBits(int32_t bits, uint32_t value);

    Mode mMode;
    bool m_isDisposed = false;
    std::string m_error;
};

}  // namespace game
