/*
 * Serves random numbers from two separate generators, one for battles and one for the rest. A
 * battle draw first asks the recorder, if one is set, and falls back on its generator; the value
 * used is reported to the recorder either way. Without a recording, the same battle needs the same
 * seed and the same order of draws.
 */
#include "core/random/UtilRandom.h"

#include <algorithm>
#include <cmath>
#include <vector>

#include "engine/Clock.h"
#include "engine/Math.h"

namespace game::Util {

namespace {
BattleDrawRecorder* s_battleDrawRecorder = nullptr;
}

MersenneTwister m_random(0);
MersenneTwister m_randomForBattle(0);

void InitPRNG() {
    // One of 1000 seeds, 0 to 999.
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
    // An empty range stays empty: 5 to 5 becomes 5 to 4, which the generator refuses.
    return RandomRangeInclusiveForBattle(min, max - 1);
}

// A recorded value comes from another device. It counts only inside its range, because callers use it as an index.
int32_t RandomRangeInclusiveForBattle(int32_t min, int32_t max) {
    const auto recorded = s_battleDrawRecorder ? s_battleDrawRecorder->TakeInt() : std::nullopt;
    const bool isUsable = recorded && *recorded >= min && *recorded <= max;
    // A usable recorded value leaves the generator where it is.
    const int32_t value = isUsable ? *recorded : m_randomForBattle.NextInRangeInclusive(min, max);
    if (s_battleDrawRecorder) s_battleDrawRecorder->OnDrawn(value);
    return value;
}

float RandomFloatBetweenForBattle(float min, float max) {
    constexpr float STEPS = 10000;
    const auto recorded = s_battleDrawRecorder ? s_battleDrawRecorder->TakeFloat() : std::nullopt;
    // The lower bound has slack, because cutting to 0.0001 can end below min: 0.00005 becomes 0.
    // The limits may come in either order.
    const bool isUsable = recorded && *recorded >= std::min(min, max) - 2 / STEPS && *recorded <= std::max(min, max);
    const float value = isUsable ? *recorded : std::floor(m_randomForBattle.NextBetween(min, max) * STEPS) / STEPS;
    if (s_battleDrawRecorder) s_battleDrawRecorder->OnDrawn(value);
    return value;
}

size_t PickRandomWeightedIndex(std::span<const int32_t> weights) {
    int64_t total = 0;
    // Negative weights count as 0, and the sum has 64 bits so that large weights don't overflow
    // it.
    for (const int32_t weight : weights) total += std::max(weight, 0);
    int64_t rest = total > 0 ? RandomRange(0, engine::SaturatingCast<int32_t>(total)) : 0;
    // With the weights 1, 3, 3 and a rest of 4, the steps give 3, 0 and -3, so the last one is
    // chosen.
    const auto chosen =
        std::ranges::find_if(weights, [&](int32_t weight) { return (rest -= std::max(weight, 0)) < 0; });
    // Without a positive weight nothing takes rest below 0, and the first weight counts.
    const int32_t weight = chosen == weights.end() ? weights.front() : *chosen;
    // A second draw decides among equal weights: in the example, index 1 or 2.
    std::vector<size_t> equals;
    for (size_t i = 0; i < weights.size(); ++i)
        if (weights[i] == weight) equals.push_back(i);
    return equals[static_cast<size_t>(RandomRange(0, static_cast<int32_t>(equals.size())))];
}

void SetBattleDrawRecorder(BattleDrawRecorder* recorder) {
    s_battleDrawRecorder = recorder;
}

}  // namespace game::Util
