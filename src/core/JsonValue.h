#pragma once

#include <concepts>
#include <cstdint>
#include <initializer_list>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <type_traits>
#include <utility>
#include <variant>
#include <vector>

#include "core/SmallerDictionary.h"

namespace game {

// A JSON value, and the save object of the whole game. Maps keep their order of insertion, and numbers keep the kind
// they were made or read with.
//
// Reading never fails and never creates: save["pos"]["x"].ToInt(-1) gives -1 when any step of the way is missing.
// Writing goes through Set, Entry and Append, which turn a null value into a map or a list first.
// Copies are deep. A value that was moved from is null.
class JsonValue {
  public:
    enum class Kind : uint8_t { Null, Bool, Int32, Int64, Double, Text, List, Map };
    using List = std::vector<JsonValue>;
    using Map = SmallerDictionary<std::string, JsonValue>;

    JsonValue() noexcept = default;
    JsonValue(std::nullptr_t) noexcept {}
    template <class T>
        requires std::is_arithmetic_v<T>
    JsonValue(T value) noexcept {
        if constexpr (std::same_as<T, bool>) {
            m_data.emplace<bool>(value);
        } else if constexpr (std::is_floating_point_v<T>) {
            m_data.emplace<double>(value);
        } else if constexpr (sizeof(T) < 4 || std::same_as<T, int32_t>) {
            m_data.emplace<int32_t>(value);
        } else if (std::in_range<int64_t>(value)) {
            m_data.emplace<int64_t>(static_cast<int64_t>(value));
        } else {
            m_data.emplace<double>(static_cast<double>(value));
        }
    }
    JsonValue(std::string text) noexcept : m_data(std::move(text)) {}
    JsonValue(std::string_view text) : m_data(std::string(text)) {}
    JsonValue(const char* text) : m_data(std::string(text)) {}
    JsonValue(List list) noexcept : m_data(std::move(list)) {}
    JsonValue(Map map);
    template <class T>
    JsonValue(T*) = delete;  // would be taken for a boolean

    JsonValue(const JsonValue&) = default;
    JsonValue& operator=(const JsonValue&) = default;
    JsonValue(JsonValue&& other) noexcept : m_data(std::move(other.m_data)) { other.m_data.emplace<std::monostate>(); }
    JsonValue& operator=(JsonValue&& other) noexcept;
    ~JsonValue() = default;

    using Member = std::pair<std::string_view, JsonValue>;
    static JsonValue MakeMap(std::initializer_list<Member> members = {});
    static JsonValue MakeList(std::initializer_list<JsonValue> items = {}) { return JsonValue(List(items)); }

    Kind GetKind() const { return static_cast<Kind>(m_data.index()); }
    const char* KindName() const;
    bool IsNull() const { return GetKind() == Kind::Null; }
    bool IsBool() const { return GetKind() == Kind::Bool; }
    bool IsInteger() const { return GetKind() == Kind::Int32 || GetKind() == Kind::Int64; }
    bool IsNumber() const { return IsInteger() || GetKind() == Kind::Double; }
    bool IsText() const { return GetKind() == Kind::Text; }
    bool IsList() const { return GetKind() == Kind::List; }
    bool IsMap() const { return GetKind() == Kind::Map; }

    // Lenient readers. Any number, numeric text and boolean is taken when the result can hold it, fractions being
    // rounded half to even; everything else gives the fallback.
    bool ToBool(bool fallback = false) const { return To<bool>().value_or(fallback); }
    int32_t ToInt(int32_t fallback = 0) const { return To<int32_t>().value_or(fallback); }
    int64_t ToLong(int64_t fallback = 0) const { return To<int64_t>().value_or(fallback); }
    float ToFloat(float fallback = 0) const { return To<float>().value_or(fallback); }
    double ToDouble(double fallback = 0) const { return To<double>().value_or(fallback); }
    // Numbers and booleans are written out; null, lists and maps give the fallback.
    std::string ToText(std::string_view fallback = {}) const;
    // The same for any arithmetic type or std::string, empty where the value doesn't fit.
    template <class T>
    std::optional<T> To() const;

    // The contents when the value is of that very kind, otherwise null.
    const std::string* AsText() const { return std::get_if<std::string>(&m_data); }
    const List* AsList() const { return std::get_if<List>(&m_data); }
    List* AsList() { return std::get_if<List>(&m_data); }
    const Map* AsMap() const;
    Map* AsMap();
    // For walking: empty when the value is no list or no map.
    const List& Items() const;
    const Map& Entries() const;
    int Count() const;  // of items or entries

    // Members of a map. Missing ones, and those of any other kind of value, read as null.
    const JsonValue* Find(std::string_view key) const;
    JsonValue* Find(std::string_view key);
    bool Has(std::string_view key) const { return Find(key) != nullptr; }
    const JsonValue& operator[](std::string_view key) const;
    const JsonValue& operator[](const char* key) const { return (*this)[std::string_view(key)]; }
    template <std::integral I>
    const JsonValue& operator[](I index) const {
        const List* list = AsList();
        return list && std::in_range<size_t>(index) && static_cast<size_t>(index) < list->size() ? (*list)[index]
                                                                                                 : Null();
    }

    // Writing. A value that is no map (or no list) becomes an empty one first.
    JsonValue& Set(std::string_view key, JsonValue value);
    JsonValue& Entry(std::string_view key);  // created as null when missing
    bool Remove(std::string_view key);
    JsonValue& Append(JsonValue item);
    Map& BecomeMap();
    List& BecomeList();

    // Integers of both widths compare by value; maps compare with their order.
    bool operator==(const JsonValue& other) const;

    static const JsonValue& Null();

  private:
    // Owns a map out of line: the map's type needs a complete JsonValue.
    class MapBox {
      public:
        MapBox();
        explicit MapBox(Map&& map);
        MapBox(const MapBox& other);
        MapBox(MapBox&& other) noexcept : m_map(std::exchange(other.m_map, nullptr)) {}
        MapBox& operator=(const MapBox& other);
        MapBox& operator=(MapBox&& other) noexcept {
            std::swap(m_map, other.m_map);
            return *this;
        }
        ~MapBox();
        Map* m_map;
    };

    std::variant<std::monostate, bool, int32_t, int64_t, double, std::string, List, MapBox> m_data;
};

}  // namespace game
