#pragma once

#include <cstdint>
#include <string_view>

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
    static void TryVideoAdsFTUE() {}               // explains them, the first time
    static bool CanDisplayDailyVideo() { return false; }
    static bool IsVideoAvailable() { return false; }
    static bool IsAwaitingRetrainReward() { return false; }
    static void CheckATTStatus(std::string_view /*location*/, void (*OnComplete)()) { OnComplete(); }
    static bool ShowVideo(std::string_view /*placement*/, void (* /*OnReward*/)(), void (* /*OnFinish*/)()) {
        return false;
    }
    static bool CheckForOfferWall() { return false; }
    static void DisplayReward() {}
    static void Pause(bool) {}
    static void Close() {}
};

}  // namespace game
