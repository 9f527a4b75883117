#pragma once

#include <string>
#include <string_view>

#include "Service.h"

namespace httplib {
struct Response;
}

namespace gameserver {

// The forms of docs/server-protocol.md. False: the body can't be read.
std::string UnescapeUrl(std::string_view text);
bool ReadRequestBody(std::string_view contentType, const std::string& body, JsonValue& value);
void SendJson(std::string text, httplib::Response& response);

}  // namespace gameserver
