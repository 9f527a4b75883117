/*
 * Hashes a text of more than 16 bytes in steps of 16. A shorter one must not come here, because
 * the tail would start before the text.
 */
#include "core/collections/KeyComparer.h"

namespace game::detail {

uint32_t HashLongText(std::string_view text) {
    const char* data = text.data();
    size_t left = text.size();
    uint64_t hash = left * TEXT_MIX_B;
    for (; left > 16; left -= 16, data += 16)
        hash = FoldedProduct(LoadBytes<uint64_t>(data) ^ TEXT_MIX_A, LoadBytes<uint64_t>(data + 8) ^ hash);
    // The last 16 bytes, which may overlap those already hashed.
    const char* const tail = data + left - 16;
    // For 40 bytes the loop takes bytes 0 to 31, and this step takes 24 to 39.
    hash = FoldedProduct(LoadBytes<uint64_t>(tail) ^ TEXT_MIX_A, LoadBytes<uint64_t>(tail + 8) ^ hash);
    return static_cast<uint32_t>(hash ^ (hash >> 32));
}

}  // namespace game::detail
