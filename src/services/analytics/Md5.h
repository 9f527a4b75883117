#pragma once

#include <string>
#include <string_view>

namespace game {

// 32 lower-case hexadecimal digits. For recognising things, not for keeping them safe.
std::string Md5(std::string_view bytes);

}  // namespace game
