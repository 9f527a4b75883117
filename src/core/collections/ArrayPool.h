#pragma once

#include <cstddef>
#include <cstdint>
#include <type_traits>

namespace game {

// The registry of callbacks that empty the pools. Running them frees the spare arrays of the calling thread.
class ArrayPoolMgr {
  public:
    using ResetCallback = void (*)();
    static void RegisterReset(ResetCallback reset);
    static void ResetAll();
};

namespace detail {

struct SpareLists;

// One thread's spare arrays of one element size. Trivial, so that it can be used at any time, even by static
// destructors. Its arrays are freed when the thread ends.
struct SpareArrays {
    SpareLists* gPools = nullptr;
    bool mRegistered = false;
};

void* AcquireArray(SpareArrays& pool, size_t elementSize, int32_t minSize, bool exactSize, bool cleared,
                   ArrayPoolMgr::ResetCallback reset);
void ReleaseArray(SpareArrays& pool, size_t elementSize, void* array, ArrayPoolMgr::ResetCallback reset);
void ResetArrays(SpareArrays& pool);
int32_t ArrayLength(const void* array);

template <size_t ELEMENT_SIZE>
struct SpareArraysOfSize {
    static inline constinit thread_local SpareArrays pool{};
    static void Reset() { ResetArrays(pool); }
};

}  // namespace detail

// Reuses released arrays for requests of about the same length. Each thread has a pool for each element size, so there
// is no lock. An array is raw memory: the caller constructs and destroys elements of non-trivial types.
template <class T>
class ArrayPool {
    static_assert(alignof(T) <= alignof(std::max_align_t));
    using Spare = detail::SpareArraysOfSize<sizeof(T)>;

  public:
    // At least minSize elements (exactly so many with exactSize), all zero.
    static T* Acquire(int32_t minSize, bool exactSize) {
        static_assert(std::is_trivially_copyable_v<T>, "only trivial elements can be cleared: use AcquireRoom");
        return static_cast<T*>(detail::AcquireArray(Spare::pool, sizeof(T), minSize, exactSize, true, &Spare::Reset));
    }
    // The same for a caller who writes every element before reading it.
    static T* AcquireRoom(int32_t minSize, bool exactSize) {
        return static_cast<T*>(detail::AcquireArray(Spare::pool, sizeof(T), minSize, exactSize, false, &Spare::Reset));
    }
    static void Release(T* array) { detail::ReleaseArray(Spare::pool, sizeof(T), array, &Spare::Reset); }
    static void Reset() { Spare::Reset(); }
    static int32_t Length(const T* array) { return detail::ArrayLength(array); }
};

}  // namespace game
