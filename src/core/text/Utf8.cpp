/*
 * Checks and repairs UTF-8 and converts it to UTF-16 and back. Bytes are read through DecodeUtf8,
 * which reports a malformed sequence as one marker value; IsUtf8 then fails, while RepairUtf8 and
 * ToUtf16 put U+FFFD in its place. UTF-8 is written by AppendUtf8, except for the ASCII runs that
 * RepairUtf8 copies whole.
 */
#include "core/text/Utf8.h"

#include <unicode/utf8.h>

#include <cstdint>
#include <cstring>

namespace game {

namespace {

// Lies above U+10FFFF, so no decoded character can equal it.
constexpr char32_t UTF8_MALFORMED = 0xFFFFFFFF;
constexpr char32_t UTF8_REPLACEMENT = 0xFFFD;

// The end of the run of ASCII that starts at position i.
size_t SkipUtf8Ascii(std::string_view text, size_t i) {
    // Tests the top bit of eight bytes at once. A block with a non-ASCII byte is left to the loop
    // below, which finds the exact position.
    for (; i + 8 <= text.size(); i += 8) {
        uint64_t word;
        std::memcpy(&word, text.data() + i, 8);
        if (word & 0x8080808080808080u) break;
    }
    while (i < text.size() && static_cast<unsigned char>(text[i]) < 0x80) ++i;
    return i;
}

// Decodes the character at position i and moves past it, or past the longest start of a character that is there.
char32_t DecodeUtf8(std::string_view text, size_t& i) {
    UChar32 character = 0;
    U8_NEXT(text.data(), i, text.size(), character);
    return character < 0 ? UTF8_MALFORMED : static_cast<char32_t>(character);
}

}  // namespace

bool IsUtf8(std::string_view bytes) {
    for (size_t i = 0; (i = SkipUtf8Ascii(bytes, i)) < bytes.size();) {
        if (DecodeUtf8(bytes, i) == UTF8_MALFORMED) return false;
    }
    return true;
}

std::string RepairUtf8(std::string_view bytes) {
    std::string text;
    text.reserve(bytes.size());
    for (size_t i = 0; i < bytes.size();) {
        const size_t start = i;
        i = SkipUtf8Ascii(bytes, i);
        text.append(bytes, start, i - start);
        // DecodeUtf8 needs a byte to read, so a text that ends in ASCII has to leave here.
        if (i == bytes.size()) break;
        const char32_t character = DecodeUtf8(bytes, i);
        AppendUtf8(text, character == UTF8_MALFORMED ? UTF8_REPLACEMENT : character);
    }
    return text;
}

std::u16string ToUtf16(std::string_view text) {
    std::u16string units;
    units.reserve(text.size());
    for (size_t i = 0; i < text.size();) {
        char32_t character = DecodeUtf8(text, i);
        if (character == UTF8_MALFORMED) character = UTF8_REPLACEMENT;
        if (character < 0x10000) {
            units += static_cast<char16_t>(character);
        } else {
            // 0xD7C0 is 0xD800 - (0x10000 >> 10), which takes off the offset of the pair in the
            // same step: U+1F600 gives 0xD7C0 + 0x7D = 0xD83D, then 0xDC00 + 0x200 = 0xDE00.
            units += static_cast<char16_t>(0xD7C0 + (character >> 10));
            units += static_cast<char16_t>(0xDC00 + (character & 0x3FF));
        }
    }
    return units;
}

std::string FromUtf16(std::u16string_view units) {
    std::string text;
    text.reserve(units.size());
    for (size_t i = 0; i < units.size(); ++i) {
        const char16_t unit = units[i];
        const bool pair =
            unit >= 0xD800 && unit < 0xDC00 && i + 1 < units.size() && units[i + 1] >= 0xDC00 && units[i + 1] < 0xE000;
        if (pair) {
            // The increment consumes the second half as well, or the next round would take it for
            // a lone surrogate.
            AppendUtf8(text, 0x10000 + ((unit - 0xD800) << 10) + (units[++i] - 0xDC00));
        } else {
            AppendUtf8(text, unit >= 0xD800 && unit < 0xE000 ? UTF8_REPLACEMENT : char32_t{unit});
        }
    }
    return text;
}

// Encodes c unchecked, so callers replace surrogates and the malformed marker first. U+20AC takes
// the three-byte branch and gives E2 82 AC.
void AppendUtf8(std::string& text, char32_t c) {
    if (c < 0x80) {
        text += static_cast<char>(c);
    } else if (c < 0x800) {
        text += {static_cast<char>(0xC0 | c >> 6), static_cast<char>(0x80 | (c & 0x3F))};
    } else if (c < 0x10000) {
        text += {static_cast<char>(0xE0 | c >> 12), static_cast<char>(0x80 | (c >> 6 & 0x3F)),
                 static_cast<char>(0x80 | (c & 0x3F))};
    } else {
        text += {static_cast<char>(0xF0 | c >> 18), static_cast<char>(0x80 | (c >> 12 & 0x3F)),
                 static_cast<char>(0x80 | (c >> 6 & 0x3F)), static_cast<char>(0x80 | (c & 0x3F))};
    }
}

}  // namespace game
