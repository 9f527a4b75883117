#pragma once

#include <cstdint>
#include <string>
#include <string_view>

#include "services/analytics/AnalyticsEvent.h"

namespace game {

class EntityController;

// What the player gains. Each is reported before it changes hands, so that wallet_size is the amount before it.
class EarnEvent : public AnalyticsEventOf<"om_econ_earn"> {
  public:
    void LevelUp(int32_t level, TagEnum currency, int64_t amount, int64_t walletSize, int64_t cap);
    void RewardInviteAlliance(int32_t crowns);
    // The type is "pvp" or "pve". For a battle that was cut short by closing the game, both texts are "disconnect".
    void BattleWon(std::string_view battle, std::string_view type, TagEnum currency, int64_t amount, int64_t walletSize,
                   int64_t cap);
    void BattleLost(std::string_view battle, std::string_view type, TagEnum currency, int64_t amount,
                    int64_t walletSize, int64_t cap);
    void Rebate(const EntityController& entity, TagEnum currency, int64_t amount);
    void Withdraw(const EntityController& vault, TagEnum currency, int64_t amount);
    void FyberReward(TagEnum currency, int64_t amount, int64_t walletSize);
    void EventReward(std::string_view category, int32_t tier, TagEnum currency, int64_t amount, int64_t walletSize,
                     int64_t cap, std::string_view object, int32_t quantity);
    void ExpeditionReward(int32_t expeditionId, std::string_view category, TagEnum currency, int64_t amount,
                          int64_t walletSize, int64_t cap);
    void RecruitAFriendReward(TagEnum currency, int64_t amount, int32_t recruitId, int64_t walletSize, int64_t cap);

  private:
    void Send(EarnRecord record);  // base_amount is the whole amount
    void SendBattle(std::string_view action, std::string_view battle, std::string_view type, TagEnum currency,
                    int64_t amount, int64_t walletSize, int64_t cap);
};

// What the player pays.
class SpendEvent : public AnalyticsEventOf<"om_econ_spend"> {
  public:
    void StartBuilding(const EntityController& entity, TagEnum currency, int64_t cost, int32_t quantity = 1,
                       int32_t levelDelta = 1);
    void FinishBuilding(const EntityController& entity);  // before the crowns are paid
    void CancelBuilding(const EntityController& entity, TagEnum currency, int64_t refund);
    void InstantUpgrade(const EntityController& entity, int64_t cost);
    void Deposit(const EntityController& vault, TagEnum currency, int64_t amount);
    void FinishArtifactUpgrade(int32_t artifactId, int32_t quality, double secondsLeft);

  private:
    void Send(const SpendRecord& record);
    void SendBuilding(std::string_view action, const EntityController& entity, int32_t levelDelta, SpendRecord record);
};

}  // namespace game
