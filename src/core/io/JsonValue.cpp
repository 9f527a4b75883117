/*
 * Holds and converts JSON data: a kind, and beside it a union of a plain number or a pointer to a
 * text, list or map that the value owns. The copy constructor takes over the union's bits, then
 * CopyContents replaces the shared pointer by one to a deep copy; FreeContents releases it in the
 * end. Conversions go through To, which picks a helper by kind and gives nothing where the result
 * wouldn't fit. Readers fall back to shared empty values, while Set, Entry and Append first turn
 * the value into the container they need.
 */
#include "core/io/JsonValue.h"

#include <charconv>
#include <cmath>
#include <limits>

#include "core/io/JsonTrace.h"
#include "core/text/TextNumbers.h"

namespace game {

namespace {

// A number that fits the type once rounded half to even, the current rounding of nearbyint.
template <class T>
std::optional<T> JsonNumberTo(double value) {
    if constexpr (std::is_floating_point_v<T>) {
        if (std::isfinite(value) && std::abs(value) > std::numeric_limits<T>::max()) return std::nullopt;
        return static_cast<T>(value);
    } else {
        const double rounded = std::nearbyint(value);
        // The limits of 64 bits aren't doubles, so compare with the powers of two beside them.
        constexpr double END = 2.0 * static_cast<double>(std::numeric_limits<T>::max() / 2 + 1);
        // Written so that a NaN, which fails both comparisons, is refused. For uint8_t END is 2.0
        // * (127 + 1) = 256: 254.5 rounds to 254 and fits, 255.5 rounds to 256 and doesn't.
        if (!(rounded >= static_cast<double>(std::numeric_limits<T>::min()) && rounded < END)) return std::nullopt;
        return static_cast<T>(rounded);
    }
}

template <class T>
std::optional<T> JsonIntegerTo(int64_t value) {
    if constexpr (std::is_floating_point_v<T>) {
        return static_cast<T>(value);
    } else {
        // The check respects signs, so -1 is refused for uint32_t instead of wrapping around.
        return std::in_range<T>(value) ? std::optional(static_cast<T>(value)) : std::nullopt;
    }
}

// Integers are parsed as such before double is tried, since a double would lose digits:
// 9007199254740993 would become 9007199254740992. An integer that parses but doesn't fit T gives
// nothing; it isn't tried again as a double.
template <class T>
std::optional<T> JsonTextTo(std::string_view text) {
    if constexpr (std::same_as<T, uint64_t>) {
        if (const auto number = ParseNumber<uint64_t>(text)) return number;
    } else if (const auto number = ParseNumber<int64_t>(text)) {
        return JsonIntegerTo<T>(*number);
    }
    const auto number = ParseNumber<double>(text);
    return number ? JsonNumberTo<T>(*number) : std::nullopt;
}

}  // namespace

JsonValue::JsonValue(Map map) : m_kind(Kind::Map), m_map(new Map(std::move(map))) {}

// Expects the bits of another value, whose contents the pointer still refers to. Nested values are
// copied by their own copy constructors, so this recurses with the depth.
void JsonValue::CopyContents() {
    // Null until the copy is made: if that throws, this value must own nothing.
    const Kind kind = std::exchange(m_kind, Kind::Null);
    if (kind == Kind::Text) {
        m_text = new std::string(*m_text);
    } else if (kind == Kind::List) {
        m_list = new List(*m_list);
    } else {
        const Map* copied = m_map;
        m_map = new Map(*copied);
        if (JsonTrace::isOn) JsonTrace::OnCopied(copied, m_map);
    }
    m_kind = kind;
}

void JsonValue::FreeContents() {
    if (m_kind == Kind::Text) {
        delete m_text;
    } else if (m_kind == Kind::List) {
        delete m_list;
    } else {
        // Told before the delete: afterwards another thread could get a map at this address, and
        // its name would be erased.
        if (JsonTrace::isOn) JsonTrace::OnFreed(m_map);
        delete m_map;
    }
}

JsonValue JsonValue::MakeMap(std::initializer_list<Member> members) {
    JsonValue result;
    Map& map = result.BecomeMap(static_cast<int32_t>(members.size()));
    for (const Member& member : members) map.Set(std::string(member.key), std::move(member.value));
    return result;
}

JsonValue JsonValue::MakeMap() {
    JsonValue result;
    result.BecomeMap(0);
    return result;
}

JsonValue JsonValue::MakeList(std::initializer_list<Item> items) {
    List list;
    list.reserve(items.size());
    for (const Item& item : items) list.push_back(std::move(item.value));
    return list;
}

const char* JsonValue::KindName() const {
    // In the order of Kind, whose number is the index.
    static constexpr const char* NAMES[] = {"null", "bool", "int32", "int64", "double", "text", "list", "map"};
    return NAMES[static_cast<size_t>(m_kind)];
}

template <class T>
std::optional<T> JsonValue::To() const {
    if constexpr (std::same_as<T, std::string>) {
        switch (GetKind()) {
            case Kind::Bool:
                return m_integer ? "true" : "false";
            case Kind::Int32:
                return std::to_string(m_integer);
            case Kind::Int64:
                return std::to_string(m_integer);
            case Kind::Double:
                return NumberToText(m_double);
            case Kind::Text:
                return *m_text;
            default:
                return std::nullopt;
        }
    } else if constexpr (std::same_as<T, bool>) {
        if (const std::string* text = AsText()) {
            // Text that ParseBool refuses is read as a number below, where anything but 0 is true.
            if (const auto flag = ParseBool(*text)) return flag;
        }
        const auto number = To<double>();
        return number ? std::optional(*number != 0) : std::nullopt;
    } else {
        switch (GetKind()) {
            case Kind::Bool:
                return static_cast<T>((m_integer != 0));
            case Kind::Int32:
                return JsonIntegerTo<T>(m_integer);
            case Kind::Int64:
                return JsonIntegerTo<T>(m_integer);
            case Kind::Double:
                return JsonNumberTo<T>(m_double);
            case Kind::Text:
                return JsonTextTo<T>(*m_text);
            default:
                return std::nullopt;
        }
    }
}

// To is defined in this file alone, so a type missing from this list would compile elsewhere and
// then fail to link.
template std::optional<bool> JsonValue::To() const;
template std::optional<int8_t> JsonValue::To() const;
template std::optional<uint8_t> JsonValue::To() const;
template std::optional<int16_t> JsonValue::To() const;
template std::optional<uint16_t> JsonValue::To() const;
template std::optional<int32_t> JsonValue::To() const;
template std::optional<uint32_t> JsonValue::To() const;
template std::optional<int64_t> JsonValue::To() const;
template std::optional<uint64_t> JsonValue::To() const;
template std::optional<float> JsonValue::To() const;
template std::optional<double> JsonValue::To() const;
template std::optional<std::string> JsonValue::To() const;

std::string JsonValue::ToText(std::string_view fallback) const {
    auto text = To<std::string>();
    return text ? std::move(*text) : std::string(fallback);
}

const JsonValue::List& JsonValue::Items() const {
    static const List EMPTY;
    const List* list = AsList();
    return list ? *list : EMPTY;
}

const JsonValue::Map& JsonValue::Entries() const {
    static const Map EMPTY;
    const Map* map = AsMap();
    // Walking may read each key, so it is noted as one "*". For other kinds the pointer is null,
    // which has no name, and nothing is noted.
    if (JsonTrace::isOn) JsonTrace::OnLookUp(map, "*");
    return map ? *map : EMPTY;
}

int JsonValue::Count() const {
    if (const Map* map = AsMap()) return map->Count();
    return static_cast<int>(Items().size());
}

const JsonValue* JsonValue::Find(std::string_view key) const {
    const Map* map = AsMap();
    // Noted even when the key is missing, which is how keys that are read but never sent show up.
    if (JsonTrace::isOn) JsonTrace::OnLookUp(map, key);
    return map ? map->Find(key) : nullptr;
}

JsonValue* JsonValue::Find(std::string_view key) {
    Map* map = AsMap();
    if (JsonTrace::isOn) JsonTrace::OnLookUp(map, key);
    return map ? map->Find(key) : nullptr;
}

const JsonValue& JsonValue::operator[](std::string_view key) const {
    const JsonValue* member = Find(key);
    return member ? *member : Null();
}

JsonValue& JsonValue::Set(std::string_view key, JsonValue value) {
    return Entry(key) = std::move(value);
}

JsonValue& JsonValue::Entry(std::string_view key) {
    Map& map = BecomeMap();
    JsonValue* member = map.Find(key);
    return member ? *member : map.Add(std::string(key), JsonValue());
}

bool JsonValue::Remove(std::string_view key) {
    Map* map = AsMap();
    return map && map->Remove(key);
}

// The reference holds until the next Append, which may move the items.
JsonValue& JsonValue::Append(JsonValue item) {
    return BecomeList().emplace_back(std::move(item));
}

// Contents of any other kind are dropped. The capacity matters only for a new map; one that exists
// is left as it is.
JsonValue::Map& JsonValue::BecomeMap(int32_t capacity) {
    if (!IsMap()) {
        JsonValue map;
        map.m_map = new Map(capacity);
        // Set after the allocation: if new throws, the destructor finds a null value and frees
        // nothing, and this value is unchanged.
        map.m_kind = Kind::Map;
        *this = std::move(map);
    }
    return *m_map;
}

JsonValue::List& JsonValue::BecomeList() {
    if (!IsList()) {
        JsonValue list;
        list.m_list = new List;
        list.m_kind = Kind::List;
        *this = std::move(list);
    }
    return *m_list;
}

bool JsonValue::operator==(const JsonValue& other) const {
    // An Int32 5 equals an Int64 5, but not a Double 5.0, whose kind differs.
    if (IsInteger() && other.IsInteger()) return ToLong() == other.ToLong();
    if (GetKind() != other.GetKind()) return false;
    switch (GetKind()) {
        case Kind::Null:
            return true;
        case Kind::Bool:
            return m_integer == other.m_integer;
        case Kind::Double:
            return m_double == other.m_double;
        case Kind::Text:
            return *AsText() == *other.AsText();
        case Kind::List:
            return Items() == other.Items();
        default:
            break;
    }
    // Equal counts keep the second iterator within its map. Entries are compared pairwise, so the
    // same members in the order a, b and b, a differ.
    if (Count() != other.Count()) return false;
    auto theirs = other.Entries().begin();
    for (const auto& [key, value] : Entries()) {
        const auto& [otherKey, otherValue] = *theirs;
        if (key != otherKey || !(value == otherValue)) return false;
        ++theirs;
    }
    return true;
}

const JsonValue& JsonValue::Null() {
    static const JsonValue NOTHING{};
    return NOTHING;
}

}  // namespace game
