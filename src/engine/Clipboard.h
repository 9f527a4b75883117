#pragma once

#include <string>

namespace engine {

std::string ClipboardText();  // empty without a window

}  // namespace engine
