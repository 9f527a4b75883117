/*
 * Adds up the time between Start and Stop on a clock that never goes back; the time can be read
 * while it runs.
 */
#pragma once

#include <chrono>
#include <cstdint>

namespace engine {

// Measures real time over any number of stretches.
class Stopwatch {
  public:
    void Start() {
        // A second Start would move m_start and lose the time since the first.
        if (m_isRunning) return;
        m_isRunning = true;
        m_start = Clock::now();
    }
    void Stop() {
        // Elapsed has to be read before the flag falls, as it adds the open stretch only while
        // running.
        m_elapsed = Elapsed();
        m_isRunning = false;
    }
    void Reset() { *this = Stopwatch(); }
    void Restart() {
        Reset();
        Start();
    }
    bool IsRunning() const { return m_isRunning; }
    int64_t ElapsedTicks() const { return Elapsed().count(); }  // nanoseconds
    int64_t ElapsedMilliseconds() const {
        return std::chrono::duration_cast<std::chrono::milliseconds>(Elapsed()).count();
    }

  private:
    using Clock = std::chrono::steady_clock;
    std::chrono::nanoseconds Elapsed() const { return m_isRunning ? m_elapsed + (Clock::now() - m_start) : m_elapsed; }

    Clock::time_point m_start;
    std::chrono::nanoseconds m_elapsed{0};
    bool m_isRunning = false;
};

}  // namespace engine
