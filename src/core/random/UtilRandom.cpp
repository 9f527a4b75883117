#include "core/random/UtilRandom.h"

#include <cmath>
#include "engine/Clock.h"
#include "engine/Pending.h"

namespace game::Util {

MersenneTwister m_random(0);
MersenneTwister m_randomForBattle(0);

void InitPRNG() {
    SetGlobalRandomSeed(static_cast<int32_t>(engine::Clock::UtcMilliseconds() % 1000));
    SetGlobalRandomSeedForBattle(0);
}
void SetGlobalRandomSeed(int32_t seed) {
    m_random = MersenneTwister(static_cast<uint32_t>(seed));
}
void SetGlobalRandomSeedForBattle(int32_t seed) {
    m_randomForBattle = MersenneTwister(static_cast<uint32_t>(seed));
}

int32_t RandomRange(int32_t min, int32_t max) {
    return m_random.NextInRange(min, max);
}
int32_t RandomRangeInclusive(int32_t min, int32_t max) {
    return m_random.NextInRangeInclusive(min, max);
}
float RandomFloatBetween(float min, float max) {
    return m_random.NextBetween(min, max);
}
int32_t RandomRangeForBattle(int32_t min, int32_t max) {
    return RandomRangeInclusiveForBattle(min, max - 1);
}

int32_t RandomRangeInclusiveForBattle(int32_t min, int32_t max) {
    PENDING("draws recorded into replays and taken from them");
    return m_randomForBattle.NextInRangeInclusive(min, max);
}
float RandomFloatBetweenForBattle(float min, float max) {
    constexpr float STEPS = 10000;
    return std::floor(m_randomForBattle.NextBetween(min, max) * STEPS) / STEPS;
}

}  // namespace game::Util
