#pragma once

#include <cstdint>
#include <functional>
#include <string>
#include <vector>

#include "server/ServerHVMREST.h"

namespace game::ServerHVMREST {

// Items and rewards (ServerItems.cpp). Consumables: inventory key to count.
void GetPlayerMailInventory(int32_t playerId);
void MailClaim(int32_t playerId, const std::string& item, int32_t count, Action OnComplete);
// The job's new start time in seconds; -1: refused. If a video is among the consumables, videoPeriodEnd is the end of
// its period of free videos.
void ApplySpeedUp(int32_t playerId, const std::string& targetType, const std::string& targetId,
                  const JsonValue& consumables, std::function<void(double startTime)> OnComplete,
                  int64_t videoPeriodEnd = 0);
void ApplyUpgradeManual(int32_t playerId, const std::string& targetType, const std::string& targetId,
                        const JsonValue& consumables, std::function<void(int32_t newLevel)> OnComplete,
                        Action OnFailure);
void GetLootTable(const std::string& lootTable, DataAction OnComplete);
void GetWorldWarBoxes(const std::vector<std::string>& boxes, DataAction OnComplete);
void GetAgeUpRewards(int32_t age, DataAction OnComplete);
void GetUnclaimedAgeUpRewards(DataAction OnComplete);
void GetSupplyDrops(const std::string& eventHash, DataAction OnComplete);
void RetrainWithVIPBonus(SuccessAction OnComplete);
void GetActiveTroopSpellsInStronghold(int32_t playerId, SuccessAction OnComplete = {});

}  // namespace game::ServerHVMREST
