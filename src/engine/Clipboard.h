#pragma once

#include <string>

namespace engine {

std::string ClipboardText();                    // empty without a window
void CopyToClipboard(const std::string& text);  // for other programs

}  // namespace engine
