/*
 * Copies entries between SmallerDictionary and std::unordered_map, one at a time, leaving the
 * source as it was.
 */
#pragma once

#include <unordered_map>

#include "core/collections/SmallerDictionary.h"

namespace game::SmallerDictionaryExtensions {

template <class K, class V, class Comparer>
std::unordered_map<K, V> GetRegularDictionary(const SmallerDictionary<K, V, Comparer>& origin) {
    std::unordered_map<K, V> result;
    for (auto& [key, value] : origin) result.insert_or_assign(key, value);
    return result;
}

// The result uses the default comparer: a hash or equality given in `Rest` is not carried over.
template <class K, class V, class... Rest>
SmallerDictionary<K, V> GetSmallerDictionary(const std::unordered_map<K, V, Rest...>& origin) {
    SmallerDictionary<K, V> result;
    for (const auto& [key, value] : origin) result.Set(key, value);
    return result;
}

}  // namespace game::SmallerDictionaryExtensions
