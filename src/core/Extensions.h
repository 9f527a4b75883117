#pragma once

#include <algorithm>
#include <concepts>
#include <cstdint>
#include <numeric>
#include <ranges>
#include <span>
#include <string>
#include <vector>

#include "core/collections/SmallerDictionary.h"
#include "core/text/TextFormat.h"

// Small operations on sequences, lists and maps. Those on texts are in core/text/ExtensionsText.h, those on vectors and
// shapes in world/land/ExtensionsShapes.h, those on enumerations in core/Enums.h.
namespace game::Extensions {

template <class Sequence, class Action>
void ForEach(Sequence&& sequence, Action&& action) {
    for (auto&& element : sequence) action(element);
}

// Integers wrap around at 32 bits; floats are added in single precision, in order.
template <class Sequence, class Selector = std::identity>
auto Sum(const Sequence& sequence, Selector selector = {}) {
    using Value = std::remove_cvref_t<decltype(selector(*std::begin(sequence)))>;
    if constexpr (std::floating_point<Value>) {
        float sum = 0;
        for (const auto& element : sequence) sum += static_cast<float>(selector(element));
        return sum;
    } else {
        uint32_t sum = 0;
        for (const auto& element : sequence) sum += static_cast<uint32_t>(selector(element));
        return static_cast<int32_t>(sum);
    }
}

template <class Sequence>
auto FirstOrDefault(const Sequence& sequence) {
    using Value = std::remove_cvref_t<decltype(*std::begin(sequence))>;
    for (const auto& element : sequence) return Value(element);
    return Value();
}

// The distinct elements of the first sequence that aren't in the second, in their order.
template <class First, class Second>
auto Except(const First& first, const Second& second) {
    using Value = std::remove_cvref_t<decltype(*std::begin(first))>;
    SmallerDictionary<Value, bool> seen;
    for (const auto& element : second) seen.Set(element, true);
    std::vector<Value> result;
    for (const auto& element : first) {
        if (seen.ContainsKey(element)) continue;
        seen.Add(element, true);
        result.push_back(element);
    }
    return result;
}

// Whether both have the same length, and the second holds every element of the first, no matter how often.
template <class First, class Second>
bool EqualsIgnoringOrder(const First& first, const Second& second) {
    return std::size(first) == std::size(second) && Except(first, second).empty();
}

template <class List, class Item, class Equals = std::equal_to<>>
bool Contains(const List& list, const Item& item, Equals equals = {}) {
    return std::ranges::any_of(list, [&](const auto& element) { return equals(element, item); });
}

template <class T, class... Candidates>
bool EqualsAny(const T& value, const Candidates&... candidates) {
    return ((candidates == value) || ...);
}

template <std::ranges::random_access_range List>
auto GetOrDefault(const List& list, int32_t index, std::ranges::range_value_t<List> defaultValue) {
    return index >= 0 && std::cmp_less(index, std::ranges::size(list)) ? list[static_cast<size_t>(index)]
                                                                       : defaultValue;
}
// The key at a position in the map's iteration order.
template <class Map>
auto GetOrDefault(const DictionaryView<Map, 0>& keys, int32_t index,
                  typename DictionaryView<Map, 0>::Iterator::value_type defaultValue) {
    if (index < 0 || index >= keys.Count()) return defaultValue;
    auto it = keys.begin();
    while (index-- > 0) ++it;
    return *it;
}
template <class K, class V, class Comparer>
V GetOrDefault(const SmallerDictionary<K, V, Comparer>& map, std::type_identity_t<KeyView<K>> key,
               std::type_identity_t<V> defaultValue) {
    const V* const value = map.Find(key);
    return value ? *value : defaultValue;
}
template <class K, class V, class Comparer>
V GetValue(const SmallerDictionary<K, V, Comparer>& map, std::type_identity_t<KeyView<K>> key) {
    const V* const value = map.Find(key);
    return value ? *value : V();
}

// The type's default for an empty list.
template <class T>
T RemoveLast(std::vector<T>& list) {
    if (list.empty()) return T();
    T last = std::move(list.back());
    list.pop_back();
    return last;
}
// In constant time; the order isn't kept.
template <class T>
void RemoveAndReplaceWithLast(std::vector<T>& list, int32_t index) {
    if (std::cmp_less(index + 1, list.size())) list[static_cast<size_t>(index)] = std::move(list.back());
    list.pop_back();
}
template <class T>
std::vector<T> CopyAndRemoveAt(const std::vector<T>& array, int32_t index) {
    std::vector<T> copy = array;
    if (copy.size() > 1) copy.erase(copy.begin() + index);
    return copy;
}

// An element as text; empty for a missing one.
template <class T>
std::string ElementText(const T& element) {
    if constexpr (requires { FormatArg(element); }) {
        return TextFormat::FormatValue(element);
    } else {
        return element ? ElementText(*element) : std::string();
    }
}
// "{1, 2, 3}"
template <class Sequence>
std::string ToStringEnumerable(const Sequence& sequence) {
    std::string text = "{";
    const char* separator = "";
    for (const auto& element : sequence) {
        text += separator + ElementText(element);
        separator = ", ";
    }
    return text + "}";
}
template <class Sequence>
std::vector<std::string> ToStringArray(const Sequence& sequence) {
    std::vector<std::string> texts;
    for (const auto& element : sequence) texts.push_back(ElementText(element));
    return texts;
}

template <class Handler, class Sender, class Arguments>
void RaiseEventIfNotNull(const Handler& handler, Sender&& sender, Arguments&& arguments) {
    if (handler) handler(std::forward<Sender>(sender), std::forward<Arguments>(arguments));
}

}  // namespace game::Extensions
