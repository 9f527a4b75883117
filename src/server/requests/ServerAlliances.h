#pragma once

#include <cstdint>
#include <string>

#include "server/ServerHVMREST.h"

namespace game::ServerHVMREST {

// Alliances (ServerAlliances.cpp).
void LeaveAlliance(int32_t allianceId, int32_t playerId, SuccessAction OnComplete);
void SetWorldWarCombatantPreference(int32_t allianceId, int32_t memberId, bool takesPart, SuccessAction OnComplete);
struct TroopDonation {
    int32_t donorId = -1;
    std::string donorName, nation, troopType;
    int32_t level = 0, numTroops = 0, numDiff = 0;
    int32_t requesterId = -1;
    std::string requestTime;
    int32_t allianceId = -1;  // of the donor
};
void TroopRequestFulfillmentSave2(const TroopDonation& donation, DataAction OnComplete);

}  // namespace game::ServerHVMREST
