/*
 * Asks the server for the rewards of a full star chest and claims the chosen one. Both requests
 * pass through Begin, which raises m_fetchingRewards, so only one can be under way; the reply
 * lowers it before the caller's callback runs. A successful claim empties the star progress, sets
 * the next reset time and passes the reward to the inventory. Whatever part was taken in is then
 * announced, saved and reported.
 */
#include "battle/campaign/VictoryChest.h"

#include "app/Main.h"
#include "app/saving/MainSaving.h"
#include "config/settings/BattleSettings.h"
#include "config/tags/Tag.h"
#include "content/texts/MiscMessageMgr.h"
#include "core/text/NumericFormatter.h"
#include "liveops/inbox/InventoryItem.h"
#include "player/PlayerModel.h"
#include "services/analytics/Analytics.h"
#include "ui/popups/GlobalMessage.h"
#include "ui/toolkit/UIMarkup.h"
#include "world/items/ArchiveHelper.h"
#include "world/items/Consumable.h"
#include "world/rules/UtilItemKeys.h"
#include "world/rules/UtilResourceMessages.h"

namespace game {
// Tests and takes the busy flag in one step. When it returns false, the public methods return
// without calling OnComplete, so a caller must not wait for it.
bool VictoryChest::Begin() {
    if (m_fetchingRewards || !Main::pm()->CanClaimStarBonus()) return false;
    m_fetchingRewards = true;
    return true;
}

void VictoryChest::FetchRewards(std::function<void(const Rewards&)> OnComplete) {
    if (!Begin()) return;
    ServerHVMREST::GetVictoryBonusRewards([OnComplete = std::move(OnComplete)](const Rewards& rewards) {
        // The flag is lowered first, so that the callback can start a claim at once.
        m_fetchingRewards = false;
        OnComplete(rewards);
    });
}

void VictoryChest::FinishClaim(const VictoryReward& reward, std::function<void(bool)> OnComplete) {
    if (!Begin()) return;
    // The reward is captured by value, because the caller's object may be gone when the reply
    // arrives.
    ServerHVMREST::ClaimVictoryBonusReward(
        reward.key, [reward, OnComplete = std::move(OnComplete)](const JsonValue& data) {
            m_fetchingRewards = false;
            // Null data means that the claim failed. The stars and the reset time then stay as
            // they were, and only the callback hears of it.
            if (!data.IsNull()) {
                PlayerModel& player = *Main::pm();
                const double resetTime = data["resetTime"].ToDouble();
                // Without a positive time from the server, the reset is counted from now with the
                // configured duration.
                player.SetStarBonusResetTime(resetTime > 0 ? resetTime
                                                           : Main::getTime() + GlobalVars::victoryStarBonusResetTime);
                player.SetStarBonusProgress(0);
                WarnIfArchiveIsFull(reward);
                // The inventory may take in less than the full amount. Of 10 items with 6 granted,
                // 6 are announced below and the other 4 go to SayWhereItWaits.
                const int32_t granted = InventoryItem::Receive(reward.key, reward.amount, data["mailbox"]);
                if (granted > 0) GiveVictoryBonusResources(Tag::GetTagFromString(reward.key), granted);
                InventoryItem::SayWhereItWaits(reward.key, reward.amount - granted);
            }
            OnComplete(!data.IsNull());
        });
}

void VictoryChest::WarnIfArchiveIsFull(const VictoryReward& reward) {
    if (!Util::IsArchiveItem(reward.key)) return;
    std::string name;
    // The key holds both parts of the item: the level is returned and the name is written into the
    // second argument.
    const int32_t level = Util::ParseInventoryKey(reward.key, name);
    const Consumable item{Tag::GetTagFromString(name, true), level};
    if (!Util::ArchiveOverCapacityCheck(item, reward.amount)) return;
    GlobalMessage::Add(MiscMessageMgr::GetWithLoc("collectible_capacity_reached", "", UIMarkup::errorColor,
                                                  item.GetDisplayName(), UIMarkup::endMarkup));
}

void VictoryChest::GiveVictoryBonusResources(TagEnum resource, int32_t granted) {
    PlayerModel& player = *Main::pm();
    Util::UpdateResourceEventProgress(resource, granted);
    Main::SavePlayerState();
    GlobalMessage::Add(MiscMessageMgr::GetWithLoc("get_rewards_victory_star_bonus",
                                                  NumericFormatter::ToDelimitedString(granted),
                                                  UIMarkup::GetResourceTextIcon(resource)));
    // The wallet size is read after the inventory has received the reward, not before.
    Analytics::EarnEvent({.action = "harvest",
                          .category = "victory_bonus",
                          .classification = "star",
                          .currency = resource,
                          .free_amount = granted,
                          .objectName = "combat_win",
                          .wallet_size = player.GetTotalStat(resource),
                          .cap = player.GetTotalMaxStat(resource)});
}

}  // namespace game
