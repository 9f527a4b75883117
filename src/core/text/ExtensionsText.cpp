/*
 * Independent text helpers: roman numerals, searching and replacing, UTF-16 bytes, indented XML
 * and platform names. They share no changing state, and positions are counted in bytes, not in
 * characters.
 */
#include "core/text/ExtensionsText.h"

#include <pugixml.hpp>
#include <sstream>

#include "core/log/Errors.h"
#include "core/text/TextFormat.h"
#include "core/text/Utf8.h"

namespace game::Extensions {
namespace {

struct RomanNumeral {
    int32_t value;
    std::string_view text;
};
// The falling order matters, as ToRoman takes the largest value that fits. Pairs such as CM are
// entries of their own, so 1994 becomes M, CM, XC, IV.
constexpr RomanNumeral ROMAN_NUMERALS[] = {{1000, "M"}, {900, "CM"}, {500, "D"}, {400, "CD"}, {100, "C"},
                                           {90, "XC"},  {50, "L"},   {40, "XL"}, {10, "X"},   {9, "IX"},
                                           {5, "V"},    {4, "IV"},   {1, "I"}};

}  // namespace

std::string ToRoman(int32_t number) {
    if (number < 1)
        throw ArgumentOutOfRangeError("number",
                                      TextFormat::Format("Cannot covert the value {0} to a roman numeral.", number));
    std::string text;
    for (const RomanNumeral& numeral : ROMAN_NUMERALS)
        for (; number >= numeral.value; number -= numeral.value) text += numeral.text;
    return text;
}

int32_t NthIndexOf(std::string_view text, char character, int32_t n) {
    // Counting down from less than 1 would never meet 0.
    if (n <= 0) return -1;
    for (size_t i = 0; i < text.size(); ++i)
        if (text[i] == character && --n == 0) return static_cast<int32_t>(i);
    return -1;
}

std::string ReplaceFirst(std::string_view text, std::string_view search, std::string_view replacement) {
    std::string result(text);
    const size_t at = result.find(search);
    // An empty search text is found at 0, so the replacement then goes in front.
    return at == std::string::npos ? result : result.replace(at, search.size(), replacement);
}

std::vector<uint8_t> ToBytes(std::string_view text) {
    std::vector<uint8_t> bytes;
    // A character beyond U+FFFF makes two units and so four bytes; "A" makes 41 00.
    for (const char16_t unit : ToUtf16(text)) {
        bytes.push_back(static_cast<uint8_t>(unit));
        bytes.push_back(static_cast<uint8_t>(unit >> 8));
    }
    return bytes;
}

std::string& Clear(std::string& builder) {
    builder.clear();
    return builder;
}

std::string ToIndentedString(const pugi::xml_document& document) {
    std::ostringstream text;
    // Without the second flag, pugixml would put an XML declaration on top. The line break it
    // writes at the end is taken off below.
    document.save(text, "  ", pugi::format_indent | pugi::format_no_declaration);
    std::string result = std::move(text).str();
    while (result.ends_with('\n')) result.pop_back();
    return result;
}

std::string_view ToBuildTargetString(RuntimePlatform platform) {
    switch (platform) {
        case RuntimePlatform::IPhonePlayer:
            return "iPhone";
        case RuntimePlatform::Android:
            return "Android";
        default:
            return "Editor";
    }
}

}  // namespace game::Extensions
