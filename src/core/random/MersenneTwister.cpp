/*
 * Turns raw 32-bit outputs into fractions and whole numbers; both integer ranges end in Draw.
 */
#include "core/random/MersenneTwister.h"

#include "core/log/Errors.h"
#include "core/text/TextFormat.h"

namespace game {

double MersenneTwister::NextDouble() {
    // 27 high and 26 low bits make 53: (high * 2^26 + low) / 2^53.
    const uint32_t high = Next() >> 5;
    const uint32_t low = Next() >> 6;
    return (high * 67108864.0 + low) * (1.0 / 9007199254740992.0);
}

int32_t MersenneTwister::NextInRange(int32_t min, int32_t max) {
    return Draw(min, max);
}
int32_t MersenneTwister::NextInRangeInclusive(int32_t min, int32_t max) {
    // Widened first, since INT32_MAX + 1 would overflow.
    return Draw(min, int64_t{max} + 1);
}

int32_t MersenneTwister::Draw(int64_t min, int64_t max) {
    if (max <= min) {
        throw ArgumentOutOfRangeError("max", TextFormat::Format("no number lies from {0} to below {1}", min, max));
    }
    const int64_t width = max - min;
    // A single candidate takes nothing from the stream, so later draws don't shift.
    if (width == 1) return static_cast<int32_t>(min);
    return static_cast<int32_t>(min + static_cast<int64_t>(NextDouble() * static_cast<double>(width)));
}

}  // namespace game
