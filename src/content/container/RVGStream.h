#pragma once

#include <bit>
#include <cstdint>
#include <cstring>
#include <istream>
#include <string>
#include <string_view>
#include <type_traits>
#include <vector>

namespace game {

static_assert(std::endian::native == std::endian::little);

// Reads the values of an asset container. Once something lies beyond the file's end, IsGood stays false, and what is
// read is 0 or empty: so a record can be read to its end and asked about once.
class RVGReader {
  public:
    explicit RVGReader(std::istream& input) : m_input(input) {
        m_input.seekg(0, std::ios::end);
        m_size = m_input.tellg();
        Seek(0);
    }
    bool IsGood() const { return m_good; }
    void Seek(int64_t place) {
        m_good &= place >= 0 && place <= m_size;
        if (m_good) m_input.seekg(place);
    }
    template <class T>
    T Read() {
        static_assert(std::is_trivially_copyable_v<T>);
        T value{};
        ReadBytes(&value, sizeof(T));
        return value;
    }
    // Nothing is reserved before the file is known to hold it.
    template <class T>
    std::vector<T> ReadList(int64_t count) {
        if (!Holds(count, sizeof(T))) return {};
        std::vector<T> values(static_cast<size_t>(count));
        ReadBytes(values.data(), values.size() * sizeof(T));
        return values;
    }
    std::string ReadText(int64_t length) {
        const std::vector<char> bytes = ReadList<char>(length);
        return {bytes.begin(), bytes.end()};
    }
    std::string ReadShortText() { return ReadText(Read<uint16_t>()); }
    std::string ReadLongText() { return ReadText(Read<int32_t>()); }
    // Whether so many entries of at least that size can still come.
    bool Holds(int64_t count, size_t size) {
        m_good &= count >= 0 && m_good && count <= (m_size - m_input.tellg()) / static_cast<int64_t>(size);
        return m_good;
    }

  private:
    void ReadBytes(void* target, size_t size) {
        if (m_good) m_good = bool(m_input.read(static_cast<char*>(target), static_cast<std::streamsize>(size)));
        if (!m_good && size) std::memset(target, 0, size);
    }

    std::istream& m_input;
    int64_t m_size = 0;
    bool m_good = true;
};

class RVGWriter {
  public:
    template <class T>
    void Write(T value) {
        static_assert(std::is_arithmetic_v<T> || std::is_enum_v<T>);
        m_bytes.append(reinterpret_cast<const char*>(&value), sizeof(T));
    }
    void Write(std::string_view bytes) { m_bytes += bytes; }
    void WriteShortText(std::string_view text) {
        text = text.substr(0, UINT16_MAX);
        Write(static_cast<uint16_t>(text.size()));
        Write(text);
    }
    void WriteLongText(std::string_view text) {
        Write(static_cast<int32_t>(text.size()));
        Write(text);
    }
    const std::string& Bytes() const { return m_bytes; }

  private:
    std::string m_bytes;
};

}  // namespace game
