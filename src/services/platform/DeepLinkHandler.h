#pragma once

#include "engine/Pending.h"

namespace game {

// Links that open a place in the game.
struct DeepLinkHandler {
    PENDING("links into the game");
    static void SendAnalytic() {}
    static void OnSoftResetComplete() {}
    static void Reset() {}
    static bool HasDeepLinkAction() { return false; }  // one waits for the game to be ready
    static void ProcessDeepLink() {}
};

}  // namespace game
