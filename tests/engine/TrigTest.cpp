/*
 * Checks the engine's own sine, cosine and arc functions twice: against the standard library
 * within a tolerance, and bit for bit through one hash over many results.
 */
#include <gtest/gtest.h>

#include <bit>
#include <cmath>
#include <cstdint>

#include "engine/Trig.h"

namespace engine {
namespace {

TEST(Trig, IsAsExactAsAFloatCanBe) {
    for (int i = -4000; i <= 4000; ++i) {
        // The factor 7 gives Atan2 arguments off the unit circle, since its result must depend on
        // their ratio alone.
        const float angle = static_cast<float>(i) * 0.00731f, x = Cos(angle) * 7, y = Sin(angle) * 7;
        ASSERT_NEAR(Sin(angle), std::sin(double{angle}), 6e-8) << angle;
        ASSERT_NEAR(Cos(angle), std::cos(double{angle}), 6e-8) << angle;
        ASSERT_NEAR(Atan2(y, x), std::atan2(double{y}, double{x}), 2.4e-7) << angle;
        ASSERT_NEAR(Acos(Cos(angle)), std::acos(double{Cos(angle)}), 2.4e-7) << angle;
    }
    EXPECT_EQ(Atan2(0, 0), 0);
    // Rounding can push a cosine just past 1, so Acos has to clamp there and not return NaN.
    EXPECT_EQ(Acos(1.0001f), 0);
    EXPECT_EQ(Sin(INFINITY), 0);
}

// Stored replays depend on every bit.
TEST(Trig, GivesTheSameBitsInEveryBuild) {
    uint32_t hash = 0;
    for (int i = -1000; i <= 1000; ++i) {
        // Dividing by 64 is exact in binary, so the inputs carry no rounding of their own. They
        // stay within 15.625 either way, which keeps value / 16 inside the range of Acos.
        const float value = static_cast<float>(i) / 64;
        for (const float result : {Sin(value), Cos(value), Atan2(value, 3 - value), Acos(value / 16)})
            hash = hash * 31 + std::bit_cast<uint32_t>(result);
    }
    EXPECT_EQ(hash, 1122266705u);
}

}  // namespace
}  // namespace engine
