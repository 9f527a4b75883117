#pragma once

#include <cstdint>
#include <random>

namespace game {

// MT19937 with range draws of our own. The standard distributions differ between libraries, and recorded battles depend
// on every bit.
class MersenneTwister {
  public:
    explicit MersenneTwister(uint32_t seed) : m_engine(seed) {}

    uint32_t Next() { return static_cast<uint32_t>(m_engine()); }
    double NextDouble();                                            // [0, 1) with 53 bits: two outputs
    float NextFloat() { return static_cast<float>(NextDouble()); }  // 1 only by rounding
    int32_t NextInRange(int32_t min, int32_t max);                  // [min, max); an empty range is refused
    int32_t NextInRangeInclusive(int32_t min, int32_t max);
    float NextBetween(float min, float max) { return (max - min) * NextFloat() + min; }

  private:
    int32_t Draw(int64_t min, int64_t max);

    std::mt19937 m_engine;
};

}  // namespace game
