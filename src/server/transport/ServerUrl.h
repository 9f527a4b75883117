#pragma once

#include <string>
#include <string_view>

namespace game {

// Escapes all characters with a special meaning, so that the text can be used in any part of an address or a form.
std::string EscapeUrl(std::string_view text);

// Returns the address without its query, which may hold a session token that must not be logged.
std::string_view UrlForLog(std::string_view url);

// Session tokens and login secrets must not travel in the clear.
bool IsSafeServerAddress(const std::string& address);

}  // namespace game
