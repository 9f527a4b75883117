#pragma once

#include <algorithm>
#include <functional>
#include <memory>
#include <utility>
#include <vector>

#include "core/collections/SimplePool.h"

namespace game {

// A pool that also lists the objects in use, so that its owner can take all of them back at once. Takers share the
// objects with the pool: what they still hold after a Reset stays alive with them.
template <class T>
class TrackingPool {
  public:
    using Allocator = std::function<std::shared_ptr<T>()>;
    using Resetter = std::function<void(T&)>;

    TrackingPool(Allocator allocator, Resetter resetter)
        : mAllocator(std::move(allocator)), mResetter(std::move(resetter)) {}

    int32_t UsedCount() const { return static_cast<int32_t>(mUsed.size()); }
    int32_t AvailableCount() const { return static_cast<int32_t>(mAvailable.size()); }
    void MakeAvailable(int32_t count) {
        mAvailable.reserve(mAvailable.size() + static_cast<size_t>(count));
        for (int32_t i = 0; i < count; ++i) mAvailable.push_back(mAllocator());
    }
    std::shared_ptr<T> Acquire() {
        if (mAvailable.empty()) {
            mUsed.push_back(mAllocator());
        } else {
            mUsed.push_back(std::move(mAvailable.back()));
            mAvailable.pop_back();
        }
        return mUsed.back();
    }
    void Return(const T* object) {
        if (!object) return detail::ReportNullReturn();
        const auto found = std::ranges::find(mUsed, object, [](const auto& used) { return used.get(); });
        if (found == mUsed.end()) return detail::ReportForeignReturn();
        const std::shared_ptr<T> returned = *found;
        mResetter(*returned);
        // The resetter may have used the pool: look again before taking it out.
        const auto place = std::ranges::find(mUsed, returned);
        if (place == mUsed.end()) return;
        std::swap(*place, mUsed.back());
        mUsed.pop_back();
        mAvailable.push_back(returned);
    }
    void Return(const std::shared_ptr<T>& object) { Return(object.get()); }
    void ReturnAll() {
        for (size_t i = 0; i < mUsed.size(); ++i) mResetter(*mUsed[i]);
        std::ranges::move(mUsed, std::back_inserter(mAvailable));
        mUsed.clear();
    }
    void Reset() {
        mUsed.clear();
        mAvailable.clear();
    }

  private:
    std::vector<std::shared_ptr<T>> mUsed;
    std::vector<std::shared_ptr<T>> mAvailable;
    Allocator mAllocator;
    Resetter mResetter;
};

}  // namespace game
