#pragma once

#include <concepts>
#include <cstdint>
#include <initializer_list>
#include <optional>
#include <string>
#include <string_view>
#include <type_traits>
#include <utility>
#include <vector>

#include "core/collections/SmallerDictionary.h"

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
            m_kind = Kind::Bool;
            m_integer = value;
        } else if constexpr (std::is_floating_point_v<T>) {
            m_kind = Kind::Double;
            m_double = value;
        } else if (sizeof(T) < 4 || std::same_as<T, int32_t> || std::in_range<int64_t>(value)) {
            m_kind = sizeof(T) < 4 || std::same_as<T, int32_t> ? Kind::Int32 : Kind::Int64;
            m_integer = static_cast<int64_t>(value);
        } else {
            m_kind = Kind::Double;
            m_double = static_cast<double>(value);
        }
    }
    JsonValue(std::string text) : m_kind(Kind::Text), m_text(new std::string(std::move(text))) {}
    JsonValue(std::string_view text) : m_kind(Kind::Text), m_text(new std::string(text)) {}
    JsonValue(const char* text) : JsonValue(std::string_view(text)) {}
    JsonValue(List list) : m_kind(Kind::List), m_list(new List(std::move(list))) {}
    JsonValue(Map map);
    template <class T>
    JsonValue(T*) = delete;  // would be taken for a boolean

    JsonValue(const JsonValue& other) : m_kind(other.m_kind), m_integer(other.m_integer) {
        if (OwnsMemory()) CopyContents();
    }
    JsonValue(JsonValue&& other) noexcept : m_kind(other.m_kind), m_integer(other.m_integer) {
        other.m_kind = Kind::Null;
    }
    // By value: the other one may be a part of this one.
    JsonValue& operator=(JsonValue other) noexcept {
        std::swap(m_kind, other.m_kind);
        std::swap(m_integer, other.m_integer);
        return *this;
    }
    ~JsonValue() {
        if (OwnsMemory()) FreeContents();
    }

    // Values in the initializer list are moved into the map or list, which only a mutable member allows.
    struct Member;
    struct Item;
    static JsonValue MakeMap(std::initializer_list<Member> members);
    static JsonValue MakeMap();
    static JsonValue MakeList(std::initializer_list<Item> items);
    static JsonValue MakeList() { return JsonValue(List()); }

    Kind GetKind() const { return m_kind; }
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
    int32_t ToInt(int32_t fallback = 0) const {
        return m_kind == Kind::Int32 ? static_cast<int32_t>(m_integer) : To<int32_t>().value_or(fallback);
    }
    int64_t ToLong(int64_t fallback = 0) const { return IsInteger() ? m_integer : To<int64_t>().value_or(fallback); }
    float ToFloat(float fallback = 0) const { return To<float>().value_or(fallback); }
    double ToDouble(double fallback = 0) const {
        return m_kind == Kind::Double ? m_double : To<double>().value_or(fallback);
    }
    // Numbers and booleans are written out; null, lists and maps give the fallback.
    std::string ToText(std::string_view fallback = {}) const;
    // The same for any arithmetic type or std::string, empty where the value doesn't fit.
    template <class T>
    std::optional<T> To() const;

    // The contents when the value is of that very kind, otherwise null.
    const std::string* AsText() const { return IsText() ? m_text : nullptr; }
    const List* AsList() const { return IsList() ? m_list : nullptr; }
    List* AsList() { return IsList() ? m_list : nullptr; }
    const Map* AsMap() const { return IsMap() ? m_map : nullptr; }
    Map* AsMap() { return IsMap() ? m_map : nullptr; }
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
    Map& BecomeMap(int32_t capacity = 10);  // capacity of a newly made map
    List& BecomeList();

    // Integers of both widths compare by value; maps compare with their order.
    bool operator==(const JsonValue& other) const;

    static const JsonValue& Null();

  private:
    bool OwnsMemory() const { return m_kind >= Kind::Text; }
    void CopyContents();  // replaces the pointer to the other value's contents by one to a copy
    void FreeContents();

    Kind m_kind = Kind::Null;
    union {
        int64_t m_integer = 0;  // booleans too; as wide as the other members, so copying it copies any of them
        double m_double;
        std::string* m_text;
        List* m_list;
        Map* m_map;
    };
};

struct JsonValue::Member {
    std::string_view key;
    mutable JsonValue value;
};

struct JsonValue::Item {
    template <class T>
        requires std::constructible_from<JsonValue, T>
    Item(T&& item) : value(std::forward<T>(item)) {}
    mutable JsonValue value;
};

}  // namespace game
