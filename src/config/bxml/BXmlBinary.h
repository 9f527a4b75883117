#pragma once

#include <cstddef>
#include <cstdint>
#include <iosfwd>
#include <string_view>

#include "config/bxml/BXmlLists.h"

namespace game {

// The encodings of a binary XML file: little-endian numbers; varints of seven bits a byte, lowest first, with the top
// bit set on all but the last; texts as their length in a varint and their UTF-8 bytes.

class BXmlBinaryWriter {
  public:
    explicit BXmlBinaryWriter(std::ostream& output) : m_output(output) {}
    void WriteInt32(int32_t value);
    void Write7BitEncoded(int32_t value);
    void WriteText(std::string_view text);
    void WriteBytes(const void* bytes, size_t size);

  private:
    std::ostream& m_output;
};

// Reads from memory. What is malformed or cut off reads as 0 or empty, and the reader has failed from then on.
class BXmlBinaryReader {
  public:
    explicit BXmlBinaryReader(std::string_view bytes) : m_position(bytes.data()), m_end(bytes.data() + bytes.size()) {}

    bool HasFailed() const { return m_failed; }
    const char* Position() const { return m_position; }
    size_t Left() const { return static_cast<size_t>(m_end - m_position); }

    int32_t ReadInt32();
    int32_t Read7BitEncoded();
    std::string_view ReadText();
    const char* ReadBytes(size_t size);                     // null when there aren't so many
    void Read7BitEncoded(uint32_t* values, int32_t count);  // many at once
    // Returns the next `count` varints if each takes one byte. Otherwise returns null and reads nothing.
    const uint8_t* ReadSingleBytes(int32_t count);
    int32_t Fail();  // always 0

  private:
    const char* m_position;
    const char* m_end;
    bool m_failed = false;
};

}  // namespace game
