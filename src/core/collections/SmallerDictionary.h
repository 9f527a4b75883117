#pragma once

#include <algorithm>
#include <cstdint>
#include <initializer_list>
#include <memory>
#include <span>
#include <utility>
#include <vector>

#include "core/collections/KeyComparer.h"
#include "core/collections/SmallerDictionaryLinks.h"
#include "core/collections/SmallerDictionaryViews.h"
#include "core/log/Errors.h"

namespace game {

// The hash map of the whole game. A walk visits entries in slot order: insertion order as long as nothing is removed;
// an entry inserted after a removal takes the removed one's place. Growing keeps the order.
//
//   map.Add(key, value);                  fails when the key is present
//   map.Set(key, value);                  inserts or replaces
//   V* value = map.Find(key);             null when absent; so does TryGetValue(key, out) with a copy
//   map[key], map.At(key)                 fail when the key is absent; At allows changing the value in place
//   map.GetOrAdd(key)                     inserts a default value when the key is absent
//   for (auto& [key, value] : map)        fails with "out of sync" when the map changes during the walk
//   for (int32_t slot = 0; slot < map.SlotCount(); ++slot) if (map.IsSlotUsed(slot)) ... map.EntryAt(slot)
//                                         may change the map
//
// References and pointers to keys and values are good until the next insertion, or until their entry goes. Not for use
// by several threads at once.
template <class K, class V, class Comparer = KeyComparer<K>>
class SmallerDictionary : public SmallerDictionaryLinks {
  public:
    using Iterator = DictionaryIterator<SmallerDictionary>;
    using ConstIterator = DictionaryIterator<const SmallerDictionary>;
    using Enumerator = DictionaryEnumerator<SmallerDictionary>;
    using KeyCollection = DictionaryView<const SmallerDictionary, 0>;
    using ValueCollection = DictionaryView<SmallerDictionary, 1>;

    SmallerDictionary() { Init(10); }
    explicit SmallerDictionary(Comparer comparer) : hcp(std::move(comparer)) { Init(10); }
    explicit SmallerDictionary(int32_t capacity, Comparer comparer = {}) : hcp(std::move(comparer)) { Init(capacity); }
    SmallerDictionary(std::initializer_list<std::pair<K, V>> entries) {
        Init(static_cast<int32_t>(entries.size()));
        for (const auto& [key, value] : entries) Add(key, value);
    }
    SmallerDictionary(const SmallerDictionary& dictionary) : SmallerDictionary(dictionary, dictionary.hcp) {}
    SmallerDictionary(const SmallerDictionary& dictionary, Comparer comparer) : hcp(std::move(comparer)) {
        Init(dictionary.Count());
        for (auto& [key, value] : dictionary) Add(key, value);
    }
    SmallerDictionary(SmallerDictionary&& other) noexcept : hcp(other.hcp) {
        m_size = other.m_size;
        Swap(other);
    }
    SmallerDictionary& operator=(const SmallerDictionary& other) {
        if (this != &other) *this = SmallerDictionary(other);
        return *this;
    }
    SmallerDictionary& operator=(SmallerDictionary&& other) noexcept {
        SmallerDictionary taken(std::move(other));
        Swap(taken);
        return *this;
    }
    ~SmallerDictionary() { DestroyArrays(); }

    V* Find(KeyView<K> key) {
        const int32_t slot = FindSlot(key, CodeOf(key));
        return slot != NO_SLOT ? valueSlots + slot : nullptr;
    }
    const V* Find(KeyView<K> key) const { return const_cast<SmallerDictionary*>(this)->Find(key); }
    bool ContainsKey(KeyView<K> key) const { return FindSlot(key, CodeOf(key)) != NO_SLOT; }
    bool TryGetValue(KeyView<K> key, V& value) const {
        const V* found = Find(key);
        if (found)
            value = *found;
        else
            value = V();
        return found != nullptr;
    }
    V& At(KeyView<K> key) {
        V* found = Find(key);
        if (!found) [[unlikely]]
            ThrowKeyNotFound(DescribeKey(key));
        return *found;
    }
    const V& At(KeyView<K> key) const { return const_cast<SmallerDictionary*>(this)->At(key); }
    const V& operator[](KeyView<K> key) const { return At(key); }
    // Compares in slot order, the stored value first.
    bool ContainsValue(const V& value) const {
        for (int32_t slot = 0; slot < touchedSlots; ++slot)
            if (IsSlotUsed(slot) && valueSlots[slot] == value) return true;
        return false;
    }
    bool ContainsKeyValuePair(KeyView<K> key, const V& value) const {
        const V* found = Find(key);
        return found && value == *found;
    }

