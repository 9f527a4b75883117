/*
 * Fills placeholders such as {0,8:N2} in a text. Format finds each opening brace, ReadPlaceholder
 * reads what follows, FormatValue turns the argument into text by its type, and AppendAligned pads
 * it. Finite numbers with a form pass through Decimal, a string of digits with an exponent, so
 * that rounding and layout work on decimal digits and not on binary fractions. ReadForm decides
 * between a standard letter and a pattern. The output is culture-neutral, with '.' before the
 * decimals and ',' between groups.
 */
#include "core/text/TextFormat.h"

#include <fmt/format.h>
#include <algorithm>

#include <charconv>
#include <cmath>

namespace game::TextFormat {
namespace {

// A number as text digits, ready to be rounded and laid out: value = 0.DIGITS * 10^exponent.
struct Decimal {
    bool negative = false;
    std::string digits;
    // Where the point stands, counted from the first digit: 123.45 is "12345" with 3, and 0.05 is
    // "5" with -1.
    int exponent = 0;

    // Half away from zero, on the decimal digits that a reader would see.
    void RoundTo(int places) {
        // How many digits remain. 123.45 at one place keeps 4, and the 5 behind them rounds it up
        // to 123.5. Below 0 the number is too small to round up, while at 0 its first digit
        // decides: 0.05 becomes 0.1.
        const int keep = exponent + places;
        if (keep >= static_cast<int>(digits.size())) return;
        const bool up = keep >= 0 && digits[keep] >= '5';
        digits.resize(std::max(keep, 0));
        if (up) {
            int i = keep - 1;
            while (i >= 0 && digits[i] == '9') digits[i--] = '0';
            if (i >= 0) {
                ++digits[i];
            } else {
                // All kept digits were nines, or none was kept: 9.99 at one place goes from "99"
                // over "00" to "100" with the exponent 2, which is 10.0.
                digits.insert(digits.begin(), '1');
                ++exponent;
            }
        }
        // What rounds to zero loses its minus: -0.004 at two places is 0.00.
        if (digits.find_first_not_of('0') == std::string::npos) negative = false;
    }
    // The digits before the point, filled up with zeros when the exponent goes beyond them.
    // Leading zeros are cut, so a number below 1 gives an empty text and the caller decides
    // whether to show a 0.
    std::string Whole() const {
        std::string whole = digits.substr(0, std::clamp<int>(exponent, 0, static_cast<int>(digits.size())));
        if (exponent > static_cast<int>(whole.size())) whole.append(exponent - whole.size(), '0');
        return whole.substr(std::min(whole.find_first_not_of('0'), whole.size()));
    }
    std::string Fraction(int places) const {
        // Zeros between the point and the first digit: 0.05 at three places starts with "0", takes
        // the 5 and is filled up to "050".
        std::string fraction(std::clamp(-exponent, 0, places), '0');
        if (exponent < static_cast<int>(digits.size())) fraction += digits.substr(std::max(exponent, 0));
        fraction.resize(places, '0');
        return fraction;
    }
};

// Single precision shows 7 significant digits, double precision 15, integers all.
Decimal ToDecimal(double value, int significant) {
    Decimal result;
    result.negative = std::signbit(value);
    // One digit stands before the point, so 1234.5 in single precision is "1.234500e+03": the
    // digits "1234500" and the exponent 3 + 1 = 4.
    const std::string text = fmt::format("{:.{}e}", std::fabs(value), significant - 1);
    const size_t e = text.find('e');
    result.digits = text.substr(0, 1) + text.substr(2, e - 2);
    result.exponent = std::atoi(text.c_str() + e + 1) + 1;
    return result;
}
Decimal ToDecimal(uint64_t magnitude, bool negative) {
    Decimal result;
    result.negative = negative;
    result.digits = std::to_string(magnitude);
    result.exponent = static_cast<int>(result.digits.size());
    return result;
}

std::string Grouped(const std::string& whole) {
    std::string text;
    for (size_t i = 0; i < whole.size(); ++i) {
        if (i && (whole.size() - i) % 3 == 0) text += ',';
        text += whole[i];
    }
    return text;
}

std::string Fixed(Decimal number, int places, bool grouped) {
    number.RoundTo(places);
    std::string whole = number.Whole();
    if (whole.empty()) whole = "0";
    std::string text = number.negative ? "-" : "";
    text += grouped ? Grouped(whole) : whole;
    if (places > 0) text += '.' + number.Fraction(places);
    return text;
}

// "00", "0.##", "#,##0", "00:00": a 0 always shows a digit, a # only where there is one, the rest stands as it is.
std::string ByPattern(Decimal number, std::string_view pattern) {
    const size_t point = pattern.find('.');
    const std::string_view wholePart = pattern.substr(0, point);
    const std::string_view fractionPart = point == std::string_view::npos ? "" : pattern.substr(point + 1);
    const auto isDigit = [](char c) { return c == '0' || c == '#'; };
    const int places = static_cast<int>(std::count_if(fractionPart.begin(), fractionPart.end(), isDigit));
    number.RoundTo(places);

    const std::string whole = number.Whole();
    const bool grouped = wholePart.find(',') != std::string_view::npos;
    const size_t slots = std::count_if(wholePart.begin(), wholePart.end(), isDigit);
    std::string reversed;
    size_t used = 0, shown = 0, slotsSeen = 0;
    const auto put = [&](char digit) {
        if (grouped && shown && shown % 3 == 0) reversed += ',';
        reversed += digit;
        ++shown;
    };
    // Goes from the right, since the last digit belongs in the last slot. 12345 in "00:00" puts 5,
    // 4, ':' and 3, then the leftmost slot takes 2 and 1 as well: "123:45".
    for (size_t i = wholePart.size(); i-- > 0;) {
        const char c = wholePart[i];
        // A comma only switches grouping on; its place in the whole part doesn't matter.
        if (c == ',') continue;
        if (!isDigit(c)) {
            reversed += c;
            continue;
        }
        ++slotsSeen;
        if (used < whole.size()) {
            put(whole[whole.size() - ++used]);
        } else if (c == '0') {
            put('0');
        }
        while (slotsSeen == slots && used < whole.size()) put(whole[whole.size() - ++used]);
    }
    std::string text = number.negative ? "-" : "";
    text.append(reversed.rbegin(), reversed.rend());

    std::string fraction = number.Fraction(places);
    // A # is filled up to the last digit other than 0, so 1.05 in "0.##" keeps its inner 0, while
    // 2 shows neither decimals nor a point.
    const size_t lastNeeded = fraction.find_last_not_of('0');
    std::string tail;
    size_t next = 0;
    for (const char c : fractionPart) {
        if (!isDigit(c)) {
            tail += c;
            continue;
        }
        if (c == '0' || (lastNeeded != std::string::npos && next <= lastNeeded)) {
            if (next == 0) tail += '.';
            tail += fraction[next];
        }
        ++next;
    }
    return text + tail;
}

struct NumberForm {
    char letter = 0;  // 0: a pattern
    // -1: none given, so the letter's own default applies.
    int precision = -1;
};

NumberForm ReadForm(std::string_view form) {
    // A standard form is a letter with up to two digits, such as "N2"; anything else is a pattern.
    // The form must not be empty.
    if (!std::isalpha(static_cast<unsigned char>(form[0])) || form.size() > 3) return {};
    NumberForm result{form[0], -1};
    if (form.size() > 1) {
        const auto [end, error] = std::from_chars(form.data() + 1, form.data() + form.size(), result.precision);
        if (error != std::errc() || end != form.data() + form.size()) return {};
    }
    return result;
}

std::string FormatNumber(const Decimal& number, std::string_view form, const std::string& plain, uint64_t bits) {
    const NumberForm standard = ReadForm(form);
    switch (std::toupper(static_cast<unsigned char>(standard.letter))) {
        case 0:
            return ByPattern(number, form);
        case 'D': {
            std::string digits = number.Whole();
            // The sign isn't counted: -7 in "D3" is -007.
            const size_t width = std::max(standard.precision, 1);
            if (digits.size() < width) digits.insert(0, width - digits.size(), '0');
            return (number.negative ? "-" : "") + digits;
        }
        case 'N':
            return Fixed(number, standard.precision < 0 ? 2 : standard.precision, true);
        case 'F':
            return Fixed(number, standard.precision < 0 ? 2 : standard.precision, false);
        case 'P': {
            Decimal percent = number;
            // Moving the point instead of multiplying keeps the digits exact: 0.125 becomes 12.5,
            // shown as "12.50 %".
            percent.exponent += 2;
            return Fixed(percent, standard.precision < 0 ? 2 : standard.precision, true) + " %";
        }
        case 'C': {
            Decimal amount = number;
            // The sign is taken off because brackets stand for it: -3.5 is ($3.50).
            amount.negative = false;
            const std::string text = "$" + Fixed(amount, standard.precision < 0 ? 2 : standard.precision, true);
            return number.negative ? "(" + text + ")" : text;
        }
        case 'X': {
            // The letter's case picks that of the digits: 255 is 00FF in "X4" and 00ff in "x4".
            const int width = std::max(standard.precision, 1);
            return standard.letter == 'X' ? fmt::format("{:0{}X}", bits, width) : fmt::format("{:0{}x}", bits, width);
        }
        default:
            return plain;
    }
}

std::string FormatFloating(double value, int significant, std::string_view form) {
    if (std::isnan(value)) return "NaN";
    if (std::isinf(value)) return value < 0 ? "-Infinity" : "Infinity";
    // Negative zero is replaced, so that it isn't shown as -0.
    const std::string plain = fmt::format("{:.{}G}", value == 0 ? 0.0 : value, significant);
    return form.empty() ? plain : FormatNumber(ToDecimal(value, significant), form, plain, 0);
}

struct FormatValueVisitor {
    std::string_view form;

