#pragma once

#include <array>
#include <cstddef>
#include <cstdint>

namespace game {

// MT19937 as its authors published it, with the draws that recorded battles depend on bit for bit.
class MersenneTwister {
  public:
    explicit MersenneTwister(uint32_t seed);

    uint32_t Next();
    double NextDouble();                                            // [0, 1) with 53 bits: two outputs
    float NextFloat() { return static_cast<float>(NextDouble()); }  // 1 only by rounding
    int32_t NextBelow(int32_t limit);               // [0, limit); a limit of 1 or 0 gives 0 and takes no output
    int32_t NextInRange(int32_t min, int32_t max);  // [min, max); an empty range is refused
    int32_t NextInRangeInclusive(int32_t min, int32_t max);
    float NextBetween(float min, float max) { return (max - min) * NextFloat() + min; }

  private:
    static constexpr size_t SIZE = 624;
    void Generate();
    int32_t Draw(int64_t min, int64_t max);

    std::array<uint32_t, SIZE> m_state;
    size_t m_used = SIZE;
};

}  // namespace game
