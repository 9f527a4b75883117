#pragma once

#include <string_view>

namespace game {

// The full name of a type, for messages.
template <class T>
constexpr std::string_view TypeName() {
    const std::string_view signature = __PRETTY_FUNCTION__;  // "... TypeName() [T = game::ResourceEnum]"
    const size_t start = signature.find("T = ") + 4;
    return signature.substr(start, signature.find_first_of(";]", start) - start);
}

}  // namespace game
