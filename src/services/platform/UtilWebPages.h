#pragma once

#include <string>

namespace game::Util {

// In the browser. The player is also told the address: not every machine has one that opens by itself.
void ShowWebPage(const std::string& url);

}  // namespace game::Util
