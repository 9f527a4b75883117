/*
 * Checks the room for the rewards of a goal, and pays them out. The two steps are separate:
 * PayGoalRewards doesn't ask for room again, so a caller that wants the rewards to arrive in full
 * asks HasRoomForGoalRewards first.
 */
#include "liveops/quests/QuestRewards.h"

#include <algorithm>

#include "app/Main.h"
#include "liveops/quests/QuestMgr.h"
#include "liveops/rails/RailsMgr.h"
#include "player/PlayerModel.h"
#include "services/analytics/Analytics.h"
#include "world/rules/UtilResourceMessages.h"
#include "world/upgrades/DeltaConfig.h"

namespace game {

bool HasRoomForGoalRewards(std::span<const DeltaConfig> rewards) {
    const bool isNeeded = RailsMgr::IsEnabled() && !RailsMgr::AllowFreedom();  // an announcement needs no claim
    // When isNeeded is true the storages aren't asked at all. Otherwise the search stops at the
    // first refused reward, and an empty list counts as having room.
    return isNeeded || std::ranges::none_of(rewards, [](const DeltaConfig& reward) {
               return Util::RefuseWithoutRoom(reward.tag, reward.amount);
           });
}

std::vector<DeltaConfig> PayGoalRewards(std::span<const DeltaConfig> rewards, std::string_view source,
                                        std::string_view name, int32_t level) {
    PlayerModel& player = *Main::pm();
    std::vector<DeltaConfig> received(rewards.begin(), rewards.end());
    for (DeltaConfig& reward : received) {
        // The event comes before SimAdd, so wallet_size is the balance without this reward.
        if (QuestMgr::IsRewardResource(reward))
            Analytics::EarnEvent({.action = "complete",
                                  .category = "progression",
                                  .classification = name,
                                  .currency = reward.tag,
                                  .free_amount = reward.amount,
                                  .base_amount = reward.amount,
                                  .objectName = std::string(source),
                                  .objectLevel = level,
                                  .wallet_size = player.GetTotalStat(reward.tag),
                                  .cap = player.GetTotalMaxStat(reward.tag)});
        // SimAdd returns the part that was not added: with 500 offered and 120 returned, 380 is
        // reported. An entry stays in the list even at 0.
        reward.amount -= player.SimAdd(reward.tag, reward.amount);
    }
    return received;
}

}  // namespace game
