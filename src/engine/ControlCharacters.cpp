#include "engine/ControlCharacters.h"

namespace engine {

std::string ReplaceControlCharacters(std::string text, char replacement, std::string_view kept) noexcept {
    unsigned char last = 0;
    for (size_t i = 0; i < text.size(); ++i) {
        const auto c = static_cast<unsigned char>(text[i]);
        const bool isFirstSet = (c < ' ' && kept.find(text[i]) == kept.npos) || c == 0x7F;
        // U+0080 to U+009F are C2 80 to C2 9F. Some terminals also take the second byte alone.
        const bool isSecondSet = c >= 0x80 && c <= 0x9F && (last < 0x80 || last == 0xC2);
        if (isFirstSet || isSecondSet) text[i] = replacement;
        if (isSecondSet && last == 0xC2) text[i - 1] = replacement;
        last = c;
    }
    return text;
}

}  // namespace engine
