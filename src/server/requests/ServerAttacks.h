#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "config/tags/TagEnum.h"
#include "server/ServerHVMREST.h"

namespace game {

class AttackHistoryData;
class IReplayCommand;
class JsonValue;
class Replay;
class TroopModel;

// A running attack, its result, its replay and the history. See docs/protocol/attacks.md.
namespace ServerHVMREST {

// --- reading another player's city; null when the server refuses or doesn't answer
void GetPlayerBlob(int32_t playerId, DataAction OnComplete);
void GetPlayerObjects(int32_t playerId, DataAction OnComplete);  // {"data": …}
void GetServerModelData(int32_t playerId, DataAction OnComplete);
void GetFriendlyBattleSnapshot(int32_t userId, int32_t allianceId, DataAction OnComplete);
void GetWorldWarSnapshot(int32_t playerId, DataAction OnComplete);
// Sends the defender's status record with the attacker's mark. False: the city can't be attacked now.
void LookAtCity(int32_t playerId, const JsonValue& status, SuccessAction OnComplete);

// --- the running attack. All of these are sent only in an attack on a real player or a friendly battle.
// The callback gets the trade goods for one to five stars, and the fragments for none to five.
using RollsAction = std::function<void(const std::vector<int32_t>& tradeGoods, const std::vector<int32_t>& fragments)>;
void AttackInitiated(int32_t playerId, int32_t battleId, RollsAction OnComplete);
void AHDResourceStolen(int32_t playerId, int32_t battleId, TagEnum resource, int32_t amount);
void AHDTradeGoodStolen(int32_t playerId, int32_t battleId, TagEnum tradeGood, int32_t count);
void AHDTroopsUsed(int32_t playerId, int32_t battleId, const TroopModel& unit);
void AHDTacticUsed(int32_t playerId, int32_t battleId, TagEnum tactic, int32_t level, bool isTroop);
void AHDDamageUpdate(int32_t playerId, int32_t battleId, int32_t delta);
void AHDStarUpdate(int32_t playerId, int32_t battleId, int32_t delta, TagEnum starKind);
void AHDTroopDestroyed(int32_t playerId, int32_t battleId, int32_t delta, int32_t defenseRewardDelta);
void AHDRefundUpdate(int32_t playerId, int32_t battleId, int32_t percent);
void AHDBonusNationalTradeGood(int32_t playerId, int32_t battleId, TagEnum tradeGood);
void AHDAddReplayCommand(int32_t playerId, int32_t battleId, const IReplayCommand& command, int32_t commandTime);

// --- results and history
// Takes the save objects of the attack's record and of its replay's handle.
void InsertAttackHistory(int32_t playerId, const JsonValue& record, const JsonValue& replay, DataAction OnComplete);
// Gives the list of records in the server's form; null on failure.
void LoadFullAttackHistory(int32_t playerId, DataAction OnComplete);
// These wait in the player's batch. The claim's callback learns whether the server granted it.
void RevengeAttackHistory(int32_t playerId, int32_t attackerId, int32_t defenderId);
void ClaimAttackHistoryReward(int32_t playerId, const AttackHistoryData& record,
                              SuccessAction OnComplete = {});
void CompleteSingleCampaign(int32_t playerId, const std::vector<std::pair<TagEnum, int32_t>>& tacticsAndLevels);

// --- replays. GetReplay makes the handle for Main::StartReplay, which downloads the record.
std::shared_ptr<Replay> GetReplay(const AttackHistoryData& record);
std::shared_ptr<Replay> GetReplay(std::optional<std::string> url, int32_t attackerId, int32_t defenderId);
// Asks the game's own server, whatever host the address names. The text is empty on failure.
void GetReplayDataBlob(const std::string& url, std::function<void(const std::string& json)> OnComplete);
void LogReplayData(const std::string& name, const std::string& text);

}  // namespace ServerHVMREST
}  // namespace game
