/*
 * Manages the memory, bucket chains and free list of a map by slot number, without touching keys
 * or values. Init only picks a size; InitLinks takes the first block and ResizeLinks a larger one,
 * both through TakeBlock, which lays out links, keys, values and buckets in that order. Buckets
 * hold slot + 1, so that zeroed memory means empty chains, while `Next` holds a plain slot with -1
 * as the end. The caller moves keys and values after a resize and then hands the old block to
 * ReleaseBlock.
 */
#include "core/collections/SmallerDictionaryLinks.h"

#include <algorithm>
#include <bit>
#include <cstring>
#include <limits>
#include <stdexcept>
#include <utility>

#include "core/collections/ArrayPool.h"
#include "core/collections/Primes.h"
#include "core/log/Errors.h"

namespace game {

namespace {
constexpr int32_t BIG_MAP = 1000;

// Unit of allocation and of alignment: each array starts a multiple of 16 bytes into the block.
struct alignas(16) BlockUnit {
    std::byte bytes[16];
};
}  // namespace

// Stands in as the table of a map without arrays. The initial shift of 32 turns every hash into
// index 0, so a lookup reads this 0 and finds an empty chain. It must not be written to.
const int32_t SmallerDictionaryLinks::NO_BUCKETS = 0;

void SmallerDictionaryLinks::Init(int32_t capacity) {
    if (capacity < 0) ThrowArgumentOutOfRange("capacity");
    const float wanted = static_cast<float>(capacity ? capacity : INITIAL_SIZE) / DEFAULT_LOAD_FACTOR;
    if (wanted >= static_cast<float>(std::numeric_limits<int32_t>::max())) ThrowArgumentOutOfRange("capacity");
    // The extra 1 makes up for rounding down here and in TakeBlock. Capacity 0 counts as 5: 5 /
    // 0.95 gives 5, plus 1 is 6, and 6 * 0.95 gives a threshold of 5 again.
    m_size = static_cast<int32_t>(wanted) + 1;
}

// The block begins with the links, so their address is also the one to release it by.
SmallerDictionaryLinks::SlotArrays SmallerDictionaryLinks::TakeBlock(int32_t size, float loadFactor, size_t keySize,
                                                                     size_t valueSize) {
    m_size = size;
    threshold = std::max(1, static_cast<int32_t>(static_cast<float>(size) * loadFactor));
    // One to two buckets for each entry that fits. Big maps have twice as many: there a chain costs a cache miss.
    const int bits = std::bit_width(static_cast<uint32_t>(size)) + (size > BIG_MAP ? 1 : 0);
    // Bucket() takes the top bits of the spread hash. Size 6 needs 3 bits, so there are 8 buckets
    // and the shift is 29.
    m_bucketShift = 32 - bits;

    const size_t slots = static_cast<size_t>(threshold);
    const auto unitsFor = [](size_t bytes) { return (bytes + sizeof(BlockUnit) - 1) / sizeof(BlockUnit); };
    // Starts are counted in units, rounded up: 5 links of 8 bytes are 40 bytes, so the keys start
    // at unit 3.
    const size_t keyStart = unitsFor(slots * sizeof(SmallerLink));
    const size_t valueStart = keyStart + unitsFor(slots * keySize);
    const size_t tableStart = valueStart + unitsFor(slots * valueSize);
    const size_t units = tableStart + unitsFor(sizeof(int32_t) << bits);
    if (units > static_cast<size_t>(std::numeric_limits<int32_t>::max()))
        throw std::length_error("dictionary too large");

    BlockUnit* const block = ArrayPool<BlockUnit>::AcquireRoom(static_cast<int32_t>(units), true);
    linkSlots = reinterpret_cast<SmallerLink*>(block);
    table = reinterpret_cast<int32_t*>(block + tableStart);
    std::memset(table, 0, sizeof(int32_t) << bits);
    return {block + keyStart, block + valueStart};
}

SmallerDictionaryLinks::SlotArrays SmallerDictionaryLinks::InitLinks(size_t keySize, size_t valueSize) {
    return TakeBlock(m_size, DEFAULT_LOAD_FACTOR, keySize, valueSize);
}

// Slots keep their indexes. There is no free slot when a map grows, so every slot below touchedSlots is linked anew.
SmallerDictionaryLinks::SlotArrays SmallerDictionaryLinks::ResizeLinks(size_t keySize, size_t valueSize,
                                                                       void*& oldBlock) {
    if (m_size > std::numeric_limits<int32_t>::max() / 2 - 1) throw std::length_error("dictionary too large");
    // TakeBlock replaces linkSlots, so the old address has to be kept first, for the loop below
    // and for the caller.
    const SmallerLink* const oldLinks = linkSlots;
    oldBlock = linkSlots;
    const SlotArrays arrays = TakeBlock(ToPrime(2 * m_size + 1), GROWTH_LOAD_FACTOR, keySize, valueSize);
    for (int32_t slot = 0; slot < touchedSlots; ++slot) {
        const int32_t code = oldLinks[slot].HashCode;
        // The stored code is enough to find the new bucket, so no key is hashed again. Each slot
        // goes to the front of its chain, which leaves higher slots before lower ones.
        int32_t& bucket = Bucket(code);
        linkSlots[slot] = {code, bucket - 1};
        bucket = slot + 1;
    }
    return arrays;
}

void SmallerDictionaryLinks::ReleaseBlock(void* block) {
    ArrayPool<BlockUnit>::Release(static_cast<BlockUnit*>(block));
}

void SmallerDictionaryLinks::ClearLinks() {
    // An untouched map is skipped because its table may be the shared constant NO_BUCKETS.
    if (touchedSlots) std::memset(table, 0, sizeof(int32_t) << (32 - m_bucketShift));
    touchedSlots = count = 0;
    emptySlot = NO_SLOT;
}

void SmallerDictionaryLinks::SwapLinks(SmallerDictionaryLinks& other) noexcept {
    std::swap(table, other.table);
    std::swap(linkSlots, other.linkSlots);
    std::swap(m_bucketShift, other.m_bucketShift);
    std::swap(m_size, other.m_size);
    std::swap(touchedSlots, other.touchedSlots);
    std::swap(emptySlot, other.emptySlot);
    std::swap(count, other.count);
    std::swap(threshold, other.threshold);
    // Walks of either map must notice.
    generation = other.generation = std::max(generation, other.generation) + 1;
}

// The slot must be in the chain of `code`, as the search for its predecessor has no other end. In
// the chain 4, 2, 0, removing 2 makes slot 4 point to 0.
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
    // Code 0 makes IsSlotUsed false, and `Next` now threads the free list, so the chain's `next`
    // had to be read before. LinkNextSlot reuses the slot freed last.
    linkSlots[slot] = {0, emptySlot};
    emptySlot = slot;
    --count;
    ++generation;
}

// Shortens later lookups of this key. Slots keep their indexes and the generation stays, so walks
// go on undisturbed. Moving 0 in the chain 4, 2, 0 gives 0, 4, 2.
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
