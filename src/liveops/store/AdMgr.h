#pragma once

#include <cstdint>
#include <functional>
#include <string>

namespace game {

class JsonValue;

// Rewarded videos. No network of advertisers serves a desktop, so each "video" is one of the game's own tips, which the
// player reads to its end; the server counts them as it would count videos.
struct AdMgr {
    using Action = std::function<void()>;

    static inline bool InVideoAd = false;

    static void InitPlayer(int32_t playerId);      // sends the player's id to the attribution service
    static void InitIronSource(int32_t playerId);  // starts the service, if ads are switched on
    static void Pause(bool) {}                     // nothing to do, as there is no ad service
    static void Close();
    static bool IsServiceEnabled();  // on this device
    static bool VideosEnabled();     // for this player, too

    // False: none starts, and neither action runs. Of a video that the player closes early only onFinished runs. The
    // music is silent meanwhile.
    static bool ShowVideo(const std::string& placement, Action onRewarded, Action onFinished);
    static bool ShowVideoTip();  // replaces a missing video; limited to some in a period
    static bool IsVideoAvailable();
    static bool IsAwaitingRetrainReward();
    // Calls `then` at once unless showOnAllPlatforms is set, as the game's own tips don't track players.
    static void CheckATTStatus(const Action& then, const std::string& location, bool showOnAllPlatforms);

    // --- the day's videos
    static bool CanDisplayDailyVideo();  // a reward waits to be shown
    static void DisplayReward();
    static void RewardEarned(const std::string& item, int32_t amount, bool isFromOfferWall);
    static void TakeRewards(const JsonValue& reply);  // "rewards" of a sync, or of a video's report

    // There is none that a desktop could show.
    static bool CheckForOfferWall() { return false; }
    static bool ShowOfferWall() { return false; }
};

}  // namespace game
