/*
 * Percent-escapes text for addresses and forms, cuts the query off an address for logs, and
 * decides which server addresses are accepted.
 */
#include "server/transport/ServerUrl.h"

#include "engine/net/HttpCall.h"

namespace game {

std::string EscapeUrl(std::string_view text) {
    static constexpr char DIGITS[] = "0123456789ABCDEF";
    std::string escaped;
    escaped.reserve(text.size() + text.size() / 4);
    for (const char character : text) {
        // Where char is signed, a byte above 127 would be negative, and its shifted value would
        // index before DIGITS.
        const auto byte = static_cast<unsigned char>(character);
        const bool isPlain = (byte >= 'a' && byte <= 'z') || (byte >= 'A' && byte <= 'Z') ||
                             (byte >= '0' && byte <= '9') || byte == '-' || byte == '_' || byte == '.' || byte == '~';
        if (isPlain) {
            escaped += character;
        } else {
            // The high four bits choose the first digit and the low four the second, so a space,
            // 32, becomes %20.
            escaped += {'%', DIGITS[byte >> 4], DIGITS[byte & 15]};
        }
    }
    return escaped;
}

std::string_view UrlForLog(std::string_view url) {
    return url.substr(0, url.find('?'));
}

bool IsSafeServerAddress(const std::string& address) {
    return address.starts_with("https:") || engine::IsLoopbackHost(address);
}

}  // namespace game
