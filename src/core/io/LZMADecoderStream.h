#pragma once

#include <cstdint>
#include <ostream>
#include <span>
#include <string>
#include <vector>

#include "core/io/LZMADecoder.h"

namespace game {

// Decompresses a download while it arrives: SetOutputStream, the received bytes in order, Flush. Then it can be used
// again, and reuses its memory.
class LZMADecoderStream {
  public:
    explicit LZMADecoderStream(size_t dataPreviewSize = 256);
    explicit LZMADecoderStream(std::ostream& outputStream) : LZMADecoderStream() { SetOutputStream(outputStream); }

    void SetOutputStream(std::ostream& outputStream);
    // Each is false when something failed, and GetError then says what. The output keeps what was decoded.
    bool Write(std::span<const uint8_t> buffer);
    bool WriteByte(uint8_t value) { return Write({&value, 1}); }
    bool Flush();
    const std::string& GetError() const { return m_error; }

    int64_t DownloadedBytes = 0;  // written since SetOutputStream
    int64_t ProcessedBytes = 0;   // of these, taken by the decoder
    // The first bytes written, to tell what was sent in place of an LZMA file.
    const std::vector<uint8_t>& DataPreview() const { return dataPreview; }

  private:
    bool Fail(std::string_view error);

    LZMADecoder decoder;
    bool m_isDecoding = false;
    size_t m_previewSize;
    std::vector<uint8_t> dataPreview;
    std::string m_error;
};

}  // namespace game
