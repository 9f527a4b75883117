#pragma once

#include "engine/Pending.h"

namespace game {

// Asks players whether they like the game.
struct GameReviewRatingMgr {
    PENDING("the store's question whether the player likes the game");
    static void TryRateApp() {}
    static void TryToBeginReviewFlow() {}
};

}  // namespace game
