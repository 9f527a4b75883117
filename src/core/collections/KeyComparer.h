#pragma once

#include <concepts>
#include <cstdint>
#include <cstring>
#include <memory>
#include <string>
#include <string_view>
#include <type_traits>
#include <utility>

#include "engine/Math.h"
#include "engine/Ref.h"

namespace game {

namespace detail {
template <class T>
uint64_t LoadBytes(const char* from) {
    T value;
    std::memcpy(&value, from, sizeof(T));
    return value;
}
// Both halves of the product folded together: every input bit reaches every output bit.
inline uint64_t FoldedProduct(uint64_t a, uint64_t b) {
    const unsigned __int128 product = static_cast<unsigned __int128>(a) * b;
    return static_cast<uint64_t>(product) ^ static_cast<uint64_t>(product >> 64);
}
inline constexpr uint64_t TEXT_MIX_A = 0xA0761D6478BD642Full;
inline constexpr uint64_t TEXT_MIX_B = 0xE7037ED1A0B428DBull;
uint32_t HashLongText(std::string_view text);

// At most 16 bytes as two words, which overlap where there are fewer.
struct ShortText {
    uint64_t first = 0, last = 0;
    explicit ShortText(std::string_view text) {
        const char* data = text.data();
        const size_t size = text.size();
        if (size >= 8) {
            first = LoadBytes<uint64_t>(data);
            last = LoadBytes<uint64_t>(data + size - 8);
        } else if (size >= 4) {
            first = LoadBytes<uint32_t>(data);
            last = LoadBytes<uint32_t>(data + size - 4);
        } else if (size > 0) {
            first = LoadBytes<uint8_t>(data) | LoadBytes<uint8_t>(data + size / 2) << 8;
            last = LoadBytes<uint8_t>(data + size - 1);
        }
    }
    friend bool operator==(const ShortText&, const ShortText&) = default;
};
}  // namespace detail

// The same on every run and every machine. Most keys are short, and are hashed and compared without a call.
inline uint32_t HashText(std::string_view text) {
    if (text.size() > 16) return detail::HashLongText(text);
    const detail::ShortText words(text);
    const uint64_t hash =
        detail::FoldedProduct(words.first ^ detail::TEXT_MIX_A, words.last ^ text.size() * detail::TEXT_MIX_B);
    return static_cast<uint32_t>(hash ^ (hash >> 32));
}
inline bool EqualText(std::string_view a, std::string_view b) {
    if (a.size() != b.size()) return false;
    return a.size() > 16 ? a == b : detail::ShortText(a) == detail::ShortText(b);
}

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

// Hash of a key. To use your own class as a key, declare `uint32_t GetHashCode(const T&)` in its namespace, or a member
// of that name.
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
    bool Equals(const K& stored, KeyView<K> key) const {
        if constexpr (std::is_same_v<K, std::string>)
            return EqualText(stored, key);
        else if constexpr (requires { key.Id(); })
            return stored.Id() == key.Id();
        else
            return stored == key;
    }
};

template <class K>
inline constexpr bool IsReferenceKey = std::is_pointer_v<K>;
template <class T>
inline constexpr bool IsReferenceKey<std::shared_ptr<T>> = true;
template <class T>
inline constexpr bool IsReferenceKey<engine::Ref<T>> = true;

// Whether the key is null. A Ref whose object is gone isn't, so that its entry can still be removed.
template <class K>
bool IsNullKey(const K& key) {
    if constexpr (!IsReferenceKey<K>)
        return false;
    else if constexpr (requires { key.Id(); })
        return key.Id() == 0;
    else
        return !key;
}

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
