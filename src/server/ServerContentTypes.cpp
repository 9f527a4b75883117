/*
 * Converts bytes to Base64 text and back with OpenSSL's block functions, sizing each buffer
 * beforehand and trimming the result to what the library reports.
 */
#include "server/ServerContentTypes.h"

#include <openssl/evp.h>

#include <algorithm>

namespace game::ContentType {

std::string EncodeBase64(std::string_view bytes) {
    std::string text((bytes.size() + 2) / 3 * 4 + 1, '\0');  // with the final zero that the library writes
    const int length =
        EVP_EncodeBlock(reinterpret_cast<unsigned char*>(text.data()),
                        reinterpret_cast<const unsigned char*>(bytes.data()), static_cast<int>(bytes.size()));
    text.resize(static_cast<size_t>(length));
    return text;
}

std::optional<std::string> DecodeBase64(std::string_view text) {
    // The library takes its length as an int, and only complete groups of four characters.
    if (text.size() % 4 != 0 || text.size() > INT32_MAX) return std::nullopt;
    std::string bytes(text.size() / 4 * 3 + 1, '\0');
    const int length =
        EVP_DecodeBlock(reinterpret_cast<unsigned char*>(bytes.data()),
                        reinterpret_cast<const unsigned char*>(text.data()), static_cast<int>(text.size()));
    if (length < 0) return std::nullopt;
    // The library counts the padding in.
    const auto padding = text.size() - std::min(text.find('='), text.size());
    if (padding > 2) return std::nullopt;
    // For "TQ==" the library reports 3 bytes and the first '=' is at 2 of 4, so padding is 2 and 1
    // byte remains.
    bytes.resize(static_cast<size_t>(length) - padding);
    return bytes;
}

}  // namespace game::ContentType
