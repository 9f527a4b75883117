#pragma once

#include <string>
#include <string_view>

namespace game {

// Whether the bytes are well-formed UTF-8.
bool IsUtf8(std::string_view bytes);
// The bytes as well-formed UTF-8: each malformed sequence becomes one U+FFFD.
std::string RepairUtf8(std::string_view bytes);

// The game counts, cuts and escapes text in UTF-16 units.
std::u16string ToUtf16(std::string_view text);
// Lone surrogates become U+FFFD.
std::string FromUtf16(std::u16string_view text);
void AppendUtf8(std::string& text, char32_t character);

}  // namespace game
