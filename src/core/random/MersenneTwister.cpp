#include "core/random/MersenneTwister.h"

#include "core/log/Errors.h"
#include "core/text/TextFormat.h"

namespace game {

MersenneTwister::MersenneTwister(uint32_t seed) {
    m_state[0] = seed;
    for (uint32_t i = 1; i < SIZE; ++i) {
        m_state[i] = 1812433253u * (m_state[i - 1] ^ (m_state[i - 1] >> 30)) + i;
    }
}

void MersenneTwister::Generate() {
    constexpr size_t SHIFT = 397;
    for (size_t i = 0; i < SIZE; ++i) {
        const uint32_t y = (m_state[i] & 0x80000000u) | (m_state[(i + 1) % SIZE] & 0x7fffffffu);
        m_state[i] = m_state[(i + SHIFT) % SIZE] ^ (y >> 1) ^ (y & 1 ? 0x9908b0dfu : 0);
    }
    m_used = 0;
}

uint32_t MersenneTwister::Next() {
    if (m_used == SIZE) Generate();
    uint32_t y = m_state[m_used++];
    y ^= y >> 11;
    y ^= (y << 7) & 0x9d2c5680u;
    y ^= (y << 15) & 0xefc60000u;
    return y ^ (y >> 18);
}

double MersenneTwister::NextDouble() {
    const uint32_t high = Next() >> 5;
    const uint32_t low = Next() >> 6;
    return (high * 67108864.0 + low) * (1.0 / 9007199254740992.0);
}

int32_t MersenneTwister::NextBelow(int32_t limit) {
    if (limit < 0) ThrowArgumentOutOfRange("limit");
    return limit <= 1 ? 0 : static_cast<int32_t>(NextDouble() * limit);
}

int32_t MersenneTwister::NextInRange(int32_t min, int32_t max) {
    return Draw(min, max);
}
int32_t MersenneTwister::NextInRangeInclusive(int32_t min, int32_t max) {
    return Draw(min, int64_t{max} + 1);
}

int32_t MersenneTwister::Draw(int64_t min, int64_t max) {
    if (max <= min) {
        throw ArgumentOutOfRangeError("max", TextFormat::Format("no number lies from {0} to below {1}", min, max));
    }
    const int64_t width = max - min;
    if (width == 1) return static_cast<int32_t>(min);
    return static_cast<int32_t>(min + static_cast<int64_t>(NextDouble() * static_cast<double>(width)));
}

}  // namespace game
