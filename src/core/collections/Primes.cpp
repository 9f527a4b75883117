/*
 * Rounds a size up to a prime, by binary search in a sorted table for sizes up to 13845163 and by
 * testing successive odd numbers beyond that.
 */
#include "core/collections/Primes.h"

#include <algorithm>
#include <iterator>
#include <limits>

namespace game {
namespace {

constexpr int32_t primeTbl[] = {11,      19,      37,      73,      109,     163,     251,     367,    557,
                                823,     1237,    1861,    2777,    4177,    6247,    9371,    14057,  21089,
                                31627,   47431,   71143,   106721,  160073,  240101,  360163,  540217, 810343,
                                1215497, 1823231, 2734867, 4102283, 6153409, 9230113, 13845163};

bool TestPrime(int32_t x) {
    if (x % 2 == 0) return x == 2;
    // The 64-bit divisor keeps its square from overflowing when x is near the int32_t limit.
    for (int64_t divisor = 3; divisor * divisor <= x; divisor += 2)
        if (x % divisor == 0) return false;
    return x > 1;
}

int32_t CalcPrime(int32_t x) {
    // Setting the lowest bit skips even numbers: 13845164 starts at 13845165, while an odd x is
    // tested itself.
    for (int64_t candidate = x | 1; candidate < std::numeric_limits<int32_t>::max(); candidate += 2)
        if (TestPrime(static_cast<int32_t>(candidate))) return static_cast<int32_t>(candidate);
    return x;
}

}  // namespace

int32_t ToPrime(int32_t x) {
    const auto* found = std::lower_bound(std::begin(primeTbl), std::end(primeTbl), x);
    return found != std::end(primeTbl) ? *found : CalcPrime(x);
}

}  // namespace game
