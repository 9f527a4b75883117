#pragma once

#include <cstdint>
#include <functional>
#include <string>
#include <vector>

#include "config/tags/TagEnum.h"
#include "server/PlayerID.h"
#include "server/ServerHVMREST.h"
#include "server/requests/ServerWarStatus.h"

namespace game {

class TroopModel;
struct SpellBucket;
struct WorldWarHistoryData;

// Wars between alliances. Territories go by their ids (WorldWarMgr::GetTerritoryID). See docs/protocol/war.md.
namespace ServerHVMREST {

using WarStatusAction = std::function<void(int32_t status)>;  // of WarStatus

struct WorldWarReply {
    bool success, isInMaintenance, hasNoResult;  // no result: the alliance is in no war
    const JsonValue& data;
};
void GetWorldWar(int32_t allianceId, std::function<void(const WorldWarReply&)> OnComplete);
void GetWorldWarStatus(int32_t allianceId, std::function<void(const JsonValue& data, bool isInMaintenance)> OnComplete);
void GetWorldWarHistory(std::function<void(const std::vector<WorldWarHistoryData>& wars)> OnComplete);

// --- for leaders: who fights, and the search for an opponent
void SetWorldWarStatus(int32_t allianceId, int32_t memberId, bool isChosen, SuccessAction OnComplete = {});
void StartWorldWarSearch(const std::vector<int32_t>& participants, SuccessAction OnComplete);
void CancelWorldWarSearch(SuccessAction OnComplete);

// --- planning day
void WorldWarUpdateRequestMessage(int32_t warId, const std::string& territoryId, const std::string& message,
                                  SuccessAction OnComplete);
// The troop is given once OnAnswer has returned true: it has left its camp.
void WorldWarDonateTroop(int32_t warId, const std::string& territoryId, const TroopModel& troop,
                         std::function<bool(int32_t status)> OnAnswer);
void WorldWarRemoveDonatedTroops(int32_t warId, const std::string& territoryId, const TroopModel& troop,
                                 WarStatusAction OnComplete);
void WorldWarDonateTroopSpell(int32_t warId, const std::string& territoryId, const SpellBucket& tactic,
                              WarStatusAction OnComplete);
void WorldWarRemoveCoalition(int32_t warId, const std::string& territoryId, int32_t allianceId, TagEnum coalition);
void WorldWarSpy(int32_t warId, const std::string& territoryId, WarStatusAction OnComplete);

// --- battle day. A refusal says why.
void WorldWarRequestAttackLock(int32_t warId, const PlayerID& target, SuccessAction OnComplete);

// --- after it
void ClaimWarLoot(int32_t playerId, int32_t rubies);   // claims this many of those that the server holds
void ConfirmWarLoot(int32_t playerId, int32_t warId);  // sent with the save of the building that got the loot

}  // namespace ServerHVMREST
}  // namespace game
