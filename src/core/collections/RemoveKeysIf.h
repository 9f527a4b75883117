#pragma once

#include <vector>

#include "core/collections/SmallerDictionary.h"

namespace game {

// Checks all keys first and removes afterwards, because a map mustn't change while it is walked.
template <class K, class V, class Condition>
void RemoveKeysIf(SmallerDictionary<K, V>& map, Condition condition) {
    std::vector<K> doomed;
    for (const auto& [key, value] : map)
        if (condition(key)) doomed.push_back(key);
    for (const K& key : doomed) map.Remove(key);
}

}  // namespace game
