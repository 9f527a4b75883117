#pragma once

#include "engine/Pending.h"

namespace game {

// Chat within the alliance.
struct ChatMgr {
    PENDING("alliances: chat");
    static void StartChatUpdates() {}
    static void HideUnseenNotification() {}
};

}  // namespace game
