/*
 * Gives the n-th output of a seeded generator by drawing up to it, keeping only the latest value.
 */
#include "core/random/IndexableRandom.h"

#include "core/log/Errors.h"

namespace game {

void IndexableRandom::Reset(int32_t seed) {
    m_seed = seed;
    m_random = MersenneTwister(static_cast<uint32_t>(seed));
    m_lastIndex = -1;
}

uint32_t IndexableRandom::operator[](int32_t index) {
    if (index < 0) ThrowArgumentOutOfRange("index");
    // Reading the same index again needs no restart, since m_lastValue still holds it.
    if (index < m_lastIndex) Reset(m_seed);
    for (; m_lastIndex < index; ++m_lastIndex) m_lastValue = m_random.Next();
    return m_lastValue;
}

}  // namespace game
