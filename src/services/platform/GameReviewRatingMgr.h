#pragma once

namespace game {

// Asks players whether they like the game, after a good moment: once for each time that it was prepared, and not again
// for some weeks.
struct GameReviewRatingMgr {
    static void TryToBeginReviewFlow();  // prepares the question, if it may be asked
    static void TryRateApp();            // asks it, if it is prepared

    static inline bool isAsking = true;  // off in scenarios, except those that test it
};

}  // namespace game
