#include "core/io/UtilEncoding.h"

#include <fmt/format.h>

#include <algorithm>

#include "core/io/JsonValue.h"
#include "core/io/RVGUtil.h"
#include "core/log/DBG.h"
#include "core/text/ExtensionsText.h"
#include "core/text/Utf8.h"

namespace game::Util {

namespace {

// Texts already scrambled with a key become unreadable when it changes, so they must be scrambled
// anew along with it.
constexpr uint8_t SCRAMBLE_KEY_1 = 0x5B, SCRAMBLE_KEY_2 = 0xA7, SCRAMBLE_KEY_3 = 0x3D;

// XOR with the same key undoes itself, so this one step both scrambles and restores: with the key
// 0x5B, 0x41 becomes 0x1A, and 0x1A becomes 0x41 again.
std::vector<uint8_t> Scramble(std::span<const uint8_t> bytes, uint8_t key) {
    std::vector<uint8_t> result(bytes.begin(), bytes.end());
    for (uint8_t& byte : result) byte ^= key;
    return result;
}

std::vector<uint8_t> ScrambleText(std::string_view text, uint8_t key) {
    return Scramble({reinterpret_cast<const uint8_t*>(text.data()), text.size()}, key);
}

// Goes straight to the console, because DBG::Log keeps INFO lines off it in a ship build.
void PrintScrambled(const std::string& text) {
    DBG::WriteToConsole(DBG::INFO, text);
}

std::string ListBytes(const std::vector<uint8_t>& bytes) {
    std::string text;
    for (const uint8_t byte : bytes) text += fmt::format("{}, ", byte);
    return text;
}

// Escaping and unescaping both ask this function, so they can't disagree on which characters carry
// a backslash.
bool NeedsBackslash(char c) {
    return c == '"' || c == '/' || c == '\\';
}

// The unit that a "\u" escape at this place stands for, or -1.
int ReadUnicodeEscape(std::u16string_view units, size_t i) {
    // An escape takes six units, so a shorter rest can't hold one. Setting the bit 0x20 turns "U"
    // into "u", so both are accepted.
    if (i + 6 > units.size() || units[i] != u'\\' || (units[i + 1] | 0x20) != u'u') return -1;
    int unit = 0;
    for (const char16_t c : units.substr(i + 2, 4)) {
        const char16_t letter = c | 0x20;
        // Digits are compared without the added bit, which would turn the control characters 0x10
        // to 0x19 into "0" to "9".
        if (c >= u'0' && c <= u'9') {
            unit = unit * 16 + (c - u'0');
        } else if (letter >= u'a' && letter <= u'f') {
            unit = unit * 16 + (letter - u'a' + 10);
        } else {
            return -1;
        }
    }
    return unit;
}

}  // namespace

std::vector<uint8_t> String2Bytes(std::string_view text) {
    return Extensions::ToBytes(text);
}

std::string Base64Encode(std::string_view text) {
    std::string encoded =
        RVGUtil::Base64_ByteArrayToEncodedString({reinterpret_cast<const uint8_t*>(text.data()), text.size()});
    std::replace(encoded.begin(), encoded.end(), '+', '-');
    return encoded;
}

bool IsBase64String(std::string_view text) {
    return RVGUtil::HasBase64Shape(text);
}

std::string Base64Decode(std::string_view text) {
    std::string encoded(text);
    std::replace(encoded.begin(), encoded.end(), '-', '+');
    RVGUtil::ByteArrayRef bytes;
    // The caller gets its own text back, not the copy in which "-" has become "+".
    if (!RVGUtil::Base64_IsEncodedString(encoded, &bytes)) return std::string(text);
    return RVGUtil::ConvertByteArrayToUTF8String(*bytes.Value);
}

std::string RetrieveUserGeneratedData(const JsonValue& map, std::string_view base64Key, std::string_view normalKey) {
    const std::string* encoded = map[base64Key].AsText();
    // An empty Base64 field counts as a missing one, so the plain field still gets its chance.
    if (encoded && !encoded->empty()) return TotallyUnEscape(Base64Decode(*encoded));
    const std::string* plain = map[normalKey].AsText();
    return plain ? TotallyUnEscape(*plain) : std::string();
}

std::string RetrieveAllianceText(const JsonValue& map, std::string_view base64Key, std::string_view normalKey) {
    const std::string* encoded = map[base64Key].AsText();
    return encoded && !encoded->empty() ? Base64Decode(*encoded) : TotallyUnEscape(map[normalKey].ToText());
}

std::string TotallyEscape(std::string_view text) {
    return UnicodeEscape(EscapeStringValue(text));
}
std::string TotallyUnEscape(std::string_view text) {
    return UnEscapeStringValue(UnicodeUnEscape(text));
}

std::string EscapeStringValue(std::string_view text) {
    std::string result;
    result.reserve(text.size() + text.size() / 8);
    for (const char c : text) {
        // NUL and the codes 7 to 13, among them tab and line break, become one blank each, which
        // unescaping can't turn back. The bytes of UTF-8 characters lie outside this range and
        // pass unchanged.
        if (c == '\0' || (c >= '\a' && c <= '\r')) {
            result += ' ';
            continue;
        }
        if (NeedsBackslash(c)) result += '\\';
        result += c;
    }
    return result;
}

std::string UnEscapeStringValue(std::string_view text) {
    std::string result;
    result.reserve(text.size());
    bool pending = false;  // a backslash whose meaning the next character decides
    for (const char c : text) {
        if (c == '\\' && !pending) {
            pending = true;
            continue;
        }
        // A backslash before a character that needs none was no escape, so it is kept: "\n"
        // written as two characters stays two, while "\/" becomes "/".
        if (pending && !NeedsBackslash(c)) result += '\\';
        result += c;
        pending = false;
    }
    return result;
}

std::string UnicodeEscape(std::string_view text) {
    std::string result;
    result.reserve(text.size());
    for (const char16_t unit : ToUtf16(text)) {
        // Works on UTF-16 units, so a character beyond 0xFFFF gives two escapes, and four digits
        // are enough for each.
        if (unit > 127 || unit == u'%' || unit == u'&') {
            fmt::format_to(std::back_inserter(result), "\\u{:04x}", static_cast<unsigned>(unit));
        } else {
            result += static_cast<char>(unit);
        }
    }
    return result;
}

std::string UnicodeUnEscape(std::string_view text) {
    if (text.find('\\') == std::string_view::npos) return std::string(text);
    // In UTF-16, because the two halves of a character may be one escape each.
    const std::u16string units = ToUtf16(text);
    std::u16string result;
    result.reserve(units.size());
    for (size_t i = 0; i < units.size(); ++i) {
        const int unit = ReadUnicodeEscape(units, i);
        result += unit < 0 ? units[i] : static_cast<char16_t>(unit);
        // Skips the rest of the escape; the loop's own step makes it six units. What was decoded
        // isn't looked at again, so a decoded backslash can't start another escape here.
        if (unit >= 0) i += 5;
    }
    return FromUtf16(result);
}

std::string ReplaceDoubleWithSingleQuotes(std::string_view text) {
    std::string result;
    for (const char c : text) {
        if (c == '"')
            result += "''";
        else
            result += c;
    }
    return result;
}

std::string DecodeString(std::span<const uint8_t> bytes) {
    return RVGUtil::ConvertByteArrayToUTF8String(Scramble(bytes, SCRAMBLE_KEY_1));
}
std::string DecodeString2(std::span<const uint8_t> bytes) {
    return RVGUtil::ConvertByteArrayToUTF8String(Scramble(bytes, SCRAMBLE_KEY_2));
}
std::vector<uint8_t> DecodeByteArray(std::span<const uint8_t> bytes) {
    return Scramble(bytes, SCRAMBLE_KEY_3);
}

void EncodeString(std::string_view text) {
    PrintScrambled(ListBytes(ScrambleText(text, SCRAMBLE_KEY_1)));
}
// Despite its number this uses the first key, so its bytes, once out of Base64, belong to
// DecodeString. Those of EncodeString3 belong to DecodeString2.
void EncodeString2(std::string_view text) {
    PrintScrambled(RVGUtil::Base64_ByteArrayToEncodedString(ScrambleText(text, SCRAMBLE_KEY_1)));
}
void EncodeString3(std::string_view text) {
    const auto bytes = ScrambleText(text, SCRAMBLE_KEY_2);
    PrintScrambled(ListBytes(bytes));
    PrintScrambled(RVGUtil::Base64_ByteArrayToEncodedString(bytes));
}
void EncodeByteArray(std::span<const uint8_t> bytes) {
    PrintScrambled(ListBytes(Scramble(bytes, SCRAMBLE_KEY_3)));
}

}  // namespace game::Util
