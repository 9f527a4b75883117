/*
 * Pins bit layouts and edge results of small value types, of a random sequence read by index, and
 * of time differences. Each test builds its own objects. Expected numbers are mostly written out,
 * so a change of layout shows here even if packing and unpacking still agree.
 */
#include "core/SmallTypes.h"

#include <gtest/gtest.h>

#include <limits>
#include <random>

#include "core/DateTime.h"
#include "core/collections/BitVectors.h"
#include "core/log/Errors.h"
#include "core/random/IndexableRandom.h"

namespace game {
namespace {

TEST(BitVectors, TakeIndexesModuloTheirWidth) {
    BitVectorInt flags{1, 3};
    EXPECT_EQ(flags.Data, 10);
    flags.SetBits(33);
    EXPECT_EQ(flags.Data, 10);
    flags = BitVectorInt(0);
    flags.SetBits(31);
    EXPECT_EQ(flags.Data, std::numeric_limits<int32_t>::min());
    // Plus is a union of bits, 101 with 011 giving 111; minus clears the bits of the right side,
    // leaving 100.
    EXPECT_EQ((BitVectorInt(5) + BitVectorInt(3)).Data, 7);
    EXPECT_EQ((BitVectorInt(5) - BitVectorInt(3)).Data, 4);
    BitVectorLong wide;
    wide.SetBits(40);
    EXPECT_EQ(wide.Data, int64_t{1} << 40);
    BitVectorByte narrow(255);
    narrow.SetBits(9);
    narrow.UnSetBits(12);
    narrow.UnSetBits(7);
    // 127 is 255 without bit 7 alone, so unsetting index 12 is expected to leave bit 4 set.
    EXPECT_EQ(narrow.Data, 127);
    int set = 0, walked = 0;
    for (const bool flag : BitVectorInt(1)) set += flag, ++walked;
    EXPECT_EQ(set, 1);
    EXPECT_EQ(walked, 32);
}

TEST(SmallTypes, PackAndCompare) {
    // The first number fills the low 16 bits and the second the high ones: 2 * 65536 + 1 = 65538.
    EXPECT_EQ(UshortPair(1, 2).ToInt(), 65538);
    EXPECT_EQ(UshortPair(65538), UshortPair(1, 2));
    EXPECT_EQ(UshortPair(-1).Data1, 65535);
    EXPECT_EQ(UshortPair(-1).ToInt(), -1);
    const ChangedValue<int> same{3, 3};
    EXPECT_FALSE(same.HasChanged());
    EXPECT_TRUE(same.TouchesValue(3));
    EXPECT_FALSE(same.TouchesValue(4));
    EXPECT_NE(Constants::SECONDS_TO_DAYS, 1.0f / 86400);
}

TEST(IndexableRandom, ReadsTheSequenceAtAnyIndex) {
    std::vector<uint32_t> sequence;
    std::mt19937 random(42);
    for (int i = 0; i < 700; ++i) sequence.push_back(random());
    IndexableRandom indexed(42);
    // Goes forward, back, to the same index again and past the 624 words of the generator's state.
    for (const int index : {0, 5, 2, 2, 699, 0}) EXPECT_EQ(indexed[index], sequence[static_cast<size_t>(index)]);
    indexed.ResetIfNewSeed(42);
    indexed.ResetIfNewSeed(-1);
    EXPECT_EQ(indexed[0], std::mt19937(static_cast<uint32_t>(-1))());
    EXPECT_THROW(indexed[-1], ArgumentOutOfRangeError);
}

TEST(Moments, TheTimeBetweenAnyTwoMomentsFits) {
    // As this is constexpr, a signed overflow in the difference would stop the compile.
    constexpr auto LONGEST = FromEpochMilliseconds(INT64_MAX) - FromEpochMilliseconds(INT64_MIN);
    EXPECT_GT(LONGEST, std::chrono::years(20'000));
}

}  // namespace
}  // namespace game
