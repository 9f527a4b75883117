#include "liveops/quests/QuestRewards.h"

#include "app/Main.h"
#include "liveops/quests/QuestMgr.h"
#include "player/PlayerModel.h"
#include "services/analytics/Analytics.h"
#include "world/upgrades/DeltaConfig.h"

namespace game {

void PayGoalRewards(std::span<const DeltaConfig> rewards, std::string_view source, std::string_view name,
                    int32_t level) {
    PlayerModel& player = *Main::pm();
    for (const DeltaConfig& reward : rewards) {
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
        player.SimAdd(reward.tag, reward.amount);
    }
}

}  // namespace game
