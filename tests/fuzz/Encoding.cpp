// Texts of players and servers: whatever comes in, what goes out is UTF-8, and what was encoded comes back.
#include <cstdint>
#include <cstdlib>
#include <string>

#include "core/io/RVGUtil.h"
#include "core/io/UtilEncoding.h"
#include "core/text/Utf8.h"

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    using namespace game;
    const auto expect = [](bool holds) {
        if (!holds) std::abort();
    };
    const std::string_view bytes(reinterpret_cast<const char*>(data), size);
    const std::string text = RepairUtf8(bytes);
    expect(IsUtf8(text) && IsUtf8(bytes) == (text == bytes));
    expect(FromUtf16(ToUtf16(text)) == text);

    expect(RVGUtil::Base64_EncodedStringToByteArray(RVGUtil::Base64_ByteArrayToEncodedString({data, size})) ==
           RVGUtil::ByteArray(data, data + size));
    if (const auto decoded = RVGUtil::Base64_EncodedStringToByteArray(bytes)) expect(decoded->size() <= size);
    expect(Util::Base64Decode(Util::Base64Encode(text)) == text);
    Util::Base64Decode(bytes);

    for (const char c : Util::TotallyEscape(bytes)) expect(static_cast<unsigned char>(c) < 128 && c != '%' && c != '&');
    // A typed "\u" escape is the one thing that may change.
    if (text.find("\\u") == std::string::npos && text.find("\\U") == std::string::npos) {
        const std::string flattened = Util::UnEscapeStringValue(Util::EscapeStringValue(text));
        expect(Util::TotallyUnEscape(Util::TotallyEscape(text)) == flattened);
        expect(flattened.size() == text.size());
    }
    Util::TotallyUnEscape(bytes);
    return 0;
}
