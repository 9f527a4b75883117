#pragma once

#include <cstddef>
#include <cstdint>
#include <memory>
#include <ostream>
#include <string>
#include <string_view>

namespace game {

// The most that compressed data may grow to.
inline constexpr uint64_t MAX_UNPACKED_SIZE = uint64_t{1} << 30;

// Decodes LZMA files (properties, size, data) piece by piece, as they arrive.
class LZMADecoder {
  public:
    LZMADecoder();
    ~LZMADecoder();

    void Start(std::ostream& output);
    // Takes what belongs to the LZMA data and returns how many bytes that was: all of them until the data ends.
    size_t Decode(std::string_view input);
    // Tells that there is no more input.
    bool Finish();
    bool HasEnded() const { return m_hasEnded; }
    bool HasFailed() const { return !m_error.empty(); }
    const std::string& GetError() const { return m_error; }

  private:
    struct Coder;
    bool ReadHeader();
    size_t Run(std::string_view input, bool isLast);
    void Fail(const char* error) { m_error = error; }

    std::unique_ptr<Coder> m_coder;
    std::ostream* m_output = nullptr;
    std::string m_header, m_error;
    uint64_t m_unpacked = 0;
    bool m_hasEnded = false;
};

}  // namespace game
