/*
 * Picks the conversion by a field's type at compile time: ToSaved turns a field into a JsonValue,
 * FromSaved fills a field from one, and KeyFromSaved turns the text of a map's key back into the
 * key. Lists and maps call FromSaved again for their items, so a damaged item deep inside makes
 * the outermost call return false. By then the target can already hold the items read before it.
 */
#pragma once

#include <algorithm>
#include <optional>
#include <string>
#include <type_traits>
#include <vector>

#include "config/tags/Tag.h"
#include "core/io/UtilJson.h"
#include "player/client/ClientModelData.h"

// Converts each kind of field to and from its form in the saved player. Reading accepts numbers, texts and flags in any
// form that fits, and returns false for damaged ones. It skips a null in a list or a map.
namespace game::PlayerBlobValues {

// Both return types must match exactly: a GetSaveObject that returns text, for example, doesn't
// qualify, and such a type goes through JsonValue's own conversions instead.
template <class T>
concept SavesItself = requires(const T& constant, T& value, const JsonValue& saved) {
    { constant.GetSaveObject() } -> std::same_as<JsonValue>;
    { value.LoadObject(saved) } -> std::same_as<bool>;
};

template <class T>
JsonValue ToSaved(const T& value) {
    if constexpr (SavesItself<T>)
        return value.GetSaveObject();
    else
        return JsonValue(value);
}
inline JsonValue ToSaved(const std::optional<std::string>& text) {
    return text ? JsonValue(*text) : JsonValue();
}
inline JsonValue ToSaved(const std::vector<TagEnum>& tags) {
    return Util::Convert2FastSerializableList(tags);
}
template <class T>
JsonValue ToSaved(const std::vector<T>& values) {
    return JsonValue(JsonValue::List(values.begin(), values.end()));
}
template <class K, class T>
JsonValue ToSaved(const SmallerDictionary<K, T>& values) {
    JsonValue saved = JsonValue::MakeMap();
    for (const auto& [key, value] : values) {
        if constexpr (std::is_same_v<K, std::string>)
            saved.Set(key, value);
        else if constexpr (std::is_same_v<K, TagEnum>)
            saved.Set(Util::GetSerializedTagName(key), value);
        else
            saved.Set(std::to_string(key), value);
    }
    return saved;
}
inline JsonValue SomeToSaved(const TagCounts& counts, bool (*isWanted)(TagEnum)) {
    JsonValue saved = JsonValue::MakeMap();
    for (const auto& [tag, count] : counts)
        if (isWanted(tag)) saved.Set(Util::GetSerializedTagName(tag), count);
    return saved;
}

template <class T>
bool FromSaved(const JsonValue& saved, T& field) {
    if constexpr (SavesItself<T>) {
        return field.LoadObject(saved);
    } else {
        const auto value = saved.To<T>();
        // A value that doesn't convert leaves the field as it was, so a default set before the
        // call survives.
        if (value) field = *value;
        return value.has_value();
    }
}
inline bool FromSaved(const JsonValue& saved, std::optional<std::string>& field) {
    field = saved.ToText();
    return true;
}
// Returns true whatever it gets: items that aren't texts are skipped instead of failing the whole
// read.
inline bool FromSaved(const JsonValue& saved, std::vector<TagEnum>& tags) {
    tags.clear();
    for (const JsonValue& name : saved.Items())
        if (const std::string* text = name.AsText()) tags.push_back(Tag::GetTagFromString(*text));
    return true;
}
// Appends to what the vector already holds, and stops at the first damaged item.
template <class T>
bool FromSaved(const JsonValue& saved, std::vector<T>& values) {
    return saved.IsList() && std::ranges::all_of(saved.Items(), [&](const JsonValue& item) {
               return item.IsNull() || FromSaved(item, values.emplace_back());
           });
}

inline bool KeyFromSaved(const std::string& text, std::string& key) {
    key = text;
    return true;
}
// Keys of a JSON map are texts, so "12" is wrapped as a text value and read as the number 12 like
// any other field.
inline bool KeyFromSaved(const std::string& text, int32_t& key) {
    return FromSaved(JsonValue(text), key);
}
inline bool KeyFromSaved(const std::string& text, TagEnum& key) {
    key = Tag::GetTagFromString(text);
    return true;
}
// Has to stay below the other overloads: the call for an item finds only those declared up to this
// point, since the types of its arguments don't belong to this namespace.
template <class K, class T>
bool FromSaved(const JsonValue& saved, SmallerDictionary<K, T>& values) {
    if (!saved.IsMap()) return false;
    for (const auto& [text, item] : saved.Entries()) {
        if (item.IsNull()) continue;
        K key{};
        T value{};
        if (!KeyFromSaved(text, key) || !FromSaved(item, value)) return false;
        if constexpr (std::is_same_v<K, TagEnum>) {
            // Checked after the value has been read, so a damaged value fails the map even under
            // an unknown tag.
            if (key == TagEnum::NULL_TAG) continue;  // logged by the look-up
        }
        values.Set(key, value);
    }
    return true;
}

}  // namespace game::PlayerBlobValues
