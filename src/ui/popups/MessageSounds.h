#pragma once

#include <string_view>

namespace game {

// Messages about what can't be done sound so, instead of the click that led to them.
void PlayMessageSound(std::string_view message);

}  // namespace game