    std::string operator()(std::string_view text) const { return std::string(text); }
    std::string operator()(const std::string& text) const { return text; }
    std::string operator()(bool value) const { return value ? "True" : "False"; }
    std::string operator()(int64_t value) const {
        if (form.empty()) return std::to_string(value);
        // Negated as unsigned, because the lowest int64_t has no positive counterpart.
        const uint64_t magnitude = value < 0 ? 0 - static_cast<uint64_t>(value) : value;
        // Nearly all hexadecimal numbers of the game are 32-bit values.
        const uint64_t bits = value < 0 && value >= INT32_MIN ? static_cast<uint32_t>(value) : value;
        return FormatNumber(ToDecimal(magnitude, value < 0), form, std::to_string(value), bits);
    }
    std::string operator()(uint64_t value) const {
        if (form.empty()) return std::to_string(value);
        return FormatNumber(ToDecimal(value, false), form, std::to_string(value), value);
    }
    std::string operator()(float value) const { return FormatFloating(value, 7, form); }
    std::string operator()(double value) const { return FormatFloating(value, 15, form); }
};

struct Placeholder {
    size_t index = 0;
    int width = 0;  // negative: text at the left
    std::string_view form;
    size_t end = 0;  // behind the closing brace; 0: this is no placeholder
};

// Reads the index, then ",width" and ":form" if present. Whatever doesn't fit gives a result with
// end = 0, and Format leaves the brace as text.
Placeholder ReadPlaceholder(std::string_view format, size_t open) {
    Placeholder result;
    const char* const last = format.data() + format.size();
    auto [at, error] = std::from_chars(format.data() + open + 1, last, result.index);
    if (error != std::errc()) return {};
    if (at != last && *at == ',') {
        ++at;
        while (at != last && *at == ' ') ++at;
        const auto width = std::from_chars(at, last, result.width);
        if (width.ec != std::errc() || std::abs(result.width) > 1000) return {};
        at = width.ptr;
    }
    size_t close = at - format.data();
    if (close < format.size() && format[close] == ':') {
        const size_t start = close + 1;
        // The form ends at the next brace of either kind; an opening one fails the test below.
        close = format.find_first_of("{}", start);
        if (close == std::string_view::npos) return {};
        result.form = format.substr(start, close - start);
    }
    if (close >= format.size() || format[close] != '}') return {};
    result.end = close + 1;
    return result;
}

void AppendAligned(std::string& text, const std::string& value, int width) {
    // Counts characters by skipping UTF-8 continuation bytes: "Ähre" has 5 bytes but gets 2 spaces
    // for a width of 6. A longer value isn't cut.
    const auto isStart = [](char c) { return (static_cast<unsigned char>(c) & 0xC0) != 0x80; };
    const int missing = std::abs(width) - static_cast<int>(std::count_if(value.begin(), value.end(), isStart));
    const std::string padding(std::max(missing, 0), ' ');
    text += width > 0 ? padding + value : value + padding;
}

}  // namespace

std::string FormatValue(const FormatArg& value, std::string_view form) {
    return std::visit(FormatValueVisitor{form}, value.Get());
}

std::string Format(std::string_view format, std::span<const FormatArg> args) {
    std::string text;
    text.reserve(format.size() + 16 * args.size());
    size_t from = 0;
    for (size_t open = format.find('{'); open != std::string_view::npos; open = format.find('{', open)) {
        const Placeholder placeholder = ReadPlaceholder(format, open);
        if (!placeholder.end || placeholder.index >= args.size()) {
            // from stays where it is, so the brace is copied later with the text around it.
            ++open;
            continue;
        }
        text += format.substr(from, open - from);
        AppendAligned(text, FormatValue(args[placeholder.index], placeholder.form), placeholder.width);
        // The scan goes on behind the placeholder in format, so braces inside an inserted value
        // are not read as placeholders.
        from = open = placeholder.end;
    }
    text += format.substr(from);
    return text;
}

}  // namespace game::TextFormat
