#pragma once

#include "engine/Pending.h"

namespace game {

// Rewards for bringing friends into the game.
struct RecruitFriendConfig {
    PENDING("friends: recruiting them");
    bool CanShowRecruitNotifPip() const { return false; }
};

}  // namespace game
