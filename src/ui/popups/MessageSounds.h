#pragma once

#include <string_view>

namespace game {

// Plays the error sound for messages about something that can't be done, instead of the click.
void PlayMessageSound(std::string_view message);

}  // namespace game
