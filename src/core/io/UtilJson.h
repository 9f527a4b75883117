#pragma once

#include <concepts>
#include <cstdint>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <type_traits>
#include <vector>

#include "core/io/JsonText.h"
#include "core/io/JsonValue.h"

namespace game {

enum class TagEnum : uint16_t;

// A record that reads its own members: `bool FromJson(const JsonValue&)`, false when the value doesn't fit.
template <class T>
concept JsonRecord = requires(T& record, const JsonValue& value) {
    { record.FromJson(value) } -> std::same_as<bool>;
};

namespace detail {

template <class T>
inline constexpr bool IsJsonVector = false;
template <class T>
inline constexpr bool IsJsonVector<std::vector<T>> = true;
template <class T>
inline constexpr bool IsJsonMap = false;
template <class T>
inline constexpr bool IsJsonMap<SmallerDictionary<std::string, T>> = true;

template <class T>
constexpr const char* JsonTypeName() {
    if constexpr (std::same_as<T, bool>)
        return "bool";
    else if constexpr (std::integral<T>)
        return sizeof(T) == 8 ? "int64" : sizeof(T) == 4 ? "int32" : "int16";
    else if constexpr (std::floating_point<T>)
        return "double";
    else if constexpr (std::same_as<T, std::string>)
        return "text";
    else if constexpr (IsJsonVector<T>)
        return "list";
    else if constexpr (IsJsonMap<T>)
        return "map";
    else
        return std::same_as<T, JsonValue> ? "value" : "record";
}

// Null fits every type and gives its default.
template <class T>
bool CoerceJson(const JsonValue& value, T& result) {
    if constexpr (std::same_as<T, JsonValue>) {
        result = value;
    } else if (value.IsNull()) {
        result = T();
    } else if constexpr (JsonRecord<T>) {
        return result.FromJson(value);
    } else if constexpr (IsJsonVector<T>) {
        if (!value.IsList()) return false;
        result.clear();  // of its default
        for (const JsonValue& item : value.Items()) {
            typename T::value_type converted{};
            if (!CoerceJson(item, converted)) return false;
            result.push_back(std::move(converted));
        }
    } else if constexpr (IsJsonMap<T>) {
        if (!value.IsMap()) return false;
        for (const auto& [key, member] : value.Entries()) {
            if (!CoerceJson(member, result.GetOrAdd(key))) return false;
        }
    } else {
        const auto converted = value.To<T>();
        if (!converted) return false;
        result = *converted;
    }
    return true;
}

bool ReadJsonOrLog(std::string_view text, const char* type, std::optional<int64_t> playerId, JsonValue& value);
void LogJsonMisfit(const JsonValue& value, const char* type, size_t length, std::optional<int64_t> playerId);
void LogJsonCoercion(const JsonValue& value, const char* type);

template <class T>
T DeserializeJson(std::string_view text, std::optional<int64_t> playerId) {
    JsonValue value;
    if (!ReadJsonOrLog(text, JsonTypeName<T>(), playerId, value)) return T();
    if constexpr (std::same_as<T, JsonValue>) {
        return value;
    } else {
        T result{};
        if (CoerceJson(value, result)) return result;
        LogJsonMisfit(value, JsonTypeName<T>(), text.size(), playerId);
        return T();
    }
}

}  // namespace detail

// JSON without failures: what can't be read, written or converted is logged, and gives an empty result. Logged lines
// travel to the log collector, so they tell the length of a text and the place of the fault, never the text.
namespace Util {

// Empty text on failure. Whoever stores the text must take that for a failed save, and store nothing.
std::string JsonSerialize(const JsonValue& value, int32_t maxDepth = JSON_WRITE_DEPTH);

// T: JsonValue, a number, bool, std::string, a vector or string-keyed map of these, or a JsonRecord.
template <class T = JsonValue>
T JsonDeserialize(std::string_view text) {
    return detail::DeserializeJson<T>(text, std::nullopt);
}
template <class T = JsonValue>
T JsonDeserializeWithPlayerErrorLogging(std::string_view text, int64_t playerId) {
    return detail::DeserializeJson<T>(text, playerId);
}
template <class T>
T JsonCoerceType(const JsonValue& value) {
    T result{};
    if (detail::CoerceJson(value, result)) return result;
    detail::LogJsonCoercion(value, detail::JsonTypeName<T>());
    return T();
}

// Tags by their names, in the order of the walk. A tag without a name fails as a missing key does.
JsonValue Convert2FastSerializableList(std::span<const TagEnum> tags);
std::string GetSerializedTagName(TagEnum tag);

template <class Map>
JsonValue Convert2FastSerializableDictionary(const Map& values) {
    JsonValue result = JsonValue::MakeMap();
    for (const auto& [tag, value] : values) result.Set(GetSerializedTagName(tag), value);
    return result;
}
template <class Map>
JsonValue Convert2FastSerializableDictionaryInt(const Map& values) {
    return Convert2FastSerializableDictionary(values);
}
template <class Map>
JsonValue Convert2FastSerializableDictionaryObject(const Map& values) {
    return Convert2FastSerializableDictionary(values);
}

}  // namespace Util

// The unguarded forms: the caller learns of the failure and deals with it.
namespace RVGUtil {

std::optional<std::string> ConvertJSONObjectToJSONString(const JsonValue& value);
std::optional<JsonValue> ConvertJSONStringToJSONObject(std::string_view text);
std::optional<std::vector<uint8_t>> ConvertJSONObjectToByteArray(const JsonValue& value);
std::optional<JsonValue> ConvertByteArrayToJSONObject(std::span<const uint8_t> bytes);

// These look at the first and the last character only.
constexpr bool DoesStringLookLikeAJSONStruct(std::string_view text) {
    return text.starts_with('{') && text.ends_with('}');
}
constexpr bool DoesStringLookLikeAJSONArray(std::string_view text) {
    return text.starts_with('[') && text.ends_with(']');
}
constexpr bool DoesStringLookLikeAJSONStructOrArray(std::string_view text) {
    return DoesStringLookLikeAJSONStruct(text) || DoesStringLookLikeAJSONArray(text);
}

}  // namespace RVGUtil

}  // namespace game
