#pragma once

#include <string_view>

#include "engine/Pending.h"

namespace game {

// Banner messages at the top of the screen.
struct GlobalMessage {
    PENDING("banner messages");
    static void Add(std::string_view) {}
};

}  // namespace game
