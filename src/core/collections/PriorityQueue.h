/*
 * Keeps a vector of shared entries for the order and a dictionary from item to entry for lookup;
 * both must hold the same entries, so each change touches the two together. Enqueue only appends
 * and marks the vector dirty, and Peek and Dequeue sort it before they read the front. The
 * enumerator holds its own copy of the entry pointers, so later changes to the queue don't disturb
 * a walk.
 */
#pragma once

#include <algorithm>
#include <memory>
#include <utility>
#include <vector>

#include "core/collections/SmallerDictionary.h"

namespace game {

template <class ItemType, class PriorityType>
struct PriorityQueueItem {
    ItemType Item;
    PriorityType Priority;
};

// Walks the items that a queue held when the walk began, in the order in which they stood then.
template <class ItemType, class PriorityType>
class PriorityQueueItemEnumerator {
  public:
    using Entry = std::shared_ptr<const PriorityQueueItem<ItemType, PriorityType>>;
    explicit PriorityQueueItemEnumerator(std::vector<Entry> items) : _priorityQueueItems(std::move(items)) {}

    // The position starts at -1, so MoveNext must come before the first Current.
    bool MoveNext() { return ++_position < static_cast<int32_t>(_priorityQueueItems.size()); }
    const ItemType& Current() const {
        if (_position < 0 || _position >= static_cast<int32_t>(_priorityQueueItems.size()))
            ThrowInvalidOperation("the enumeration stands on no item");
        return _priorityQueueItems[static_cast<size_t>(_position)]->Item;
    }
    void Reset() { _position = -1; }

  private:
    std::vector<Entry> _priorityQueueItems;
    int32_t _position = -1;
};

// Items by priority, the smallest first; equal ones in the order in which they came. Each item is in at most once.
// Sorts only when the front is asked for after a change.
template <class ItemType, class PriorityType>
class PriorityQueue {
    using Entry = PriorityQueueItem<ItemType, PriorityType>;

  public:
    int32_t Count() const { return static_cast<int32_t>(_items.size()); }
    bool Empty() const { return _items.empty(); }

    void Enqueue(const ItemType& item, const PriorityType& priority) {
        CheckItem(item);
        auto entry = std::make_shared<Entry>(Entry{item, priority});
        // Add fails on an item that is already in, and it runs before push_back so that a
        // duplicate leaves the vector as it was. The raw pointer stays good through sorting, which
        // moves the shared pointers and not the entries.
        _dictionary.Add(item, entry.get());
        _items.push_back(std::move(entry));
        _dirty = true;
    }
    // Both give the item type's default when the queue is empty.
    ItemType Peek() {
        if (_items.empty()) return ItemType();
        LazySort();
        return _items.front()->Item;
    }
    ItemType Dequeue() {
        if (_items.empty()) return ItemType();
        LazySort();
        ItemType item = _items.front()->Item;
        // Taking the front out shifts the rest without changing its order, so no new sort is due.
        _items.erase(_items.begin());
        _dictionary.Remove(item);
        return item;
    }
    void Clear() {
        _items.clear();
        _dictionary.Clear();
    }
    bool Contains(const ItemType& item) const { return !IsNullKey(item) && _dictionary.ContainsKey(item); }
    void Remove(const ItemType& item) {
        const Entry* const entry = Find(item);
        std::erase_if(_items, [entry](const auto& candidate) { return candidate.get() == entry; });
        _dictionary.Remove(item);
        _dirty = true;
    }
    // The item comes in as a new arrival, so it stands behind others of equal priority even when
    // its own priority hasn't changed.
    void ChangePriority(ItemType item, const PriorityType& priority) {
        Remove(item);
        Enqueue(item, priority);
    }
    const PriorityType& PriorityOf(const ItemType& item) const { return Find(item)->Priority; }
    // Doesn't sort, so a walk after an Enqueue can meet the items out of priority order.
    PriorityQueueItemEnumerator<ItemType, PriorityType> GetEnumerator() const {
        return PriorityQueueItemEnumerator<ItemType, PriorityType>({_items.begin(), _items.end()});
    }

  private:
    static void CheckItem(const ItemType& item) {
        if (IsNullKey(item)) ThrowArgumentNull("item");
    }
    const Entry* Find(const ItemType& item) const {
        CheckItem(item);
        const Entry* const* const entry = _dictionary.Find(item);
        if (!entry) ThrowArgument("the item is not in the queue");
        return *entry;
    }
    void LazySort() {
        if (!_dirty) return;
        // Stability keeps equal priorities in order of arrival: 5, 2, 5 becomes 2, then the first
        // 5, then the second.
        std::ranges::stable_sort(_items, {}, [](const auto& entry) -> const PriorityType& { return entry->Priority; });
        _dirty = false;
    }

    std::vector<std::shared_ptr<const Entry>> _items;
    SmallerDictionary<ItemType, const Entry*> _dictionary;
    bool _dirty = false;
};

}  // namespace game
