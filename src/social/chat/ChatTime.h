#pragma once

#include <fmt/format.h>

#include <string>

namespace game {

// A message is known by its sender's number and the text of its time, so the client and the server have to write the
// same text for the same time.
inline std::string ToChatTimeText(double seconds) {
    return fmt::format("{:.15g}", seconds);
}

}  // namespace game
