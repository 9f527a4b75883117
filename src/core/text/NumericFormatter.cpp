/*
 * Writes numbers in two steps: TextFormat or to_string makes the neutral text, then the current
 * culture's Localize puts in its own separators and sign.
 */
#include "core/text/NumericFormatter.h"

#include <algorithm>

#include "core/log/DBG.h"
#include "core/text/CultureInfo.h"
#include "core/text/TextFormat.h"
#include "core/text/TextNumbers.h"

namespace game {

std::string NumericFormatter::FormatWhole(int64_t value) {
    return CultureInfo::Current().Localize(std::to_string(value));
}

// Refers into the current culture, so the text changes with the next SetCurrent.
const std::string& NumericFormatter::PercentSign() {
    return CultureInfo::Current().PercentSign;
}

std::string NumericFormatter::ToDelimitedString(float value, int32_t decimalPlaces) {
    // TextFormat reads at most two digits of precision; "N100" would be taken for a pattern.
    const std::string form = "N" + std::to_string(std::clamp(decimalPlaces, 0, 99));
    return CultureInfo::Current().Localize(TextFormat::FormatValue(value, form));
}

std::string NumericFormatter::ToDelimitedString(double value) {
    return CultureInfo::Current().Localize(TextFormat::FormatValue(value, "N0"));
}

std::string NumericFormatter::ToDelimitedString(std::string_view text) {
    if (const auto number = ParseNumber<int32_t>(text)) return FormatWhole(*number);
    DBG::Log("Cannot convert non-numeric string to delmited string", DBG::WARN);
    return std::string(text);
}

}  // namespace game
