#pragma once

#include <cstdint>
#include <string_view>

namespace game {

// How a body travels between the client and the server.
enum class BinaryDataFormat : int32_t { None, Json, JsonGZipBase64, JsonGZip };

std::string_view ToText(BinaryDataFormat format);
bool FromText(std::string_view name, BinaryDataFormat& format);

}  // namespace game
