#pragma once

#include "engine/Pending.h"

namespace game {

class JsonValue;

// Rewards for bringing friends into the game.
struct RecruitFriendConfig {
    PENDING("friends: recruiting them");
    void GetByServer(const JsonValue& /*syncReply*/) const {}
    bool CanShowRecruitNotifPip() const { return false; }
};

}  // namespace game