    template <class Key = K, class Value = V>
    V& Add(Key&& key, Value&& value) {
        const KeyView<K>& probe = key;
        const int32_t code = CodeOf(probe);
        if (FindSlot(probe, code) != NO_SLOT) [[unlikely]]
            ThrowArgument("An element with the same key already exists in the dictionary.");
        return Insert(code, std::forward<Key>(key), std::forward<Value>(value));
    }
    template <class Key = K, class Value = V>
    V& Set(Key&& key, Value&& value) {
        const KeyView<K>& probe = key;
        const int32_t code = CodeOf(probe);
        const int32_t slot = FindSlot(probe, code);
        if (slot == NO_SLOT) return Insert(code, std::forward<Key>(key), std::forward<Value>(value));
        MoveToFront(code, slot);
        ++generation;
        return valueSlots[slot] = std::forward<Value>(value);
    }
    template <class Key = K>
    V& GetOrAdd(Key&& key) {
        const KeyView<K>& probe = key;
        const int32_t code = CodeOf(probe);
        const int32_t slot = FindSlot(probe, code);
        return slot != NO_SLOT ? valueSlots[slot] : Insert(code, std::forward<Key>(key), V());
    }
    bool Remove(KeyView<K> key) {
        const int32_t code = CodeOf(key);
        const int32_t slot = FindSlot(key, code);
        if (slot == NO_SLOT) return false;
        // The value is destroyed last, when the map is consistent again, because its destructor may use the map.
        [[maybe_unused]] const V value(std::move(valueSlots[slot]));
        std::destroy_at(valueSlots + slot);
        [[maybe_unused]] const K oldKey(std::move(keySlots[slot]));
        std::destroy_at(keySlots + slot);
        Unlink(code, slot);
        return true;
    }
    bool RemovePair(KeyView<K> key, const V& value) { return ContainsKeyValuePair(key, value) && Remove(key); }
    void Clear() {
        if (count) {
            SmallerDictionary old(std::move(*this));
            old.DestroyEntries();
            old.ClearLinks();
            if (!HasArrays()) Swap(old);
        }
        ClearLinks();
        ++generation;
    }

    Iterator begin() { return Iterator(*this); }
    ConstIterator begin() const { return ConstIterator(*this); }
    std::default_sentinel_t end() const { return {}; }
    Enumerator GetEnumerator() { return Enumerator(*this); }
    DictionaryEnumerator<const SmallerDictionary> GetEnumerator() const { return DictionaryEnumerator(*this); }
    KeyCollection Keys() const { return KeyCollection(*this); }
    ValueCollection Values() { return ValueCollection(*this); }
    auto Values() const { return DictionaryView<const SmallerDictionary, 1>(*this); }

    // Only for a slot that IsSlotUsed.
    DictionaryEntry<K, V> EntryAt(int32_t slot) { return {keySlots + slot, valueSlots + slot}; }
    DictionaryEntry<K, const V> EntryAt(int32_t slot) const { return {keySlots + slot, valueSlots + slot}; }

    void CopyToCheck(size_t length, int32_t index) const {
        if (index < 0) ThrowArgumentOutOfRange("index");
        if (static_cast<size_t>(index) > length) ThrowArgument("index larger than largest valid index of array");
        if (length - static_cast<size_t>(index) < static_cast<size_t>(count))
            ThrowArgument("Destination array cannot hold the requested elements!");
    }
    void CopyTo(std::span<std::pair<K, V>> array, int32_t index) const {
        CopyToCheck(array.size(), index);
        for (auto& [key, value] : *this) array[static_cast<size_t>(index++)] = {key, value};
    }

