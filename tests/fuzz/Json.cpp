// A value that was read once must be written, and read back as the same value.
#include <cstdint>
#include <cstdlib>

#include "core/io/JsonText.h"

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    using namespace game;
    JsonValue value, again;
    std::string text, error;
    if (!ReadJson({reinterpret_cast<const char*>(data), size}, value, error)) return 0;
    if (!WriteJson(value, JSON_READ_DEPTH, text, error)) std::abort();
    if (!ReadJson(text, again, error) || !(again == value)) std::abort();
    const JsonValue copy = value;
    for (const JsonValue& item : copy.Items()) {
        item.ToInt();
        item.ToText();
        item["a"]["b"][0].ToBool();
    }
    return 0;
}
