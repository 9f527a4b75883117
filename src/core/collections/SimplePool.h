/*
 * Hands out objects by unique_ptr and keeps only the free ones, so the pool has no record of what
 * is in use. Acquire takes a free object or makes one, and Return resets it and puts it at the
 * back of the vector. A ReturnableHandle does the Return by itself and must not outlive its pool,
 * to which it holds a plain pointer.
 */
#pragma once

#include <functional>
#include <memory>
#include <utility>
#include <vector>

namespace game {

namespace detail {
void ReportNullReturn();
void ReportForeignReturn();
}  // namespace detail

// Objects that one thread uses again and again. Whoever takes one owns it until it is given back; the one given back
// last is handed out next.
template <class T>
class SimplePool {
  public:
    using Allocator = std::function<std::unique_ptr<T>()>;
    using Resetter = std::function<void(T&)>;

    // Gives its object back at the end of the scope.
    class ReturnableHandle {
      public:
        ReturnableHandle(SimplePool& pool, std::unique_ptr<T> value) : mPool(&pool), Value(std::move(value)) {}
        ReturnableHandle(ReturnableHandle&&) noexcept = default;
        ReturnableHandle& operator=(ReturnableHandle&& other) noexcept {
            // The object held so far must go back to its own pool before mPool is overwritten.
            Release();
            mPool = other.mPool;
            Value = std::move(other.Value);
            return *this;
        }
        ~ReturnableHandle() { Release(); }
        void Release() {
            // Moving Value out leaves it empty, so a second Release or the destructor of a
            // moved-from handle returns nothing.
            if (Value) mPool->Return(std::move(Value));
        }
        T& operator*() const { return *Value; }
        T* operator->() const { return Value.get(); }

      private:
        SimplePool* mPool;
        std::unique_ptr<T> Value;
    };

    SimplePool(Allocator allocator, Resetter resetter)
        : mAllocator(std::move(allocator)), mResetter(std::move(resetter)) {}

    int32_t AvailableCount() const { return static_cast<int32_t>(mAvailable.size()); }
    void MakeAvailable(int32_t count) {
        mAvailable.reserve(mAvailable.size() + static_cast<size_t>(count));
        for (int32_t i = 0; i < count; ++i) mAvailable.push_back(mAllocator());
    }
    std::unique_ptr<T> Acquire() {
        if (mAvailable.empty()) return mAllocator();
        std::unique_ptr<T> object = std::move(mAvailable.back());
        mAvailable.pop_back();
        return object;
    }
    ReturnableHandle AcquireHandle() { return {*this, Acquire()}; }
    void Return(std::unique_ptr<T> object) {
        if (!object) return detail::ReportNullReturn();
        // Resetting happens on return and not in Acquire, so a new object is handed out just as
        // the allocator made it.
        mResetter(*object);
        mAvailable.push_back(std::move(object));
    }
    void Reset() { mAvailable.clear(); }

  private:
    std::vector<std::unique_ptr<T>> mAvailable;
    Allocator mAllocator;
    Resetter mResetter;
};

}  // namespace game
