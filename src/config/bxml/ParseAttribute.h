#pragma once

#include <string_view>

namespace game {

// The value of an attribute in the configuration: a bool, a whole or a real number. An empty text gives the default. So
// does a malformed one, which is also logged as an error, and that stops the data builder.
template <class T>
T ParseAttribute(std::string_view name, std::string_view text, T defaultValue);

}  // namespace game
