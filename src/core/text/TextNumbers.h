#pragma once

#include <charconv>
#include <cmath>
#include <concepts>
#include <optional>
#include <string>
#include <string_view>

namespace game {

// Numbers in files and messages: always with a point, never grouped, whatever the player's culture.

inline std::string_view TrimBlanks(std::string_view text) {
    constexpr std::string_view BLANKS = " \t\r\n\v\f";
    const size_t first = text.find_first_not_of(BLANKS);
    if (first == std::string_view::npos) return {};
    return text.substr(first, text.find_last_not_of(BLANKS) - first + 1);
}

// The whole text as a finite number, blanks around it and a plus sign allowed; empty for anything else and out of
// range.
template <class T>
std::optional<T> ParseNumber(std::string_view text) {
    text = TrimBlanks(text);
    if (text.size() > 1 && text[0] == '+' && text[1] != '-') text.remove_prefix(1);
    T number{};
    const char* end = text.data() + text.size();
    const auto [stop, error] = std::from_chars(text.data(), end, number);
    if (error != std::errc() || stop != end) return std::nullopt;
    if constexpr (std::floating_point<T>) {
        if (!std::isfinite(number)) return std::nullopt;
    }
    return number;
}

// "true" or "false" in any case, blanks around it allowed.
inline std::optional<bool> ParseBool(std::string_view text) {
    text = TrimBlanks(text);
    const auto is = [text](std::string_view word) {
        if (text.size() != word.size()) return false;
        for (size_t i = 0; i < word.size(); ++i) {
            if ((text[i] | 0x20) != word[i]) return false;
        }
        return true;
    };
    if (is("true")) return true;
    if (is("false")) return false;
    return std::nullopt;
}

// The shortest text that reads back as the same number.
template <std::floating_point T>
std::string NumberToText(T value) {
    char buffer[32];
    return std::string(buffer, std::to_chars(buffer, buffer + sizeof buffer, value).ptr);
}

}  // namespace game
