/*
 * Turns an earned reward into its record and back, and settles its claim once the outcome is
 * known.
 */
#include "liveops/events/EventEarnedReward.h"

#include "core/io/JsonValue.h"
#include "core/io/RVGUtil.h"
#include "core/log/DBG.h"
#include "core/text/TextFormat.h"

namespace game {

std::optional<EventEarnedReward> EventEarnedReward::LoadData(const JsonValue& record) {
    EventEarnedReward reward{.RewardSourceId = record["rewardSourceID"].ToInt(),
                             .IsClaimed = record["claimed"].ToBool(),
                             .EarnedTime = record["earnedTime"].ToLong()};
    // An unknown source gives no reward at all, so the caller skips that record and goes on with
    // the rest.
    if (FromText(record["source"].ToText(), reward.Source)) return reward;
    DBG::Log("[EVENT] Unknown source of a reward: {0}", DBG::ERROR, DBG::Main, record["source"].ToText("none"));
    return std::nullopt;
}

// A claim on its way is saved as claimed, and that it was still open isn't recorded.
JsonValue EventEarnedReward::GetSaveObject() const {
    return JsonValue::MakeMap({{"source", ToText(Source)},
                               {"rewardSourceID", RewardSourceId},
                               {"claimed", IsClaimed},
                               {"earnedTime", EarnedTime}});
}

void EventEarnedReward::OnClaimFinished(bool success) {
    IsClaimInProgress = false;
    // A failure takes back what OnClaimStarted set, so the reward can be claimed again. Both flags
    // are final before OnClaimSuccess runs.
    IsClaimed = success;
    if (success) OnClaimSuccess();
}

std::string ToText(const EventEarnedReward& reward) {
    return TextFormat::Format("[ IsClaimed: {0}, Source: {1}, RewardSourceId: {2} ]", reward.IsClaimed, reward.Source,
                              reward.RewardSourceId);
}

}  // namespace game