    // The state of a map, from which an equal one can be constructed.
    struct Snapshot {
        int32_t Version;
        Comparer KeyComparer;
        int32_t HashSize;
        std::vector<std::pair<K, V>> KeyValuePairs;
    };
    Snapshot GetObjectData() const {
        Snapshot info{generation, hcp, m_size, {}};
        for (auto& [key, value] : *this) info.KeyValuePairs.emplace_back(key, value);
        return info;
    }
    explicit SmallerDictionary(const Snapshot& info) : hcp(info.KeyComparer) {
        m_size = std::max(10, info.HashSize);
        for (const auto& [key, value] : info.KeyValuePairs) Add(key, value);
        generation += info.Version + 1;
    }

  private:
    int32_t CodeOf(KeyView<K> key) const {
        if (IsNullKey(key)) ThrowArgumentNull("key");
        return StoredCode(hcp.GetHashCode(key));
    }
    int32_t FindSlot(KeyView<K> key, int32_t code) const {
        int32_t slot = Bucket(code) - 1;
        while (slot != NO_SLOT) {
            const SmallerLink link = linkSlots[slot];
            if (link.HashCode == code && hcp.Equals(keySlots[slot], key)) break;
            slot = link.Next;
        }
        return slot;
    }
    template <class Key, class Value>
    V& Insert(int32_t code, Key&& key, Value&& value) {
        if (count >= threshold) [[unlikely]] {
            // Either argument may refer into the arrays that are about to be replaced.
            K newKey(std::forward<Key>(key));
            V newValue(std::forward<Value>(value));
            HasArrays() ? Resize() : InitArrays();
            return Place(code, std::move(newKey), std::move(newValue));
        }
        return Place(code, std::forward<Key>(key), std::forward<Value>(value));
    }
    template <class Key, class Value>
    V& Place(int32_t code, Key&& key, Value&& value) {
        const int32_t slot = NextSlot();
        Construct(keySlots + slot, std::forward<Key>(key));
        V* const placed = new (valueSlots + slot) V(std::forward<Value>(value));
        LinkNextSlot(code);
        return *placed;
    }
    void InitArrays() { UseArrays(InitLinks(sizeof(K), sizeof(V))); }
    void Resize() {
        K* const oldKeys = keySlots;
        V* const oldValues = valueSlots;
        void* oldBlock;
        UseArrays(ResizeLinks(sizeof(K), sizeof(V), oldBlock));
        Relocate(oldKeys, touchedSlots, keySlots);
        Relocate(oldValues, touchedSlots, valueSlots);
        ReleaseBlock(oldBlock);
    }
    // A short text is copied as a block of fixed size: that costs half as much as a copy of just its own length.
    template <class T, class From>
    static void Construct(T* to, From&& from) {
        constexpr size_t BLOCK = 15;
        if constexpr (std::is_same_v<T, std::string> && std::is_same_v<std::remove_cvref_t<From>, std::string>)
            if (const size_t size = from.size(); size <= BLOCK && from.capacity() >= BLOCK) {
                (new (to) std::string(from.data(), BLOCK))->resize(size);
                return;
            }
        new (to) T(std::forward<From>(from));
    }
    template <class T>
    static void Relocate(T* from, int32_t length, T* to) {
        for (const T* const end = from + length; from != end; ++from, ++to) {
            Construct(to, std::move(*from));
            from->~T();
        }
    }
    void UseArrays(SlotArrays arrays) {
        static_assert(alignof(K) <= 16 && alignof(V) <= 16);
        keySlots = static_cast<K*>(arrays.keys);
        valueSlots = static_cast<V*>(arrays.values);
    }
    void DestroyEntries() {
        if constexpr (!std::is_trivially_destructible_v<K> || !std::is_trivially_destructible_v<V>)
            for (int32_t slot = 0; slot < touchedSlots; ++slot)
                if (IsSlotUsed(slot)) {
                    std::destroy_at(keySlots + slot);
                    std::destroy_at(valueSlots + slot);
                }
    }
    void DestroyArrays() {
        if (!HasArrays()) return;
        DestroyEntries();
        ReleaseBlock(linkSlots);
    }
    void Swap(SmallerDictionary& other) noexcept {
        SwapLinks(other);
        std::swap(keySlots, other.keySlots);
        std::swap(valueSlots, other.valueSlots);
        std::swap(hcp, other.hcp);
    }

    K* keySlots = nullptr;
    V* valueSlots = nullptr;
    [[no_unique_address]] Comparer hcp;
};

}  // namespace game
