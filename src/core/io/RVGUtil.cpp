/*
 * Converts between bytes, text and Base64, and rounds numbers up to a step. Both Base64 directions
 * work on groups of 24 bits, three bytes against four letters, and share one alphabet, whose
 * inverse table is built at compile time. Bad ranges and too few bytes go to the Throw helpers,
 * while text that is no Base64 comes back as nullopt or false.
 */
#include "core/io/RVGUtil.h"

#include <array>
#include <cstring>

#include "core/log/Errors.h"
#include "core/text/Utf8.h"

namespace game::RVGUtil {

namespace {

constexpr std::string_view BASE64_LETTERS = "ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789+/";

// The inverse of BASE64_LETTERS: 'A' gives 0 and '/' gives 63. A character outside the alphabet
// gives -1, and so does '='.
constexpr std::array<int8_t, 256> BASE64_VALUES = [] {
    std::array<int8_t, 256> values{};
    values.fill(-1);
    for (size_t i = 0; i < BASE64_LETTERS.size(); ++i) {
        values[static_cast<unsigned char>(BASE64_LETTERS[i])] = static_cast<int8_t>(i);
    }
    return values;
}();

bool IsBase64Blank(char c) {
    return c == ' ' || c == '\t' || c == '\r' || c == '\n';
}

template <class T>
T QuantizeUp(T value, T step) {
    // Also keeps a step of 0 away from the division below.
    if (step < 2) return value;
    // Division cuts toward zero. With step 5, 12 gives 10 here and 15 in the end, 10 stays 10, and
    // -12 gives -10.
    const T whole = value / step * step;
    // A negative value was already rounded up by rounding toward zero.
    if (value <= 0 || whole == value) return whole;
    // Tested before the addition, because signed overflow is undefined.
    if (whole > std::numeric_limits<T>::max() - step) ThrowArgumentOutOfRange("value");
    return whole + step;
}

}  // namespace

void detail::CopyBytes(std::span<const uint8_t> bytes, void* value, size_t size) {
    // Extra bytes are fine: only the first ones, as many as size says, are copied.
    if (bytes.size() < size) ThrowArgument("Too few bytes for the value.");
    std::memcpy(value, bytes.data(), size);
}

ByteArray ConvertUTF8StringToByteArray(std::string_view text) {
    return ByteArray(text.begin(), text.end());
}

std::string ConvertByteArrayToUTF8String(std::span<const uint8_t> bytes) {
    return RepairUtf8({reinterpret_cast<const char*>(bytes.data()), bytes.size()});
}

std::string ConvertByteArrayToUTF8String(std::span<const uint8_t> bytes, int32_t index, int32_t count) {
    // Both numbers are widened once they are known not to be negative, so their sum can't
    // overflow.
    if (index < 0 || count < 0 || static_cast<size_t>(index) + static_cast<size_t>(count) > bytes.size()) {
        ThrowArgumentOutOfRange("index");
    }
    return ConvertByteArrayToUTF8String(bytes.subspan(index, count));
}

std::string Base64_ByteArrayToEncodedString(std::span<const uint8_t> bytes, int32_t start, int32_t count) {
    // Comes before the range check, so an empty request gives an empty text whatever start is.
    if (count < 1 || bytes.empty()) return {};
    if (start < 0 || static_cast<size_t>(start) + static_cast<size_t>(count) > bytes.size()) {
        ThrowArgumentOutOfRange("start");
    }
    return Base64_ByteArrayToEncodedString(bytes.subspan(start, count));
}

std::string Base64_ByteArrayToEncodedString(std::span<const uint8_t> bytes) {
    std::string text;
    text.reserve((bytes.size() + 2) / 3 * 4);
    for (size_t i = 0; i < bytes.size(); i += 3) {
        const size_t left = bytes.size() - i;
        // Missing bytes count as zero bits. The single byte 0x4D makes 0x4D0000, whose first two
        // letters have the values 19 and 16, and the text becomes "TQ==".
        const uint32_t group = bytes[i] << 16 | (left > 1 ? bytes[i + 1] << 8 : 0) | (left > 2 ? bytes[i + 2] : 0);
        text += BASE64_LETTERS[group >> 18];
        text += BASE64_LETTERS[group >> 12 & 63];
        text += left > 1 ? BASE64_LETTERS[group >> 6 & 63] : '=';
        text += left > 2 ? BASE64_LETTERS[group & 63] : '=';
    }
    return text;
}

std::optional<ByteArray> Base64_EncodedStringToByteArray(std::string_view text) {
    ByteArray bytes;
    bytes.reserve(text.size() / 4 * 3);
    uint32_t group = 0;
    int letters = 0, padding = 0;  // in the current group of four
    bool ended = false;
    for (const char c : text) {
        if (IsBase64Blank(c)) continue;
        // The cast keeps a byte above 127 from becoming a negative index.
        const int value = BASE64_VALUES[static_cast<unsigned char>(c)];
        // Padding can start at the third place of a group at the earliest, so "A===" is refused.
        const bool isPadding = c == '=' && letters >= 2;
        // Within a group no letter may follow '=', and after a padded group only blanks may come.
        if (ended || (value < 0 && !isPadding) || (value >= 0 && padding > 0)) return std::nullopt;
        group = group << 6 | (isPadding ? 0 : value);
        (isPadding ? padding : letters) += 1;
        if (letters + padding < 4) continue;
        // Each '=' takes one byte away: "TQ==" leaves only group >> 16, which is 0x4D.
        for (int i = 0; i < 3 - padding; ++i) bytes.push_back(static_cast<uint8_t>(group >> (16 - 8 * i)));
        ended = padding > 0;
        group = 0;
        letters = padding = 0;
    }
    // Padding needs letters before it, so the letters alone tell whether the last group was left
    // unfinished.
    return letters == 0 ? std::optional(std::move(bytes)) : std::nullopt;
}

bool HasBase64Shape(std::string_view text) {
    text = TrimBlanks(text);
    if (text.size() % 4 != 0) return false;
    const size_t plain = text.find_last_not_of('=') + 1;  // 0 when there is nothing else
    if (text.size() - plain > 3) return false;
    for (const unsigned char c : text.substr(0, plain)) {
        if (BASE64_VALUES[c] < 0) return false;
    }
    return true;
}

bool Base64_IsEncodedString(std::string_view text, ByteArrayRef* holder) {
    if (holder) holder->Value.reset();
    // A string_view without a data pointer is refused, while an empty text that has one counts as
    // the Base64 of no bytes.
    if (!text.data() || !HasBase64Shape(text)) return false;
    auto bytes = Base64_EncodedStringToByteArray(text);
    if (!bytes) return false;
    if (holder) holder->Value = std::move(bytes);
    return true;
}

int32_t QuantizeUpOrSameInt(int32_t value, int32_t step) {
    return QuantizeUp(value, step);
}
int64_t QuantizeUpOrSameInt64(int64_t value, int64_t step) {
    return QuantizeUp(value, step);
}

bool EqualsIgnoringCase(std::string_view a, std::string_view b) {
    // Folds ASCII letters only, which lie 32 apart. Other UTF-8 bytes have to match exactly.
    const auto lower = [](char c) { return c >= 'A' && c <= 'Z' ? static_cast<char>(c + 32) : c; };
    if (a.size() != b.size()) return false;
    for (size_t i = 0; i < a.size(); ++i) {
        if (lower(a[i]) != lower(b[i])) return false;
    }
    return true;
}

}  // namespace game::RVGUtil
