#pragma once

#include <string_view>

#include "engine/Pending.h"

namespace game {

// Texts that are needed before the configuration is there.
struct PreConfigLocMgr {
    PENDING("texts for before the configuration is loaded");
    static void Load(std::string_view) {}
};

}  // namespace game
