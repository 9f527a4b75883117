/*
 * Runs the listed callbacks in turn: Go starts the current one, and Complete moves the index on,
 * waits and runs the next. With a time between calls Complete loops by itself; without one it runs
 * a single callback and ends until functionComplete is called again.
 */
#include "core/flow/FunctionSequencer.h"

namespace game {

void FunctionSequencer::init(bool repeat, bool, float minTimeBetweenCalls) {
    m_repeat = repeat;
    m_minTimeBetweenCalls = minTimeBetweenCalls;
}

void FunctionSequencer::RunCurrent() const {
    if (m_currentActionIdx >= static_cast<int32_t>(m_actions.size())) return;
    const auto action = m_actions[m_currentActionIdx];  // it may add others
    if (action) action();
}

void FunctionSequencer::Go() {
    if (m_enabled || m_currentActionIdx >= static_cast<int32_t>(m_actions.size())) return;
    m_enabled = true;
    RunCurrent();
    if (m_minTimeBetweenCalls > 0) functionComplete();
}

engine::Task FunctionSequencer::Complete() {
    while (true) {
        // Past the last callback the index returns to 0; without m_repeat the sequence also stops
        // there, and Go can start it again.
        if (++m_currentActionIdx >= static_cast<int32_t>(m_actions.size())) {
            m_currentActionIdx = 0;
            m_enabled = m_enabled && m_repeat;
        }
        if (!m_enabled) co_return;
        const bool isTimed = m_minTimeBetweenCalls > 0;
        if (isTimed) {
            co_await engine::Seconds(m_minTimeBetweenCalls);
        } else {
            co_await engine::NextFrame();
        }
        RunCurrent();
        if (!isTimed) co_return;
    }
}

}  // namespace game
