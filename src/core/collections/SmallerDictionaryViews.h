#pragma once

#include <cstddef>
#include <cstdint>
#include <iterator>
#include <span>
#include <tuple>
#include <type_traits>

#include "core/log/Errors.h"

namespace game {

// A key with its value, as a walk shows them: `for (auto& [key, value] : map)`. Both names refer into the map, also
// in a copy of the entry, and are good until the map's next insertion.
template <class K, class V>
class DictionaryEntry {
  public:
    DictionaryEntry() = default;
    DictionaryEntry(const K* key, V* value) : m_key(key), m_value(value) {}
    const K& Key() const { return *m_key; }
    V& Value() const { return *m_value; }
    template <size_t I>
    auto& get() const {
        if constexpr (I == 0)
            return *m_key;
        else
            return *m_value;
    }

  private:
    const K* m_key = nullptr;
    V* m_value = nullptr;
};

struct PickPair {
    template <class Map>
    static auto At(Map& map, int32_t slot) {
        return map.EntryAt(slot);
    }
};

// Walks the used slots in order. A step after the map has changed fails with "out of sync".
template <class Map>
class DictionaryIterator {
  public:
    using Entry = decltype(PickPair::At(std::declval<Map&>(), 0));
    using value_type = Entry;
    using difference_type = ptrdiff_t;
    using iterator_concept = std::input_iterator_tag;

    explicit DictionaryIterator(Map& map) : m_map(&map), m_stamp(map.Generation()), m_end(map.SlotCount()) {
        SkipFreeSlots();
    }
    Entry& operator*() const { return m_current = PickPair::At(*m_map, m_slot); }
    Entry* operator->() const { return &**this; }
    DictionaryIterator& operator++() {
        if (m_map->Generation() != m_stamp) ThrowInvalidOperation("out of sync");
        ++m_slot;
        SkipFreeSlots();
        return *this;
    }
    void operator++(int) { ++*this; }
    friend bool operator==(const DictionaryIterator& it, std::default_sentinel_t) { return it.m_slot >= it.m_end; }
    int32_t Slot() const { return m_slot; }

  private:
    void SkipFreeSlots() {
        if (!m_map->HasFreeSlots()) return;
        while (m_slot < m_end && !m_map->IsSlotUsed(m_slot)) ++m_slot;
    }
    Map* m_map;
    int32_t m_slot = 0;
    int32_t m_stamp;
    int32_t m_end;
    mutable Entry m_current;
};

// The same walk step by step, for code that stops and goes on later. Current keeps the last entry after a change.
template <class Map>
class DictionaryEnumerator {
  public:
    using Entry = typename DictionaryIterator<Map>::Entry;
    explicit DictionaryEnumerator(Map& dictionary) : dictionary(&dictionary), stamp(dictionary.Generation()) {}

    bool MoveNext() {
        VerifyState();
        if (next < 0) return false;
        while (next < dictionary->SlotCount()) {
            const int32_t slot = next++;
            if (!dictionary->IsSlotUsed(slot)) continue;
            current = PickPair::At(*dictionary, slot);
            return true;
        }
        next = -1;
        return false;
    }
    const Entry& Current() const { return current; }
    auto& CurrentKey() const {
        VerifyCurrent();
        return current.Key();
    }
    auto& CurrentValue() const {
        VerifyCurrent();
        return current.Value();
    }
    void Reset() {
        VerifyState();
        next = 0;
    }
    void Dispose() { dictionary = nullptr; }

  private:
    void VerifyState() const {
        if (!dictionary) throw ObjectDisposedError("the enumerator was disposed of");
        if (dictionary->Generation() != stamp) ThrowInvalidOperation("out of sync");
    }
    void VerifyCurrent() const {
        VerifyState();
        if (next <= 0) ThrowInvalidOperation("Current is not valid");
    }
    Map* dictionary;
    int32_t next = 0;  // -1 once the walk has ended
    int32_t stamp;
    Entry current;
};

// A read-only view of a map's keys (I is 0) or values (I is 1), in the map's own order and always up to date.
template <class Map, size_t I>
class DictionaryView {
  public:
    class Iterator {
      public:
        explicit Iterator(Map& map) : m_host(map) {}
        auto& operator*() const { return (*m_host).template get<I>(); }
        Iterator& operator++() {
            ++m_host;
            return *this;
        }
        void operator++(int) { ++m_host; }
        friend bool operator==(const Iterator& it, std::default_sentinel_t end) { return it.m_host == end; }
        using value_type = std::remove_cvref_t<decltype((*std::declval<DictionaryIterator<Map>&>()).template get<I>())>;
        using difference_type = ptrdiff_t;
        using iterator_concept = std::input_iterator_tag;

      private:
        DictionaryIterator<Map> m_host;
    };

    explicit DictionaryView(Map& map) : m_map(&map) {}
    int32_t Count() const { return m_map->Count(); }
    Iterator begin() const { return Iterator(*m_map); }
    std::default_sentinel_t end() const { return {}; }
    bool Contains(const typename Iterator::value_type& item) const {
        if constexpr (I == 0)
            return m_map->ContainsKey(item);
        else
            return m_map->ContainsValue(item);
    }
    void CopyTo(std::span<typename Iterator::value_type> array, int32_t index) const {
        m_map->CopyToCheck(array.size(), index);
        for (auto& item : *this) array[static_cast<size_t>(index++)] = item;
    }

  private:
    Map* m_map;
};

}  // namespace game

template <class K, class V>
struct std::tuple_size<game::DictionaryEntry<K, V>> : std::integral_constant<size_t, 2> {};
template <class K, class V>
struct std::tuple_element<0, game::DictionaryEntry<K, V>> {
    using type = const K&;
};
template <class K, class V>
struct std::tuple_element<1, game::DictionaryEntry<K, V>> {
    using type = V&;
};
