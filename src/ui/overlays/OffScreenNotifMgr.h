#pragma once

#include "engine/Pending.h"

namespace game {

// Arrows to what needs the player outside the screen.
struct OffScreenNotifMgr {
    PENDING("arrows to what lies outside the screen");
    static void Init() {}
    static void Reset() {}
    static void OnUpdate() {}
};

}  // namespace game
