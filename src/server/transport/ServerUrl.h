#pragma once

#include <string>
#include <string_view>

namespace game {

// Escapes everything that means something in an address or a form, so that it can stand in any part of one.
std::string EscapeUrl(std::string_view text);

// The address without what stands after the question mark: sessions must not get into logs.
std::string_view UrlForLog(std::string_view url);

// Session tokens and login secrets must not travel in the clear.
bool IsSafeServerAddress(const std::string& address);

}  // namespace game
