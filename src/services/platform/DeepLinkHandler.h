#pragma once

#include <string>

#include "engine/Pending.h"

namespace game {

// Links that open a place in the game.
struct DeepLinkHandler {
    PENDING("links into the game");
    static void Open(const std::string& /*link*/) {}
    static void SendAnalytic() {}
    static void OnSoftResetComplete() {}
    static void Reset() {}
    static bool HasDeepLinkAction() { return false; }  // one waits for the game to be ready
    static void ProcessDeepLink() {}
};

}  // namespace game
