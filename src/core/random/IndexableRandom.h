#pragma once

#include <cstdint>

#include "core/random/MersenneTwister.h"

namespace game {

// A seeded random sequence that can be read at any index. Reading forward is cheap, going back starts again.
class IndexableRandom {
  public:
    explicit IndexableRandom(int32_t seed) : m_random(static_cast<uint32_t>(seed)), m_seed(seed) {}

    void Reset(int32_t seed);
    void ResetIfNewSeed(int32_t seed) {
        if (seed != m_seed) Reset(seed);
    }
    uint32_t operator[](int32_t index);

  private:
    MersenneTwister m_random;
    uint32_t m_lastValue = 0;
    int32_t m_lastIndex = -1;  // of m_lastValue; -1: nothing drawn yet
    int32_t m_seed;
};

}  // namespace game
