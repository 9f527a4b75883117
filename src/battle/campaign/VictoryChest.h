#pragma once

#include <cstdint>
#include <functional>
#include <string>
#include <vector>

#include "config/tags/TagEnum.h"
#include "server/requests/ServerMatchmaking.h"

namespace game {

// The chest that stars from attacks fill. The server offers a choice of rewards for a full one, and puts the chosen one
// into the inventory.
class VictoryChest {
  public:
    using Rewards = std::vector<VictoryReward>;

    static bool IsBusy() { return m_fetchingRewards; }  // a request is under way
    static void Reset() { m_fetchingRewards = false; }

    // Both do nothing while the chest is busy or not full. The list is empty when the request has failed.
    static void FetchRewards(std::function<void(const Rewards&)> OnComplete);
    static void FinishClaim(const VictoryReward& reward, std::function<void(bool success)> OnComplete);

    // Call it before an item from the server joins the others: the archive may have room for only a part of the amount.
    static void WarnIfArchiveIsFull(const VictoryReward& reward);

  private:
    static bool Begin();
    static void GiveVictoryBonusResources(TagEnum resource, int32_t granted);

    static inline bool m_fetchingRewards = false;
};

}  // namespace game
