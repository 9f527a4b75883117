#pragma once

#include <string>
#include <string_view>

namespace engine {

// For texts that others wrote: replaces each control character but those in `kept`. A terminal carries out commands
// that begin with one, and a line break makes a short text high.
std::string ReplaceControlCharacters(std::string text, char replacement, std::string_view kept = {}) noexcept;

}  // namespace engine
