#pragma once

#include <string>

namespace game::Util {

// Opens the page in the browser. Also shows its address to the player, because a missing browser can't be detected.
void ShowWebPage(const std::string& url);

}  // namespace game::Util
