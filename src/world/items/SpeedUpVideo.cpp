/*
 * Grants a reward for watching a video, within an allowance that the player model keeps. GetItem
 * resolves the configured item, CanWatch tells whether a view is left, and Watch starts the video.
 * Watch only counts the view and then calls onRewarded, so handing out the item is up to its
 * caller.
 */
#include "world/items/SpeedUpVideo.h"

#include "app/Main.h"
#include "app/saving/MainSaving.h"
#include "config/settings/GlobalVars.h"
#include "config/tags/Tag.h"
#include "content/texts/MiscMessageMgr.h"
#include "liveops/store/AdMgr.h"
#include "player/PlayerModel.h"
#include "services/analytics/events/AdEvents.h"
#include "ui/popups/GlobalMessage.h"
#include "ui/toolkit/UIMarkup.h"
#include "world/rules/UtilItemKeys.h"

namespace game {

std::optional<Consumable> SpeedUpVideo::GetItem() {
    if (!GlobalVars::EnableVideoRewardsSpeedUp) return {};
    std::string name;
    // The setting is an inventory key, which is split here into a name and a level.
    const int32_t level = Util::ParseInventoryKey(GlobalVars::VideoRewardSpeedUpItem, name);
    const Consumable item{Tag::GetTagFromString(name, true), level};
    // An item without a config counts as none, just as if the videos were switched off.
    return item.GetConfig() ? std::optional(item) : std::nullopt;
}

bool SpeedUpVideo::CanWatch() {
    return Main::pm()->CanWatchSpeedupVideo() && Main::pm()->GetSpeedupVideosRemaining() >= 1;
}

void SpeedUpVideo::Watch(std::function<void()> onRewarded) {
    // A second request while a video is running is dropped without a message.
    if (AdMgr::InVideoAd) return;
    Analytics::GetEvent<FyberEvent>().VideoClick(FyberEvent::Place::Speedup);
    if (!Main::pm()->CanWatchSpeedupVideo()) {
        const double seconds = Main::pm()->GetSpeedupVideoResetTime() - Main::getUnwarpedTime();
        return GlobalMessage::Add(
            MiscMessageMgr::GetWithLoc("video_ad_no_speedups_remaining", UIMarkup::GetTimeString(seconds)));
    }
    // As on the server, only videos that bring their reward count.
    auto countAndReward = [onRewarded = std::move(onRewarded)] {
        // The view is counted and saved before the callback, so the stored allowance already
        // includes it when the reward is given.
        Main::pm()->AddSpeedupVideoViews(1);
        Main::SavePlayerModelImmediate();
        onRewarded();
    };
    if (AdMgr::ShowVideo(GlobalVars::SpeedupIronSourcePlacement, std::move(countAndReward), {})) return;
    // If no video started although one is available, the player sees no error. The message is only
    // for when there is none.
    if (AdMgr::IsVideoAvailable()) return;
    Analytics::GetEvent<FyberEvent>().VideoNotAvailable(FyberEvent::Place::Speedup);
    GlobalMessage::Add(MiscMessageMgr::GetWithLoc("video_ad_error"));
}

}  // namespace game
