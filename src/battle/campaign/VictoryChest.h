#pragma once

#include <cstdint>
#include <functional>
#include <string>
#include <vector>

#include "server/requests/ServerMatchmaking.h"

namespace game {

// The chest that stars from attacks fill. The server offers a choice of rewards for a full one and gives the items;
// gold, food and oil are added here once it has agreed.
class VictoryChest {
  public:
    using Rewards = std::vector<VictoryReward>;

    static bool IsBusy() { return m_fetchingRewards; }  // a request is under way
    static void Reset() { m_fetchingRewards = false; }

    // Both do nothing while the chest is busy or not full. The list is empty when the request has failed.
    static void FetchRewards(std::function<void(const Rewards&)> OnComplete);
    static void FinishClaim(const VictoryReward& reward, std::function<void(bool success)> OnComplete);

    // Call it for an item from the server: the archive may have room for only a part of the amount.
    static void WarnIfArchiveIsFull(const VictoryReward& reward);

  private:
    static bool Begin();
    static void Receive(const VictoryReward& reward);
    static void GiveVictoryBonusResources(const VictoryReward& reward);

    static inline bool m_fetchingRewards = false;
};

}  // namespace game
