// The first half of the input chooses widths, the second half is the text: reading must end well, and what was read
// must be written as the same text.
#include <cstdint>
#include <cstdlib>
#include <string>

#include "core/io/Base64BitSerializer.h"

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    using namespace game;
    const size_t half = size / 2;
    const std::string text(reinterpret_cast<const char*>(data) + half, size - half);
    std::string written;
    Base64BitSerializer reader(text), writer(&written);
    for (size_t i = 0; i < half && !reader.HasFailed(); ++i) {
        const int32_t bits = data[i] & 63;
        if (data[i] & 64) {
            const int32_t value = reader.SyncSignedInt(bits, 0);
            if (!reader.HasFailed()) writer.SyncSignedInt(bits, value);
        } else {
            const uint32_t value = reader.SyncUnsignedInt(bits, 0u);
            if (!reader.HasFailed()) writer.SyncUnsignedInt(bits, value);
        }
        if (writer.HasFailed()) std::abort();
    }
    // The last character may hold bits that were never read.
    if (text.compare(0, written.size(), written) != 0) std::abort();
    return 0;
}
