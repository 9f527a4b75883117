#pragma once

#include <string>

#include "engine/Pending.h"

namespace game {

// Chat within the alliance.
struct ChatMgr {
    PENDING("alliances: chat");
    static bool IsInit() { return false; }  // the chat service has been set up
    static bool IsChatConnected() { return false; }
    static void StartChatUpdates() {}
    static void EndChatUpdates() {}
    static void HideUnseenNotification() {}
    static void Reset() {}
    static inline std::string ChallengeMessageId;  // of the open challenge
};

}  // namespace game
