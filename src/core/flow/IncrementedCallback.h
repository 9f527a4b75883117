#pragma once

#include <atomic>
#include <cstdint>
#include <functional>
#include <mutex>

#include "core/flow/SharedEvent.h"

namespace game {

// Runs a callback once, on the thread whose Increment reaches the threshold.
class IncrementedCallback {
  public:
    IncrementedCallback(int32_t threshold, std::function<void()> onComplete)
        : m_threshold(threshold), m_onComplete(std::move(onComplete)) {}

    int32_t Count() const { return m_counter; }
    int32_t Threshold() const { return m_threshold; }
    const std::function<void()>& OnComplete() const { return m_onComplete; }

    void Increment();

    SharedEvent<> Incremented;  // raised for every step that counts

  private:
    const int32_t m_threshold;
    const std::function<void()> m_onComplete;
    std::atomic<int32_t> m_counter = 0;
    std::recursive_mutex m_lock;  // listeners and the completion may increment again
};

}  // namespace game
