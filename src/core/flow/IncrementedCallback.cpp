/*
 * Counts up to the threshold and ignores later calls, testing again under the lock because another
 * thread may have counted meanwhile.
 */
#include "core/flow/IncrementedCallback.h"

namespace game {

void IncrementedCallback::Increment() {
    if (m_counter >= m_threshold) return;
    std::lock_guard guard(m_lock);
    if (m_counter >= m_threshold) return;
    // Kept because listeners may raise m_counter further: only the call that itself reached the
    // threshold completes.
    const int32_t reached = ++m_counter;
    Incremented();
    if (reached == m_threshold && m_onComplete) m_onComplete();
}

}  // namespace game
