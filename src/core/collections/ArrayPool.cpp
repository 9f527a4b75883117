#include "core/collections/ArrayPool.h"

#include <sys/mman.h>

#include <algorithm>
#include <array>
#include <bit>
#include <cstdlib>
#include <cstring>
#include <limits>
#include <mutex>
#include <new>
#include <vector>

namespace game {
namespace {

constexpr int32_t CATEGORIES = 16;
// The size class of a length is the index of its highest set bit, shifted right by this amount.
constexpr int32_t CATEGORY_SHIFT = 1;
// Arrays given back beyond these limits, for one thread and element size, go to the system at once.
constexpr size_t MAX_SPARE_BYTES = size_t{16} << 20;
constexpr size_t MAX_SPARE_ARRAYS = 64;  // in a size class

// Stands before the first element of every array.
struct alignas(std::max_align_t) ArrayHeader {
    int32_t Size;
};

struct PooledEntry {
    ArrayHeader* Array;
    int32_t Size;
};
using ArrayClass = std::vector<PooledEntry>;

int32_t GetMSB(int32_t value) {
    return value > 0 ? 31 - std::countl_zero(static_cast<uint32_t>(value)) : 0;
}

size_t PickIndex(const ArrayClass& slice, int32_t desiredSize) {
    size_t lo = 0, hi = slice.size();
    while (lo < hi) {
        const size_t mid = (lo + hi) >> 1;
        if (slice[mid].Size < desiredSize)
            lo = mid + 1;
        else
            hi = mid;
    }
    return lo;
}

// Big arrays use huge pages where the system has them, which makes allocating and reading them much faster.
void* AllocateBytes(size_t bytes) {
#ifdef MADV_HUGEPAGE
    constexpr size_t HUGE_PAGE = size_t{2} << 20;
    if (bytes >= 2 * HUGE_PAGE) {
        const size_t rounded = (bytes + HUGE_PAGE - 1) / HUGE_PAGE * HUGE_PAGE;
        void* memory = std::aligned_alloc(HUGE_PAGE, rounded);
        if (memory) madvise(memory, rounded, MADV_HUGEPAGE);
        return memory;
    }
#endif
    return std::malloc(bytes);
}

ArrayHeader* NewArray(size_t elementSize, int32_t size, bool cleared) {
    if (static_cast<size_t>(size) > (std::numeric_limits<size_t>::max() / 2) / elementSize) throw std::bad_alloc();
    const size_t bytes = sizeof(ArrayHeader) + elementSize * static_cast<size_t>(size);
    void* memory = AllocateBytes(bytes);
    if (!memory) throw std::bad_alloc();
    if (cleared) std::memset(memory, 0, bytes);
    return new (memory) ArrayHeader{size};
}

// Frees a thread's pools when it ends. Arrays released after that are freed at once, which the main thread's static
// destructors rely on.
constinit thread_local bool gArrayPoolsClosed = false;

struct ThreadArrayPools {
    std::vector<detail::SpareArrays*> pools;
    ~ThreadArrayPools() {
        gArrayPoolsClosed = true;
        for (detail::SpareArrays* pool : pools) detail::ResetArrays(*pool);
    }
};
thread_local ThreadArrayPools gThreadArrayPools;

struct ResetRegistry {
    std::mutex lock;
    std::vector<ArrayPoolMgr::ResetCallback> gResets;
};
// Never destroyed: a thread may still register while the program ends.
ResetRegistry& Registry() {
    static ResetRegistry& registry = *new ResetRegistry;
    return registry;
}

}  // namespace

void ArrayPoolMgr::RegisterReset(ResetCallback reset) {
    const std::lock_guard guard(Registry().lock);
    Registry().gResets.push_back(reset);
}

void ArrayPoolMgr::ResetAll() {
    const std::lock_guard guard(Registry().lock);
    for (const ResetCallback reset : Registry().gResets) reset();
    Registry().gResets.clear();
}

namespace detail {

struct SpareLists {
    std::array<ArrayClass, CATEGORIES> classes;
    size_t bytes = 0;
};

static void CheckPool(SpareArrays& pool, ArrayPoolMgr::ResetCallback reset) {
    if (!pool.gPools) {
        gThreadArrayPools.pools.push_back(&pool);
        pool.gPools = new SpareLists;
    }
    if (!pool.mRegistered) {
        ArrayPoolMgr::RegisterReset(reset);
        pool.mRegistered = true;
    }
}

void* AcquireArray(SpareArrays& pool, size_t elementSize, int32_t minSize, bool exactSize, bool cleared,
                   ArrayPoolMgr::ResetCallback reset) {
    if (!gArrayPoolsClosed) {
        CheckPool(pool, reset);
        ArrayClass& slice = pool.gPools->classes[static_cast<size_t>(GetMSB(minSize) >> CATEGORY_SHIFT)];
        const size_t index = PickIndex(slice, minSize);
        if (index < slice.size() && (slice[index].Size == minSize || !exactSize)) {
            ArrayHeader* array = slice[index].Array;
            const size_t bytes = elementSize * static_cast<size_t>(array->Size);
            slice.erase(slice.begin() + static_cast<ptrdiff_t>(index));
            pool.gPools->bytes -= bytes;
            if (cleared) std::memset(array + 1, 0, bytes);
            return array + 1;
        }
    }
    return NewArray(elementSize, minSize, cleared) + 1;
}

void ReleaseArray(SpareArrays& pool, size_t elementSize, void* array, ArrayPoolMgr::ResetCallback reset) {
    if (!array) return;
    ArrayHeader* header = static_cast<ArrayHeader*>(array) - 1;
    const size_t bytes = elementSize * static_cast<size_t>(header->Size);
    if (gArrayPoolsClosed || bytes > MAX_SPARE_BYTES) return std::free(header);
    CheckPool(pool, reset);
    ArrayClass& slice = pool.gPools->classes[static_cast<size_t>(GetMSB(header->Size) >> CATEGORY_SHIFT)];
    if (slice.size() >= MAX_SPARE_ARRAYS || pool.gPools->bytes + bytes > MAX_SPARE_BYTES) return std::free(header);
    slice.insert(slice.begin() + static_cast<ptrdiff_t>(PickIndex(slice, header->Size)), {header, header->Size});
    pool.gPools->bytes += bytes;
}

void ResetArrays(SpareArrays& pool) {
    if (pool.gPools) {
        for (const ArrayClass& slice : pool.gPools->classes)
            for (const PooledEntry& entry : slice) std::free(entry.Array);
        delete pool.gPools;
        if (!gArrayPoolsClosed) std::erase(gThreadArrayPools.pools, &pool);
    }
    pool = {};
}

int32_t ArrayLength(const void* array) {
    return (static_cast<const ArrayHeader*>(array) - 1)->Size;
}

}  // namespace detail
}  // namespace game
