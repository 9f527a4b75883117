/*
 * Packs text as gzip and base64, and unpacks what arrives by the steps that its content type asks
 * for.
 */
#include "server/transport/ServerContentTypes.h"

#include "core/io/RVGUtil.h"
#include "core/io/UtilCompression.h"

namespace game {

std::string ContentType::PackAsBase64(std::string_view text) {
    const std::string packed = Util::CompressGZIP(text);
    return RVGUtil::Base64_ByteArrayToEncodedString({reinterpret_cast<const uint8_t*>(packed.data()), packed.size()});
}

std::optional<std::string> ContentType::Unpack(std::string_view contentType, const std::string& body,
                                               size_t mostBytes) {
    if (!contentType.starts_with(JSON_GZIP)) return body;
    // JSON_GZIP is a prefix of JSON_GZIP_BASE64, so the test above lets both through and this one
    // sorts out plain gzip, which needs no base64 step.
    if (!contentType.starts_with(JSON_GZIP_BASE64)) return Util::DecompressGZIP(body, mostBytes);
    const auto packed = RVGUtil::Base64_EncodedStringToByteArray(body);
    if (!packed) return std::nullopt;
    return Util::DecompressGZIP({reinterpret_cast<const char*>(packed->data()), packed->size()}, mostBytes);
}

std::optional<std::string> ContentType::UnpackBase64(const std::string& field) {
    // 8 MiB, against the 64 MiB that Unpack allows by default.
    constexpr size_t LARGEST_FIELD = 8u << 20;
    return Unpack(JSON_GZIP_BASE64, field, LARGEST_FIELD);
}

}  // namespace game
