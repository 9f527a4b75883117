#pragma once

#include <string>
#include <string_view>

#include "core/io/JsonValue.h"

namespace game {

inline constexpr int JSON_WRITE_DEPTH = 25;
// Deeper input is refused: values are copied, compared and destroyed recursively.
inline constexpr int JSON_READ_DEPTH = 512;

// Reads one JSON value, strictly. On failure the value is null, and the error says what and at which byte.
// Of two members with one name the later wins. Malformed UTF-8 reads as U+FFFD.
bool ReadJson(std::string_view text, JsonValue& value, std::string& error);

// Appends the compact text. Fails when lists and maps are nested deeper than maxDepth; the output is then as it was.
// Doubles read back as the same doubles; those that JSON can't hold (infinite, not a number) become null, and malformed
// UTF-8 becomes U+FFFD.
bool WriteJson(const JsonValue& value, int maxDepth, std::string& text, std::string& error);

}  // namespace game
