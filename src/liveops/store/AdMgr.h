#pragma once

#include <cstdint>
#include <functional>
#include <string>

#include "engine/Pending.h"

namespace game {

// Rewarded videos.
struct AdMgr {
    PENDING("rewarded videos");
    static inline bool InVideoAd = false;
    static void InitPlayer(int32_t) {}
    static void InitIronSource(int32_t) {}
    static bool IsServiceEnabled() { return false; }
    static bool VideosEnabled() { return false; }  // for this player, on this device
    static bool CanDisplayDailyVideo() { return false; }
    static bool IsAwaitingRetrainReward() { return false; }
    static bool CheckForOfferWall() { return false; }
    static bool IsVideoAvailable() { return false; }
    // Asks for consent and silences the music while it plays. False: none starts.
    static bool ShowVideo(const std::string& /*placement*/, std::function<void()> /*onRewarded*/,
                          std::function<void()> /*onFinished*/) {
        return false;
    }
    static void DisplayReward() {}
    static void Pause(bool) {}
    static void Close() {}
};

}  // namespace game
