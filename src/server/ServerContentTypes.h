#pragma once

#include <optional>
#include <string>
#include <string_view>

// How the client and the local game server name the forms of a body.
namespace game::ContentType {

inline constexpr char FORM[] = "application/x-www-form-urlencoded";
inline constexpr char FORM_UTF8[] = "application/x-www-form-urlencoded;charset=utf-8";
inline constexpr char JSON[] = "application/octet-stream-rvg-json";
inline constexpr char JSON_GZIP[] = "application/octet-stream-rvg-json-gzip";
inline constexpr char JSON_GZIP_BASE64[] = "application/octet-stream-rvg-json-gzip-base64";

std::string EncodeBase64(std::string_view bytes);
std::optional<std::string> DecodeBase64(std::string_view text);  // strict

}  // namespace game::ContentType
