#pragma once

#include <optional>
#include <string>
#include <string_view>

// The content types that the client and the local game server use.
namespace game::ContentType {

inline constexpr char FORM[] = "application/x-www-form-urlencoded";
inline constexpr char FORM_UTF8[] = "application/x-www-form-urlencoded;charset=utf-8";
inline constexpr char JSON[] = "application/octet-stream-rvg-json";  // also the prefix of the next two
inline constexpr char JSON_GZIP[] = "application/octet-stream-rvg-json-gzip";
inline constexpr char JSON_GZIP_BASE64[] = "application/octet-stream-rvg-json-gzip-base64";

std::string PackAsBase64(std::string_view text);  // JSON_GZIP_BASE64
// For a field of a body. None when it is damaged, or larger than any city or replay.
std::optional<std::string> UnpackBase64(const std::string& field);
// The text of a body, which is the body itself unless its type says that it is packed.
std::optional<std::string> Unpack(std::string_view contentType, const std::string& body, size_t mostBytes = 64u << 20);

}  // namespace game::ContentType
