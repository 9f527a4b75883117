/*
 * Counts the rewarded videos of a player by placement in one "videos" record, which also holds the
 * number of its day. ReportVideo raises the count first, then pays what the placement brings: the
 * next daily reward, or one more video to spend with the merchant. That second number is an amount
 * of its own, outside the day's record, and TakeMerchantVideo lowers it. The sync sends the reward
 * list, today's daily count and the time of the next reset.
 */
#include "features/store/Videos.h"

#include <algorithm>

#include "features/GlobalSettings.h"
#include "features/Stock.h"
#include "features/Sync.h"
#include "features/store/Store.h"

// Rewarded videos: how many a player has watched today, by placement, and what the day's own bring.
namespace gameserver {
namespace {

constexpr const char* MERCHANT_VIDEOS = "merchantVideos";  // watched, and not traded yet
constexpr int64_t MOST_MERCHANT_VIDEOS = 5;
constexpr const char *DAILY_PLACEMENT = "dailyRewardedVideoPlacement",
                     *MERCHANT_PLACEMENT = "merchantIronSourcePlacement";

const JsonValue& VideoRules() {
    return Rules()["videos"];
}

// Nothing clears the counts at the end of a day. A record with another day's number reads as an
// empty map, and the next report overwrites it.
JsonValue ReadVideoCounts(Call& call, int64_t player) {
    const JsonValue record = ReadRecord(call.database, player, "videos", "");
    return record["day"].ToLong() == call.Seconds() / DAY_SECONDS ? record["counts"] : JsonValue::MakeMap();
}

int32_t CountDailyVideos(Call& call, int64_t player) {
    return ReadVideoCounts(call, player)[GlobalSettings::Text(DAILY_PLACEMENT)].ToInt();
}

// The next of the day's rewards; none once all were paid.
void PayDailyReward(Call& call, int32_t watchedBefore, JsonValue& data) {
    // The count before this video is the index: the day's first video has 0 before it and takes
    // the first entry. Past the list's end there is no map, so nothing is paid, though the video
    // stays counted.
    const JsonValue& reward = VideoRules()["rewards"][watchedBefore];
    if (!reward.IsMap()) return;
    PayGoods(call, JsonValue::MakeList({JsonValue::MakeMap(
                       {{"tag", reward["tag"]}, {"level", reward["level"]}, {"quantity", reward["amount"]}})}));
    // The client gets the list as JSON text, with "amount" where PayGoods takes "quantity".
    data.Set("rewards", ToJson(JsonValue::MakeList({JsonValue::MakeMap(
                            {{"tag", reward["tag"]}, {"amount", reward["amount"]}, {"offer", false}})})));
}

bool IsPlacement(const std::string& name) {
    constexpr const char* SETTINGS[] = {DAILY_PLACEMENT, MERCHANT_PLACEMENT, "retrainIronSourcePlacement",
                                        "speedupIronSourcePlacement", "artifactIronSourcePlacement"};
    // The names to compare with come from the settings, so an empty one is refused first; it would
    // match a setting without text.
    return !name.empty() &&
           std::ranges::any_of(SETTINGS, [&](const char* setting) { return name == GlobalSettings::Text(setting); });
}

Reply ReportVideo(Call& call) {
    const std::string placement = call.body["placement"].ToText();
    if (!IsPlacement(placement)) return Reply::Decline("no such placement");
    JsonValue counts = ReadVideoCounts(call, call.player);
    const int32_t before = counts[placement].ToInt();
    counts.Set(placement, before + 1);
    SetRecord(call.database, call.player, "videos", "",
              JsonValue::MakeMap({{"day", call.Seconds() / DAY_SECONDS}, {"counts", std::move(counts)}}));
    Reply reply{.data = JsonValue::MakeMap()};
    if (placement == GlobalSettings::Text(DAILY_PLACEMENT)) PayDailyReward(call, before, reply.data);
    // At the cap a further video is counted for the day but adds nothing to trade: 5 + 1 stays 5.
    if (placement == GlobalSettings::Text(MERCHANT_PLACEMENT))
        SetAmount(call.database, call.player, MERCHANT_VIDEOS,
                  std::min(ReadAmount(call.database, call.player, MERCHANT_VIDEOS) + 1, MOST_MERCHANT_VIDEOS));
    AddPossessions(call, reply.data);
    return reply;
}

void AddVideosToSync(Call& call, int64_t player, const JsonValue&, JsonValue& data) {
    data.Set("dailyVideoRewards", VideoRules()["rewards"]);
    data.Set("ISCount", CountDailyVideos(call, player));
    // The start of the next day. Two and a half days after zero, the division gives 2, so this is
    // the start of day 3.
    data.Set("ISReset", (call.Seconds() / DAY_SECONDS + 1) * DAY_SECONDS);
}

const SyncParts VIDEO_SYNC = {AddVideosToSync};
const RouteTable VIDEO_ROUTES = {{"POST", "videos/{player}", ReportVideo, Effect::Changes}};

}  // namespace

bool TakeMerchantVideo(Call& call) {
    // Checked before the subtraction, so that the amount doesn't fall below zero here.
    if (ReadAmount(call.database, call.player, MERCHANT_VIDEOS) < 1) return false;
    AddAmount(call.database, call.player, MERCHANT_VIDEOS, -1);
    return true;
}

}  // namespace gameserver
