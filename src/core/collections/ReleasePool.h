#pragma once

#include <functional>
#include <memory>
#include <mutex>
#include <utility>
#include <vector>

namespace game {

// A pool that several threads share. Making an object runs under the lock; acquireFunc and releaseFunc don't.
template <class T>
class ReleasePool {
  public:
    using AllocateFunc = std::function<std::unique_ptr<T>()>;
    using ObjectFunc = std::function<void(T&)>;

    explicit ReleasePool(AllocateFunc allocateFunc, ObjectFunc acquireFunc = nullptr, ObjectFunc releaseFunc = nullptr)
        : allocateFunc(std::move(allocateFunc)),
          acquireFunc(std::move(acquireFunc)),
          releaseFunc(std::move(releaseFunc)) {}

    std::unique_ptr<T> Acquire() {
        std::unique_ptr<T> object = TakeFree();
        if (acquireFunc) acquireFunc(*object);
        return object;
    }
    // Leaves the caller's reference empty. An empty one is ignored.
    void Release(std::unique_ptr<T>& object) {
        if (!object) return;
        if (releaseFunc) releaseFunc(*object);
        const std::lock_guard guard(m_lock);
        freeObjects.push_back(std::move(object));
    }
    void ReleaseFreeObjects() {
        std::vector<std::unique_ptr<T>> dropped;  // destroyed after the lock is free again
        const std::lock_guard guard(m_lock);
        dropped.swap(freeObjects);
    }
    // How many objects were made because none was free.
    int32_t TotalAllocations() const {
        const std::lock_guard guard(m_lock);
        return totalAllocations;
    }

  private:
    std::unique_ptr<T> TakeFree() {
        const std::lock_guard guard(m_lock);
        if (freeObjects.empty()) return NewAllocation();
        std::unique_ptr<T> object = std::move(freeObjects.back());
        freeObjects.pop_back();
        return object;
    }
    std::unique_ptr<T> NewAllocation() {
        ++totalAllocations;
        return allocateFunc();
    }

    mutable std::mutex m_lock;
    int32_t totalAllocations = 0;
    std::vector<std::unique_ptr<T>> freeObjects;
    AllocateFunc allocateFunc;
    ObjectFunc acquireFunc, releaseFunc;
};

}  // namespace game
