// A download in two pieces, and the same bytes as gzip.
#include <cstdint>
#include <cstdlib>
#include <streambuf>

#include "core/io/LZMADecoderStream.h"
#include "core/io/UtilCompression.h"
#include "core/log/DBG.h"

namespace {

// Counts what is written, and refuses more than a few megabytes, so that a small input can't keep the fuzzer busy.
class CountingBuffer : public std::streambuf {
  public:
    std::streamsize count = 0;

  protected:
    std::streamsize xsputn(const char*, std::streamsize size) override {
        count += size;
        return count > (8 << 20) ? 0 : size;
    }
    int_type overflow(int_type c) override { return c; }
};

}  // namespace

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    using namespace game;
    DBG::SetConsole([](DBG::LogSeverity, const std::string&) {});
    static LZMADecoderStream s_stream;
    CountingBuffer whole, pieces;
    std::ostream first(&whole), second(&pieces);
    s_stream.SetOutputStream(first);
    const bool isWhole = s_stream.Write({data, size}) && s_stream.Flush();
    s_stream.SetOutputStream(second);
    const size_t cut = size / 3;
    const bool isPieced = s_stream.Write({data, cut}) && s_stream.Write({data + cut, size - cut}) && s_stream.Flush();
    if (isWhole != isPieced || (isWhole && whole.count != pieces.count)) std::abort();
    Util::DecompressGZIP({reinterpret_cast<const char*>(data), size});
    return 0;
}
