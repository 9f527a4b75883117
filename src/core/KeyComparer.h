#pragma once

#include <concepts>
#include <cstdint>
#include <memory>
#include <string>
#include <string_view>
#include <type_traits>
#include <utility>

#include "engine/Math.h"
#include "engine/Ref.h"

namespace game {

// The same on every run and every machine.
uint32_t HashText(std::string_view text);

constexpr uint32_t HashNumber(uint64_t value) {
    return static_cast<uint32_t>(value ^ (value >> 32));
}
constexpr uint32_t CombineHashes(uint32_t a, uint32_t b) {
    return (a ^ (b + 0x9E3779B9u + (a << 6) + (a >> 2)));
}

// How a key is handed to a look-up: text as a view, so that no string is built for it.
template <class K>
using KeyView = std::conditional_t<std::is_same_v<K, std::string>, std::string_view,
                                   std::conditional_t<std::is_scalar_v<K>, K, const K&>>;

// Hash of a key. A type of one's own brings `uint32_t GetHashCode(const T&)` beside it, or a member of that name.
template <class K>
uint32_t HashKey(const K& key) {
    if constexpr (std::is_convertible_v<const K&, std::string_view>) {
        return HashText(key);
    } else if constexpr (std::is_enum_v<K>) {
        return HashNumber(static_cast<uint64_t>(static_cast<std::underlying_type_t<K>>(key)));
    } else if constexpr (std::is_integral_v<K>) {
        return HashNumber(static_cast<std::make_unsigned_t<std::conditional_t<std::is_same_v<K, bool>, char, K>>>(key));
    } else if constexpr (std::is_floating_point_v<K>) {
        return std::hash<K>()(key);
    } else if constexpr (std::is_pointer_v<K>) {
        return HashNumber(reinterpret_cast<uintptr_t>(key) >> 4);
    } else if constexpr (requires { key.GetHashCode(); }) {
        return static_cast<uint32_t>(key.GetHashCode());
    } else if constexpr (requires { GetHashCode(key); }) {
        return static_cast<uint32_t>(GetHashCode(key));
    } else if constexpr (requires { key.Id(); }) {
        return HashNumber(key.Id());
    } else if constexpr (requires {
                             key.first;
                             key.second;
                         }) {
        return CombineHashes(HashKey(key.first), HashKey(key.second));
    } else if constexpr (std::is_same_v<K, engine::Vector2>) {
        return CombineHashes(HashKey(key.x), HashKey(key.y));
    } else if constexpr (std::is_same_v<K, engine::Vector3>) {
        return CombineHashes(CombineHashes(HashKey(key.x), HashKey(key.y)), HashKey(key.z));
    } else if constexpr (std::is_same_v<K, engine::Color>) {
        return CombineHashes(CombineHashes(HashKey(key.r), HashKey(key.g)),
                             CombineHashes(HashKey(key.b), HashKey(key.a)));
    } else {
        return static_cast<uint32_t>(std::hash<K>()(key));
    }
}

// Hash and equality of keys. A map that compares differently names a type like this one as its comparer.
template <class K>
struct KeyComparer {
    uint32_t GetHashCode(KeyView<K> key) const { return HashKey(key); }
    bool Equals(const K& stored, KeyView<K> key) const { return stored == key; }
};

template <class K>
inline constexpr bool IsReferenceKey = std::is_pointer_v<K>;
template <class T>
inline constexpr bool IsReferenceKey<std::shared_ptr<T>> = true;
template <class T>
inline constexpr bool IsReferenceKey<engine::Ref<T>> = true;

// A key as a message shows it.
template <class K>
std::string DescribeKey(const K& key) {
    if constexpr (std::is_convertible_v<const K&, std::string_view>) {
        return std::string(std::string_view(key));
    } else if constexpr (requires {
                             { ToText(key) } -> std::convertible_to<std::string_view>;
                         }) {
        return std::string(ToText(key));
    } else if constexpr (std::is_enum_v<K>) {
        return std::to_string(static_cast<int64_t>(key));
    } else if constexpr (std::is_arithmetic_v<K>) {
        return std::to_string(key);
    } else {
        return "#" + std::to_string(HashKey(key));
    }
}

}  // namespace game
