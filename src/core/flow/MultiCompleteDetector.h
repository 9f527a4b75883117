#pragma once

#include <cstdint>
#include <functional>

namespace game {

// Runs a callback when all jobs of a group are complete and Start has been called, whichever comes last.
class MultiCompleteDetector {
  public:
    void IncrementTotalCount() { ++m_totalCount; }
    void IncrementCompleteCount() {
        ++m_currentCount;
        if (m_started) RunIfComplete();
    }
    void Start(std::function<void()> OnComplete) {
        m_started = true;
        m_OnComplete = std::move(OnComplete);
        RunIfComplete();
    }

  private:
    void RunIfComplete() const {
        if (m_currentCount != m_totalCount || !m_OnComplete) return;
        const auto onComplete = m_OnComplete;  // it may destroy this detector
        onComplete();
    }

    int32_t m_totalCount = 0;
    int32_t m_currentCount = 0;
    bool m_started = false;
    std::function<void()> m_OnComplete;
};

}  // namespace game
