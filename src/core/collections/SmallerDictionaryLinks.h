#pragma once

#include <cstddef>
#include <cstdint>

namespace game {

struct SmallerLink {
    int32_t HashCode;  // the key's hash with bit 31 set while the slot holds an entry, 0 while it is free
    int32_t Next;      // next slot of the bucket's chain, or of the free list
};

// The part of SmallerDictionary that knows neither keys nor values: buckets, chains and the free list.
class SmallerDictionaryLinks {
  public:
    int32_t Count() const { return count; }
    // Raised by every change. A walk that finds another number than it started with fails.
    int32_t Generation() const { return generation; }
    // An index walk looks at slots 0 to SlotCount() - 1 and skips those that hold nothing. It may change the map.
    int32_t SlotCount() const { return touchedSlots; }
    bool IsSlotUsed(int32_t slot) const { return slot >= 0 && slot < touchedSlots && linkSlots[slot].HashCode < 0; }
    bool HasFreeSlots() const { return emptySlot != NO_SLOT; }

  protected:
    static constexpr int32_t INITIAL_SIZE = 5;
    static constexpr float DEFAULT_LOAD_FACTOR = 0.95f;
    static constexpr float GROWTH_LOAD_FACTOR = 0.9f;
    static constexpr int32_t NO_SLOT = -1;
    static constexpr uint32_t HASH_FLAG = 0x80000000u;
    static constexpr uint32_t HASH_SPREAD = 0x9E3779B9u;

    SmallerDictionaryLinks() = default;
    SmallerDictionaryLinks(const SmallerDictionaryLinks&) = delete;
    SmallerDictionaryLinks& operator=(const SmallerDictionaryLinks&) = delete;

    void Init(int32_t capacity);
    // Both take one block of memory for all four arrays, and return where keys and values start in it.
    struct SlotArrays {
        void* keys;
        void* values;
    };
    SlotArrays InitLinks(size_t keySize, size_t valueSize);
    // The old block is still there, for the caller to move keys and values from and to release.
    SlotArrays ResizeLinks(size_t keySize, size_t valueSize, void*& oldBlock);
    static void ReleaseBlock(void* block);
    void ClearLinks();
    void SwapLinks(SmallerDictionaryLinks& other) noexcept;

    // The arrays are taken when the first entry comes: most maps of the game stay empty for long.
    bool HasArrays() const { return linkSlots != nullptr; }

    static int32_t StoredCode(uint32_t hash) { return static_cast<int32_t>(hash | HASH_FLAG); }
    int32_t& Bucket(int32_t code) const {
        return table[uint64_t{static_cast<uint32_t>(code) * HASH_SPREAD} >> m_bucketShift];
    }
    int32_t NextSlot() const { return emptySlot != NO_SLOT ? emptySlot : touchedSlots; }
    // Puts NextSlot() at the front of its bucket's chain.
    void LinkNextSlot(int32_t code) {
        int32_t slot = emptySlot;
        if (slot != NO_SLOT)
            emptySlot = linkSlots[slot].Next;
        else
            slot = touchedSlots++;
        int32_t& bucket = Bucket(code);
        linkSlots[slot] = {code, bucket - 1};
        bucket = slot + 1;
        ++count;
        ++generation;
    }
    void Unlink(int32_t code, int32_t slot);
    void MoveToFront(int32_t code, int32_t slot);

    int32_t* table = const_cast<int32_t*>(&NO_BUCKETS);  // 1 + the first slot of each bucket's chain, or 0
    SmallerLink* linkSlots = nullptr;
    int32_t m_bucketShift = 32;  // shifts a spread hash down to the index of its bucket
    int32_t m_size = 0;          // size from which `threshold` is computed
    int32_t touchedSlots = 0;
    int32_t emptySlot = NO_SLOT;
    int32_t count = 0;
    int32_t threshold = 0;
    int32_t generation = 0;

  private:
    static const int32_t NO_BUCKETS;
    SlotArrays TakeBlock(int32_t size, float loadFactor, size_t keySize, size_t valueSize);
};

}  // namespace game
