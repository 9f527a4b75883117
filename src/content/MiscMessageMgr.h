#pragma once

#include <string>
#include <string_view>

#include "engine/Pending.h"

namespace game {

// Texts by name.
struct MiscMessageMgr {
    PENDING("texts by name");
    static std::string GetWithLoc(std::string_view id) { return std::string(id); }
};

}  // namespace game
