#pragma once

#include <string>

namespace engine {

void CopyToClipboard(const std::string& text);  // for other programs

}  // namespace engine
