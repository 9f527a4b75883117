/*
 * Reads the number symbols of a language from ICU into a plain struct, which then writes neutral
 * numbers and builds sort keys. ForLanguage starts from the en-US defaults and returns them
 * untouched if ICU has no data for the code. One global instance is the current culture;
 * SetCurrent overwrites it in place, so references from Current stay valid and show the new
 * values.
 */
#include "core/text/CultureInfo.h"

#include <unicode/coll.h>
#include <unicode/unistr.h>
#include <unicode/unum.h>
#include <unicode/ures.h>

#include <memory>
#include <utility>

namespace game {
namespace {

CultureInfo gCurrentCulture;

// Gives an empty text when ICU fails, which includes a symbol longer than the buffer.
std::string CultureSymbol(const UNumberFormat* format, UNumberFormatSymbol symbol) {
    char16_t buffer[16];
    UErrorCode error = U_ZERO_ERROR;
    const int32_t length = unum_getSymbol(format, symbol, buffer, static_cast<int32_t>(std::size(buffer)), &error);
    std::string text;
    if (U_SUCCESS(error)) icu::UnicodeString(buffer, length).toUTF8String(text);
    return text;
}

// The suffix of the percent format brings along the space before the sign. Where the sign stands
// in front or is another character, the suffix doesn't end in '%' and a plain "%" is used.
std::string PercentSignOf(const std::string& name) {
    UErrorCode error = U_ZERO_ERROR;
    const std::unique_ptr<UNumberFormat, decltype(&unum_close)> format(
        unum_open(UNUM_PERCENT, nullptr, 0, name.c_str(), nullptr, &error), &unum_close);
    char16_t buffer[16];
    const int32_t length = unum_getTextAttribute(format.get(), UNUM_POSITIVE_SUFFIX, buffer, std::size(buffer), &error);
    std::string text;
    if (U_SUCCESS(error)) icu::UnicodeString(buffer, length).toUTF8String(text);
    return text.ends_with('%') ? text : "%";
}

// Whether there is data for the language at least; otherwise the library answers for the system's own.
bool IsKnownCulture(const std::string& name) {
    if (name.empty()) return false;
    UErrorCode error = U_ZERO_ERROR;
    ures_close(ures_open(nullptr, name.c_str(), &error));
    return U_SUCCESS(error) && error != U_USING_DEFAULT_WARNING;
}

}  // namespace

CultureInfo CultureInfo::ForLanguage(std::string_view code) {
    CultureInfo culture;
    const std::string name(code == "es-latm" ? "es-MX" : code);
    if (!IsKnownCulture(name)) return culture;
    UErrorCode error = U_ZERO_ERROR;
    const std::unique_ptr<UNumberFormat, decltype(&unum_close)> format(
        unum_open(UNUM_DECIMAL, nullptr, 0, name.c_str(), nullptr, &error), &unum_close);
    if (U_FAILURE(error)) return culture;
    culture.Name = name;
    culture.GroupSeparator = CultureSymbol(format.get(), UNUM_GROUPING_SEPARATOR_SYMBOL);
    culture.DecimalSeparator = CultureSymbol(format.get(), UNUM_DECIMAL_SEPARATOR_SYMBOL);
    culture.NegativeSign = CultureSymbol(format.get(), UNUM_MINUS_SIGN_SYMBOL);
    culture.PercentSign = PercentSignOf(name);
    culture.GroupSize = unum_getAttribute(format.get(), UNUM_GROUPING_SIZE);
    // Localize takes a remainder by a size that may come from here, so 0 must not remain.
    if (culture.GroupSize <= 0) culture.GroupSize = 3;
    const int secondary = unum_getAttribute(format.get(), UNUM_SECONDARY_GROUPING_SIZE);
    // Without a second size, all groups are alike.
    culture.SecondaryGroupSize = secondary > 0 ? secondary : culture.GroupSize;
    return culture;
}

const CultureInfo& CultureInfo::Current() {
    return gCurrentCulture;
}
void CultureInfo::SetCurrent(CultureInfo culture) {
    gCurrentCulture = std::move(culture);
}

std::string CultureInfo::Localize(std::string_view number) const {
    const size_t point = number.find('.');
    std::string digits;
    // Drops the sign and any separators, since both are written anew below.
    for (const char c : number.substr(0, point))
        if (c >= '0' && c <= '9') digits += c;
    if (digits.empty()) return std::string(number);  // "NaN"

    std::string text = number.starts_with('-') ? NegativeSign : "";
    for (size_t i = 0; i < digits.size(); ++i) {
        const int left = static_cast<int>(digits.size() - i);
        // With the sizes 3 and 2, 1234567 gets separators where 5 and 3 digits are left:
        // 12,34,567.
        if (i && left >= GroupSize && (left - GroupSize) % SecondaryGroupSize == 0) text += GroupSeparator;
        text += digits[i];
    }
    // The fraction is copied as it stands, without grouping.
    if (point != std::string_view::npos) text.append(DecimalSeparator).append(number.substr(point + 1));
    return text;
}

std::string CultureInfo::SortKey(std::string_view text) const {
    static std::string s_culture;
    static std::unique_ptr<icu::Collator> s_collator;  // making one takes long
    // The collator is made again only when the culture's name differs from that of the last call.
    // Keys made under different cultures must not be compared with each other.
    if (std::exchange(s_culture, Name) != Name) {
        UErrorCode error = U_ZERO_ERROR;
        s_collator.reset(icu::Collator::createInstance(icu::Locale(Name.c_str()), error));
    }
    // Without a collator, the text's own bytes decide the order.
    if (!s_collator) return std::string(text);
    const auto characters = icu::UnicodeString::fromUTF8({text.data(), static_cast<int32_t>(text.size())});
    // This first call only measures the key, the second one fills it.
    std::string key(static_cast<size_t>(s_collator->getSortKey(characters, nullptr, 0)), '\0');
    s_collator->getSortKey(characters, reinterpret_cast<uint8_t*>(key.data()), static_cast<int32_t>(key.size()));
    return key;
}

}  // namespace game
