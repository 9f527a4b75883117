/*
 * Hashes the bytes in one EVP_Digest call and writes each digest byte as two hexadecimal digits,
 * so 16 bytes become 32 characters.
 */
#include "services/analytics/Md5.h"

#include <fmt/format.h>
#include <openssl/evp.h>

namespace game {

std::string Md5(std::string_view bytes) {
    unsigned char digest[EVP_MAX_MD_SIZE];
    unsigned size = 0;
    EVP_Digest(bytes.data(), bytes.size(), digest, &size, EVP_md5(), nullptr);
    std::string text;
    for (unsigned i = 0; i < size; ++i) text += fmt::format("{:02x}", digest[i]);
    return text;
}

}  // namespace game
