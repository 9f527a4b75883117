#pragma once

#include <cstdint>
#include <optional>
#include <span>

#include "core/random/MersenneTwister.h"

// The two random streams. Battles draw from theirs only, and nothing else ever does, so that a recorded battle plays
// the same again. Each draw is a statement of its own: C++ doesn't order the arguments of a call.
namespace game::Util {

extern MersenneTwister m_random;
extern MersenneTwister m_randomForBattle;

void InitPRNG();
void SetGlobalRandomSeed(int32_t seed);
void SetGlobalRandomSeedForBattle(int32_t seed);

int32_t RandomRange(int32_t min, int32_t max);  // [min, max), from the general stream; an empty range is refused
int32_t RandomRangeInclusive(int32_t min, int32_t max);
float RandomFloatBetween(float min, float max);
int32_t RandomRangeForBattle(int32_t min, int32_t max);
int32_t RandomRangeInclusiveForBattle(int32_t min, int32_t max);
float RandomFloatBetweenForBattle(float min, float max);  // down to a multiple of 0.0001

// An index by the weights, at least one of them; those of the same weight are interchangeable.
size_t PickRandomWeightedIndex(std::span<const int32_t> weights);

// Sees every draw of the battle stream, and may answer it from a recording.
class BattleDrawRecorder {
  public:
    virtual ~BattleDrawRecorder() = default;
    virtual std::optional<int32_t> TakeInt() = 0;
    virtual std::optional<float> TakeFloat() = 0;
    virtual void OnDrawn(int32_t value) = 0;
    virtual void OnDrawn(float value) = 0;
};
void SetBattleDrawRecorder(BattleDrawRecorder* recorder);

}  // namespace game::Util
