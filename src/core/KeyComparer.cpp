/*
 * Hashes text to 32 bits, 16 bytes at a time, each block mixed with the hash so far. The loop
 * leaves 1 to 16 bytes of any text that isn't empty for a last step of its own.
 */
#include "core/KeyComparer.h"

#include <cstring>

namespace game {
namespace {

template <class T>
uint64_t ReadBytes(const char* from) {
    // Copied rather than cast, since the bytes may lie at any alignment.
    T value;
    std::memcpy(&value, from, sizeof(T));
    return value;
}

// Both halves of the product folded together: every input bit reaches every output bit.
uint64_t FoldedProduct(uint64_t a, uint64_t b) {
    const unsigned __int128 product = static_cast<unsigned __int128>(a) * b;
    return static_cast<uint64_t>(product) ^ static_cast<uint64_t>(product >> 64);
}

constexpr uint64_t TEXT_MIX_A = 0xA0761D6478BD642Full;
constexpr uint64_t TEXT_MIX_B = 0xE7037ED1A0B428DBull;

}  // namespace

uint32_t HashText(std::string_view text) {
    const char* data = text.data();
    size_t left = text.size();
    // Starting from the length keeps apart texts whose last bytes read alike: "a", "aa" and "aaa"
    // all give the same first below.
    uint64_t hash = left * TEXT_MIX_B;
    for (; left > 16; left -= 16, data += 16)
        hash = FoldedProduct(ReadBytes<uint64_t>(data) ^ TEXT_MIX_A, ReadBytes<uint64_t>(data + 8) ^ hash);
    // The last bytes are read as two overlapping words.
    uint64_t first = 0, last = 0;
    if (left >= 8) {
        first = ReadBytes<uint64_t>(data);
        last = ReadBytes<uint64_t>(data + left - 8);
    } else if (left >= 4) {
        first = ReadBytes<uint32_t>(data);
        last = ReadBytes<uint32_t>(data + left - 4);
    } else if (left > 0) {
        first = static_cast<uint8_t>(data[0]) | static_cast<uint64_t>(static_cast<uint8_t>(data[left / 2])) << 8 |
                static_cast<uint64_t>(static_cast<uint8_t>(data[left - 1])) << 16;
    }
    hash = FoldedProduct(first ^ TEXT_MIX_A, last ^ hash ^ TEXT_MIX_B);
    // Folds the upper half in, so that it counts in the 32 bits returned.
    return static_cast<uint32_t>(hash ^ (hash >> 32));
}

}  // namespace game
