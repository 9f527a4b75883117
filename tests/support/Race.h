#pragma once

#include <algorithm>
#include <chrono>
#include <cstdio>
#include <cstdlib>
#include <limits>
#include <string>
#include <vector>

namespace game::test {

// Times several ways of doing the same work in the same run. The ways take turns, so that a busy machine slows all of
// them, and the best round of each counts.
class Race {
  public:
    // One round is enough to see that a benchmark works, which is all that ./test wants to know.
    explicit Race(int rounds) : m_rounds(std::getenv("BENCH_BRIEF") ? 1 : rounds) {}

    // Each way is a callable that does the work once and returns the seconds that count.
    template <class... Ways>
    std::vector<double> Run(Ways&&... ways) const {
        std::vector<double> best(sizeof...(ways), std::numeric_limits<double>::max());
        for (int round = 0; round < m_rounds; ++round) {
            size_t i = 0;
            ((best[i] = std::min(best[i], ways()), ++i), ...);
        }
        return best;
    }

    template <class Work>
    static double Time(Work&& work) {
        const auto start = std::chrono::steady_clock::now();
        work();
        return std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count();
    }

  private:
    int m_rounds;
};

}  // namespace game::test
