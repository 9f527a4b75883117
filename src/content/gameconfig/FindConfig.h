#pragma once

#include <memory>
#include <vector>

namespace game {

// The first entry of a list of the configuration whose field has the value, or null.
template <class T, class Value>
const T* FindConfig(const std::vector<std::shared_ptr<const T>>& list, Value T::*field, const Value& value) {
    for (const auto& entry : list)
        if ((*entry).*field == value) return entry.get();
    return nullptr;
}

template <class T, class Nodes>
std::vector<T> ReadConfigs(const Nodes& nodes) {
    std::vector<T> all;
    for (const auto& node : nodes) all.push_back(T::GetByXml(node));
    return all;
}

}  // namespace game
