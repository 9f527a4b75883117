/*
 * Turns the server's list of daily video rewards into shared, immutable records in the game
 * config, then decides whether the day's video count must be brought up to date. Sync drives it:
 * it replaces the list first, so that the window refreshed at the end already shows the new
 * rewards.
 */
#include "liveops/store/VideoRewardConfig.h"

#include <memory>
#include <utility>

#include "app/Main.h"
#include "config/settings/GlobalVars.h"
#include "content/gameconfig/GameConfig.h"
#include "core/io/JsonValue.h"
#include "core/log/DBG.h"
#include "liveops/store/windows/WinMgrStore.h"
#include "player/PlayerModel.h"
#include "player/session/SyncReaders.h"

namespace game {

std::vector<VideoRewardConfig> VideoRewardConfig::GetManyByServer(const JsonValue& rewards) {
    std::vector<VideoRewardConfig> configs;
    for (const JsonValue& record : rewards.Items())
        configs.push_back({record["tag"].ToText(), record["level"].ToInt(), record["amount"].ToInt()});
    return configs;
}

void VideoRewardConfig::Sync(const JsonValue& rewards) {
    // A null value keeps the rewards already loaded. Any other value that isn't a list empties
    // them and ends before the check for a new day.
    if (rewards.IsNull()) return;
    auto& configs = Main::gameConfig().videoRewardConfigs;
    configs.clear();
    if (!rewards.IsList()) return;
    for (VideoRewardConfig& reward : GetManyByServer(rewards))
        configs.push_back(std::make_shared<const VideoRewardConfig>(std::move(reward)));
    // When a new day has begun, reset the count of watched videos.
    PlayerModel& player = *Main::pm();
    const auto resetTime = static_cast<int64_t>(player.GetDailyVideoResetTime());
    const bool isNewDay = player.GetLastDailyVideoResetTime() != resetTime;
    // The exchange stands first so that the flag is used up on a new day too; otherwise it would
    // force one more update at the next sync.
    if (!std::exchange(GlobalVars::UpdateDailyVideoRewards, false) && !isNewDay) return;
    DBG::Log("VIDEO_ADS: Updating video rewards.", DBG::INFO, DBG::Player);
    player.SetLastDailyVideoResetTime(resetTime);
    player.SetDailyVideosWatched(player.GetDailyVideosCompleted());
    WinMgr::UpdateDailyVideoWin();
}

SYNC_READER(VIDEO_REWARDS, [](const SyncReply& reply) { VideoRewardConfig::Sync(reply.data["dailyVideoRewards"]); });

}  // namespace game
