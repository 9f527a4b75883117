/*
 * Keeps the hash chains of a dictionary by slot number, apart from its keys and values. A bucket
 * holds the first slot plus one, so 0 means empty; each link names the next slot, and -1 ends a
 * chain. Freed slots form a chain of their own from emptySlot. Init only settles the number of
 * buckets; InitLinks must follow to get the arrays.
 */
#include "core/SmallerDictionaryLinks.h"

#include <algorithm>
#include <limits>
#include <stdexcept>
#include <utility>

#include "core/ArrayPool.h"
#include "core/Errors.h"
#include "core/Primes.h"

namespace game {

const int32_t SmallerDictionaryLinks::NO_BUCKETS = 0;

void SmallerDictionaryLinks::Init(int32_t capacity) {
    if (capacity < 0) ThrowArgumentOutOfRange("capacity");
    const float wanted = static_cast<float>(capacity ? capacity : INITIAL_SIZE) / DEFAULT_LOAD_FACTOR;
    // Checked before the cast, which is undefined for a float that int32_t can't hold.
    if (wanted >= static_cast<float>(std::numeric_limits<int32_t>::max())) ThrowArgumentOutOfRange("capacity");
    m_bucketCount = static_cast<int32_t>(wanted) + 1;
}

void SmallerDictionaryLinks::SetTable(int32_t* buckets, int32_t size, float loadFactor) {
    table = buckets;
    m_bucketCount = size;
    // This is 2^64 / size rounded up, a multiplier for taking remainders without dividing. It must
    // change whenever size does, and size can't be 0.
    m_reciprocal = std::numeric_limits<uint64_t>::max() / static_cast<uint64_t>(size) + 1;
    threshold = std::max(1, static_cast<int32_t>(static_cast<float>(size) * loadFactor));
}

void SmallerDictionaryLinks::InitLinks() {
    linkSlots = ArrayPool<SmallerLink>::AcquireRoom(m_bucketCount);
    SetTable(ArrayPool<int32_t>::Acquire(m_bucketCount, true), m_bucketCount, DEFAULT_LOAD_FACTOR);
}

// Slots keep their indexes. There is no free slot when a map grows, so every slot below touchedSlots is linked anew.
void SmallerDictionaryLinks::ResizeLinks() {
    // Keeps 2 * m_bucketCount + 1 within int32_t, and throws before anything has changed.
    if (m_bucketCount > std::numeric_limits<int32_t>::max() / 2 - 1) throw std::length_error("dictionary too large");
    const int32_t size = ToPrime(2 * m_bucketCount + 1);
    int32_t* const oldTable = table;
    SmallerLink* const oldLinks = linkSlots;
    linkSlots = ArrayPool<SmallerLink>::AcquireRoom(size);
    SetTable(ArrayPool<int32_t>::Acquire(size, true), size, GROWTH_LOAD_FACTOR);
    for (int32_t slot = 0; slot < touchedSlots; ++slot) {
        const int32_t code = oldLinks[slot].HashCode;
        int32_t& bucket = Bucket(code);
        // The old head becomes the next link. If slots 0 and 2 share a bucket, it holds 1 and then
        // 3, with slot 2 leading to 0 and slot 0 to -1.
        linkSlots[slot] = {code, bucket - 1};
        bucket = slot + 1;
    }
    ArrayPool<int32_t>::Release(oldTable);
    ArrayPool<SmallerLink>::Release(oldLinks);
}

void SmallerDictionaryLinks::ReleaseLinks() {
    if (!HasArrays()) return;
    ArrayPool<int32_t>::Release(table);
    ArrayPool<SmallerLink>::Release(linkSlots);
}

void SmallerDictionaryLinks::ClearLinks() {
    if (touchedSlots) std::fill_n(table, m_bucketCount, 0);
    touchedSlots = count = 0;
    emptySlot = NO_SLOT;
}

// Generations 3 and 7 both become 8, a number neither map had before.
void SmallerDictionaryLinks::SwapLinks(SmallerDictionaryLinks& other) noexcept {
    std::swap(table, other.table);
    std::swap(linkSlots, other.linkSlots);
    std::swap(m_reciprocal, other.m_reciprocal);
    std::swap(m_bucketCount, other.m_bucketCount);
    std::swap(touchedSlots, other.touchedSlots);
    std::swap(emptySlot, other.emptySlot);
    std::swap(count, other.count);
    std::swap(threshold, other.threshold);
    // Walks of either map must notice.
    generation = other.generation = std::max(generation, other.generation) + 1;
}

// The slot must be in the chain of this code, or the search runs off its end. Removing the only
// slot sets the bucket to -1 + 1, which is empty again.
void SmallerDictionaryLinks::Unlink(int32_t code, int32_t slot) {
    int32_t& bucket = Bucket(code);
    const int32_t next = linkSlots[slot].Next;
    if (bucket == slot + 1) {
        bucket = next + 1;
    } else {
        int32_t previous = bucket - 1;
        while (linkSlots[previous].Next != slot) previous = linkSlots[previous].Next;
        linkSlots[previous].Next = next;
    }
    linkSlots[slot] = {0, emptySlot};
    emptySlot = slot;
    --count;
    ++generation;
}

// Puts a slot at the head of its chain, where a search starts. With 5, 2, 9 and slot 9 moved, 2
// ends the chain, 9 leads to 5 and the bucket holds 10. The slot keeps its index, so generation
// stays as it is.
void SmallerDictionaryLinks::MoveToFront(int32_t code, int32_t slot) {
    int32_t& bucket = Bucket(code);
    if (bucket == slot + 1) return;
    int32_t previous = bucket - 1;
    while (linkSlots[previous].Next != slot) previous = linkSlots[previous].Next;
    linkSlots[previous].Next = linkSlots[slot].Next;
    linkSlots[slot].Next = bucket - 1;
    bucket = slot + 1;
}

}  // namespace game
