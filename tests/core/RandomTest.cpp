/*
 * Holds the game's generator against std::mt19937, then checks what the Util draws make of its
 * output. The Util tests go through a global generator, so each seeds it first; the others compare
 * equally seeded streams in step.
 */
#include <gtest/gtest.h>

#include <random>

#include "core/random/UtilRandom.h"

namespace game {
namespace {

TEST(Random, GivesThePublishedSequence) {
    for (const uint32_t seed : {0u, 1u, 5489u, 0xFFFFFFFFu}) {
        MersenneTwister ours(seed);
        std::mt19937 reference(seed);
        for (int i = 0; i < 2000; ++i) ASSERT_EQ(ours.Next(), reference()) << seed << " " << i;
    }
}

TEST(Random, DrawsAreBuiltFromTwoOutputs) {
    MersenneTwister random(42), raw(42);
    for (int i = 0; i < 100; ++i) {
        // Two 32-bit outputs give a 53-bit fraction below 1: 27 bits scaled by 2^26 plus 26 bits,
        // divided by 2^53. An integer draw truncates it over the width of the range: 0.425 in -10
        // to 90 gives 42 - 10 = 32.
        const double expected = ((raw.Next() >> 5) * 67108864.0 + (raw.Next() >> 6)) / 9007199254740992.0;
        if (i % 2) {
            ASSERT_EQ(random.NextDouble(), expected);
        } else {
            ASSERT_EQ(random.NextInRange(-10, 90), static_cast<int>(expected * 100) - 10);
        }
    }
}

TEST(Random, ASingleChoiceTakesNothingFromTheStream) {
    Util::SetGlobalRandomSeed(7);
    const int first = Util::RandomRange(0, 1000000);
    Util::SetGlobalRandomSeed(7);
    EXPECT_EQ(Util::RandomRange(5, 6), 5);
    EXPECT_EQ(Util::RandomRangeInclusive(3, 3), 3);
    // Getting the same number as right after seeding shows that the one-choice calls above used no
    // output.
    EXPECT_EQ(Util::RandomRange(0, 1000000), first);
    EXPECT_THROW(Util::RandomRange(5, 5), std::invalid_argument);
    EXPECT_THROW(Util::RandomRangeInclusive(5, 4), std::invalid_argument);
    for (int i = 0; i < 100; ++i) {
        const int widest = Util::RandomRangeInclusive(INT32_MIN, INT32_MAX);
        const float between = Util::RandomFloatBetween(-2, 3);
        EXPECT_TRUE(between >= -2 && between <= 3) << widest;
    }
}

TEST(Random, AWeightedDrawFollowsTheWeights) {
    // The positive weights add up to 8, so 8000 draws give about 1000 for each unit of weight; a
    // negative weight counts as zero.
    const int32_t weights[] = {0, 3, 1, 3, -5, 1};
    int counts[std::size(weights)] = {};
    Util::SetGlobalRandomSeed(7);
    for (int i = 0; i < 8000; ++i) ++counts[Util::PickRandomWeightedIndex(weights)];
    for (size_t i = 0; i < std::size(weights); ++i) EXPECT_NEAR(counts[i], std::max(weights[i], 0) * 1000, 150) << i;
    const int32_t huge[] = {INT32_MAX, INT32_MAX}, none[] = {0};
    EXPECT_LT(Util::PickRandomWeightedIndex(huge), 2u);
    EXPECT_EQ(Util::PickRandomWeightedIndex(none), 0u);
}

}  // namespace
}  // namespace game
