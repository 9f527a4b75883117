#pragma once

#include <optional>
#include <string>
#include <string_view>

#include "HttpMessages.h"
#include "Service.h"

namespace gameserver {

// The forms of docs/server-protocol.md.
std::optional<std::string> UnpackBody(std::string_view contentType, const std::string& body, size_t mostBytes);
bool ReadBody(const std::string& text, JsonValue& value);  // false: it isn't JSON, or too much
HttpAnswer AnswerJson(std::string text);

}  // namespace gameserver
