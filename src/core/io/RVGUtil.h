#pragma once

#include <bit>
#include <concepts>
#include <cstdint>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <type_traits>
#include <vector>

#include "core/text/TextNumbers.h"

// Values to bytes and back, least significant byte first, and texts to values.
namespace game::RVGUtil {

using ByteArray = std::vector<uint8_t>;
struct ByteArrayRef {
    std::optional<ByteArray> Value;
};
inline const ByteArray gNullByteArray;

namespace detail {

template <class T>
ByteArray ToBytes(T value) {
    static_assert(std::endian::native == std::endian::little);
    const auto* bytes = reinterpret_cast<const uint8_t*>(&value);
    return ByteArray(bytes, bytes + sizeof(T));
}

void CopyBytes(std::span<const uint8_t> bytes, void* value, size_t size);  // fails when there are too few

template <class T>
T FromBytes(std::span<const uint8_t> bytes) {
    T value;
    CopyBytes(bytes, &value, sizeof(T));
    return value;
}

}  // namespace detail

// clang-format off
inline ByteArray ConvertByteToByteArray(uint8_t v) { return detail::ToBytes(v); }
inline ByteArray ConvertSByteToByteArray(int8_t v) { return detail::ToBytes(v); }
inline ByteArray ConvertInt16ToByteArray(int16_t v) { return detail::ToBytes(v); }
inline ByteArray ConvertUInt16ToByteArray(uint16_t v) { return detail::ToBytes(v); }
inline ByteArray ConvertInt32ToByteArray(int32_t v) { return detail::ToBytes(v); }
inline ByteArray ConvertUInt32ToByteArray(uint32_t v) { return detail::ToBytes(v); }
inline ByteArray ConvertInt64ToByteArray(int64_t v) { return detail::ToBytes(v); }
inline ByteArray ConvertUInt64ToByteArray(uint64_t v) { return detail::ToBytes(v); }
inline ByteArray ConvertFloatToByteArray(float v) { return detail::ToBytes(v); }
inline ByteArray ConvertDoubleToByteArray(double v) { return detail::ToBytes(v); }

inline uint8_t ConvertByteArrayToByte(std::span<const uint8_t> b) { return detail::FromBytes<uint8_t>(b); }
inline int8_t ConvertByteArrayToSByte(std::span<const uint8_t> b) { return detail::FromBytes<int8_t>(b); }
inline int16_t ConvertByteArrayToInt16(std::span<const uint8_t> b) { return detail::FromBytes<int16_t>(b); }
inline uint16_t ConvertByteArrayToUInt16(std::span<const uint8_t> b) { return detail::FromBytes<uint16_t>(b); }
inline int32_t ConvertByteArrayToInt32(std::span<const uint8_t> b) { return detail::FromBytes<int32_t>(b); }
inline uint32_t ConvertByteArrayToUInt32(std::span<const uint8_t> b) { return detail::FromBytes<uint32_t>(b); }
inline int64_t ConvertByteArrayToInt64(std::span<const uint8_t> b) { return detail::FromBytes<int64_t>(b); }
inline uint64_t ConvertByteArrayToUInt64(std::span<const uint8_t> b) { return detail::FromBytes<uint64_t>(b); }
inline float ConvertByteArrayToFloat(std::span<const uint8_t> b) { return detail::FromBytes<float>(b); }
inline double ConvertByteArrayToDouble(std::span<const uint8_t> b) { return detail::FromBytes<double>(b); }
// clang-format on

ByteArray ConvertUTF8StringToByteArray(std::string_view text);
// Malformed sequences become U+FFFD.
std::string ConvertByteArrayToUTF8String(std::span<const uint8_t> bytes);
std::string ConvertByteArrayToUTF8String(std::span<const uint8_t> bytes, int32_t index, int32_t count);

// Standard Base64, without line breaks.
std::string Base64_ByteArrayToEncodedString(std::span<const uint8_t> bytes, int32_t start, int32_t count);
std::string Base64_ByteArrayToEncodedString(std::span<const uint8_t> bytes);
// Blanks are skipped. Missing when the text is no Base64.
std::optional<ByteArray> Base64_EncodedStringToByteArray(std::string_view text);
bool Base64_IsEncodedString(std::string_view text, ByteArrayRef* holder = nullptr);
// Whether the text has the length and the characters of Base64, blanks around it aside.
bool HasBase64Shape(std::string_view text);

// The smallest multiple of step that isn't below the value.
int32_t QuantizeUpOrSameInt(int32_t value, int32_t step);
int64_t QuantizeUpOrSameInt64(int64_t value, int64_t step);

// The value of an enumeration by its name or its number, letter case ignored, an exact match first. An enumeration
// takes part with an overload `bool FromText(std::string_view name, E& value)` in its own namespace.
template <class E>
    requires std::is_enum_v<E>
std::optional<E> ParseEnum(std::string_view text) {
    E value{};
    const std::string_view name = TrimBlanks(text);
    if (name.empty()) return std::nullopt;
    if (FromText(name, value)) return value;
    const auto number = ParseNumber<std::underlying_type_t<E>>(name);
    return number ? std::optional(static_cast<E>(*number)) : std::nullopt;
}

template <class E>
E ParseEnumDefault(std::string_view text, E defaultValue) {
    return ParseEnum<E>(text).value_or(defaultValue);
}

// For FromText of an enumeration with a table of names: pairs of a name and a value.
bool EqualsIgnoringCase(std::string_view a, std::string_view b);
template <class Table, class E>
bool FindEnumName(const Table& table, std::string_view name, E& value) {
    const auto find = [&](auto equals) {
        for (const auto& [known, v] : table) {
            if (!equals(known, name)) continue;
            value = v;
            return true;
        }
        return false;
    };
    return find([](std::string_view a, std::string_view b) { return a == b; }) || find(EqualsIgnoringCase);
}

}  // namespace game::RVGUtil
