#pragma once

#include <optional>
#include <string>
#include <string_view>

#include "HttpMessages.h"
#include "Service.h"

namespace gameserver {

// The forms of docs/server-protocol.md. A packed body must be no longer than it says.
std::optional<std::string> UnpackBody(std::string_view contentType, const std::string& body, size_t mostBytes);
size_t UnpackedSize(std::string_view contentType, std::string_view body);  // as it says itself
// The fields at the beginning of a map: all of a short one, and those before a login's unsent saves. Takes little time,
// however long the body is. Null when they can't be read.
JsonValue ReadFirstFields(std::string_view contentType, std::string_view body);
bool ReadBody(const std::string& text, size_t mostValues, JsonValue& value);  // false: it isn't JSON, or too much
HttpAnswer AnswerJson(std::string text);

}  // namespace gameserver
