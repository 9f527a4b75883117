#pragma once

#include <string>

#include "engine/Pending.h"

namespace game {

// Errors as a list on the screen, for developers.
struct DebugMessage {
    PENDING("tools for developers: errors on the screen");
    static void AddError(const std::string&) {}
};

}  // namespace game
