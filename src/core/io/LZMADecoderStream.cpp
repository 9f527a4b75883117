/*
 * Feeds a download to an LZMADecoder while counting its bytes and keeping the first of them as a
 * preview. Write and Flush work only after SetOutputStream, and Flush ends that state.
 */
#include "core/io/LZMADecoderStream.h"

#include <algorithm>

namespace game {

namespace {

// So many bytes may follow the LZMA data before the file counts as damaged.
constexpr int64_t LZMA_TOLERATED_REST = 127;

}  // namespace

LZMADecoderStream::LZMADecoderStream(size_t dataPreviewSize) : m_previewSize(dataPreviewSize) {
    dataPreview.reserve(dataPreviewSize);
}

void LZMADecoderStream::SetOutputStream(std::ostream& outputStream) {
    DownloadedBytes = 0;
    ProcessedBytes = 0;
    dataPreview.clear();
    m_error.clear();
    decoder.Start(outputStream);
    m_isDecoding = true;
}

bool LZMADecoderStream::Write(std::span<const uint8_t> buffer) {
    if (!m_isDecoding) return Fail("Invalid decoder state.  Please call SetOutputStream().");
    DownloadedBytes += static_cast<int64_t>(buffer.size());
    // With a preview of 256 bytes, pieces of 200 and 100 bytes add 200 and 56.
    const size_t preview = std::min(buffer.size(), m_previewSize - dataPreview.size());
    dataPreview.insert(dataPreview.end(), buffer.begin(), buffer.begin() + preview);
    ProcessedBytes +=
        static_cast<int64_t>(decoder.Decode({reinterpret_cast<const char*>(buffer.data()), buffer.size()}));
    if (decoder.HasFailed()) return Fail(decoder.GetError());
    // The decoder leaves bytes behind once its data has ended. The difference adds up over the
    // writes, so 100 and then 28 spare bytes fail.
    if (DownloadedBytes - ProcessedBytes <= LZMA_TOLERATED_REST) return true;
    return Fail("The Decoder ended before all data was processed.");
}

bool LZMADecoderStream::Flush() {
    if (!m_isDecoding) return Fail("Invalid decoder state.  Please call SetOutputStream().");
    m_isDecoding = false;
    // Too many bytes after the data are an error the decoder doesn't know of, so m_error counts,
    // too.
    return decoder.Finish() ? m_error.empty() : Fail(decoder.GetError());
}

bool LZMADecoderStream::Fail(std::string_view error) {
    m_error = error;
    return false;
}

}  // namespace game
