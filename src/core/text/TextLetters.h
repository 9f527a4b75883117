#pragma once

#include <string>
#include <string_view>

namespace game {

// Names of the configuration, with Latin letters only, whatever the player's culture.

inline std::string ToUpperLetters(std::string_view name) {
    std::string upper(name);
    for (char& c : upper)
        if (c >= 'a' && c <= 'z') c = static_cast<char>(c - ('a' - 'A'));
    return upper;
}

inline std::string ToLowerLetters(std::string_view name) {
    std::string lower(name);
    for (char& c : lower)
        if (c >= 'A' && c <= 'Z') c = static_cast<char>(c + ('a' - 'A'));
    return lower;
}

// Without any occurrence of the part.
inline std::string WithoutPart(std::string_view name, std::string_view part) {
    std::string rest(name);
    for (size_t at; (at = rest.find(part)) != std::string::npos;) rest.erase(at, part.size());
    return rest;
}

}  // namespace game
