#pragma once

// Sanitizers multiply a program's memory and time: what it takes then says nothing about the game's.
inline constexpr bool IS_SANITIZED = __has_feature(address_sanitizer);
