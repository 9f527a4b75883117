#pragma once

#include <string_view>

#include "config/TagEnum.h"
#include "engine/Pending.h"

namespace game {

// Music and sounds of the game.
struct AudioMgr {
    PENDING("music and sounds");
    static void Initialize() {}
    // The sound of an object for an action, "Die" or "Place"; false when none plays.
    static bool Play(TagEnum, std::string_view) { return false; }
    static void Stop(TagEnum, std::string_view) {}
};

}  // namespace game
